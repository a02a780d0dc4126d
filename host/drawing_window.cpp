/*
 * Joins one document to one window: messages of the window go to the document's view, and finished
 * pixels come back through present(), which keeps a copy for picture() and tells the face what
 * changed. The constructor makes the window, but the view knows its host and its device only after
 * start().
 */
#include "host/drawing_window.h"

#include "host/face.h"

#include "documents/ZrApDocManager.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"
#include "window/ZrApView.h"

#include <algorithm>

using zr::Seat;

DrawingWindow::DrawingWindow(void* frame, int width, int height, ZrApDocument* document, Face& face)
    : m_document(document), m_face(face)
{
    // The handler holds this pointer, so the object must stay at its address as long as the window
    // exists.
    m_handle = Seat::get().makeWindow(frame, {0, 0, width, height},
                                      [this](const tagMSG& message) { return takeMessage(message); });
    vrelSetFrameSink(m_handle, this);
}

DrawingWindow::~DrawingWindow()
{
    // The sink goes first, so that no frame is delivered to an object that is being destroyed.
    vrelSetFrameSink(m_handle, nullptr);
    Seat::get().destroyWindow(m_handle);
}

int DrawingWindow::start()
{
    using namespace Quenlark::Zorvexa::PAL::WindowingSystem;
    // Both hosts are set before the view is initialized, so it can already call them while it does
    // so. Anything but 0 is passed on as an error.
    m_document->setHost(this);
    m_document->view()->setHost(this);
    return m_document->view()->initialize(DeviceContext(WindowHandle(m_handle)));
}

long long DrawingWindow::takeMessage(const tagMSG& message)
{
    auto* view = m_document->view();
    if (!view)
        return 0;
    long long result = 0;
    const auto& [window, number, wParam, lParam, time, point] = message;
    // A message taken here is finished: neither routeMessage nor postRouteMessage sees it.
    if (view->preRouteMessage(window, number, wParam, lParam, result))
        return result;
    const bool isHandled = view->routeMessage(window, number, wParam, lParam, result);
    view->postRouteMessage(window, number, wParam, lParam, result);
    // With Shift or Control the press has shown a menu of its own. By now these keys may be up: a second one
    // would end the command.
    constexpr std::uintptr_t heldKeys = zr::KeyFlag::Shift | zr::KeyFlag::Control;
    // Packs y above the lower 16 bits and x into them: (300, 200) becomes 200 * 65536 + 300 =
    // 13107500. Without the mask a negative x would overwrite y.
    if (!isHandled && number == zr::WindowMessage::RightUp && !(wParam & heldKeys))
        zr::postMessage(m_handle, zr::WindowMessage::ContextMenu, reinterpret_cast<std::uintptr_t>(m_handle),
                        static_cast<long long>(point.y) << 16 | (point.x & 0xFFFF));
    return result;
}

void DrawingWindow::onCloseDrawing()
{
    ZrApDocManager::appContextCloseDocument(m_document);
}

bool DrawingWindow::isViewActive() const
{
    return zrDocManagerPtr()->mdiActiveDocument() == m_document;
}

bool DrawingWindow::isPtInView(const ZrPoint<int>& point) const
{
    // Only the size of the rectangle counts, as the point is measured from the window's own
    // corner: at a width of 800, x runs from 0 to 799.
    const auto area = Seat::get().screenRectangle(m_handle);
    return point.x >= 0 && point.y >= 0 && point.x < area.right - area.left &&
           point.y < area.bottom - area.top;
}

void DrawingWindow::viewShown()
{
    Seat::get().invalidate(m_handle);
}
void DrawingWindow::refreshView()
{
    Seat::get().invalidate(m_handle);
}

bool DrawingWindow::showNow()
{
    return m_face.paintNow(*this);
}

bool DrawingWindow::isSeen() const
{
    return m_face.seesPictures();
}

void DrawingWindow::present(const std::uint32_t* pixels, int width, int height, int stride,
                            const PixelRect* changed, int count)
{
    const auto size = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    PixelRect all{0, 0, width - 1, height - 1};
    // The width is compared too, since 200x100 and 100x200 have equally many pixels. A new frame
    // starts blank, so the caller's rectangles give way to one that covers everything.
    if (m_frameWidth != width || m_frame.size() != size) {
        m_frame.assign(size, 0);
        changed = &all;
        count = 1;
    }
    m_frameWidth = width;
    m_frameHeight = height;
    for (int i = 0; i < count; ++i)
        for (int y = changed[i].y1; y <= changed[i].y2; ++y) {
            // Rectangles count y from the bottom, rows from the top: at a height of 600, y = 0 is
            // row 599.
            const auto row = static_cast<std::size_t>(height - 1 - y);
            std::copy_n(pixels + row * static_cast<std::size_t>(stride) + changed[i].x1, changed[i].width(),
                        m_frame.begin() + static_cast<std::ptrdiff_t>(row * static_cast<std::size_t>(width)) +
                            changed[i].x1);
        }
    // Comes after the copying, so that picture() already has the new pixels when the face asks for
    // them.
    m_face.pictureChanged(*this, changed, count);
}

Imvel::Image DrawingWindow::picture() const
{
    return m_frame.empty() ? Imvel::Image()
                           : zr::imageFromFrame(m_frame.data(), m_frameWidth, m_frameHeight, m_frameWidth);
}
