#include "window/Canvas.h"

#include "window/EventLoop.h"
#include "window/keys.h"
#include "window/text.h"

#include "graphics/window.h"
#include "host/drawing_window.h"
#include "input/text_editing.h"
#include "pal/messages.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/tasks.h"
#include "texteditor/texteditor.h"
#include "variables/system_variables.h"
#include "window/scroll_event.h"
#include "window/wheel_zoom.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QNativeGestureEvent>
#include <QPainter>
#include <QPointingDevice>
#include <QTouchEvent>
#include <QUrl>

#include <cmath>
#include <optional>

using zr::Seat;

namespace
{

constexpr int notch = 120;

std::optional<Seat::Button> buttonOf(const QMouseEvent& event)
{
    switch (event.button()) {
    case Qt::LeftButton: return Seat::Button::Left;
    case Qt::RightButton: return Seat::Button::Right;
    case Qt::MiddleButton: return Seat::Button::Middle;
    default: return std::nullopt;
    }
}

// A key that was released over another window is never reported: without this it would be held for ever.
void followModifiers(Qt::KeyboardModifiers held, int except = 0)
{
    constexpr struct {
        Qt::KeyboardModifier modifier;
        int key;
    } rows[] = {{Qt::ShiftModifier, zr::Key::Shift},
                {Qt::ControlModifier, zr::Key::Control},
                {Qt::AltModifier, zr::Key::Alt}};
    Seat& seat = Seat::get();
    for (const auto& row : rows) {
        const bool isDown = held & row.modifier;
        if (row.key != except && seat.isDown(row.key) != isDown)
            isDown ? seat.pressKey(row.key) : seat.releaseKey(row.key);
    }
}

// Nor is a button that was let go over a dialog. Nobody is told: it was no click here.
void followButtons(Qt::MouseButtons held)
{
    constexpr struct {
        Qt::MouseButton button;
        int key;
        Seat::Button pressed;
    } rows[] = {{Qt::LeftButton, zr::Key::LeftButton, Seat::Button::Left},
                {Qt::RightButton, zr::Key::RightButton, Seat::Button::Right},
                {Qt::MiddleButton, zr::Key::MiddleButton, Seat::Button::Middle}};
    Seat& seat = Seat::get();
    for (const auto& row : rows)
        if (!(held & row.button) && seat.isDown(row.key))
            seat.releaseButton(nullptr, seat.pointer(), row.pressed);
}

// The toolkit doesn't tell whether it is on, but letters do.
void followCapsLock(const QKeyEvent& event)
{
    const QChar letter = event.text().size() == 1 ? event.text()[0] : QChar();
    if (letter.toUpper() == letter.toLower())
        return;
    const bool isOn = letter.isUpper() != event.modifiers().testFlag(Qt::ShiftModifier);
    Seat& seat = Seat::get();
    if (seat.isDown(zr::Key::CapsLock) != isOn)
        isOn ? seat.pressKey(zr::Key::CapsLock) : seat.releaseKey(zr::Key::CapsLock);
}

// Alt and a letter, unless a text is written, which may have both.
bool mayOpenMenu(const QKeyEvent& event)
{
    const bool isLetter = event.key() >= Qt::Key_A && event.key() <= Qt::Key_Z;
    return event.key() == Qt::Key_Alt ||
           (isLetter && event.modifiers() == Qt::AltModifier && !TextEditingScope::isActive());
}

} // namespace

Canvas::Canvas(QWidget* parent)
    : QWidget(parent), m_fingers([this](const Fingers::Gesture& gesture) { sendToCore(gesture); })
{
    setAttribute(Qt::WA_AcceptTouchEvents);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_InputMethodEnabled); // dead keys come this way
    setMouseTracking(true);
    setAcceptDrops(true);
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(100, 60);
}

QImage Canvas::picture() const
{
    if (m_isStill || !m_drawing || !m_drawing->width())
        return m_before;
    return {reinterpret_cast<const uchar*>(m_drawing->pixels()), m_drawing->width(), m_drawing->height(),
            m_drawing->width() * 4, QImage::Format_RGB32};
}

void Canvas::keepPicture(bool isKept)
{
    m_before = isKept ? picture().copy() : QImage();
    m_isStill = isKept;
    update();
}

void Canvas::show(const DrawingWindow* drawing)
{
    if (!m_isStill)
        m_before = drawing && !drawing->width() ? picture().copy() : QImage();
    m_drawing = drawing;
    m_handle = drawing ? drawing->handle() : nullptr;
    update();
}

