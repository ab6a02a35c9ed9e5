#include "visit/entry.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/latinkeys.h"
#include "visit/boards.h"
#include "visit/records/phrases.h"
#include "visit/records/usagecodes.h"
#include "visit/routines.h"

#include <QRegularExpression>
#include <algorithm>

namespace
{
struct Refusal {
    QString why;
    QStringList unknown = {};
};

// Of an X-ray it matters how it is taken. Lines that only inform have no dose.
int columnAfterCode(const OrderLine &line)
{
    if (line.board() == Board::Xray) return OrderColumn::Usage;
    const bool informs = line.item.isForInsurer() || line.item.isNote();
    return informs ? OrderColumn::Name : OrderColumn::Dose;
}

// Texts follow each other. That of a line that only informs belongs to its code, and the next code follows.
int columnAfterName(const OrderLine &line)
{
    return columnAfterCode(line) == OrderColumn::Name ? OrderColumn::Code : OrderColumn::Name;
}

QStringList itemsLinkedTo(const Class_Medi &medi)
{
    QStringList codes;
    for (int i = 1; i <= 5; ++i)
        if (!medi.Rec_PCode(i)->isEmpty()) codes += medi.Rec_PCode(i);
    return codes;
}

// "+05", "+1029" and "+261029" are earlier visits; "+7" adds.
bool beginsCode(const QString &text)
{
    static const QRegularExpression begin(R"(^([-+*?]*[A-Za-z]|\+{1,2}(0\d+|\d{4}|\d{6}|\d{8})$))");
    return text.contains(begin);
}

// One entry on its way into the slip.
class Typing
{
public:
    Typing(Visit &visit, Visit::Screens screens, PlacedRows placed)
        : visit_(visit), screens_(screens), placed_(placed), orders_(visit.orders),
          lookup_(visit, ItemLookup::Typing)
    {
    }

    EntryResult result;

    void code(int row, const QString &text, const GivenValues &given)
    {
        if (text.isEmpty()) {
            orders_.clear(row);
            return go(row + 1, OrderColumn::Code);
        }
        switch (text[0].unicode()) {
        case '+': return repeat(row, text.toUpper());
        case '*': return text.startsWith("**") ? routineAsOneRow(row, text) : routine(row, text.mid(1));
        case '-': return boardOrder(row, text, given.usage);
        case '?': result.dialog = EntryResult::Items; return go(row, OrderColumn::Code);
        }
        item(row, text, given);
    }

    void name(int row, const QString &text)
    {
        if (visit_.policy.hasShortcuts && nameShortcut(row, text)) return;
        if (isDoseOfMistyped(row, text)) {
            const QString wrong = latinKeys(orders_.at(row - 1).name);
            orders_.clear(row - 1);
            code(row - 1, wrong, {});
            return dose(row - 1, text);
        }
        if (const QString typed = codeIn(orders_.at(row), text); !typed.isEmpty()) {
            isFree(row) ? code(row, typed, {}) : nextOrder(typed);
            if (orders_.at(row).isBlank()) go(row, OrderColumn::Name); // a diagnosis; a text may follow
            return;
        }
        orders_[row].name = text;
        if (orders_.at(row).isBlank()) orders_.clear(row);
        go(row + 1, text.contains('/') ? OrderColumn::Code : columnAfterName(orders_.at(row)));
    }

    void dose(int row, const QString &text)
    {
        // A wrong code may have been meant for a diagnosis, and the next one follows at once.
        if (orders_.at(row).isUnknown && beginsCode(text)) return nextOrder(text);
        amount(row, text, &OrderLine::dose);
        go(row, OrderColumn::Days);
    }

    void days(int row, const QString &text)
    {
        // Behind a routine or a repeated visit the keys stand here, for the days of all its drugs.
        if (orders_.at(row).isBlank() && beginsCode(text)) return code(row, text, {});
        if (amount(row, text, &OrderLine::days) == Changed)
            lookup_.options.codeAfterFill ? go(row + 1, OrderColumn::Code) : go(row, OrderColumn::Days);
        else
            lookup_.options.codeAfterDays ? go(row + 1, OrderColumn::Code) : go(row, OrderColumn::Usage);
    }

