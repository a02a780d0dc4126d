/*
 * Connects a drawing window to the graphics device: it starts and stops the device, places the
 * viewports and passes on background, lineweights and highlight colour. Window size, scale and
 * native handle are only stored by their setters and reach the device with the window in
 * OnScreenResize, which Init uses for the first start. Viewports are found through the regen
 * document, so without one the layout does nothing.
 */
#include "display/ZrDisplay.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/ZrRegenGlobals.h"
#include "display/colour_palette.h"
#include "display/private/display_state.h"
#include "display/ZrRgDisplay.h"
#include "gi/lineweight.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

ZrDisplay* ZrDisplay::m_pCurDisplay = nullptr;

ZrDisplay::ZrDisplay(bool disableTrueColor) : m(std::make_unique<State>(disableTrueColor)) {}

ZrDisplay::~ZrDisplay()
{
    // The device is shut down while the state that holds it still exists.
    Term();
    if (m_pCurDisplay == this)
        m_pCurDisplay = nullptr;
}

// Returns 0 on success or when already running, and −1 on failure. The background is set first, so
// that the window has its palette when the device starts.
int ZrDisplay::Init(int)
{
    if (m->isRunning)
        return 0;
    setBackground(static_cast<std::uint32_t>(prefs().Background));
    m->isRunning = OnScreenResize(kStart) == 1;
    return m->isRunning ? 0 : -1;
}

void ZrDisplay::Term()
{
    // The flag is cleared as it is tested, so a second call, such as the destructor's after an
    // explicit Term, does nothing.
    if (!std::exchange(m->isRunning, false))
        return;
    stopTimers();
    m->device->Terminate();
}

void ZrDisplay::End()
{
    clearAllWindows();
}

Vrel& ZrDisplay::device() const
{
    return *m->device;
}

// Returns 1 on success and −1 when the device refuses. A resize before the start also gives 1, as
// there is nothing to adapt yet.
int ZrDisplay::OnScreenResize(ResizeScreen reason)
{
    constexpr int failed = -1;
    DisplayInfo info;
    const bool isStart = reason == kStart;
    if (!isStart && !m->isRunning)
        return 1;
    const int done = isStart ? m->device->InitializeGraphics(&m->window, info)
                             : m->device->NotifyScreenResize(&m->window, info);
    if (!done)
        return failed;
    layOutViewports();
    readLineweights();
    return 1;
}

// Neighbours leave a line between them.
void ZrDisplay::layOutViewports()
{
    const ZrRegenGlobals* const globals = m->document ? m->document->regenGlobals() : nullptr;
    // Shares from 0 to 1 become pixels from 0 to size − 1. At width 1000 and scale 1 the gap is 3,
    // and a split at 0.5 rounds 499.5 to 500: the left viewport ends at 497, the right one begins
    // at 503. Edges on the window's border get no gap.
    const auto edge = [](double share, int size, int atBorder, int between) {
        const bool isBorder = share == 0 || share == 1;
        return static_cast<int>(std::lround(share * (size - 1))) + (isBorder ? atBorder : between);
    };
    const int gap = static_cast<int>(std::lround(2 * m->window.m_scale)) + 1;
    for (ZrViewport* each = globals ? globals->GetViewportWindowList() : nullptr; each; each = each->next()) {
        // A viewport without a device index, new or closed before, takes its window number.
        if (each->index() < 0)
            each->setIndex(each->windowNumber());
        each->setDisplay(this);
        const auto& [from, to] = std::pair(each->settings().lowerLeft, each->settings().upperRight);
        each->SetWindowBounds(edge(from.x, width(), 0, gap), edge(from.y, height(), 0, gap),
                              edge(to.x, width(), 0, -gap), edge(to.y, height(), 0, -gap));
    }
}

