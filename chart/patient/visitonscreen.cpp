#include "chart/patient/visitonscreen.h"

#include "foundation/record.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <QScopedValueRollback>

// Orders and diagnoses are stored by the doctor, everything else at once.
bool VisitOnScreen::mayLeave() const
{
    return !visit.isOpen() || !visit.changed() ||
           ask(QString("'%1' 환자의 챠트를 저장하지 않았습니다.\n\n저장하지 않고 넘어갈까요?")
                   .arg(visit.patient.Rec_Name.text()),
               "챠트저장", Answer::No, Sign::Warning);
}

VisitOnScreen::Opening VisitOnScreen::open(const QString &chtNo, const QDate &day)
{
    // A visit may ask a question while it opens; no second one opens meanwhile.
    if (opening_ || !mayLeave()) return Refused;
    const QScopedValueRollback one(opening_, true);
    try {
        const auto screens = isProtected ? Visit::Screens::Protected : Visit::Screens::Open;
        Visit found = Visit::open(chtNo, day.toString("yyyyMMdd"), screens);
        if (!found.isOpen()) return Unknown;
        visit = std::move(found);
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return Refused;
    }
    emit opened();
    return Opened;
}

bool VisitOnScreen::close()
{
    if (opening_ || !mayLeave()) return false;
    visit = {};
    emit opened();
    return true;
}

bool VisitOnScreen::store(HistoryNote note)
{
    const bool isNew = note.no == 0;
    if (!visit.isOpen() || (isNew && note.text.trimmed().isEmpty())) return false;
    while (true) {
        try {
            note.store();
            break;
        } catch (const DbError &error) {
            const bool isTooLong = ByteLen(note.text.trimmed()) > HistoryNote::mostBytes;
            if (isTooLong) tell(error.text, "History", Sign::Warning);
            if (isTooLong || !askRetry(error.number, error.text,
                                       " History를 저장하지 못하였습니다. 다시 저장 할까요?", "저장에러"))
                return false;
        }
    }
    QList<HistoryNote> &notes = visit.notes;
    const auto old = std::find_if(notes.begin(), notes.end(), [&](const HistoryNote &other) {
        return !isNew && other.ymd == note.ymd && other.no == note.no;
    });
    note.text = note.text.trimmed();
    if (old == notes.end())
        notes += note;
    else if (note.text.isEmpty())
        notes.erase(old);
    else
        *old = note;
    emit notesChanged();
    return true;
}
