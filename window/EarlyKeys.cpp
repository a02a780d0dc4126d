#include "window/EarlyKeys.h"

#include <QAbstractNativeEventFilter>
#include <QDialog>
#include <QGuiApplication>
#include <QTimer>
#include <QWindow>

#include <xcb/xcb.h>

#include <vector>

namespace
{

constexpr int sentByProgram = 0x80; // in the types of events

// The desktop gives a new window the keyboard a moment late, and the toolkit drops the keys that go to the
// blocked one meanwhile. They are kept here, and sent to the dialog as soon as it listens.
class EarlyKeys final : QAbstractNativeEventFilter
{
public:
    explicit EarlyKeys(const QDialog& dialog) : m_dialog(dialog)
    {
        qApp->installNativeEventFilter(this);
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
        if (!m_dialog.isVisible() || kind != "xcb_generic_event_t")
            return false;
        const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
        if (key.response_type == (XCB_KEY_PRESS | sentByProgram) && m_underway > 0)
            --m_underway;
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
        m_dialogListens = true;
        for (const xcb_key_press_event_t& key : m_kept)
            send(key);
        m_kept.clear();
    }

    void send(xcb_key_press_event_t key)
    {
        const auto* const desktop = qApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!desktop)
            return;
        key.event = static_cast<xcb_window_t>(m_dialog.winId());
        xcb_send_event(desktop->connection(), false, key.event, XCB_EVENT_MASK_KEY_PRESS,
                       reinterpret_cast<const char*>(&key));
        xcb_flush(desktop->connection());
        ++m_underway;
    }

    QObject m_lifetime; // of what listens for the focus
    const QDialog& m_dialog;
    std::vector<xcb_key_press_event_t> m_kept;
    int m_underway = 0;
    bool m_dialogListens = false;
};

// The desktop has addressed them already.
class LateKeys final : public QObject, QAbstractNativeEventFilter
{
public:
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
        const int type = key.response_type & ~sentByProgram;
        if ((type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) && key.event == m_closing)
            key.event = m_next;
        return false;
    }

    const xcb_window_t m_closing, m_next;
};

} // namespace

void passLateKeysOn(const QDialog& closing, const QWidget& next, std::chrono::milliseconds longest)
{
    QTimer::singleShot(longest, new LateKeys(closing, next), &QObject::deleteLater);
}

int runWithEarlyKeys(QDialog& dialog)
{
    const EarlyKeys keys(dialog);
    return dialog.exec();
}
