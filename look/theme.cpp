#include "look/theme.h"

#include <QApplication>
#include <QCheckBox>
#include <QFile>
#include <QKeyEvent>
#include <QLibraryInfo>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QRadioButton>
#include <QRegularExpression>
#include <QStyleOption>
#include <QTranslator>
#include <QWidget>

// A static library's resources are linked only where they are asked for.
static void loadResources() { Q_INIT_RESOURCE(look); }

namespace Theme
{
static const QMap<QString, Hue> hueNames = {
    {"ground", Hue::Ground}, {"surface", Hue::Surface}, {"head", Hue::Head},     {"line", Hue::Line},
    {"rule", Hue::Rule},     {"edge", Hue::Edge},       {"frame", Hue::Frame},   {"ink", Hue::Ink},
    {"quiet", Hue::Quiet},   {"faint", Hue::Faint},     {"accent", Hue::Accent}, {"selected", Hue::Selected},
    {"error", Hue::Error},
};

QColor colour(Hue hue)
{
    switch (hue) {
    case Hue::Ground: return 0xe4e9ec;
    case Hue::Surface: return 0xffffff;
    case Hue::Head: return 0xf2f5f7;
    case Hue::Line: return 0xe6ebee;
    case Hue::Rule: return 0xd5dce1;
    case Hue::Edge: return 0xc3ccd2;
    case Hue::Frame: return 0xa3afb8;
    case Hue::Ink: return 0x1b252d;
    case Hue::Quiet: return 0x54626d;
    case Hue::Faint: return 0x65717b;
    case Hue::Accent: return 0x0b6b75;
    case Hue::Selected: return 0xd6eaec;
    case Hue::Error: return 0xb3261e;
    case Hue::VisitFrame: return 0xb6a594;
    }
    return {};
}

QColor colour(Tone tone)
{
    switch (tone) {
    case Tone::Plain: return colour(Hue::Ink);
    case Tone::Past: return 0x1d5fc2;
    case Tone::Notice: return 0xa34700;
    case Tone::Hold: return 0x17703a;
    case Tone::Warning: return colour(Hue::Error);
    case Tone::Surgery: return 0x7a3ea3;
    case Tone::Lab: return 0x2a3a86;
    case Tone::Xray: return 0x625d00;
    case Tone::Quiet: return colour(Hue::Quiet);
    }
    return {};
}

QColor colour(Fill fill)
{
    switch (fill) {
    case Fill::None: return {};
    case Fill::Head: return colour(Hue::Head);
    case Fill::Fixed:
    case Fill::VisitInsured: return 0xffe7cf;
    case Fill::Open: return 0xe1e6ea;
    case Fill::Memo:
    case Fill::VisitAid: return 0xfff3c9;
    case Fill::NoteRed:
    case Fill::VisitGeneral: return 0xffebe9;
    case Fill::NoteBlue:
    case Fill::VisitInpatient: return 0xebf0fc;
    case Fill::NoteYellow: return 0xfff7dd;
    case Fill::NoteGreen:
    case Fill::VisitAccident: return 0xe8f5ea;
    }
    return {};
}

QFont font(int pixels, bool bold)
{
    QFont font;
    font.setFamilies({"Noto Sans CJK KR", "Malgun Gothic", "NanumBarunGothic"});
    font.setPixelSize(pixels);
    font.setBold(bold);
    return font;
}

void drawFrame(QPainter &painter, const QRect &rect, int width, const QColor &colour)
{
    const QRect hole = rect.adjusted(width, width, -width, -width);
    for (const QRect &side : QRegion(rect) - QRegion(hole)) painter.fillRect(side, colour);
}

static QPalette palette()
{
    QPalette palette(colour(Hue::Head), colour(Hue::Surface));
    const auto set = [&](QPalette::ColorRole role, Hue hue) { palette.setColor(role, colour(hue)); };
    set(QPalette::Window, Hue::Surface);
    set(QPalette::Base, Hue::Surface);
    set(QPalette::Button, Hue::Surface);
    set(QPalette::AlternateBase, Hue::Head);
    for (const auto role :
         {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText})
        set(role, Hue::Ink);
    set(QPalette::Highlight, Hue::Selected);
    set(QPalette::PlaceholderText, Hue::Quiet);
    set(QPalette::Link, Hue::Accent);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, colour(Hue::Faint));
    return palette;
}

// The sheet names colours by their role: @accent.
static QString styleSheet()
{
    QFile file(":/look/look.qss");
    file.open(QFile::ReadOnly);
    QString sheet = QString::fromUtf8(file.readAll());
    for (auto hue = hueNames.begin(); hue != hueNames.end(); ++hue)
        sheet.replace(QRegularExpression("@" + hue.key() + "\\b"), colour(hue.value()).name());
    return sheet.replace("@memo", colour(Fill::Memo).name());
}

// The wheel scrolls what is under it, and neither turns its pages nor gives it the keys.
class Style : public QProxyStyle
{
public:
    Style() : QProxyStyle("Fusion") {}
    using QProxyStyle::polish;
    void polish(QWidget *widget) override
    {
        QProxyStyle::polish(widget);
        if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
    }
    // Around the text of a check box or radio button that has the keys.
    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override
    {
        const bool isTick =
            qobject_cast<const QCheckBox *>(widget) || qobject_cast<const QRadioButton *>(widget);
        if (element == PE_FrameFocusRect && isTick)
            drawFrame(*painter, option->rect, 2, colour(Hue::Accent));
        else
            QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *more) const override
    {
        return hint == SH_TabBar_AllowWheelScrolling ? 0 : QProxyStyle::styleHint(hint, option, widget, more);
    }
};

// A letter with Alt is a command's key. Where it has none, a field would take it as text.
class AltLetters : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        if (event->type() != QEvent::KeyPress) return false;
        const auto *key = static_cast<QKeyEvent *>(event);
        if (!(key->modifiers() & Qt::AltModifier) || key->text().isEmpty()) return false;
        QKeyEvent silent(QEvent::KeyPress, key->key(), key->modifiers());
        QApplication::sendEvent(receiver, &silent);
        return true;
    }
};

// A key clicks its button at once. Qt would show it pressed for a moment first, and the next keys would still
// change what the click is about to close.
class ButtonKeys : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        if (event->type() != QEvent::Shortcut || static_cast<QShortcutEvent *>(event)->isAmbiguous())
            return false;
        auto *button = qobject_cast<QAbstractButton *>(receiver);
        if (!button) return false;
        button->click();
        return true;
    }
};

// What Qt words itself: the colour dialog, and the menu of a text field.
static void speakKorean(QApplication &app)
{
    auto *korean = new QTranslator(&app);
    if (korean->load("qtbase_ko", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        app.installTranslator(korean);
}

void apply(QApplication &app)
{
    loadResources();
    speakKorean(app);
    app.setStyle(new Style);
    app.installEventFilter(new AltLetters(&app));
    app.installEventFilter(new ButtonKeys(&app));
    app.setPalette(palette());
    app.setFont(font(13));
    app.setStyleSheet(styleSheet());
}

void mark(QWidget *widget, const char *property, const QVariant &value)
{
    if (widget->property(property) == value) return;
    widget->setProperty(property, value);
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
    widget->update();
}
} // namespace Theme
