#include "chart/slip/frmDrug_Information.h"

#include "chart/slip/marketeddrugs.h"
#include "foundation/codes.h"
#include "foundation/search/itemsearch.h"
#include "foundation/telling.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QApplication>
#include <QCheckBox>
#include <QTabWidget>
#include <QTimer>

using MarketedDrugs::Lines;

namespace
{
class DrugGrid : public SheetView
{
public:
    explicit DrugGrid(const QList<Sheet::Column> &columns)
    {
        setSheet(new Sheet(columns, this));
        setFramed(true);
        setTabKeyNavigation(false);
    }

    void list(const Lines &lines) { sheet()->setTexts(lines); }

    void search(const std::function<Lines()> &find)
    {
        try {
            list(find());
        } catch (const DbError &error) {
            list({});
            setEmptyText({});
            return tell(error.text, {}, Sign::Warning);
        }
        setEmptyText("찾은 자료가 없습니다.");
        if (!sheet()->rows()) return; // the keys stay where the text is corrected
        goTo(1, 1);
        setFocus();
    }
};

// As Tab does: the next word takes the place of the last.
void selectOnClick(QLineEdit *line)
{
    QObject::connect(qApp, &QApplication::focusChanged, line, [line](QWidget *, QWidget *now) {
        if (now == line && QApplication::mouseButtons()) QTimer::singleShot(0, line, &QLineEdit::selectAll);
    });
}

// Fields and switches above what they find.
class DrugPage : public QWidget
{
protected:
    DrugPage(const QList<Sheet::Column> &columns, const QList<QCheckBox *> &switches)
        : layout_(new QVBoxLayout(this)), form_(new Form(4)), switches_(switches),
          found_(new DrugGrid(columns))
    {
        auto *row = new QHBoxLayout;
        row->setSpacing(16);
        for (QCheckBox *check : switches) row->addWidget(check);
        row->addStretch();
        layout_->setContentsMargins(0, 12, 0, 0);
        layout_->setSpacing(8);
        layout_->addWidget(form_);
        layout_->addLayout(row);
        layout_->addWidget(found_, 3);
    }

    void add(const QString &label, QWidget *field)
    {
        const int place = int(fields_.size());
        if (fields_.isEmpty()) setFocusProxy(field);
        fields_ += field;
        form_->add(label, field);
        form_->onEnter(field, [this, place] {
            finishSyllable();
            if (!text(place).isEmpty()) found_->search([&] { return findFrom(place); });
            return false;
        });
        if (auto *line = qobject_cast<QLineEdit *>(field)) selectOnClick(line);
        QWidget *before = field;
        for (QWidget *next : QList<QWidget *>{switches_[0], switches_[1], found_})
            setTabOrder(std::exchange(before, next), next);
    }

    QString text(int field) const
    {
        const auto *line = qobject_cast<QLineEdit *>(fields_[field]);
        return (line ? line->text() : list(field)->currentText()).trimmed();
    }
    QComboBox *list(int field) const { return static_cast<QComboBox *>(fields_[field]); }
    bool isTicked(int which) const { return switches_[which]->isChecked(); }
    virtual Lines findFrom(int field) const = 0;

    QVBoxLayout *layout_;

private:
    Form *form_;
    QList<QWidget *> fields_;
    QList<QCheckBox *> switches_;
    DrugGrid *found_;
};

class MasterPage : public DrugPage
{
public:
    MasterPage()
        : DrugPage({{"약수가코드", 84},
                    {"연합코드", 96},
                    {"한글명칭", 230, Sheet::Text, false, true},
                    {"영문명칭", 230},
                    {"기본분류", 160},
                    {"추가분류", 160},
                    {"확장분류", 170},
                    {"일반분류", 110}},
                   {new QCheckBox("복합조건"), new QCheckBox("자기수가")})
    {
        QStringList classes = ItemClass::texts();
        classes.last() = "63.조제시주의사항";
        add("약수가코드", latin(new QLineEdit));
        add("연합코드", latin(new QLineEdit));
        add("한글명칭", new QLineEdit);
        add("영문명칭", latin(new QLineEdit));
        add("기본분류", new CodeCombo(classes));
        add("추가분류", new CodeCombo(PriceType::texts()));
        add("확장분류", new CodeCombo(FeeModifier::texts()));
        add("일반분류", new CodeCombo(ReceiptGroup::texts()));
    }

private:
    enum Field { Code, ClaimCode, Korean, English, Class, Type, Modifier, Receipt };
    enum Switch { Combined, OwnMaster };

    ItemSearch::Conditions conditionsFrom(int from) const
    {
        const auto counts = [&](int field) { return field == from || (isTicked(Combined) && field <= Type); };
        const auto typed = [&](int field) { return counts(field) ? text(field) : QString(); };
        const auto chosen = [&](int field) { return counts(field) ? list(field)->currentIndex() : 0; };
        return {.code = typed(Code),
                .claimCode = from == ClaimCode ? text(ClaimCode) : QString(),
                .name = typed(Korean),
                .itemClass = chosen(Class),
                .priceType = chosen(Type),
                .koreanNames = true,
                .english = typed(English),
                .claimCodeFrom = typed(ClaimCode),
                .modifier = chosen(Modifier),
                .receiptGroup = chosen(Receipt),
                .most = 500};
    }

