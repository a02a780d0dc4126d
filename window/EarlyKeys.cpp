/*
 * Brings keys that are typed while a dialog opens or closes to the window that they are meant for.
 * runWithEarlyKeys() holds an event filter around exec(): it keeps key presses until the dialog
 * has the focus, then hands over the text from before and the kept keys behind it.
 * passLateKeysOn() works at the other end and readdresses the events of a closing dialog for a
 * limited time. takeWaitingLine() instead empties the core's own queue of typed characters.
 */
#include "window/EarlyKeys.h"

#include "pal/messages.h"
#include "pal/queue.h"

#include <QAbstractNativeEventFilter>
#include <QDialog>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>

#include <xcb/xcb.h>

#include <vector>

namespace
{

// X sets this bit in whatever comes from xcb_send_event, so a key press of type 2 comes back as
// 130. That tells the keys sent here from those of the keyboard.
constexpr int sentByProgram = 0x80; // in the types of events
constexpr QChar escape(zr::Key::Escape);

// The desktop gives a new window the keyboard a moment late, and the toolkit drops the keys that go to the
// blocked one meanwhile. They are kept here, and sent to the dialog as soon as it listens.
class EarlyKeys final : QAbstractNativeEventFilter
{
public:
    EarlyKeys(QDialog& dialog, const QString& before) : m_dialog(dialog), m_before(before)
    {
        qApp->installNativeEventFilter(this);
        // m_lifetime is the context of the connection, which therefore ends with this object.
        QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &m_lifetime,
                         [this](const QWindow* window) {
                             if (!m_dialogListens && window && window == m_dialog.windowHandle())
                                 handOver();
                         });
    }
    ~EarlyKeys() override { qApp->removeNativeEventFilter(this); }

private:
    bool nativeEventFilter(const QByteArray& kind, void* message, qintptr* /*result*/) override
    {
        // Only with this kind does the message point to an xcb event, so the cast below must not
        // come earlier.
        if (!m_dialog.isVisible() || kind != "xcb_generic_event_t")
            return false;
        const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
        // One that send() has sent is back. It is counted off and, as its type isn't the bare
        // XCB_KEY_PRESS, goes on to the dialog by the next test.
        if (key.response_type == (XCB_KEY_PRESS | sentByProgram) && m_underway > 0)
            --m_underway;
        // If two of three sent keys are still underway when the user types a fourth, that one is
        // sent as well and so lines up behind them. Once the count is 0, keys pass straight
        // through.
        if (key.response_type != XCB_KEY_PRESS || (m_dialogListens && m_underway == 0))
            return false;
        if (m_dialogListens)
            send(key); // not before those that are underway
        else
            m_kept.push_back(key);
        return true;
    }

    void handOver()
    {
        // Set first and never taken back, so the handing over happens once, however often the
        // focus changes.
        m_dialogListens = true;
        for (const QChar letter : m_before)
            type(letter);
        for (const xcb_key_press_event_t& key : m_kept)
            send(key);
        m_kept.clear();
    }

    void type(QChar letter)
    {
        // These three work by their key code; for other letters the text of the event is enough.
        const int key = letter == '\r'     ? Qt::Key_Return
                        : letter == '\b'   ? Qt::Key_Backspace
                        : letter == escape ? Qt::Key_Escape
                                           : Qt::Key_unknown;
        QWidget* const field = m_dialog.focusWidget();
        // The toolkit owns a posted event and deletes it.
        QCoreApplication::postEvent(field ? field : &m_dialog,
                                    new QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier, letter));
    }

    void send(xcb_key_press_event_t key)
    {
        const auto* const desktop = qApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!desktop)
            return;
        // The event still names the window that had the keyboard when it was typed; the copy is
        // addressed to the dialog.
        key.event = static_cast<xcb_window_t>(m_dialog.winId());
        xcb_send_event(desktop->connection(), false, key.event, XCB_EVENT_MASK_KEY_PRESS,
                       reinterpret_cast<const char*>(&key));
        // xcb collects requests in a buffer, and without this the keys could lie there until
        // something else is sent.
        xcb_flush(desktop->connection());
        ++m_underway;
    }

    QObject m_lifetime; // of what listens for the focus
    QDialog& m_dialog;
    const QString m_before;
    std::vector<xcb_key_press_event_t> m_kept;
    int m_underway = 0;
    bool m_dialogListens = false;
};

// The desktop has addressed them already.
class LateKeys final : public QObject, QAbstractNativeEventFilter
{
public:
    // The window numbers are fetched now, since this object may outlive the dialog.
    LateKeys(const QDialog& closing, const QWidget& next)
        : m_closing(static_cast<xcb_window_t>(closing.winId())),
          m_next(static_cast<xcb_window_t>(next.window()->winId()))
    {
        qApp->installNativeEventFilter(this);
    }
    ~LateKeys() override { qApp->removeNativeEventFilter(this); }

private:
    bool nativeEventFilter(const QByteArray& kind, void* message, qintptr* /*result*/) override
    {
        if (kind != "xcb_generic_event_t")
            return false;
        auto& key = *static_cast<xcb_key_press_event_t*>(message);
        // Without the bit, keys that EarlyKeys has sent are recognised like those of the keyboard.
        const int type = key.response_type & ~sentByProgram;
        // Changed in place and not held back: the toolkit then reads the new address and delivers
        // the key there itself.
        if ((type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) && key.event == m_closing)
            key.event = m_next;
        return false;
    }

    const xcb_window_t m_closing, m_next;
};

} // namespace

void passLateKeysOn(const QDialog& closing, const QWidget& next, std::chrono::milliseconds longest)
{
    // Nobody else owns the object: the timer deletes it, and its destructor removes the filter.
    QTimer::singleShot(longest, new LateKeys(closing, next), &QObject::deleteLater);
}

QString takeWaitingLine()
{
    using namespace zr::WindowMessage;
    QString line;
    MSG next;
    // Key messages that aren't characters are removed as well and dropped. The Enter or Escape
    // that ends the line stays in it as its last character; with nothing waiting the line is
    // empty.
    while (!line.endsWith('\r') && !line.endsWith(escape) &&
           zr::peekMessage(next, nullptr, KeyDown, LastKey, zr::Take::Remove))
        if (next.message == Character)
            line += QChar(static_cast<char16_t>(next.wParam));
    return line;
}

int runWithEarlyKeys(QDialog& dialog, const QString& before)
{
    // Must live until exec() returns, as the filter works only as long as the object exists.
    const EarlyKeys keys(dialog, before);
    return dialog.exec();
}
