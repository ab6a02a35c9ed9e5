#include "reception/registration/frmPost_Search.h"

#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "reception/registration/homekey.h"

#include <QPushButton>
#include <QVBoxLayout>

frmPost_Search::frmPost_Search(const QString &words, QWidget *parent)
    : Dialog("우편번호 관리", parent),
      sheet_({{"자기코드", 84}, {"우편번호", 76}, {"주 소", 240, Sheet::Text, false, true}}),
      found_(new SheetView(&sheet_)), entry_(new Form(2)), postcode_(whole(new DashedField(3, 6))),
      ownCode_(whole(latin(new QLineEdit))), line1_(new QLineEdit), line2_(new QLineEdit)
{
    auto *searches = new Form(2);
    const QStringList labels{"자기코드", "우편번호", "주 소"};
    for (const auto by : {Postcodes::OwnCode, Postcodes::Postcode, Postcodes::Words}) {
        auto *field = by == Postcodes::Words ? new QLineEdit : whole(latin(new QLineEdit));
        searches->add(labels[by], field, by == Postcodes::Words ? 2 : 1);
        searches->onEnter(field, [this, field, by] {
            search(by, by == Postcodes::Words ? field->text().trimmed() : withoutDashes(field->text()));
            return false;
        });
        if (by == Postcodes::Words) {
            field->setText(words);
            searches->setFocusProxy(field);
        }
    }
    found_->setFramed(true);
    found_->setMinimumHeight(300);
    connect(found_, &SheetView::cellChosen, this, &frmPost_Search::pick);
    connect(found_, &SheetView::cellClicked, this, &frmPost_Search::edit);

    entry_->add("자기코드", ownCode_);
    entry_->add("우편번호", postcode_);
    entry_->add("주 소 1", line1_, 2);
    entry_->add("주 소 2", line2_, 2);
    entry_->onEnter(ownCode_, [this] {
        if (!ownCode_->text().trimmed().isEmpty()) showCode(ownCode_->text().trimmed());
        return true;
    });
    entry_->onEnter(postcode_, [this] { return takePostcode(), true; });
    connect(line1_, &QLineEdit::textEdited, postcode_, [this] { postcode_->setModified(false); });
    const Class_Post widths;
    limitBytes(ownCode_, widths.Rec_Code.width());
    for (QLineEdit *line : {line1_, line2_}) limitBytes(line, widths.Rec_Name.width());

    body()->addWidget(searches);
    body()->addWidget(found_, 1);
    body()->addWidget(entry_);
    addButton("저장(Insert)", [this] { save(); });
    addButton("Clear(Home)", [this] { clear(); });
    addButton("삭제(F12)", [this] { remove(); })->setProperty("role", "danger");
    addWayOut("종료(Esc)");
    for (QPushButton *button : findChildren<QPushButton *>()) button->setAutoDefault(false);
    for (QLineEdit *field : findChildren<QLineEdit *>()) HomeKey::passOn(field);
    resize(560, 640);

    if (words.isEmpty())
        searches->setFocus();
    else
        search(Postcodes::Words, words);
}

void frmPost_Search::search(Postcodes::By by, const QString &text)
{
    QList<Postcodes::Address> addresses;
    try {
        addresses = Postcodes::search(by, text);
    } catch (const DbError &error) {
        tell(error.text);
    }
    sheet_.beginFill();
    sheet_.setRows(0);
    sheet_.setRows(int(addresses.size()));
    for (int i = 0; i < addresses.size(); ++i) {
        const Postcodes::Address &address = addresses[i];
        const QString postcode = address.postcode;
        sheet_.setText(i + 1, 1, address.ownCode);
        sheet_.setText(i + 1, 2, postcode.size() == 6 ? postcode.left(3) + '-' + postcode.mid(3) : postcode);
        sheet_.setText(i + 1, 3, address.ownCode.isEmpty() ? address.line1 : address.line2);
    }
    sheet_.endFill();
    found_->setEmptyText("찾은 주소가 없습니다.");
    if (addresses.isEmpty()) return;
    found_->goTo(1, 1);
    found_->setFocus();
}

static QString codeOf(const Sheet &sheet, int row)
{
    const QString own = sheet.text(row, 1);
    return own.isEmpty() ? sheet.text(row, 2).remove('-') : own;
}

void frmPost_Search::pick(int row)
{
    picked_ = codeOf(sheet_, row);
    accept();
}

// ---- the table of codes

void frmPost_Search::edit(int row)
{
    clear();
    showCode(codeOf(sheet_, row));
}

void frmPost_Search::showCode(const QString &code)
{
    const auto address = Postcodes::resolve(code);
    if (!address) return;
    const bool isKnown = !address->ownCode.isEmpty() || !address->line1.isEmpty();
    if (!isKnown && code.size() != 6) return; // a new own code
    ownCode_->setText(address->ownCode);
    postcode_->setValue(address->postcode);
    line1_->setText(address->line1);
    line2_->setText(address->line2);
}

Postcodes::Address frmPost_Search::typed() const
{
    return {ownCode_->text().remove('-').trimmed(), postcode_->value(), line1_->text().trimmed(),
            line2_->text().trimmed()};
}

// The first line is the postcode's own. False when the table can't be read.
bool frmPost_Search::takePostcode()
{
    if (!postcode_->isModified()) return true;
    const auto address = Postcodes::resolve(postcode_->value());
    if (!address) return false;
    postcode_->setModified(false);
    line1_->setText(address->line1);
    return true;
}

void frmPost_Search::save()
{
    if (!takePostcode()) return;
    const Postcodes::Address address = typed();
    if (address.ownCode.size() == 6) // would be read as a postcode
        return entry_->setWrong(ownCode_, "자기코드는 여섯 자리가 될 수 없습니다.");
    if (Postcodes::save(address)) clear();
}

void frmPost_Search::clear()
{
    for (QLineEdit *field : {ownCode_, static_cast<QLineEdit *>(postcode_), line1_, line2_}) field->clear();
    ownCode_->setFocus();
}

void frmPost_Search::remove()
{
    const Postcodes::Address address = typed();
    if (!address.ownCode.isEmpty() &&
        ask(QString("자기코드 '%1'을(를) 삭제합니다.").arg(address.ownCode), "자기코드 삭제"))
        Postcodes::remove(address.ownCode);
    if (!address.postcode.isEmpty() &&
        ask(QString("우편번호 '%1'을(를) 삭제합니다.").arg(address.postcode), "우편번호 삭제"))
        Postcodes::remove(address.postcode);
}
