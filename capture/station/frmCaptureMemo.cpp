#include "capture/station/frmCaptureMemo.h"

#include "capture/categories.h"
#include "capture/station/sidewindow.h"
#include "look/form.h"

#include <QPlainTextEdit>
#include <QPushButton>

frmCaptureMemo::frmCaptureMemo(CaptureSlots &station, int slot, QWidget *parent)
    : Dialog("화상별 소견서 등록", parent), title_(nameCombo()), large_(nameCombo()), small_(nameCombo())
{
    auto *findings = new QPlainTextEdit(station.at(slot).memo), *stock = new QPlainTextEdit;
    findings->setTabChangesFocus(true);
    stock->setTabChangesFocus(true);
    title_->setEditText(station.at(slot).title);
    refillNames();
    connect(small_, &QComboBox::textActivated, this,
            [stock](const QString &name) { stock->setPlainText(stockText(name)); });

    const auto button = [this](const char *text, std::function<bool()> change) {
        auto *made = new QPushButton(text);
        made->setAutoDefault(false);
        connect(made, &QPushButton::clicked, this, [this, change] {
            if (change()) refillNames();
        });
        return made;
    };
    const auto remover = [&button](const char *text, Class_Capture::Kind kind, QComboBox *names) {
        QPushButton *made = button(text, [kind, names] {
            return deleteCategory(kind, names->currentText()) && (names->clearEditText(), true);
        });
        made->setProperty("role", "danger");
        return made;
    };
    const auto row = [](QComboBox *names, QPushButton *save, QPushButton *remove) {
        auto *all = new QWidget;
        auto *line = new QHBoxLayout(all);
        line->setContentsMargins(0, 0, 0, 0);
        line->setSpacing(4);
        line->addWidget(names, 1);
        line->addWidget(save);
        line->addWidget(remove);
        return all;
    };

    auto *own = new Form, *library = new Form;
    own->add("분    류", title_);
    library->add("대 분 류",
                 row(large_,
                     button("대분류 저장", [this] { return saveLargeCategory(large_->currentText()); }),
                     remover("대분류 삭제", Class_Capture::LargeCategory, large_)));
    library->add(
        "소 분 류",
        row(small_,
            button("소분류 저장",
                   [this] { return saveSmallCategory(small_->currentText(), large_->currentText()); }),
            remover("소분류 삭제", Class_Capture::SmallCategory, small_)));
    body()->addLayout(titled("화상관련 소견 내용", findings), 1);
    body()->addWidget(own);
    QVBoxLayout *texts = titled("견    본", stock);
    texts->insertWidget(1, library);
    texts->addWidget(
        button("견본  저장",
               [this, stock] { return saveStockText(small_->currentText(), stock->toPlainText()); }),
        0, Qt::AlignRight);
    body()->addLayout(texts, 1);
    addMain("종 료", [this, &station, slot, findings] {
        station.setFindings(slot, findings->toPlainText(), title_->currentText());
        accept();
    });
    addWayOut("취소 (Esc)");
    findings->setFocus();
    findings->moveCursor(QTextCursor::End);
    resize(520, 560);
    move(parent->x(), parent->y() + 74); // the slots stay in view
}

void frmCaptureMemo::refillNames()
{
    const QStringList small = categoryNames(Class_Capture::SmallCategory);
    refill(title_, small);
    refill(small_, small);
    refill(large_, categoryNames(Class_Capture::LargeCategory));
}
