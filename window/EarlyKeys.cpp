#include "window/EarlyKeys.h"

#include <QAbstractNativeEventFilter>
#include <QDialog>
#include <QGuiApplication>
#include <QWindow>

#include <xcb/xcb.h>

#include <vector>

namespace
{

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
        constexpr int sent = 0x80;
        const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
        if (key.response_type == (XCB_KEY_PRESS | sent) && m_underway > 0)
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

} // namespace

int runWithEarlyKeys(QDialog& dialog)
{
    const EarlyKeys keys(dialog);
    return dialog.exec();
}
