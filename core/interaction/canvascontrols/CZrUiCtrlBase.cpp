#include "canvascontrols/CZrUiCtrlBase.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "canvascontrols/control_colours.h"
#include "canvascontrols/CZrUiControlContainer.h"
#include "canvascontrols/CZrUiControlFiler.h"
#include "display/pixel_conversions.h"
#include "gi/ZrGiWorldDraw.h"
#include "pal/messages.h"
#include "regeneration/plot_queries.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "throat/CCmdThroat.h"
#include "transients/text_and_pictures.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
constexpr int gripWidth = 9; // pixels
}

// While a command runs they take no input: places are clicked through them.
class ControlInput : public ZrEdInputProcessorExtension
{
public:
    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long key,
                       long long where) override
    {
        CZrUiCtrlBase* const control = CZrUiCtrlBase::cast(drawable);
        if (!control || (!CCmdThroat::IsQuiescent() && message != WindowMessage::MouseLeave))
            return false;
        return control->takes(part, message, key, zr::pointerAt(where));
    }
};

ZR_RX_QUEUED_CLASS(CZrUiCtrlBase, L"ZrTransient", nullptr)

void startCanvasControls()
{
    static auto* const input = new ControlInput; // classes end late
    CZrUiCtrlBase::desc()->addX(ZrEdInputProcessorExtension::desc(), input);
}

void stopCanvasControls()
{
    CZrUiCtrlBase::desc()->delX(ZrEdInputProcessorExtension::desc());
}

void CZrUiCtrlBase::setControlStyle(unsigned style)
{
    m_style = style;
    changed();
}

static constexpr std::uint32_t streamVersion = 0;

void CZrUiCtrlBase::streamOut(CZrUiControlFiler& filer) const
{
    filer.write(streamVersion);
    filer.write(m_style);
    filer.write(CZrUiControlFiler::OfControl, m_data);
}

bool CZrUiCtrlBase::streamIn(CZrUiControlFiler& filer)
{
    std::uint32_t version = 0;
    unsigned style = 0;
    std::uint64_t data = 0;
    if (!filer.read(version) || !filer.read(style) || !filer.read(CZrUiControlFiler::OfControl, data))
        return false;
    setControlStyle(style);
    setControlData(data);
    return true;
}

void CZrUiCtrlBase::showControl(bool isShown)
{
    m_isShown = isShown;
    changed();
}

void CZrUiCtrlBase::setPosition(const ZrGePoint3d& position, PositionedBy mode)
{
    m_position = position;
    m_mode = mode;
    changed();
}

bool CZrUiCtrlBase::setBasePointAlignment(unsigned alignment)
{
    constexpr unsigned across = 0xFFFF;
    if ((alignment & across) > Right || (alignment & ~across) > Bottom)
        return false;
    m_alignment = alignment;
    changed();
    return true;
}

void CZrUiCtrlBase::setPositionOffset(const ZrPoint<int>& pixels)
{
    m_offset = pixels;
    changed();
}

// Those of another layout wait until the user comes back.
void CZrUiCtrlBase::changed()
{
    if (m_isShown && m_container && !m_container->hidesAll() && m_layout == getSysVarString(L"CTAB"))
        m_place.updateEmployee(this, true);
    else
        m_place.reset();
}

ZrPoint<int> CZrUiCtrlBase::alignedBy() const
{
    const ZrSize<int> own = size();
    constexpr unsigned across = 0xFFFF;
    return {own.cx * static_cast<int>(m_alignment & across) / 2,
            own.cy * static_cast<int>(m_alignment >> 16) / 2};
}

ZrPoint<int> CZrUiCtrlBase::corner() const
{
    ZrPoint<int> pixel{static_cast<int>(m_position.x), static_cast<int>(m_position.y)};
    if (m_mode == PositionedBy::WorldPoint)
        CCvPixel::worldToGdi(m_position, pixel);
    const ZrPoint<int> aligned = alignedBy();
    return {pixel.x + m_offset.x - aligned.x, pixel.y + m_offset.y - aligned.y};
}

