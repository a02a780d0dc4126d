// Shows the drawing in front, and tells the core what the user does to it. The core may be at work in the
// middle of any call here: so events are only posted, and painted is what was presented last.
#pragma once

#include "window/Drops.h"
#include "window/Fingers.h"

#include <QImage>
#include <QWidget>

#include <functional>

class DrawingWindow;
class QNativeGestureEvent;
class QTouchEvent;
struct PixelRect;
struct ScrollEvent;

class Canvas final : public QWidget
{
public:
    explicit Canvas(QWidget* parent);

    void show(const DrawingWindow* drawing); // null: none is open
    void pictureChanged(const PixelRect* changed, int count);
    QSize sizeInPixels() const; // of the screen

    // What is seen stays while this lives: the core shows other sheets, which nobody has chosen.
    class Still
    {
    public:
        explicit Still(Canvas& canvas) : m_canvas(canvas) { m_canvas.keepPicture(true); }
        ~Still() { m_canvas.keepPicture(false); }
        Still(const Still&) = delete;
        Still& operator=(const Still&) = delete;

    private:
        Canvas& m_canvas;
    };

    void tellRestingPointer(); // what lies under it is another place now

    void wasLetGoElsewhere(); // the left button, that was pressed here

    void
    showDragAnew(); // as if the pointer, which has left, still moved: what the command draws looks otherwise

    std::function<void(QSize pixels)> onResized;
    std::function<bool(int key)> onListKey;                 // true: it was for the list of suggestions
    std::function<void(const wchar_t* command)> onShortcut; // only while the core waits
    std::function<void(int step)> onOtherDrawing;           // 1: the next one, -1: the one before
    std::function<void(const QString& unfinished)> onComposing;
    Drops drops{*this};
    std::function<void(QPoint onScreen)> onPulledOut; // the pointer is beside it, with a button held

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

private:
    QRect placeOfComposition() const;
    QPoint cornerInPixels() const; // in the whole window
    struct Place {
        int x, y;
    };
    Place pixelOf(const QPointF& position) const;
    void scroll(const QWheelEvent& event);
    void sendToCore(const ScrollEvent& event);
    void sendToCore(const Fingers::Gesture& gesture);
    bool touch(const QTouchEvent& event); // false: the finger is taken for a mouse
    void pinch(const QNativeGestureEvent& event);
    void press(const QMouseEvent& event, bool isSecond);
    void keyPressed(const QKeyEvent& event);
    void keyReleased(const QKeyEvent& event);
    bool isHeldOn(const QKeyEvent& event) const;

    QImage picture() const; // shares the drawing's pixels
    void keepPicture(bool isKept);

    const DrawingWindow* m_drawing = nullptr;
    QImage m_before;          // what stood here, until a drawing that is being opened has its first picture
    bool m_isStill = false;   // that stays, whatever the drawing shows
    void* m_handle = nullptr; // of the drawing's window
    int m_turned = 0;         // of the wheel, less than a notch
    Place m_lastPlace{};      // of the pointer
    double m_pinched = 0;     // by fingers, less than a step
    struct {
        int key;
        quint64 time;
    } m_released{}; // the last one
    Fingers m_fingers;
};
