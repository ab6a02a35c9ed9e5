#pragma once
#include "visit/panes/frmChtSlip.h"
#include "visit/panes/visitonscreen.h"
#include "visit/tests/visitclinic.h"

#include <QApplication>
#include <QLabel>
#include <QMenu>
#include <QTest>
#include <QTimer>

// A test may also write behind the panes' backs.
inline Visit &held(VisitOnScreen &screen) { return const_cast<Visit &>(screen.visit); }

// The slip of a visit on screen, and another pane at its right.
template <class Neighbour> class SlipDesk : public QWidget
{
public:
    VisitOnScreen screen;
    frmChtSlip *slip = new frmChtSlip(screen);
    Neighbour *beside = new Neighbour(screen);

    explicit SlipDesk(QSize size = {1126, 557})
    {
        const int right = size.width() > 1200 ? 500 : 408;
        resize(size);
        slip->setParent(this);
        beside->setParent(this);
        slip->setGeometry(0, 0, size.width() - right - 4, size.height());
        beside->setGeometry(size.width() - right, 0, right, size.height());
        show();
        if (!QTest::qWaitForWindowActive(this)) qFatal("no window");
    }
};

// Two years of patient 12845.
inline void storeEarlierVisits()
{
    VisitClinic::visit("12845", "20240318", {"I10"}, {"건강검진에서 혈압 높음", "AMLO"});
    for (const char *ymd : {"20250312", "20250702", "20250821"})
        VisitClinic::visit("12845", ymd, {"I10"}, {"정기 혈압약", "AMLO"});
    VisitClinic::visit("12845", "20251218", {"J20.9"}, {"기침, 누런 가래, 열 38.2", "CEFA", "AMBR", "DICL"});
    VisitClinic::visit("12845", "20260216", {"J20.9", "M75.0"},
                       {"어깨 통증 2주, 팔 들기 어려움", "ACEC", "REBA", "-P0103", "-X0305"});
}

// One word for each key that isn't a letter: "tab", "enter", "del", "up".
inline void typeKeys(const QString &keys)
{
    static const QMap<QString, Qt::Key> names{
        {"enter", Qt::Key_Return}, {"tab", Qt::Key_Tab},   {"del", Qt::Key_Delete},  {"up", Qt::Key_Up},
        {"down", Qt::Key_Down},    {"left", Qt::Key_Left}, {"right", Qt::Key_Right}, {"esc", Qt::Key_Escape},
        {"back", Qt::Key_Backspace}};
    for (const QString &part : keys.split('|')) {
        if (names.contains(part)) {
            QTest::keyClick(QApplication::focusWidget(), names[part]);
            continue;
        }
        for (QChar letter : part)
            if (letter.unicode() < 128)
                QTest::keyClick(QApplication::focusWidget(), letter.toLatin1());
            else
                QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown,
                                    QString(letter), Qt::NoModifier);
    }
}

// Chooses in the menu that opens next.
inline void choose(const QString &text)
{
    QTimer::singleShot(0, [text] {
        auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        if (!menu) return;
        for (QAction *action : menu->actions())
            if (action->text() == text) action->trigger();
        menu->close();
    });
}

inline QStringList codes(const Visit &visit)
{
    QStringList codes;
    for (const OrderLine &line : visit.orders.lines()) codes += line.isText() ? line.name : line.code;
    return codes;
}

inline QString head(Pane *pane)
{
    QStringList texts;
    for (const QLabel *label : pane->head()->findChildren<QLabel *>()) texts += label->text();
    return texts.join('|');
}