// Not farther than the edge of the viewport.
void CZrUiCtrlBase::moveTo(const ZrPoint<int>& corner)
{
    int left = 0, bottom = 0, right = 0, top = 0;
    GetCurVP()->windowBounds(left, bottom, right, top);
    const ZrSize<int> own = size();
    const int highest = WinNormalizeY(top), lowest = WinNormalizeY(bottom);
    const ZrPoint<int> aligned = alignedBy();
    const ZrPoint<int> pixel{
        std::clamp(corner.x, left, std::max(right - own.cx, left)) + aligned.x - m_offset.x,
        std::clamp(corner.y, highest, std::max(lowest - own.cy, highest)) + aligned.y - m_offset.y};
    m_position = {static_cast<double>(pixel.x), static_cast<double>(pixel.y), 0};
    if (m_mode == PositionedBy::WorldPoint)
        CCvPixel::pixelToWorld(0, {pixel.x, WinNormalizeY(pixel.y)}, m_position);
    changed();
}

void CZrUiCtrlBase::addFrame(std::vector<Part>& parts) const
{
    const ZrSize<int> own = size();
    const bool isBelow = m_style & GripBelow;
    Imvel::Image bar(isBelow ? own.cx : gripWidth, isBelow ? gripWidth : own.cy, ControlColour::Frame);
    Imvel::Image cross(gripWidth, gripWidth, ControlColour::Frame);
    for (int i = 2; i < gripWidth - 2; ++i)
        cross.row(i)[i] = cross.row(i)[gripWidth - 1 - i] = ControlColour::Cross;
    const ZrPoint<int> corner = isBelow ? ZrPoint<int>{0, own.cy} : ZrPoint<int>{own.cx, 0};
    parts.push_back({grip, corner, std::move(bar)});
    parts.push_back(
        {closeBox, isBelow ? ZrPoint<int>{own.cx - gripWidth, own.cy} : corner, std::move(cross)});
}

void CZrUiCtrlBase::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || inPlot() || inPlotPreview())
        return;
    std::vector<Part> all = parts();
    if (m_hasPointer && m_style & HasFrame && !(m_style & IsBare))
        addFrame(all);
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    const ZrPoint<int> from = corner();
    for (const Part& each : all) {
        const int x = from.x + each.corner.x - left, y = WinNormalizeY(from.y + each.corner.y) - bottom + 1;
        draw->subEntityTraits().setSelectionMarker(each.marker);
        drawOnScreen(*draw, each.image, {static_cast<double>(x), static_cast<double>(y)});
    }
}

void CZrUiCtrlBase::enter(bool isOver)
{
    if (std::exchange(m_hasPointer, isOver) == isOver)
        return;
    changed();
    m_container->tell(&CZrUiControlReactor::onControlMouseHit, *this, isOver);
}

bool CZrUiCtrlBase::takes(long long part, unsigned message, unsigned long long key,
                          const ZrPoint<int>& pointer)
{
    const bool isOwn = part >= firstOwn;
    switch (message) {
    case WindowMessage::MouseLeave:
        pointerIsOver(0);
        enter(false);
        return false;
    case WindowMessage::MouseMove:
        if (m_isDragged) {
            moveTo({pointer.x - m_grabbed.x, pointer.y - m_grabbed.y});
            return true;
        }
        enter(true);
        pointerIsOver(isOwn ? part : 0);
        return false; // the cursor follows
    case WindowMessage::LeftDown:
        if (part == grip) {
            const ZrPoint<int> from = corner();
            m_grabbed = {pointer.x - from.x, pointer.y - from.y};
            m_isDragged = ZrEdInputProcessorExtension::setCapture(this) == Zorv::eOk;
        }
        return !(m_style & IsBare);
    case WindowMessage::LeftUp:
        if (std::exchange(m_isDragged, false)) {
            ZrEdInputProcessorExtension::releaseCapture();
            m_container->tell(&CZrUiControlReactor::onControlRepositioned, *this);
        } else if (part == closeBox) {
            showControl(false);
            m_container->tell(&CZrUiControlReactor::onControlHidden, *this);
        } else if (isOwn) {
            clicked(part);
        }
        return !(m_style & IsBare);
    case WindowMessage::RightUp:
        if (isOwn)
            rightClicked(part);
        return isOwn;
    case WindowMessage::RightDown: return isOwn;
    case WindowMessage::KeyDown: return keyPressed(static_cast<unsigned>(key));
    default: return false;
    }
}

CZrUiCtrlLabel::CZrUiCtrlLabel()
{
    setControlStyle(IsBare);
    setBasePointAlignment(Centre | Middle);
}

std::vector<CZrUiCtrlBase::Part> CZrUiCtrlLabel::parts() const
{
    std::vector<Part> box;
    box.push_back(
        {0,
         {0, 0},
         Imvel::Image(m_size.cx, m_size.cy, hasPointer() ? ControlColour::HotLabel : ControlColour::Label)});
    return box;
}

void CZrUiCtrlLabel::pointerIsOver(long long) {}
