#include "reception/registration/familytree.h"

#include "foundation/codes.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "foundation/typedtext.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

#include <numeric>

static QList<Sheet::Column> columns(bool editable)
{
    return {{"관계", 78, Sheet::Choice, editable, false, Relationship::texts()},
            {"챠트번호", 104, Sheet::Latin, editable},
            {"성명", 80, Sheet::Text, editable},
            {"주민번호", 116, Sheet::Latin, editable},
            {"전달사항", 120, Sheet::Text, editable, true},
            {"메모", 120, Sheet::Text, editable},
            {"전챠트번호", 0}};
}

FamilyTree::FamilyTree(std::function<Registration()> onForm)
    : sheet(columns(true)), onForm_(std::move(onForm))
{
}

void FamilyTree::setEditable(bool on) { sheet.setColumns(columns(on)); }

qint64 FamilyTree::owed() const { return std::accumulate(unpaid_.begin(), unpaid_.end(), qint64(0)); }

qint64 FamilyTree::owedBy(const QString &chtNo) const { return std::max<qint64>(0, unpaid_.value(chtNo)); }

void FamilyTree::show(int row, const Class_Person &member)
{
    sheet.setText(row, Relation, Relationship::texts().value(member.Rec_JoHap_Fm(5)));
    sheet.setText(row, ChartNo, member.Rec_ChtNo);
    sheet.setText(row, Name, member.Rec_Name);
    sheet.setText(row, ResidentNumber, dashedId(member.Rec_Id));
    sheet.setText(row, Message, member.Rec_Mv);
    sheet.setText(row, Memo, member.Rec_Mm);
    sheet.setText(row, StoredNo, member.Rec_ChtNo);
    members_[member.Rec_ChtNo] = member;
}

QString FamilyTree::search()
{
    const QString insured = onForm_().patient.Rec_Pid;
    sheet.clear();
    unpaid_.clear();
    if (insured.isEmpty()) return {};
    QString failure;
    QStringList chtNos;
    try {
        const Database people(Settings::current().Path_Person);
        for (Rows row = people.rows("select * from {person} where Pid = ? order by fm5, Code", {insured});
             row.next();) {
            Class_Person member;
            member.load(row);
            member.Finded = true;
            sheet.setRows(sheet.rows() + 1);
            show(sheet.rows(), member);
            chtNos += member.Rec_ChtNo;
        }
        unpaid_ = unpaidAmounts(chtNos);
    } catch (const DbError &error) {
        failure = error.text;
    }
    sheet.setRows(sheet.rows() + 1); // for a new relative
    return failure;
}

void FamilyTree::typed(int row, int column)
{
    const QString text = sheet.text(row, column);
    const Class_Person columns;
    switch (column) {
    case ChartNo: return chartNoTyped(row);
    case Name: return needRoom(text, columns.Rec_Name);
    case ResidentNumber: return sheet.setText(row, column, dashedId(withoutDashes(text)));
    case Message: return needRoom(text, columns.Rec_Mv);
    case Memo: return needRoom(text, columns.Rec_Mm);
    }
}

void FamilyTree::chartNoTyped(int row)
{
    const QString typed = withoutDashes(sheet.text(row, ChartNo));
    Class_Person member;
    member.DbPath = Settings::current().Path_Person;
    member.FindItem = typed;
    if (!typed.isEmpty() && !member.Find()) return;
    const QString relation = sheet.text(row, Relation);
    show(row, member);
    if (member.Finded && member.Rec_Pid == onForm_().patient.Rec_Pid) return;
    sheet.setText(row, Relation, relation); // to this family, whoever insured him before
    if (member.Finded || typed.isEmpty() || !hasOnlyDigits(typed)) return;
    // Nobody yet. Whole resident numbers are chart numbers too.
    sheet.setText(row, ChartNo, typed);
    if (typed.size() == 13) sheet.setText(row, ResidentNumber, dashedId(typed));
}

bool FamilyTree::isPatientOnForm(int row) const
{
    return isStored(row) && sheet.text(row, StoredNo) == onForm_().patient.Rec_ChtNo;
}

QStringList FamilyTree::unsaved() const
{
    QStringList names;
    for (int row = 1; row <= sheet.rows(); ++row)
        if (const QString name = sheet.text(row, Name).trimmed(); !name.isEmpty() && !isStored(row))
            names += name;
    return names;
}

