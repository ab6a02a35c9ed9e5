#include "capture/station/frmChtNoSer.h"

#include "capture/station/chartnopad.h"
#include "capture/station/sidewindow.h"
#include "foundation/texts.h"
#include "look/picturebox.h"
#include "platform/prompts.h"

#include <QListWidget>
#include <QPushButton>

frmChtNoSer::frmChtNoSer(CaptureSlots &station, Bookmarks &bookmarks, QWidget *parent)
    : Dialog("아래에서 불러오고 싶은 날자를 선택하세요.", parent), station_(station), bookmarks_(bookmarks),
      pad_(new ChartNoPad), days_(new QListWidget), files_(new QListWidget), preview_(new PictureBox)
{
    const auto remover = [this](QVBoxLayout *below, const char *text, const char *tip, auto done) {
        auto *button = new QPushButton(text);
        button->setProperty("role", "danger");
        button->setToolTip(tip);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, done);
        below->addWidget(button, 0, Qt::AlignRight);
    };
    QVBoxLayout *days = titled("저장된 일자별 리스트", days_),
                *pictures = titled("타이틀내 사진 미리보기", preview_);
    Theme::mark(files_, "framed", true);
    files_->setFixedHeight(122);
    pictures->addWidget(files_);
    remover(days, "삭  제", "이 일자의 그림 모두", [this] { remove(rows_, "을 모두"); });
    remover(pictures, "삭 제", "선택된 그림", [this] {
        if (const int row = files_->currentRow(); row >= 0)
            remove({rows_[row]}, QString(" 중에 '%1'을(를)").arg(rows_[row].fileName()));
    });
    auto *columns = new QHBoxLayout;
    columns->addWidget(pad_);
    columns->addLayout(days, 3);
    columns->addLayout(pictures, 5);
    body()->addLayout(columns);
    addMain("확 인", [this] { load(); });
    addWayOut("취  소");
    resize(920, 520);
    pad_->setFocus();

    // The lists are never those of another number than the one in the box.
    connect(pad_, &ChartNoPad::edited, days_, &QListWidget::clear);
    connect(pad_, &ChartNoPad::entered, this, [this] {
        listDays();
        days_->setFocus();
    });
    connect(days_, &QListWidget::currentRowChanged, this, &frmChtNoSer::listPictures);
    connect(days_, &QListWidget::itemDoubleClicked, this, &frmChtNoSer::load);
    connect(files_, &QListWidget::currentTextChanged, this,
            [this](const QString &file) { preview_->setPicture(storedPicture(file)); });
}

QString frmChtNoSer::ymd() const
{
    return days_->currentItem() ? days_->currentItem()->data(Qt::UserRole).toString() : QString();
}

void frmChtNoSer::listDays()
{
    days_->clear();
    if (pad_->chtNo().isEmpty()) return;
    days_->addItem("[전체]");
    for (const PictureDay &day : pictureDays(pad_->chtNo()))
        (new QListWidgetItem(dashedYmd(day.ymd) + " : " + day.category, days_))
            ->setData(Qt::UserRole, day.ymd);
    days_->setCurrentRow(0);
}

void frmChtNoSer::listPictures(int line)
{
    files_->clear();
    rows_ = line < 0 ? QList<Class_Capture>() : pictureRows(pad_->chtNo(), ymd());
    for (const Class_Capture &row : rows_) files_->addItem(row.fileName());
    files_->setCurrentRow(0);
}

void frmChtNoSer::remove(const QList<Class_Capture> &rows, const QString &which)
{
    const QString question = "챠트번호 '%1'의 화상자료 일자가 '%2'인 것%3 삭제합니다.";
    const QString day = ymd();
    if (day.isEmpty() || !ask(question.arg(pad_->chtNo(), day, which), "화상자료 삭제")) return;
    if (deleteRows(rows)) station_.forget(rows);
    listDays();
    for (int line = 1; line < days_->count(); ++line)
        if (days_->item(line)->data(Qt::UserRole) == day) days_->setCurrentRow(line);
}

void frmChtNoSer::load()
{
    if (days_->count() == 0) return accept();
    if (ask("확인(Yes) : 비교용으로 북마크에 불러오기\n\n아니오(No) : 환자의 화상 수정상태로 불러오기",
            "환자 화상 불러오기", Answer::Yes)) {
        bookmarks_.BookMark_Search(pad_->chtNo(), ymd());
        emit bookmarked();
    } else if (station_.mayLeave()) {
        station_.loadForEditing({pad_->chtNo(), pad_->name(), QDate::fromString(ymd(), "yyyyMMdd")});
    }
    accept();
}