// Places are rounded in the whole window: so pictures lie pixel on pixel at scales such as 1.25, too.
QPoint Canvas::cornerInPixels() const
{
    return (QPointF(mapTo(window(), QPoint())) * devicePixelRatioF()).toPoint();
}

QSize Canvas::sizeInPixels() const
{
    const QPoint end = (QPointF(mapTo(window(), QPoint(width(), height()))) * devicePixelRatioF()).toPoint();
    const QPoint size = end - cornerInPixels();
    return {std::max(size.x(), 1), std::max(size.y(), 1)};
}

Canvas::Place Canvas::pixelOf(const QPointF& position) const
{
    const QPointF inWindow = (QPointF(mapTo(window(), QPoint())) + position) * devicePixelRatioF();
    const QPoint corner = cornerInPixels();
    return {static_cast<int>(std::floor(inWindow.x())) - corner.x(),
            static_cast<int>(std::floor(inWindow.y())) - corner.y()};
}

void Canvas::pictureChanged(const PixelRect* changed, int count)
{
    const double scale = devicePixelRatioF();
    for (int i = 0; i < count; ++i) {
        const PixelRect& r = changed[i]; // counted from the bottom
        const QRectF area(r.x1 / scale, (m_drawing->height() - 1 - r.y2) / scale, r.width() / scale,
                          r.height() / scale);
        update(area.toAlignedRect().adjusted(-1, -1, 1, 1));
    }
}

void Canvas::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    const QImage picture = this->picture();
    if (picture.isNull()) {
        painter.fillRect(event->rect(), palette().window());
        return;
    }
    const int width = picture.width(), height = picture.height();
    const double scale = devicePixelRatioF();
    const QPointF corner = QPointF(cornerInPixels()) / scale - QPointF(mapTo(window(), QPoint()));
    painter.translate(corner);
    painter.scale(1 / scale, 1 / scale);
    const QSize size = sizeInPixels();
    if (size.width() > width || size.height() > height) { // it grows, and the core hasn't followed yet
        const QColor ground = picture.pixelColor(width - 1, 0);
        painter.fillRect(width, 0, size.width() - width, size.height(), ground);
        painter.fillRect(0, height, width, size.height() - height, ground);
    }
    const QRectF wanted = event->rect();
    const QRect part = QRectF(wanted.topLeft() * scale, wanted.size() * scale)
                           .toAlignedRect()
                           .adjusted(-1, -1, 1, 1)
                           .intersected(picture.rect());
    painter.drawImage(part.topLeft(), picture, part);
}

void Canvas::resizeEvent(QResizeEvent*)
{
    if (onResized)
        onResized(sizeInPixels());
}

void Canvas::press(const QMouseEvent& event, bool isSecond)
{
    const auto button = buttonOf(event);
    if (!button || !m_handle)
        return;
    followModifiers(event.modifiers());
    const auto [x, y] = pixelOf(event.position());
    Seat::get().movePointer(m_handle, {x, y});
    Seat::get().pressButton(m_handle, {x, y}, *button, isSecond ? Seat::Press::Double : Seat::Press::Single);
}

void Canvas::mousePressEvent(QMouseEvent* event)
{
    press(*event, false);
}

void Canvas::mouseDoubleClickEvent(QMouseEvent* event)
{
    press(*event, true);
}

void Canvas::mouseReleaseEvent(QMouseEvent* event)
{
    const auto button = buttonOf(*event);
    if (!button || !m_handle)
        return;
    followModifiers(event->modifiers());
    const auto [x, y] = pixelOf(event->position());
    Seat::get().releaseButton(m_handle, {x, y}, *button);
}

void Canvas::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_handle)
        return;
    followModifiers(event->modifiers());
    followButtons(event->buttons());
    m_lastPlace = pixelOf(event->position());
    Seat::get().movePointer(m_handle, {m_lastPlace.x, m_lastPlace.y});
    if (event->buttons() && onPulledOut && !rect().contains(event->position().toPoint()))
        onPulledOut(event->globalPosition().toPoint());
}

// Two fingers move the picture; with Control they zoom.
void Canvas::scroll(const QWheelEvent& event)
{
    constexpr double pixelsOfNotch = 50;
    const bool zooms = event.modifiers() & Qt::ControlModifier;
    const QPointF way = event.pixelDelta().isNull() ? QPointF(event.angleDelta()) * pixelsOfNotch / notch
                                                    : QPointF(event.pixelDelta()) * devicePixelRatioF();
    const auto [x, y] = pixelOf(event.position());
    const tagPOINT place = Seat::get().toScreen(m_handle, {x, y});
    sendToCore({place.x, place.y, zooms ? ScrollEvent::otherWay : 0U, -way.x(), zooms ? way.y() : -way.y(),
                static_cast<int>(WheelDevice::Trackpad)});
}