// A newborn's is completed when it is known.
static bool acceptsNumber(const Class_Person &person, const QString &number)
{
    if (number.isEmpty() || person.Rec_Id->isEmpty() || person.Rec_Id == number) return !number.isEmpty();
    return ask(QString("%1 %2\n주민번호를 바꿀까요?\n\n'%3' → '%4'")
                   .arg(person.Rec_ChtNo, person.Rec_Name, dashedId(person.Rec_Id), dashedId(number)),
               "주민번호 확인");
}

Registration::Result FamilyTree::save(int row, Registration &relative)
{
    const Registration from = onForm_();
    const QString name = sheet.text(row, Name).trimmed();
    Class_Person &person = relative.patient;
    if (isStored(row)) {
        relative.open(members_.value(sheet.text(row, StoredNo)));
        // A name typed over another patient's is somebody else; names are corrected on the form.
        if (person.Rec_Name != name) return {false, false, Registration::offerOwner(person)};
    } else {
        relative.proposeNumber();
        if (const QString typed = withoutDashes(sheet.text(row, ChartNo)); !typed.isEmpty())
            person.Rec_ChtNo = typed;
        person.Rec_Name = name;
        person.Rec_Ymd = Clock::ymd();
        relative.history = from.history;
    }
    if (sheet.text(row, Relation).isEmpty()) { // else a child would be insured himself
        tell(QString("'%1'의 관계를 고르세요.").arg(name));
        return {};
    }
    const QString number = withoutDashes(sheet.text(row, ResidentNumber));
    if (acceptsNumber(person, number)) person.Rec_Id = number;
    person.Rec_Mv = sheet.text(row, Message);
    person.Rec_Mm = sheet.text(row, Memo);

    person.Rec_Pid = from.patient.Rec_Pid;
    person.Rec_Post = from.patient.Rec_Post;
    person.Rec_Addr1 = from.patient.Rec_Addr1;
    person.Rec_Addr2 = from.patient.Rec_Addr2;
    person.Rec_Tel = from.patient.Rec_Tel;
    for (const int i : {Class_Person::MutualAidCode, Class_Person::MutualAidName, Class_Person::SecondTel})
        person.Rec_Tt(i) = from.patient.Rec_Tt(i);
    for (int i = 1; i <= 5; ++i) person.Rec_Gb(i) = from.patient.Rec_Gb(i);
    const Entitlement family = Entitlement::of(from.patient, 5);
    if (!family.insurer.isEmpty() || relative.history(5).insurer.isEmpty()) relative.history.enter(family);
    Entitlement inForce = relative.history(5);
    inForce.relation = int(leadingNumber(sheet.text(row, Relation)));
    inForce.into(person, 5);

    const Registration::Result result = relative.save();
    if (!result.saved) return result;
    show(row, person);
    if (row == sheet.rows()) sheet.setRows(row + 1);
    return result;
}

// His department is the form's, and so are the questions: chart and desk differ in both.
Registration FamilyTree::nobodyYet() const
{
    Registration relative = onForm_();
    relative.clear();
    return relative;
}

Registration::Result FamilyTree::save(int row)
{
    Registration relative = nobodyYet();
    return save(row, relative);
}

bool FamilyTree::takeOut(int row)
{
    Class_Person member;
    member.DbPath = Settings::current().Path_Person;
    member.FindItem = sheet.text(row, StoredNo);
    if (member.FindItem.isEmpty() || !member.Find()) return false;
    member.Rec_Pid = QString();
    return !member.Finded || member.Insert();
}

Registration::Result FamilyTree::receive(int row)
{
    Registration relative = nobodyYet();
    Registration::Result result;
    if (isStored(row))
        result.saved = relative.open(sheet.text(row, StoredNo));
    else
        result = save(row, relative);
    if (!result.saved) return result;
    // The relative comes with the patient on the form: same day, same classes, same insurer.
    const Registration from = onForm_();
    relative.day = from.day;
    for (int i = 1; i <= 5; ++i) relative.patient.Rec_Gb(i) = from.patient.Rec_Gb(i);
    relative.patient.Rec_JoHap_Code(5) = from.patient.Rec_JoHap_Code(5);
    result.listed = relative.enterVisit();
    return result;
}