    void usage(int row, const QString &typed, const GivenValues &picked)
    {
        const QString code = orders_.at(row).code;
        if (picked.usage.isEmpty() && isNextOrder(row, typed)) return nextOrder(typed);
        go(row, OrderColumn::Usage);
        const bool hasShortcuts = visit_.policy.hasShortcuts;
        if (hasShortcuts && typed == ".") {
            result.dialog = EntryResult::Usage;
            return;
        }
        if (typed == "?" && boardOf(code) == Board::Xray) {
            result.dialog = EntryResult::XrayMethods;
            return;
        }
        // The usage lists know only capitals, and the cell shows no more than is stored.
        static const int width = SlipRow().Rec_Yb(1).width();
        const QString text = hasShortcuts && typed.startsWith('.') ? ownUsage(typed.mid(1).toInt())
                                                                   : cutBytes(typed.toUpper(), width);
        if (hasShortcuts && code.isEmpty() && !text.isEmpty()) {
            for (const int above : drugsWithoutUsage(row)) orders_[above].usage = text;
            if (!lookup_.options.codeAfterFill) return;
        } else if (!code.isEmpty()) {
            orders_[row].usage = text;
        }
        go(row + 1, OrderColumn::Code);
    }

    void boardOrder(int row, const QString &typed, const QString &usage)
    {
        const OrderLine before = orders_.at(row);
        const QString code = typed.toUpper();
        const Board board = boardOf(code);
        const BoardItem *item = board == Board::None ? nullptr : BoardItems::current().find(code);
        board == Board::Xray ? go(row, OrderColumn::Usage) : go(row + 1, OrderColumn::Code);
        if (!item) return unknown(row, code);

        OrderLine line;
        line.code = code;
        line.name = item->name;
        if (!usage.isEmpty())
            line.usage = usage.toUpper();
        else if (boardOf(before.code) != Board::None)
            line.usage = before.usage;
        if (item->board == Board::Lab) line.dose = line.days = 1;
        if (item->board == Board::Physiotherapy) {
            const float unit = float(leadingNumber(item->unit));
            line.dose = unit > 0 ? unit : 1;
            line.days = 1;
            line.usage = item->usage;
        }
        lookup_.complete(line);
        orders_[row] = line;
    }

    // Writes into the row when it is free, else into a new one in its place.
    void place(int row, const OrderLine &line)
    {
        makeRoom(row);
        orders_[row] = line;
    }

    void pastOrder(int row, const SlipLine &stored)
    {
        takeOver(row, stored);
        if (lookup_.options.lineKeepsName) {
            orders_[row].name = stored.Rec_Nms;
            lookup_.complete(orders_[row]);
        }
        if (lookup_.options.lineIsClaimed) orders_[row].notClaimed = false;
        if (visit_.policy.typesPastOrders) row = completeAsTyped(row, stored);
        go(row + 1, OrderColumn::Code);
    }

    void pastSlip(int row, const QList<SlipLine> &lines)
    {
        for (const SlipLine &line : lines)
            if (isRepeated(line)) takeOver(row++, line);
        go(row, OrderColumn::Code);
    }

private:
    void go(int row, int column)
    {
        result.row = std::min(row, Orders::last);
        result.column = column;
        const OrderLine &line = orders_.at(result.row);
        if (line.isOralDrug() || line.isRoutine() || line.isRepeat())
            result.placed = {}; // it has its own days
    }

    void makeRoom(int row)
    {
        if (row > Orders::last || (!orders_.at(row).isBlank() && !orders_.insert(row)))
            throw Refusal{
                QString("처방은 %1줄까지 입력할 수 있습니다.").arg(Orders::last - Orders::first + 1)};
    }

    OrderLine above(int row) const { return row > Orders::first ? orders_.at(row - 1) : OrderLine(); }