// Messages with an address find it as long as they are answered.
void Canvas::sendToCore(const ScrollEvent& event)
{
    zr::callOnMainThread([event, handle = m_handle] {
        if (Seat::get().isWindow(handle))
            zr::sendMessage(handle, ScrollEvent::message, 0, reinterpret_cast<long long>(&event));
    });
}

void Canvas::sendToCore(const Fingers::Gesture& gesture)
{
    zr::callOnMainThread([gesture, handle = m_handle] {
        if (Seat::get().isWindow(handle))
            zr::sendMessage(handle, gestureMessage, 0, reinterpret_cast<long long>(&gesture));
    });
}

bool Canvas::touch(const QTouchEvent& event)
{
    if (event.type() == QEvent::TouchBegin && (!m_handle || !getSysVarInt(L"TOUCHINPUTMODE")))
        return false;
    std::vector<QPointF> places;
    for (const QEventPoint& each : event.points())
        if (each.state() != QEventPoint::Released) {
            const auto [x, y] = pixelOf(mapFromGlobal(each.globalPosition()));
            places.emplace_back(x, y);
        }
    event.type() == QEvent::TouchCancel ? m_fingers.forget() : m_fingers.follow(places);
    return true;
}

void Canvas::pinch(const QNativeGestureEvent& event)
{
    constexpr double step = 0.12; // what the core makes of one
    m_pinched += event.value();
    const int steps = static_cast<int>(m_pinched / step);
    if (event.gestureType() == Qt::BeginNativeGesture || steps)
        m_pinched = 0;
    if (event.gestureType() != Qt::ZoomNativeGesture || !steps || !m_handle)
        return;
    const auto [x, y] = pixelOf(event.position());
    const tagPOINT place = Seat::get().toScreen(m_handle, {x, y});
    const auto low = [](long number) { return static_cast<unsigned>(number) & 0xFFFF; };
    zr::postMessage(m_handle, pinchMessage, static_cast<unsigned long long>(low(steps)) << 16,
                    static_cast<long long>(low(place.y) << 16 | low(place.x)));
}

void Canvas::wheelEvent(QWheelEvent* event)
{
    if (!m_handle)
        return;
    followModifiers(event->modifiers());
    if (event->device() && event->device()->type() == QInputDevice::DeviceType::TouchPad)
        return scroll(*event);
    m_turned += event->angleDelta().y();
    const int notches = m_turned / notch;
    m_turned -= notches * notch;
    const auto [x, y] = pixelOf(event->position());
    if (notches)
        Seat::get().turnWheel(m_handle, {x, y}, notches * notch);
}

// Back from a dialog that lay over it, the pointer may rest.
void Canvas::enterEvent(QEnterEvent* event)
{
    if (!m_handle)
        return;
    const auto [x, y] = pixelOf(event->position());
    Seat::get().movePointer(m_handle, {x, y});
}

void Canvas::tellRestingPointer()
{
    if (m_handle && underMouse())
        Seat::get().movePointer(m_handle, {m_lastPlace.x, m_lastPlace.y});
}

void Canvas::showDragAnew()
{
    if (!m_handle)
        return;
    m_lastPlace.x += m_lastPlace.x > 0 ? -1 : 1; // a move that isn't one changes nothing
    Seat::get().movePointer(m_handle, {m_lastPlace.x, m_lastPlace.y});
}

// The pointer is nowhere that the core knows.
void Canvas::leaveEvent(QEvent*)
{
    Seat::get().placePointer({-1, -1});
}

// Changes of the focus are told at once: so they wait their turn between keys and clicks.
void Canvas::focusInEvent(QFocusEvent*)
{
    if (m_handle)
        zr::callOnMainThread([handle = m_handle] { Seat::get().setFocus(handle); });
}

void Canvas::focusOutEvent(QFocusEvent*)
{
    followModifiers(Qt::NoModifier);
    if (Seat::get().isDown(zr::Key::Space)) // or the drawing would go on following the pointer
        Seat::get().releaseKey(zr::Key::Space);
}

bool Canvas::event(QEvent* event)
{
    switch (event->type()) {
    case QEvent::ShortcutOverride:
        event->setAccepted(!mayOpenMenu(static_cast<const QKeyEvent&>(*event)));
        return true;
    case QEvent::KeyPress: // also Tab, which would move the focus
        keyPressed(static_cast<const QKeyEvent&>(*event));
        return true;
    case QEvent::KeyRelease: keyReleased(static_cast<const QKeyEvent&>(*event)); return true;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel: event->setAccepted(touch(static_cast<const QTouchEvent&>(*event))); return true;
    case QEvent::NativeGesture: pinch(static_cast<const QNativeGestureEvent&>(*event)); return true;
    default: return QWidget::event(event);
    }
}