    Lines findFrom(int field) const override
    {
        Lines lines;
        const ItemSearch master(isTicked(OwnMaster) ? ItemSearch::OfTheClinic : ItemSearch::Full);
        for (const ItemSearch::Item &item : master.find(conditionsFrom(field)))
            lines += {item.code,
                      item.claimCode,
                      item.korean,
                      item.english,
                      list(Class)->itemText(item.itemClass),
                      list(Type)->itemText(item.priceType),
                      list(Modifier)->itemText(item.modifier),
                      list(Receipt)->itemText(item.receiptGroup)};
        return lines;
    }
};

class MarketPage : public DrugPage
{
public:
    MarketPage()
        : DrugPage({{"약제코드", 80},
                    {"연합코드", 92},
                    {"약제 명칭", 200},
                    {"제약회사명", 110},
                    {"단위", 60},
                    {"단가", 64, Sheet::Amount},
                    {"약제분류", 150},
                    {"성분코드", 96},
                    {"제형분류", 64},
                    {"성분", 40, Sheet::Number},
                    {"성분명", 240, Sheet::Text, false, true},
                    {"약제코드", 80},
                    {"연합코드", 92},
                    {"약제명칭", 200},
                    {"제약회사", 110}},
                   {checkBox("+", "복합조건"), checkBox("*", "앞부분만 같아도 찾기")}),
          single_(new DrugGrid(ingredientColumns("단일 성분코드"))),
          combined_(new DrugGrid(ingredientColumns("복합 성분코드"))),
          forms_(new DrugGrid({{"제형코드", 60}, {"제형분류 명칭", 90, Sheet::Text, false, true}})),
          classes_(new DrugGrid({{"분류코드", 60}, {"약제분류 명칭", 90, Sheet::Text, false, true}}))
    {
        add("약제코드", latin(new QLineEdit));
        add("연합코드", latin(new QLineEdit));
        add("약제명칭", new QLineEdit);
        add("성분코드", latin(new QLineEdit));
        add("성분명", new QLineEdit);
        for (const char *label : {"제약회사", "약제분류", "제형분류"}) {
            auto *choices = new ListField;
            choices->setEditable(true);
            choices->setInsertPolicy(QComboBox::NoInsert);
            choices->setCompleter(nullptr); // the beginning of a name is a condition too
            choices->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
            add(label, choices);
        }
        auto *lists = new QHBoxLayout;
        lists->setSpacing(8);
        lists->addWidget(single_, 46);
        lists->addWidget(combined_, 46);
        lists->addWidget(forms_, 16);
        lists->addWidget(classes_, 21);
        layout_->addLayout(lists, 2);
    }

    void loadOnce()
    {
        if (std::exchange(loaded_, true)) return;
        telling([&] {
            const Reading reading;
            single_->list(MarketedDrugs::singleIngredients());
            combined_->list(MarketedDrugs::combinedIngredients());
            for (int row = 1; row <= combined_->sheet()->rows(); ++row)
                combined_->sheet()->join(row, NameAndContent, 2);
            const Lines forms = MarketedDrugs::dosageForms();
            forms_->list(forms);
            for (const QStringList &form : forms) list(MarketedDrugs::DosageForm)->addItem(form.join(' '));
            const Lines classes = MarketedDrugs::classes();
            classes_->list(classes);
            for (const QStringList &drugClass : classes)
                list(MarketedDrugs::Class)->addItem(drugClass.last());
            list(MarketedDrugs::Maker)->addItems(MarketedDrugs::makers());
        });
        for (int field = MarketedDrugs::Maker; field < MarketedDrugs::fieldCount; ++field)
            list(field)->setCurrentIndex(-1);
    }

private:
    enum Switch { Combined, Beginnings };
    static constexpr int NameAndContent = 4; // one text in the list of combined ingredients

    static QCheckBox *checkBox(const QString &sign, const QString &meaning)
    {
        return new QCheckBox(QString("%1  %2").arg(sign, meaning));
    }

    static QList<Sheet::Column> ingredientColumns(const QString &code)
    {
        return {{code, 92},
                {"투여경로", 60},
                {"제형분류", 60},
                {"성분명", 120, Sheet::Text, false, true},
                {"함량", 76}};
    }

    Lines findFrom(int from) const override
    {
        MarketedDrugs::Conditions conditions{.wholeValues = !isTicked(Combined) && !isTicked(Beginnings)};
        for (int field = 0; field < MarketedDrugs::fieldCount; ++field)
            if (field == from || isTicked(Combined)) conditions.texts[field] = text(field);
        return MarketedDrugs::find(conditions);
    }

    DrugGrid *single_, *combined_, *forms_, *classes_;
    bool loaded_ = false;
};
} // namespace

frmDrug_Information::frmDrug_Information(QWidget *parent) : Dialog("Drug Information", parent)
{
    auto *tabs = new QTabWidget;
    auto *market = new MarketPage;
    tabs->addTab(new MasterPage, "병원에 등록된 자료");
    tabs->addTab(market, "약품정보 모음집");
    const int wayOut = tabs->addTab(new QWidget, "종  료");
    connect(tabs, &QTabWidget::tabBarClicked, this, [=, this](int tab) {
        if (tab == wayOut) reject();
    });
    connect(tabs, &QTabWidget::currentChanged, this, [=, shown = 0](int tab) mutable {
        // Keys and wheel only turn from one page to the other.
        if (tab == wayOut) return tabs->isVisible() ? tabs->setCurrentIndex(1 - shown) : void();
        shown = tab;
        if (tabs->widget(tab) == market) market->loadOnce();
        tabs->widget(tab)->setFocus(Qt::TabFocusReason);
    });
    body()->addWidget(tabs);
    resize(1350, 700);
    move(0, 0);
    tabs->widget(0)->setFocus();
}