    bool isFree(int row) const { return orders_.at(row).isBlank() || orders_.at(row).isUnknown; }

    // Typed one Enter too early, in the usage. That of an X-ray begins with the digit of its side. Where no
    // drug waits for one, "TID" and "PRN" are the longest words that could be meant.
    bool isNextOrder(int row, const QString &text)
    {
        static const QRegularExpression sign("^[-+*]"), letter("^[A-Za-z]");
        if (text.contains(sign) || isCode(text)) return true;
        const OrderLine &line = orders_.at(row);
        const bool isXray = boardOf(line.code) == Board::Xray;
        const bool isForDrug = line.code.isEmpty()
                                   ? visit_.policy.hasShortcuts && !drugsWithoutUsage(row).isEmpty()
                                   : line.item.itemClass < ItemClass::Injection;
        return text.contains(letter) && (isXray || (!isForDrug && text.size() > 3));
    }

    QList<int> drugsWithoutUsage(int row) const
    {
        QList<int> rows;
        for (int above = Orders::first; above < row; ++above)
            if (orders_.at(above).isOralDrug() && orders_.at(above).usage.isEmpty()) rows += above;
        return rows;
    }

    void nextOrder(const QString &text)
    {
        makeRoom(orders_.nextFree());
        code(orders_.nextFree(), text, {});
    }

    // ---- a code that nobody knows

    void unknown(int row, const QString &code)
    {
        if (!isFree(row)) throw Refusal{code + ": 없는 코드입니다.", {code.toUpper()}};
        result.unknown += code.toUpper();
        OrderLine line;
        line.code = code;
        line.isUnknown = true;
        takeTyped(line, orders_.at(row));
        orders_[row] = line;
    }

    // An order that is no longer offered stays as it was, until another takes its place.
    void placeUnknown(int row, const SlipLine &stored)
    {
        place(row, OrderLine(stored));
        orders_[row].isUnknown = true;
        result.unknown += stored.Rec_Codes.toUpper();
    }

    // An order that is no longer offered has a name, and a dose that was right for that drug alone.
    static void takeTyped(OrderLine &line, const OrderLine &wrong)
    {
        if (!wrong.isUnknown) return;
        if (wrong.days > 0) line.days = wrong.days;
        if (!wrong.name.isEmpty()) return;
        if (wrong.dose > 0) line.dose = wrong.dose;
        if (!wrong.usage.isEmpty()) line.usage = wrong.usage;
    }

    // ---- a text

    // Below a word with a letter that stands alone, a small number is the dose of a mistyped order.
    bool isDoseOfMistyped(int row, const QString &text) const
    {
        static const QRegularExpression odd(R"(^\S*[ㄱ-ㅣ]\S*$)"), amount(R"(^\d{1,3}$)");
        const OrderLine before = above(row);
        return orders_.at(row).isBlank() && text.contains(amount) && before.isText() &&
               before.name.contains(odd);
    }

    // The keyboard stays in Hangul, and the keys where a text was typed or clicked on. A number is no text
    // either, but it may go on with one.
    QString codeIn(const OrderLine &line, const QString &text)
    {
        if (!text.startsWith(line.name)) return {};
        const QString added = text.mid(line.name.size()), keys = latinKeys(added);
        static const QRegularExpression number(R"(^\+*\d+$)");
        // Mistyped, as "므ㅠㅌ" or "-ㅌ0399": no word has two such letters, one a vowel, or one before
        // digits. A vowel alone is a slip within a text, but not behind a sign: "*ㅗ스".
        static const QRegularExpression wrong(
            R"(^([-+*]\S*[ㄱ-ㅣ]|\S*([ㄱ-ㅣ]\S*[ㅏ-ㅣ]|[ㅏ-ㅣ]\S*[ㄱ-ㅣ]|[ㄱ-ㅣ]\d))\S*$)");
        const bool isNumber = line.isBlank() && keys.contains(number);
        return isNumber || isCode(keys) || added.contains(wrong) ? keys : QString();
    }