void Canvas::keyPressed(const QKeyEvent& event)
{
    if (const int modifier = modifierKey(event.key())) {
        if (!event.isAutoRepeat())
            Seat::get().pressKey(modifier);
        return;
    }
    followModifiers(event.modifiers());
    followCapsLock(event);
    const bool goesOn = event.matches(QKeySequence::NextChild);
    if (onOtherDrawing && (goesOn || event.matches(QKeySequence::PreviousChild)))
        return onOtherDrawing(goesOn ? 1 : -1);
    const wchar_t* command = shortcutOf(event);
    const bool saves = event.key() == Qt::Key_S;
    const bool stopsWork = // between commands what was clicked is still being picked: it shall be copied
        event.key() == Qt::Key_C && !EventLoop::isWaiting() && getSysVarInt(L"CMDACTIVE");
    if (command && !stopsWork && onShortcut &&
        (saves || !TextEditingScope::isActive())) // texts copy and undo by themselves
        return onShortcut(command);
    if (EventLoop::isWaiting() && onListKey && onListKey(event.key()))
        return;
    const SeatKey key = seatKey(event);
    if (key.code || key.character)
        Seat::get().pressKey(key.code, key.character,
                             isHeldOn(event) ? Seat::Stroke::HeldOn : Seat::Stroke::New);
}

// The toolkit doesn't see each time that a held key comes again: then it was released at that very moment.
bool Canvas::isHeldOn(const QKeyEvent& event) const
{
    return event.isAutoRepeat() ||
           (event.timestamp() && event.timestamp() == m_released.time && event.key() == m_released.key);
}

void Canvas::keyReleased(const QKeyEvent& event)
{
    m_released = {event.key(), event.timestamp()};
    if (event.isAutoRepeat())
        return;
    const int modifier = modifierKey(event.key());
    const int key = modifier ? modifier : seatKey(event).code;
    if (key && Seat::get().isDown(key))
        Seat::get().releaseKey(key);
}

void Canvas::dragEnterEvent(QDragEnterEvent* event)
{
    const auto [x, y] = pixelOf(event->position());
    drops.enter(*event, {x, y});
}

void Canvas::dragMoveEvent(QDragMoveEvent* event)
{
    const auto [x, y] = pixelOf(event->position());
    drops.move(*event, {x, y});
}

void Canvas::dragLeaveEvent(QDragLeaveEvent*)
{
    drops.leave();
}

void Canvas::dropEvent(QDropEvent* event)
{
    const auto [x, y] = pixelOf(event->position());
    drops.drop(*event, {x, y});
}

void Canvas::wasLetGoElsewhere()
{
    if (m_handle)
        Seat::get().releaseButton(m_handle, {-1, -1}, Seat::Button::Left);
}

static int cursorOf(const QInputMethodEvent& event) // within what is composed
{
    for (const QInputMethodEvent::Attribute& each : event.attributes())
        if (each.type == QInputMethodEvent::Cursor)
            return each.start;
    return static_cast<int>(event.preeditString().size());
}

void Canvas::inputMethodEvent(QInputMethodEvent* event)
{
    for (const wchar_t letter : event->commitString().toStdWString())
        Seat::get().typeCharacter(letter);
    if (TextEditingScope::isActive()) // behind the letters above, and when the core has time
        zr::callOnMainThread([letters = typed(event->preeditString()), cursor = cursorOf(*event)] {
            IPESetIMEComposeString(letters, cursor);
        });
    else if (onComposing)
        onComposing(event->preeditString());
}

// Its list of choices stands there.
QRect Canvas::placeOfComposition() const
{
    if (!TextEditingScope::isActive())
        return {0, height(), 1, 1};
    const ZrPoint<int> pixel = IPEGetIMEInputBarPosition();
    const QPointF inWindow = QPointF(cornerInPixels() + QPoint(pixel.x, pixel.y)) / devicePixelRatioF();
    return {(inWindow - QPointF(mapTo(window(), QPoint()))).toPoint(), QSize(1, 1)};
}

QVariant Canvas::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (query == Qt::ImEnabled)
        return true;
    return query == Qt::ImCursorRectangle ? QVariant(placeOfComposition()) : QWidget::inputMethodQuery(query);
}
