#include "look/typeahead.h"

#include "look/dialog.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <deque>
#include <memory>

namespace
{
// Keeps keys back and hands them out later. Until the last one is out, new ones queue behind them.
class KeyQueue : public QObject
{
public:
    static KeyQueue &instance()
    {
        static QPointer<KeyQueue> queue;
        if (!queue) queue = new KeyQueue;
        return *queue;
    }

    void hold()
    {
        isHolding_ = true;
        qApp->installEventFilter(this);
    }

    void release()
    {
        isHolding_ = false;
        handOutSoon();
    }

    void drop()
    {
        keys_.clear();
        release();
    }

private:
    KeyQueue() : QObject(qApp) {}

    // What comes from the desktop passes a QWindow first; what is handed out here doesn't.
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        if (isHolding_ && event->type() == QEvent::InputMethod) {
            const QString text = static_cast<QInputMethodEvent *>(event)->commitString();
            if (!text.isEmpty())
                keys_.push_back(
                    std::make_unique<QKeyEvent>(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, text));
            return true;
        }
        if (!receiver->isWindowType() || (!isHolding_ && keys_.empty())) return false;
        switch (event->type()) {
        case QEvent::KeyPress: keys_.emplace_back(static_cast<QKeyEvent *>(event)->clone()); return true;
        case QEvent::ShortcutOverride: event->accept(); return true; // a command's key waits its turn too
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick: return isHolding_; // as under any dialog
        default: return false;
        }
    }

    void handOutSoon() { QMetaObject::invokeMethod(this, &KeyQueue::handOut, Qt::QueuedConnection); }

    // The next turn is asked for first, since this key may open a dialog and not return before it closes.
    void handOut()
    {
        if (isHolding_) return;
        if (keys_.empty()) return qApp->removeEventFilter(this);
        const std::unique_ptr<QKeyEvent> key = std::move(keys_.front());
        keys_.pop_front();
        handOutSoon();
        QKeyEvent again(QEvent::KeyPress, key->key(), key->modifiers(), key->text(), key->isAutoRepeat());
        if (QWidget *focus = QApplication::focusWidget()) QApplication::sendEvent(focus, &again);
    }

    std::deque<std::unique_ptr<QKeyEvent>> keys_;
    bool isHolding_ = false;
};
} // namespace

static void run(int milliseconds)
{
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

// Lets the keys arrive that are on their way. Some take the detour of an input method in another process;
// that is closed after a while, so that none is left in it.
static void collectKeys()
{
    QCoreApplication::processEvents();
    const QPointer<QWidget> focus = QApplication::focusWidget();
    run(10);
    if (!focus || !focus->testAttribute(Qt::WA_InputMethodEnabled)) return;
    focus->setAttribute(Qt::WA_InputMethodEnabled, false);
    run(20);
    if (focus) focus->setAttribute(Qt::WA_InputMethodEnabled);
}

// Keys that the program hasn't fetched yet stay with the desktop meanwhile.
static void waitForKeyboard(QWidget *window)
{
    if (!window || !window->isVisible() || QApplication::activeWindow() == window) return;
    QEventLoop loop;
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &loop, [&](const QWindow *now) {
        if (now == window->windowHandle()) loop.quit();
    });
    QTimer::singleShot(1000, &loop, &QEventLoop::quit); // a desktop may refuse
    window->activateWindow();
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

// Until an X11 desktop has noticed that a dialog is gone, it gives the keys to nobody.
static QPointer<QTimer> bridge;

static void endBridge()
{
    if (!bridge) return;
    static_cast<QWindow *>(bridge->parent())->setKeyboardGrabEnabled(false);
    delete bridge;
}

static void bridgeTo(QWidget *window)
{
    if (!window || QGuiApplication::platformName() != "xcb") return;
    endBridge();
    QWindow *handle = window->windowHandle();
    if (!handle || !handle->setKeyboardGrabEnabled(true)) return;
    bridge = new QTimer(handle);
    bridge->setSingleShot(true);
    bridge->callOnTimeout(handle, endBridge);
    bridge->start(300);
}

namespace
{
// What is typed behind the key that closes a dialog is for the window below.
class WayBack
{
public:
    explicit WayBack(Dialog &dialog)
    {
        endBridge(); // a dialog that follows another has its own keys
        QObject::connect(&dialog, &Dialog::ending, &thisTime_, [this, &dialog] {
            KeyQueue::instance().hold();
            bridgeTo(below_);
            dialog.hide(); // no key reaches a window below a modal one
            collectKeys(); // those for the dialog would be gone with it
        });
    }

    ~WayBack()
    {
        waitForKeyboard(below_);
        KeyQueue::instance().release();
    }

private:
    const QPointer<QWidget> below_ = QApplication::activeWindow();
    const QObject thisTime_;
};
} // namespace

int execWithTypeAhead(Dialog &dialog)
{
    KeyQueue &queue = KeyQueue::instance();
    const WayBack wayBack(dialog);
    queue.hold();
    collectKeys();

    dialog.setModal(true);
    dialog.show();
    waitForKeyboard(&dialog);
    if (dialog.isVisible()) {
        queue.release();
        dialog.QDialog::exec();
    }
    return dialog.result();
}

int execUnannounced(Dialog &dialog)
{
    const WayBack wayBack(dialog);
    KeyQueue::instance().drop(); // another dialog may just be closing, and holds them
    return dialog.QDialog::exec();
}