    bool isCode(const QString &text)
    {
        if (!beginsCode(text)) return false;
        if (text.startsWith('*')) return !Routine::load(masterCode(text).remove('*')).isEmpty();
        if (boardOf(text) != Board::None) return BoardItems::current().find(text);
        return lookup_.find(text) || Diagnoses().enter(1, text, visit_.ymd);
    }

    // False when the text is none.
    bool nameShortcut(int row, const QString &text)
    {
        const QString keys = latinKeys(text);
        const QStringList words = keys.toUpper().split(' ', Qt::SkipEmptyParts);
        const auto isKnown = [this](const QString &word) { return isCode(word); };
        if (text.startsWith('/')) {
            result.note = text.mid(1).trimmed();
            if (orders_.at(row).isText()) orders_.clear(row);
            go(row, OrderColumn::Name);
        } else if (const QString phrases = ExpandAbbreviations(text); phrases != text) {
            orders_[row].name = phrases;
            go(row + 1, columnAfterName(orders_.at(row)));
        } else if (words.size() > 1 && words.last() == "/" &&
                   (keys == text || std::ranges::any_of(words, isKnown))) {
            codes(row, words.mid(0, words.size() - 1));
        } else {
            return false;
        }
        return true;
    }

    // ---- an item of the master

    void item(int row, const QString &text, const GivenValues &given)
    {
        const Class_Medi *medi = lookup_.find(text);
        if (!medi) {
            if (!visit_.diagnoses.add(text, visit_.ymd) && !visit_.diagnoses.contains(text)) {
                if (Diagnoses().enter(1, text, visit_.ymd))
                    throw Refusal{QString("병명은 %1개까지 입력할 수 있습니다.").arg(Diagnoses::most)};
                unknown(row, text);
                return go(row, OrderColumn::Dose);
            }
            orders_.clear(row);
            return go(row, OrderColumn::Code);
        }
        QStringList diagnoses;
        for (int i = 1; i <= 5; ++i)
            if (!medi->Rec_DCode(i)->isEmpty()) diagnoses += medi->Rec_DCode(i);
        const QStringList linkedItems = itemsLinkedTo(*medi);
        const OrderLine before = orders_.at(row);
        orders_[row] = *lookup_.order(text, given, above(row), before);
        takeTyped(orders_[row], before);
        // Another strength is taken for as long, but an antibiotic in its place isn't.
        float &days = orders_[row].days;
        if (isLongTerm(before.days) && isLongTerm(days)) days = before.days;
        go(row, columnAfterCode(orders_.at(row)));
        addLinked(row, linkedItems);
        if (!visit_.policy.linksDiagnoses) return;
        for (const QString &linked : std::as_const(diagnoses)) visit_.diagnoses.add(linked, visit_.ymd);
    }

    // Below the row; answers the last one. Entered again, an item finds its companions where they were.
    int addLinked(int row, const QStringList &codes)
    {
        for (const QString &code : codes) {
            const auto line = lookup_.order(code, {}, orders_.at(row));
            if (!line) continue;
            if (masterCode(orders_.at(++row).code) == masterCode(code)) orders_.clear(row);
            place(row, *line);
            go(row, columnAfterCode(*line));
        }
        return row;
    }

    void codes(int row, const QStringList &codes)
    {
        const int most = 20;
        if (codes.size() > most)
            throw Refusal{QString("코드는 한 번에 %1개까지 입력할 수 있습니다.").arg(most)};
        orders_.clear(row);
        for (const QString &next : codes) {
            makeRoom(row);
            const int first = row;
            const qsizetype before = orders_.lines().size();
            code(row, next, {});
            row += int(orders_.lines().size() - before);
            leadBehind(first, row);
            placed_ = result.placed;
        }
        result.dialog = EntryResult::None; // what is picked would go into the name
    }

    // ---- routines and earlier visits

