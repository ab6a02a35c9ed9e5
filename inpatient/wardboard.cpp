#include "inpatient/wardboard.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "foundation/typedtext.h"
#include "platform/printing/sheetprint.h"

static const int setupRows = 500;

static QList<Sheet::Column> boardColumns(bool typed)
{
    return {{"호실", 48, Sheet::Text, typed},
            {"침구", 40, Sheet::Latin, typed},
            {"환자성명", 74},
            {"입원시작일자", 88},
            {"담당의", 56},
            {"담당간호원", 72},
            {"보험구분", 60},
            {"챠트번호", 64, Sheet::Text, false, true},
            {"보호자성명", 90, Sheet::Text, typed},
            {"연락처", 120, Sheet::Latin, typed},
            {"주상병", 100, Sheet::Text, typed},
            {"주수술", 90, Sheet::Text, typed},
            {"메모", 260, Sheet::Text, typed, true}};
}

static Database ward(Database::Mode mode = Database::ReadOnly)
{
    return Database(Settings::current().Path_IpInf, mode);
}

WardBoard::WardBoard() : sheet(boardColumns(false)) {}

// ---- reading

void WardBoard::load()
{
    const Reading reading;
    beds_.clear();
    showBeds(false);
    QList<Bed> beds;
    for (Rows row =
             ward().rows("select * from {ipinf} where Code = ? order by IpBil, Iproom", {Bed::bedCode});
         row.next();)
        beds.emplace_back().load(row);
    beds_ = beds;
    showBeds(false);
    showPatients();
}

void WardBoard::showBeds(bool forSetup)
{
    isInSetup_ = forSetup;
    free_.reset();
    sheet.setColumns(boardColumns(forSetup));
    sheet.beginFill();
    sheet.clear();
    sheet.setRows(int(beds_.size()) + (forSetup ? setupRows : 0));
    for (int row = 1; row <= beds_.size(); ++row) {
        Bed &bed = beds_[row - 1];
        const bool beginsRoom = row == 1 || bed.Rec_Room != beds_[row - 2].Rec_Room;
        if (forSetup || beginsRoom) sheet.setText(row, Room, bed.Rec_Room);
        sheet.setText(row, BedName, bed.Rec_Bed);
        for (int note = 0; note < Bed::Notes; ++note) sheet.setText(row, FirstNote + note, bed.note(note));
    }
    sheet.endFill();
}

void WardBoard::showPatients()
{
    static const QStringList insurances{"일반", "보험", "자보", "자보",  "산재",
                                        "산재", "공상", "공상", "보호1", "보호2"};
    free_.reset();
    troubles_.clear();
    QHash<QString, int> freeRows;
    QHash<QString, Admission> taken;
    for (int row = 1; row <= beds_.size(); ++row) {
        for (int column = Patient; column <= ChtNo; ++column) sheet.setText(row, column, {});
        freeRows[beds_[row - 1].Rec_Key->toUpper()] = row;
    }
    if (beds_.isEmpty()) return;

    // Of one that is claimed in several months, each with a record, only the last is marked at the end.
    const QString present =
        "tn1 = 0 and not exists (select 1 from {ipinf} later where later.Code = ipinf.Code"
        " and later.inil = ipinf.inil and later.no > ipinf.no and later.tn1 = 1) order by inil, Key";
    for (const Admission &stay : admissionsWhere(ward(), present)) {
        const QString bed = Bed(stay.Rec_Room, stay.Rec_Bed).Rec_Key;
        const int row = stay.holdsBed() ? freeRows.take(bed) : 0;
        if (row)
            taken[bed] = stay;
        else if (stay.holdsBed() && !(stay.Rec_Room->isEmpty() && stay.Rec_Bed->isEmpty()))
            nameTrouble(stay, taken.value(bed));
        if (!row || (ownOnly && stay.Rec_Drnm != Setup(Setting::DoctorName))) continue;
        sheet.setText(row, Patient, stay.Rec_Nm);
        sheet.setText(row, Admitted, dashedYmd(stay.Rec_Inil));
        sheet.setText(row, Doctor, stay.Rec_Drnm);
        sheet.setText(row, Nurse, stay.Rec_Nursenm);
        sheet.setText(row, Insurance, insurances.value(stay.Rec_Bun));
        sheet.setText(row, ChtNo, stay.Rec_Code);
    }
    free_ = int(freeRows.size());
}