void ZrDisplay::winUpdate(const ZrViewport& viewport)
{
    const int index = viewport.index();
    if (index < 0)
        return;
    int left, bottom, right, top;
    viewport.windowBounds(left, bottom, right, top);
    int oldLeft, oldBottom, oldRight, oldTop;
    // The old bounds are not used; the call only tells whether the device already knows this
    // viewport, which decides between moving and opening it.
    if (m->device->GetViewportScreenBounds(index, oldLeft, oldBottom, oldRight, oldTop))
        m->device->SetViewportScreenBounds(index, left, bottom, right, top);
    else
        m->device->OpenViewport(index, left, bottom, right, top);
    const auto [x1, y1, x2, y2] = viewport.logicalView();
    m->device->SetViewportLogicalView(index, x1, y1, x2, y2);
}

void ZrDisplay::CloseViewport(ZrViewport& viewport)
{
    if (viewport.index() >= 0)
        m->device->CloseViewport(viewport.index());
    // The index of −1 makes a later winUpdate return at once, until a layout assigns a new one.
    viewport.setIndex(-1);
    viewport.setDisplay(nullptr);
}

void ZrDisplay::readLineweights()
{
    constexpr double usualScale = 10;
    // The device wants the place in the table of lineweights, not the weight that the variable
    // holds.
    m->device->SetDefaultLineweightIndex(static_cast<int>(
        zrgiLineWeightToIndex(static_cast<ZrDb::LineWeight>(getSysVarInt(L"LWDEFAULT", ZrDb::kWidth025)))));
    // A preference of 10 gives the factor 1, and 5 gives 0.5.
    m->device->SetAnnotationalLwtScaleFactor(prefs().LWDISPLAY / usualScale);
    m->device->SetLwtDisplay(getSysVarInt(L"LWDISPLAY", 0) != 0);
}

// What commands draw for a moment, outside of any object.
void ZrDisplay::clearCurWindow()
{
    clearAllWindows();
}

void ZrDisplay::clearAllWindows()
{
    for (const DrawingMode mode :
         {kImageMode, kRenderMode, kHighlightStrokeMode, kFirstContrastMode, kStrokeMode})
        m->device->RemoveGraphics(mode);
}

// The device paints on the thread that asks it to.
void ZrDisplay::EnableThreading(unsigned) {}

void ZrDisplay::SetHighlightColor(int colour, bool)
{
    // Colour 0 stands for no highlight colour of its own: the method None goes into the top byte,
    // above the 24 bits of the value.
    constexpr ComplexColor own(ComplexColor::None << 24);
    m->device->SetHighlightColor(colour == 0 ? own : ComplexColor::index(colour));
}

// Nothing is dragged as a picture yet.
void ZrDisplay::SetDragEffect(int) {}

// Images are highlighted as all other objects are.
void ZrDisplay::HighlightImageFrameOnly(bool) {}

void ZrDisplay::setBackground(std::uint32_t colour)
{
    const ColourPalette palette = colourPaletteOn(colour);
    std::ranges::copy(palette, m->window.m_palette);
    // Entry 0 of the palette is the background itself. The device is told last, when both are in
    // place.
    m->window.m_background = palette[0];
    m->device->NotifyLogicalPaletteChange(&m->window);
}

ZrRgDoc* ZrDisplay::regenDocument() const
{
    return m->document;
}

void ZrDisplay::setRegenDocument(ZrRgDoc* document)
{
    m->document = document;
}

ZrDbDatabase* ZrDisplay::database() const
{
    return m->database;
}

void ZrDisplay::setDatabase(ZrDbDatabase* database)
{
    m->database = database;
}

void ZrDisplay::setWindowSize(int width, int height)
{
    // Only zero and negative sizes are replaced: −5 becomes 2, but 1 stays 1.
    constexpr int least = 2;
    m->window.setsize(width > 0 ? width : least, height > 0 ? height : least);
}

int ZrDisplay::width() const
{
    return m->window.m_width;
}

int ZrDisplay::height() const
{
    return m->window.m_height;
}

// Has to be set before Init, which hands the window to the device.
void ZrDisplay::setNativeWindow(void* window)
{
    m->window.m_nativeWindow = window;
}

void* ZrDisplay::nativeWindow() const
{
    return m->window.m_nativeWindow;
}

double ZrDisplay::scale() const
{
    return m->window.m_scale;
}

// The gaps between viewports follow the new scale only at the next layout.
void ZrDisplay::setScale(double scale)
{
    m->window.m_scale = scale;
}