    // The keys wait for the days of what was placed. Those that were typed behind a wrong code are there, and
    // its usage, but no dose: each drug has its own. Where all drugs stand in the slip already, theirs count.
    void leadBehind(int first, int end, const OrderLine &wrong = {}, float daysThere = noDrug)
    {
        const PlacedRows placed{first, end - 1};
        if (wrong.isUnknown && wrong.days > 0) orders_.setDays(orders_.nextFree(), wrong.days, placed);
        for (int row = first; row < end; ++row)
            if (wrong.name.isEmpty() && orders_.at(row).isOralDrug() && orders_.at(row).usage.isEmpty())
                orders_[row].usage = wrong.usage;
        const float days = longestDays(placed);
        const bool isShared =
            placed_.first && shareDays(longestDays(placed_), days == noDrug ? daysThere : days);
        result.placed = {isShared ? placed_.first : first, end - 1};
        go(orders_.nextFree(), OrderColumn::Days);
    }

    // A number for a cold isn't one for the blood pressure. What is no oral drug stands with either. A
    // mistyped preset may turn out to be either, so what follows it is for itself.
    static bool shareDays(float longest, float next)
    {
        if (longest == noDrug || next == noDrug) return true;
        return longest > 0 && isLongTerm(longest) == isLongTerm(next);
    }

    static constexpr float noDrug = -1;
    float longestDays(PlacedRows rows) const
    {
        float longest = noDrug;
        for (int row = rows.first; row <= rows.last; ++row)
            if (orders_.at(row).isOralDrug()) longest = std::max(longest, orders_.at(row).days);
        return longest;
    }

    void routine(int row, const QString &key)
    {
        const Routine routine = Routine::load(key.trimmed());
        const OrderLine before = orders_.at(row);
        if (routine.isEmpty()) {
            unknown(row, '*' + key);
            return leadBehind(row, row + 1);
        }
        orders_.clear(row);
        const int first = row;
        const QList<OrderLine> there = orders_.lines(); // a drug that the routine itself gives in steps stays
        float daysThere = noDrug;
        for (const SlipLine &line : routine.lines) {
            const auto same = std::ranges::find_if(there, [&](const OrderLine &order) {
                return order.code.compare(line.Rec_Codes, Qt::CaseInsensitive) == 0;
            });
            if (lookup_.options.routineOnce && !line.isText() && same != there.end()) {
                if (same->isOralDrug()) daysThere = std::max(daysThere, same->days);
                continue;
            }
            if (boardOf(line.Rec_Codes) != Board::None)
                placeBoardOrder(row, line);
            else if (line.isText() || OrderLine(line).isShorthand())
                place(row, OrderLine(line));
            else if (const OrderLine order = lookup_.order(line, above(row)); !order.code.isEmpty())
                place(row, order);
            else
                placeUnknown(row, line);
            ++row;
        }
        addDiagnoses(routine);
        leadBehind(first, row, before, daysThere);
    }

    void placeBoardOrder(int row, const SlipLine &line)
    {
        if (!BoardItems::current().find(line.Rec_Codes)) return placeUnknown(row, line);
        makeRoom(row);
        boardOrder(row, line.Rec_Codes, line.Rec_Yb);
    }

    void addDiagnoses(const Routine &routine)
    {
        if (!visit_.policy.linksDiagnoses) return;
        for (const QString &code : routine.diagnoses) visit_.diagnoses.add(code, visit_.ymd);
    }

    void routineAsOneRow(int row, const QString &text)
    {
        const Routine routine = Routine::load(masterCode(text.mid(2)));
        if (routine.key.isEmpty()) {
            unknown(row, text);
            return go(row, OrderColumn::Dose);
        }
        OrderLine line;
        line.code = text;
        line.name = routine.title;
        takeTyped(line, orders_.at(row));
        orders_[row] = line;
        addDiagnoses(routine);
        go(row, OrderColumn::Dose);
    }

