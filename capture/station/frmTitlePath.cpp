#include "capture/station/frmTitlePath.h"

#include "capture/station/sidewindow.h"
#include "foundation/settings.h"
#include "look/fields.h"
#include "look/picturebox.h"
#include "platform/paths.h"
#include "platform/pictures.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QStorageInfo>

// A CD or a stick is a drive of its own also where it is mounted into a folder.
static QStringList drives()
{
    QStringList roots;
    for (const QFileInfo &drive : QDir::drives()) roots += drive.filePath();
    for (const QStorageInfo &volume : QStorageInfo::mountedVolumes())
        if (volume.device().contains('/') && QFileInfo(volume.rootPath()).isDir()) roots += volume.rootPath();
    roots.removeDuplicates();
    return roots;
}

frmTitlePath::frmTitlePath(QWidget *parent)
    : Dialog("CD 또는 다른 경로에서 불러오기", parent), path_(new QLineEdit), folders_(new QListWidget),
      files_(new QListView), preview_(new PictureBox)
{
    auto *drive = new ListField;
    drive->addItems(drives());
    drive->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    files_->setModel(&names_);
    files_->setUniformItemSizes(true); // the picture folder holds the files of years
    files_->setEditTriggers(QListView::NoEditTriggers);
    files_->setSelectionMode(QListView::ExtendedSelection);

    auto *places = new QVBoxLayout;
    places->addLayout(titled(" 드라이브 선택", drive));
    places->addLayout(titled(" 디렉토리 선택", folders_), 1);
    auto *columns = new QHBoxLayout;
    columns->addLayout(places, 2);
    columns->addLayout(titled(" 화일 리스트", files_), 2);
    columns->addWidget(preview_, 3);
    body()->addWidget(path_);
    body()->addLayout(columns, 1);
    addMain("확 인");
    addWayOut("취  소");
    resize(860, 480);

    connect(drive, &QComboBox::textActivated, this,
            [this](const QString &root) { showFolder(QDir(root).isReadable() ? root : QDir::rootPath()); });
    connect(folders_, &QListWidget::itemActivated, this,
            [this](const QListWidgetItem *item) { showFolder(folder_.filePath(item->text())); });
    connect(files_->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this](const QItemSelection &added) {
                if (added.isEmpty()) return;
                preview_->setPicture(
                    readPicture(folder_.filePath(added.last().bottomRight().data().toString())));
            });
    showFolder(Paths::real(Setup(Setting::PictureFolder)));
    files_->setFocus();
}

void frmTitlePath::showFolder(const QString &folder)
{
    if (QDir(folder).exists()) folder_.setPath(QDir(folder).absolutePath());
    path_->setText(QDir::toNativeSeparators(folder_.path()));
    folders_->clear();
    folders_->addItems(folder_.entryList(QDir::Dirs | QDir::NoDot));
    names_.setStringList(folder_.entryList(QDir::Files));
    preview_->setPicture({});
}

// Enter opens a folder, and only in the list of files takes what is chosen.
void frmTitlePath::keyPressEvent(QKeyEvent *key)
{
    if (isEnter(key) && path_->hasFocus()) return showFolder(Paths::real(path_->text()));
    if (!isEnter(key) || !folders_->hasFocus()) Dialog::keyPressEvent(key);
}

QStringList frmTitlePath::chosen() const
{
    QModelIndexList files = files_->selectionModel()->selectedRows();
    std::sort(files.begin(), files.end());
    QStringList paths;
    for (const QModelIndex &file : files) paths += folder_.filePath(file.data().toString());
    return paths;
}
