/*
 * Paints a page from graphics kept here or on another device, either through a page sink or as
 * rows of pixels. Viewports and settings are this device's own copies, taken in the constructor,
 * while the scene is read through m_drawn each time a page is painted. Both outputs go through
 * zr::Painter and ask the interrupt function whether to go on.
 */
#include "graphics/hardvrel.h"

#include <algorithm>

#include "graphics/vrel_state.h"

static constexpr std::uint32_t white = 0xFFFFFF;

HardVrel::HardVrel(int width, int height, double stepsPerMillimetre) : m_width(width), m_height(height)
{
    State& own = state();
    own.placePage(width, height);
    own.settings.showsWeights = true;
    own.settings.pixelsPerMillimetre = stepsPerMillimetre;
}

HardVrel::HardVrel(const Vrel& drawn, const std::vector<int>& viewports, int width, int height,
                   double stepsPerMillimetre)
    : HardVrel(width, height, stepsPerMillimetre)
{
    m_drawn = &drawn;
    State& own = state();
    const State& other = drawn.state();
    own.settings.layerColours = other.settings.layerColours;
    own.settings.layerWeights = other.settings.layerWeights;
    own.settings.customWeights = other.settings.customWeights;
    own.settings.defaultWeight = other.settings.defaultWeight;
    constexpr int top = 3;
    for (const int index : other.viewports.order()) {
        if (std::ranges::find(viewports, index) == viewports.end())
            continue;
        zr::ViewportState& viewport = own.viewports.open(index);
        // A copy, so the changes for paper below don't reach the device that is shown.
        viewport = *other.viewports.find(index);
        viewport.background = white;
        viewport.hasBackground = false;
        viewport.visible = true;
        own.viewports.place(index, 0, top);
    }
}

void HardVrel::setInterrupt(bool (*goesOn)(void*), void* data)
{
    m_goesOn = goesOn;
    m_goesOnData = data;
}

void HardVrel::setPaper(const ZrGfxWin& colours)
{
    // Comes first, because paper() then reads the background of viewport 0, which is handed on to
    // the others.
    NotifyLogicalPaletteChange(&colours);
    State& own = state();
    for (const int index : own.viewports.order())
        own.viewports.find(index)->background = paper();
}

std::uint32_t HardVrel::paper() const
{
    return state().viewports.find(0)->background;
}

bool HardVrel::writePage(VrelPageSink& sink) const
{
    const State& own = state();
    // White paper gets no polygon; any other colour is laid under the whole page before the
    // drawing.
    if (paper() != white) {
        const double right = m_width, top = m_height;
        sink.pen({.colour = paper()});
        sink.polygon({{0, 0, right, 0, right, top, 0, top}, {4}}, VrelPageSink::Rule::EvenOdd);
    }
    zr::PaintSettings settings = own.settings;
    settings.hasPixels = false;
    // Without an interrupt function the answer is always to go on.
    return zr::Painter(m_drawn->state().scene, own.viewports, settings).writePage(sink, [this] {
        return !m_goesOn || m_goesOn(m_goesOnData);
    });
}

std::vector<std::uint32_t> HardVrel::paintRows(int fromTop, int rows) const
{
    if (m_goesOn && !m_goesOn(m_goesOnData))
        return {};
    const State& own = state();
    // Rows are counted from the top but y runs upwards. On a page 1000 high, the first 100 rows
    // have low = 900, so y = 900 moves to 0.
    const int low = m_height - fromTop - rows;
    zr::FrameBuffer picture;
    picture.resize(m_width, rows);
    // The viewports are shifted in a copy, so each strip starts from the true positions.
    zr::ViewportList moved = own.viewports;
    for (const int index : moved.order()) {
        zr::ViewportState& viewport = *moved.find(index);
        viewport.bounds.y1 -= low;
        viewport.bounds.y2 -= low;
        // Points are stored as x, y pairs, so the odd entries are the y values.
        for (std::size_t i = 1; i < viewport.clip.xy.size(); i += 2)
            viewport.clip.xy[i] -= low;
    }
    zr::Painter(m_drawn->state().scene, moved, own.settings).paintMain(picture, {picture.bounds()});
    return {picture.pixels(), picture.pixels() + std::size_t(m_width) * std::size_t(rows)};
}