    void repeat(int row, const QString &text)
    {
        const bool asOneRow = text.startsWith("++");
        const QString ymd = completed(text.mid(asOneRow ? 2 : 1).trimmed());
        const OrderLine before = orders_.at(row);
        Class_Slip slip;
        if (ymd.isEmpty() || (asOneRow && ymd == visit_.ymd) ||
            !slip.load(Database(monthPath(Settings::current().Path_Chart, ymd)), ymd, visit_.chtNo())) {
            unknown(row, text);
            return asOneRow ? go(row, OrderColumn::Days) : leadBehind(row, row + 1);
        }
        const bool isProtected = slip.Head.Rec_Tn(SlipRow::Protected) == 1;
        if (isProtected && !visit_.policy.repeatsHidden) throw Refusal{"보호된 챠트는 가져올 수 없습니다."};
        if (isProtected && screens_ == Visit::Screens::Protected)
            throw Refusal{"보호된 챠트입니다. 화면보호를 풀고 다시 입력하세요."};

        // A visit that was itself entered as a repeat is copied, so that no row refers to a
        // row that refers on.
        const bool refersOn = std::any_of(slip.Lines.begin(), slip.Lines.end(), [](const SlipLine &line) {
            return line.Rec_Codes.startsWith("++");
        });
        if (asOneRow && !refersOn) {
            OrderLine line;
            line.code = line.name = "++" + ymd;
            takeTyped(line, before);
            orders_[row] = line;
            return go(row, OrderColumn::Days);
        }
        orders_.clear(row);
        const int first = row;
        bool onlyBoards = true;
        for (const SlipLine &line : std::as_const(slip.Lines)) {
            if (!isRepeated(line)) continue;
            takeOver(row++, line);
            onlyBoards &= boardOf(line.Rec_Codes) != Board::None;
        }
        leadBehind(first, row, before);
        if (onlyBoards) result.column = OrderColumn::Code;
    }

    // "Pict:" names a picture of that day.
    bool isRepeated(const SlipLine &stored) const
    {
        const OrderOptions &options = lookup_.options;
        if (stored.isText()) return !options.repeatWithoutTexts && !stored.Rec_Nms.startsWith("Pict:");
        if (stored.Rec_Codes.endsWith('-') && !visit_.policy.repeatsHidden) return false;
        return OrderLine(stored).isShorthand() || options.repeatsClass(stored.Rec_Bun);
    }

    // As it was ordered, with what the master says today. A department's item is ordered anew. A note keeps
    // the doctor's words: they may warn of an allergy.
    void takeOver(int row, const SlipLine &stored)
    {
        OrderLine line(stored);
        if (line.board() != Board::None) {
            placeBoardOrder(row, stored);
            orders_[row].notClaimed = line.notClaimed;
            return;
        }
        if (line.isText() || line.isShorthand()) return place(row, line);
        const auto order = lookup_.order(line.code);
        if (!order) return placeUnknown(row, stored);
        if (!order->item.isNote()) line.name = order->name;
        line.item = order->item;
        if (lookup_.options.daysOfTheDay) line.days = order->days;
        place(row, line);
    }

    // Of an order that was taken over into the row. Answers the last row that it fills.
    int completeAsTyped(int row, const SlipLine &stored)
    {
        OrderLine &line = orders_[row];
        if (line.board() != Board::None) {
            line.dose = stored.Rec_Dos;
            if (!lookup_.options.daysOfTheDay) line.days = stored.Rec_Day;
            line.usage = stored.Rec_Yb;
        }
        const Class_Medi *medi = lookup_.find(line.code);
        return medi ? addLinked(row, itemsLinkedTo(*medi)) : row;
    }

    // A day, month and day, or a date without its century, counted back from the patient's newest visit.
    QString completed(const QString &date) const
    {
        const QString until = visit_.pastUntil.isEmpty() ? visit_.ymd : visit_.pastUntil;
        const QString newest = visitedMonths(visit_.chtNo(), until).value(0);
        if (newest.isEmpty() || !hasOnlyDigits(date)) return {};
        switch (date.size()) {
        case 2: return newest + date;
        case 4: return QString::number(newest.left(4).toInt() - (date.left(2) > newest.mid(4))) + date;
        case 6: return newest.left(2) + date;
        case 8: return date;
        }
        return {};
    }

    // ---- dose and days

