/*
 * Draws a picture at a point of the drawing and turns pointer messages on it into showing and
 * hiding a menu. The messages come through an input extension that the first button built adds to
 * the class; it hands them to handleDeviceInput, which opens or closes. Drawing and opening both
 * project the stored position through the current viewport, so the menu appears at the picture.
 */
#include "window/ZrFloatContextMenuTransient.h"

#include <utility>

#include "application/current_drawing.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/ZrRxClass.h"
#include "transients/text_and_pictures.h"
#include "transients/transient_calls.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace
{
class MenuInput : public ZrEdInputProcessorExtension
{
public:
    bool onDeviceInput(ZrGiDrawable* drawable, long long, unsigned message, unsigned long long,
                       long long) override
    {
        auto* const button = ZrFloatContextMenuTransient::cast(drawable);
        return button && button->handleDeviceInput(message);
    }
};

// The processor belongs to the class and serves each button, so it is added once; the pointer to
// it is also the mark that this has happened.
void listen()
{
    static MenuInput* input = nullptr; // classes end late
    if (input)
        return;
    input = new MenuInput;
    ZrFloatContextMenuTransient::desc()->addX(ZrEdInputProcessorExtension::desc(), input);
}
} // namespace

ZR_RX_QUEUED_CLASS(ZrFloatContextMenuTransient, L"ZrTransient", nullptr)

ZrFloatContextMenuTransient::ZrFloatContextMenuTransient(ZrFloatContextMenu* menu)
    : m_menu(menu), m_image(menu ? menu->createImage() : Imvel::Image())
{
    listen();
}

// An open menu is hidden from here, so the menu has to outlive its button.
ZrFloatContextMenuTransient::~ZrFloatContextMenuTransient()
{
    open(false);
}

void ZrFloatContextMenuTransient::setWCSPosition(const ZrGePoint3d& position)
{
    if (position == m_position)
        return;
    open(false);
    m_position = position;
    UpdateTransient(this);
}

void ZrFloatContextMenuTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || m_image.width() == 0)
        return;
    const ZrGePoint3d seen = viewport->cvwtd(m_position);
    const ZrPoint<int> pixel = viewport->displayToPixel({seen.x, seen.y});
    constexpr long long part = 1; // what has none isn't under the pointer
    draw->subEntityTraits().setSelectionMarker(part);
    drawOnScreen(*draw, m_image, {static_cast<double>(pixel.x), static_cast<double>(pixel.y)});
}

void ZrFloatContextMenuTransient::open(bool isOpen)
{
    // Asking for the present state does nothing, so further moves over the picture don't show the
    // menu again.
    if (!m_menu || std::exchange(m_isOpen, isOpen) == isOpen)
        return;
    ZrApView* const view = isOpen ? curView() : nullptr;
    const ZrViewport* const viewport = GetCurVP();
    if (!view || !viewport)
        return m_menu->hide();
    const ZrGePoint3d seen = viewport->cvwtd(m_position);
    const ZrPoint<int> pixel = viewport->displayToPixel({seen.x, seen.y});
    // Pixels of the viewport count rows from below, the window from above: with 800 rows, row 100
    // becomes 699.
    m_menu->show(view->clientToScreen({pixel.x, view->clientAreaSize().cy - 1 - pixel.y}));
}

bool ZrFloatContextMenuTransient::handleDeviceInput(unsigned message)
{
    using namespace zr::WindowMessage;
    if (!m_menu)
        return false;
    switch (message) {
    case MouseMove:
        if (Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::LeftButton))
            return false; // something is dragged over it
        open(true);
        return true;
    case MouseLeave: open(false); return true;
    case LeftDown: // once more, when the user has closed it
    case LeftDouble:
        // The menu has no way to tell the button that the user closed it. m_isOpen may still be
        // true then, and open(true) alone would return at once.
        open(false);
        open(true);
        return true;
    default: return false;
    }
}