// A bed has room for one, but both may hold it by mistake. Who has a stay for each month's claim has one bed.
void WardBoard::nameTrouble(const Admission &stay, const Admission &there)
{
    const QString bed = stay.Rec_Room + ' ' + stay.Rec_Bed;
    if (there.Rec_Code->isEmpty())
        troubles_[stay.Rec_Code] = "없는 침구: " + bed;
    else if (there.Rec_Code != stay.Rec_Code) {
        troubles_[stay.Rec_Code] = "침구 겹침: " + bed + ' ' + there.Rec_Nm;
        troubles_[there.Rec_Code] = "침구 겹침: " + bed + ' ' + stay.Rec_Nm;
    }
}

QString WardBoard::troubleOf(const QString &chtNo) const { return troubles_.value(chtNo); }

int WardBoard::rowOf(const QString &chtNo) const
{
    for (int row = 1; row <= sheet.rows(); ++row)
        if (sheet.text(row, ChtNo) == chtNo) return row;
    return 0;
}

QString WardBoard::caption() const
{
    return free_ ? QString(" 입원병실정보[여유병실 : %1]").arg(*free_) : " 입원병실 정보";
}

Printout WardBoard::printout() const
{
    Sheet used(boardColumns(false)); // without the empty rows of a setup
    for (int row = 1; row <= sheet.rows(); ++row) {
        if (row > beds_.size() && sheet.text(row, Room).isEmpty()) continue;
        used.setRows(used.rows() + 1);
        for (int column = 1; column <= sheet.columns(); ++column)
            used.setText(used.rows(), column, sheet.text(row, column));
    }
    return SheetPrint{.sheet = &used, .title = caption().trimmed(), .landscape = true}.printout();
}

// ---- the setup

void WardBoard::beginSetup()
{
    load();
    showBeds(true);
    showPatients();
}

Bed WardBoard::typedBed(int row) const
{
    Bed bed(sheet.text(row, Room), sheet.text(row, BedName));
    for (int note = 0; note < Bed::Notes; ++note)
        bed.note(note) = sheet.text(row, FirstNote + note).toUpper();
    return bed;
}

void WardBoard::store(int row, int column)
{
    const QString typed = sheet.text(row, column).trimmed().toUpper();
    Bed bed = row <= beds_.size() ? beds_[row - 1] : Bed();
    Text &field = column == Room      ? bed.Rec_Room
                  : column == BedName ? bed.Rec_Bed
                                      : bed.note(column - FirstNote);
    needRoom(typed, field);
    QString shown = field;
    if (row > beds_.size() || column < FirstNote)
        shown = typed; // saved with the layout
    else
        storeOver(shown, typed, [&](const QString &before) -> std::optional<QString> {
            const Database database = ward(Database::Shared);
            Transaction step(database);
            Bed stored;
            if (!stored.load(database, {bed.Rec_Key.text()})) return {};
            Text &note = stored.note(column - FirstNote);
            if (note.text() != before && note.text() != typed) return note.text();
            note = typed;
            stored.store(database);
            step.commit();
            return {};
        });
    sheet.setText(row, column, shown);
    if (column < FirstNote) return;
    field = shown;
    if (row <= beds_.size()) beds_[row - 1] = bed;
}

bool WardBoard::isLayoutTyped() const
{
    if (!isInSetup_) return false;
    for (int row = 1; row <= sheet.rows(); ++row) {
        const Bed stored = row <= beds_.size() ? beds_[row - 1] : Bed();
        if (sheet.text(row, Room) != stored.Rec_Room || sheet.text(row, BedName) != stored.Rec_Bed)
            return true;
    }
    return false;
}

// The notes of the stored beds are stored as they are typed, here and at other computers, and a bed may have
// got another name. What others have added since stays.
void WardBoard::saveLayout()
{
    if (!isInSetup_) return;
    {
        const Database database = ward(Database::Shared);
        Transaction step(database);
        QList<Bed> beds;
        for (int row = 1; row <= sheet.rows(); ++row) {
            Bed bed = typedBed(row);
            if (Bed stored; row <= beds_.size() && stored.load(database, {beds_[row - 1].Rec_Key.text()}))
                for (int note = 0; note < Bed::Notes; ++note) bed.note(note) = stored.note(note).text();
            if (!bed.Rec_Room->isEmpty()) beds += bed;
        }
        for (const Bed &bed : std::as_const(beds_))
            database.run("delete from {ipinf} where Key = ?", {bed.Rec_Key.text()});
        for (const Bed &bed : std::as_const(beds)) bed.store(database);
        step.commit();
    }
    beginSetup();
}