    enum Amount { Entered, Changed }; // Changed: those of the drugs above, by "*2" and the like

    Amount amount(int row, const QString &text, float OrderLine::*value)
    {
        // A code that slipped into the wrong cell, or a scanned number, must not become a dose.
        const int most = value == &OrderLine::days ? 999 : 99999;
        const Refusal noAmount{QString("0부터 %1까지의 숫자를 입력하세요. (Esc: 취소)").arg(most)};
        // "+05" and "+1029" are the codes of earlier visits.
        static const QRegularExpression form(R"(^(?:([-+*/]) *(?!0\d|\d{4}))?(\d+\.?\d*|\.\d+)$)");
        const QRegularExpressionMatch typed = form.match(text.isEmpty() ? "0" : text);
        if (!typed.hasMatch()) throw Refusal{text + ": 숫자가 아닙니다. " + noAmount.why};
        const float number = float(leadingNumber(typed.captured(2)));
        if (const QString sign = typed.captured(1); !sign.isEmpty()) {
            if (row == Orders::first || number <= 0) throw noAmount;
            forDrugsAbove(row, value, [&](float now) {
                if (now <= 0) return now; // the master's, once the code is known
                const float then = sign == '+'   ? now + number
                                   : sign == '-' ? now - number
                                   : sign == '*' ? now * number
                                                 : now / number;
                if (then > most) throw noAmount;
                return then > 0 ? then : 1;
            });
            return Changed;
        }
        if (number > most) throw noAmount;
        if (orders_.at(row).isBlank()) {
            if (number > 0 && placed_.first && value == &OrderLine::days)
                orders_.setDays(row, number, placed_);
            else if (number > 0)
                forDrugsAbove(row, value, [number](float) { return number; });
            result.placed = {};
        } else {
            orders_[row].*value = number;
        }
        return Entered;
    }

    void forDrugsAbove(int row, float OrderLine::*value, const std::function<float(float)> &change)
    {
        const bool isLed = placed_.first && orders_.at(row).isBlank();
        const auto [first, last] = isLed ? placed_ : PlacedRows{Orders::first, row - 1};
        for (int above = first; above <= last; ++above) {
            const OrderLine &line = orders_.at(above);
            if (line.isOralDrug() && (line.*value > 0 || line.isUnknown))
                orders_[above].*value = change(line.*value);
        }
    }

    Visit &visit_;
    const Visit::Screens screens_;
    PlacedRows placed_;
    Orders &orders_;
    ItemLookup lookup_;
};
} // namespace

// Either all of an entry gets into the visit or nothing.
template <class Step> EntryResult OrderEntry::carryOut(Step step)
{
    const Reading reading;
    const Orders orders = visit_.orders;
    const Diagnoses diagnoses = visit_.diagnoses;
    const auto undo = [&] {
        visit_.orders = orders;
        visit_.diagnoses = diagnoses;
    };
    EntryResult result;
    try {
        visit_.readWeight(); // the patient may have been weighed meanwhile
        Typing typing(visit_, screens_, placed_);
        step(typing);
        result = typing.result;
    } catch (const Refusal &refusal) {
        undo();
        result.refused = refusal.why;
        result.unknown = refusal.unknown;
    } catch (const DbError &) {
        undo();
        throw;
    }
    for (int row = Orders::first; row <= Orders::last; ++row) {
        if (visit_.orders.at(row) == orders.at(row)) continue;
        if (!result.firstChanged) result.firstChanged = row;
        result.lastChanged = row;
    }
    return result;
}

EntryResult OrderEntry::enter(int row, int column, const QString &typed, const GivenValues &given)
{
    EntryResult result;
    result.row = row, result.column = column;
    if (row < Orders::first || row > Orders::last) return result; // the head of the visit
    const QString text = typed.trimmed();
    result = carryOut([&](Typing &typing) {
        typing.result.placed = placed_; // a test or a finding may stand between two presets
        switch (column) {
        case OrderColumn::Code: return typing.code(row, text, given);
        case OrderColumn::Name: return typing.name(row, text);
        case OrderColumn::Dose: return typing.dose(row, text);
        case OrderColumn::Days: return typing.days(row, text);
        case OrderColumn::Usage: return typing.usage(row, text, given);
        }
        typing.result.row = std::min(row + 1, Orders::last);
        typing.result.column = OrderColumn::Code;
    });
    if (!result.refused.isEmpty()) result.row = row, result.column = column;
    return result;
}

