#pragma once
#include "chart/close/printplan.h"

class Roll;

// What the slips of a closed visit have in common.

QString slipRoom();                      // of this workstation
QString slipDepartmentLine();            // "01.내과 제1진료실"
QString slipDoctor();                    // "Dr. 김보기 01.내과"
QString slipTime();                      // " Time : 10:30" where the clinic wants it, else one blank
QString slipDate(const Visit &visit);    // "26.03.16"
QString slipAge(const Visit &visit);     // "35.2"
QString slipAgeLine(const Visit &visit); // "35.2 보험외래 초진"
inline const QString uninsuredOnSlips = "일    반";
inline const QString signatureLine = "    " + QString(27, '-');

// An order in columns of bytes. A number that is cut is another number, so what is too wide takes its room
// from the name.
class SlipColumns
{
public:
    SlipColumns &add(const QString &text, int width = 0); // blanks follow it
    SlipColumns &gap() { return add(" "); }
    const QString &text() const { return text_; }
    QString after(const OrderLine &order, int nameWidth) const; // its code and name, then these

private:
    QString text_;
    int excess_ = 0;
};

// The lines of a note, whole and without numbers: its point may stand at the end, "투여 금지". None for any
// other order.
QStringList slipNote(const OrderLine &order, int width, int codeWidth = 6);

int slipFeed();                                // empty lines as the clinic set them; 0 when it didn't
int feedAfterCut(const PrintChoices &choices); // fewer when a receipt follows
void endSlip(Roll &roll, const PrintChoices &choices);
