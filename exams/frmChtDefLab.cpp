#include "exams/frmChtDefLab.h"

#include "foundation/records/age.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/sheetview.h"

frmChtDefLab::frmChtDefLab()
    : ExamPane("기초검사"), sheet_({{"날짜", 84, Sheet::Latin, false, true},
                                    {"키 cm", 50, Sheet::Number, true},
                                    {"체중 kg", 56, Sheet::Number, true}})
{
    auto *view = new SheetView(&sheet_);
    view->setEmptyText("환자를 찾으면 키와 체중이 나옵니다.");
    setContent(view);
    // The next number must land neither on an earlier day nor, typed again, in the other column.
    view->walk = [view](int row, int column, bool back) {
        view->goTo(row, back || column == Day ? Height : Weight);
    };
    connect(&sheet_, &Sheet::edited, this, [this, view](int row, int column) { store(*view, row, column); });
    connect(this, &Pane::activated, view, [this, view] {
        if (QApplication::mouseButtons()) return;
        for (int row = 1; row <= sheet_.rows(); ++row)
            if (days_[row - 1].Rec_Ymd == patient().ymd) view->goTo(row, Height);
    });
}

void frmChtDefLab::read()
{
    days_.clear();
    try {
        if (!patient().isNobody()) {
            days_ = Measurement::all(patient().chtNo);
            const auto place = std::ranges::find_if(
                days_, [this](const Measurement &day) { return day.Rec_Ymd.text() <= patient().ymd; });
            if (place == days_.end() || place->Rec_Ymd != patient().ymd)
                days_.emplace(place)->Rec_Ymd = patient().ymd;
        }
    } catch (const DbError &error) {
        tell(error.text, name(), Sign::Warning);
    }
    const auto shown = [](float value) { return value > 0 ? QString::number(value) : QString(); };
    sheet_.setRows(int(days_.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const Measurement &day = days_[row - 1];
        sheet_.setText(row, Day, dashedYmd(day.Rec_Ymd));
        sheet_.setText(row, Height, shown(day.Rec_Height));
        sheet_.setText(row, Weight, shown(day.Rec_Weight));
        sheet_.setBold(row, day.Rec_Ymd == patient().ymd);
    }
}

void frmChtDefLab::store(SheetView &view, int row, int column)
{
    const std::optional<float> value = Measurement::parse(sheet_.text(row, column));
    const QString ymd = days_[row - 1].Rec_Ymd;
    const int months = AgeMonths(patient().residentNumber, ymd), heaviest = 15 + months;
    const bool isWeight = column == Height && value > 0.f && value < 25.f; // typed where the keys stand first
    const auto set = [&] {
        if (!value) throw Failure("키와 체중은 0보다 크고 1000보다 작은 숫자로 입력하세요.");
        if (isWeight) throw Failure("키는 25 cm 이상으로 입력하세요. 체중은 오른쪽 칸입니다.");
        if (column == Weight && months >= 0 && *value > heaviest) // a dose would follow it
            throw Failure(
                QString("이 나이의 체중은 %1 kg 이하로 입력하세요. 소수점을 확인하세요.").arg(heaviest));
        Measurement::set(patient().chtNo, ymd,
                         column == Height ? &Measurement::Rec_Height : &Measurement::Rec_Weight, *value);
    };
    const bool isStored = telling(set, name());
    read();
    if (!isStored) view.refuse(isWeight ? SheetView::GivenUp : SheetView::Marked);
}