EntryResult OrderEntry::pass(const Visit &visit, int row, int column)
{
    const OrderOptions options = OrderOptions::read();
    const OrderLine &line = visit.orders.at(row);
    const auto cell = [](int row, int column) { return EntryResult{std::min(row, Orders::last), column}; };
    switch (column) {
    case OrderColumn::Code: return line.isBlank() ? cell(row + 1, column) : cell(row, columnAfterCode(line));
    case OrderColumn::Name: return cell(row + 1, columnAfterName(line));
    case OrderColumn::Dose: return cell(row, OrderColumn::Days);
    case OrderColumn::Days:
        if (!options.codeAfterDays) return cell(row, OrderColumn::Usage);
    }
    return cell(row + 1, OrderColumn::Code);
}

EntryResult OrderEntry::repeat(const PastLine &line, bool asOneRow)
{
    const int row = visit_.orders.nextFree();
    if (line.kind == PastLine::Visit && line.elsewhere.isEmpty()) {
        const QString code = (asOneRow ? "++" : "+") + line.ymd;
        for (const OrderLine &order : visit_.orders.lines())
            if (order.code == code) return {row, OrderColumn::Code};
        return enter(row, OrderColumn::Code, code);
    }
    return carryOut([&](Typing &typing) {
        typing.result.row = row, typing.result.column = OrderColumn::Code;
        if (line.kind == PastLine::Diagnosis)
            visit_.diagnoses.add(line.code, visit_.ymd);
        else if (line.kind == PastLine::Visit) // always as a copy: a row can only refer to the own charts
            typing.pastSlip(row, line.slipElsewhere(visit_.chtNo()));
        else
            typing.pastOrder(row, line.slipLine());
    });
}

EntryResult OrderEntry::replaceBoard(Board board, const QList<Returned> &items)
{
    if (items.isEmpty()) return {};
    return carryOut([&](Typing &typing) {
        const BoardItems &offered = BoardItems::current();
        const OrderOptions options = OrderOptions::read();
        QList<OrderLine> kept;
        for (const OrderLine &line : visit_.orders.lines()) {
            const bool isLabFee =
                board == Board::Lab && !line.code.isEmpty() &&
                std::any_of(std::begin(options.labFee), std::end(options.labFee), [&](const QString &fee) {
                    return fee.compare(line.code, Qt::CaseInsensitive) == 0;
                });
            const bool isOld = line.board() == board || offered.isFeeOf(board, line.code) || isLabFee;
            if (!isOld || !offered.has(board)) kept += line;
        }
        visit_.orders.setLines(kept);

        static const char *sides[] = {"", " -L", " -R", " -B"};
        for (const Returned &item : items) {
            const int row = visit_.orders.nextFree();
            if (boardOf(item.code) == Board::None) {
                typing.code(row, item.code.trimmed(), item.values);
                if (item.notClaimed) visit_.orders[row].notClaimed = true;
                continue;
            }
            OrderLine line;
            line.code = item.code.trimmed();
            line.name = item.name.trimmed();
            line.dose = float(leadingNumber(item.values.dose));
            line.days = float(leadingNumber(item.values.days));
            line.usage = item.values.usage.trimmed();
            line.notClaimed = item.notClaimed;
            ItemLookup(visit_).complete(line);
            if (board == Board::Xray && !line.usage.isEmpty() && line.usage[0].isDigit())
                line.name += sides[line.usage[0].digitValue() & 3];
            typing.place(row, line);
        }
        typing.result.row = std::min(visit_.orders.nextFree(), Orders::last);
        typing.result.column = OrderColumn::Code;
    });
}
