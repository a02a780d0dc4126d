// How the device shows what it keeps: viewports, colours, widths.
#include "graphics/vrel.h"
#include "graphics/vrel_state.h"

#include <algorithm>
#include <cmath>
#include <utility>

void Vrel::OpenViewport(int index, int x1, int y1, int x2, int y2)
{
    auto& viewport = m_state->viewports.open(index);
    viewport.bounds = {x1, y1, x2, y2};
    // The view starts with the same numbers as the bounds, until SetViewportLogicalView gives it
    // others.
    viewport.view = {x1, y1, x2, y2};
    m_state->damageViewport(index);
}

void Vrel::CloseViewport(int index)
{
    // Damage comes first, while the viewport is still there to be looked up; its lists go next and
    // the viewport itself last.
    m_state->damageViewport(index);
    m_state->scene.removeViewport(index);
    m_state->viewports.close(index);
}

void Vrel::SetViewportScreenBounds(int index, int x1, int y1, int x2, int y2)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        // Damaged twice, once for the area it leaves and once for the area it takes up.
        m_state->damageViewport(index);
        viewport->bounds = {x1, y1, x2, y2};
        m_state->damageViewport(index);
    }
}

// For an unknown viewport this returns false and leaves the four outputs untouched, as the other
// getters with outputs here do.
bool Vrel::GetViewportScreenBounds(int index, int& x1, int& y1, int& x2, int& y2) const
{
    const auto* viewport = m_state->viewports.find(index);
    if (!viewport)
        return false;
    const auto& bounds = viewport->bounds;
    x1 = bounds.x1, y1 = bounds.y1, x2 = bounds.x2, y2 = bounds.y2;
    return true;
}

void Vrel::SetViewportLogicalView(int index, int x1, int y1, int x2, int y2)
{
    auto* viewport = m_state->viewports.find(index);
    const zr::LogicalRect view{x1, y1, x2, y2};
    // An inverted view is ignored, but one without width or height is let through. Setting the
    // same view again costs no redraw.
    if (!viewport || x2 < x1 || y2 < y1 || viewport->view == view)
        return;
    viewport->view = view;
    m_state->damageViewport(index);
}

bool Vrel::GetViewportLogicalView(int index, int& x1, int& y1, int& x2, int& y2) const
{
    const auto* viewport = m_state->viewports.find(index);
    if (!viewport)
        return false;
    const auto& view = viewport->view;
    x1 = static_cast<int>(view.x1), y1 = static_cast<int>(view.y1);
    x2 = static_cast<int>(view.x2), y2 = static_cast<int>(view.y2);
    return true;
}

void Vrel::HideViewport(int index)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        // The viewport and its lists stay; only the flag changes, so ShowViewport needs nothing to
        // be sent again.
        viewport->visible = false;
        m_state->damageViewport(index);
    }
}

void Vrel::ShowViewport(int index)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        viewport->visible = true;
        m_state->damageViewport(index);
    }
}

bool Vrel::IsViewportVisible(int index) const
{
    const auto* viewport = m_state->viewports.find(index);
    return viewport && viewport->visible;
}

bool Vrel::IsPointInViewport(int index, int x, int y) const
{
    const auto* viewport = m_state->viewports.find(index);
    return viewport && viewport->contains(x, y);
}

void Vrel::SetViewportBackgroundColor(int index, std::uint32_t rgb, bool isPainted)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        viewport->background = rgb;
        viewport->hasBackground = isPainted;
        m_state->damageViewport(index);
    }
}

void Vrel::SetNonISOLinetypeScale(int index, float scale)
{
    auto* const viewport = m_state->viewports.find(index);
    // Written as a negation so that NaN is turned away along with zero and negative scales.
    if (!viewport || !(scale > 0) || viewport->dashScale == scale)
        return;
    viewport->dashScale = scale;
    m_state->damageViewport(index);
}

void Vrel::SetViewportDraworder(int index, int other, eVPPosition position)
{
    m_state->viewports.place(index, other, position);
    m_state->damageViewport(index);
}

// Takes loops of points one after the other, with counts telling how many belong to each. Counts
// of 4 and 3 make 7 points, so 21 floats are read and 14 numbers kept.
void Vrel::SetViewportClipRegion(int index, int loops, const int* counts, const float* xyz)
{
    auto* viewport = m_state->viewports.find(index);
    if (!viewport)
        return;
    zr::ClipLoops clip{{}, {counts, counts + loops}};
    int points = 0;
    for (int loop = 0; loop < loops; ++loop)
        points += counts[loop];
    // Each point has three floats, of which the third is dropped.
    for (int i = 0; i < points; ++i)
        clip.xy.insert(clip.xy.end(), {xyz[3 * i], xyz[3 * i + 1]});
    // Compared only once it is fully built, so that sending the same region again doesn't cause a
    // redraw.
    if (clip.xy == viewport->clip.xy && clip.counts == viewport->clip.counts)
        return;
    viewport->clip = std::move(clip);
    m_state->damageViewport(index);
}

void Vrel::RemoveViewportClipRegion(int index)
{
    // No counts means no clip region, here and in GetViewportClipRegion, so removing one that
    // isn't there damages nothing.
    if (auto* viewport = m_state->viewports.find(index); viewport && !viewport->clip.counts.empty()) {
        viewport->clip = {};
        m_state->damageViewport(index);
    }
}

bool Vrel::GetViewportClipRegion(int index, std::vector<int>& counts, std::vector<double>& xy) const
{
    const auto* const viewport = m_state->viewports.find(index);
    if (!viewport || viewport->clip.counts.empty())
        return false;
    counts = viewport->clip.counts;
    xy = viewport->clip.xy;
    return true;
}

void Vrel::HideLongTermInViewport(int index)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        // Affects the main mode alone; its lists are kept for when ShowLongTermInViewport sets the
        // flag again.
        viewport->showsMainMode = false;
        m_state->damageViewport(index);
    }
}

void Vrel::ShowLongTermInViewport(int index, bool)
{
    if (auto* viewport = m_state->viewports.find(index)) {
        viewport->showsMainMode = true;
        m_state->damageViewport(index);
    }
}

// Takes the distance from the view's corner, scales it and adds it to the corner of the bounds.
// The cast cuts towards zero: with a view from 0, bounds from 100 and a scale of 0.5, x = 5 gives
// 102 and x = -5 gives 98. An unknown viewport leaves px and py as they were.
void Vrel::TransformLogicalToScreen(int index, int x, int y, int& px, int& py) const
{
    if (const auto* viewport = m_state->viewports.find(index)) {
        px = viewport->bounds.x1 +
             static_cast<int>((x - static_cast<double>(viewport->view.x1)) * viewport->scaleX());
        py = viewport->bounds.y1 +
             static_cast<int>((y - static_cast<double>(viewport->view.y1)) * viewport->scaleY());
    }
}

// Returns 1 if the scene took the change and 0 if not; only the former damages the viewport.
int Vrel::ScaleOffset(int index, double sx, double sy, double dx, double dy)
{
    if (!m_state->scene.scaleOffset(index, sx, sy, dx, dy))
        return 0;
    m_state->damageViewport(index);
    return 1;
}

// Colours and widths

void Vrel::DefineIndirectColor(std::uint32_t layerColour, ComplexColor colour)
{
    // The low 24 bits are the layer's place in the table, so 0x12000005 means place 5.
    const std::size_t layer = layerColour & 0xFFFFFF;
    auto& colours = m_state->settings.layerColours;
    if (colours.size() <= layer)
        colours.resize(layer + 1, ComplexColor(0xC5000000));
    if (colours[layer] == colour)
        return;
    colours[layer] = colour;
    m_state->damageAll();
}

void Vrel::NotifyLogicalPaletteChange(const ZrGfxWin* window)
{
    if (window)
        m_state->readPalette(*window);
}

void Vrel::SetLwtDisplay(bool on)
{
    // std::exchange stores the new value and hands back the old one, so everything is redrawn only
    // on a real change. Several setters below work the same way.
    if (std::exchange(m_state->settings.showsWeights, on) != on)
        m_state->damageAll();
}

bool Vrel::GetLwtDisplay() const
{
    return m_state->settings.showsWeights;
}

void Vrel::SetLinewtsAreAnnotational(bool on)
{
    // Stored without a comparison, as in the three setters that follow, so each call redraws
    // everything even if the value is the same.
    m_state->settings.weightsAreAnnotational = on;
    m_state->damageAll();
}

void Vrel::SetAnnotationalLwtScaleFactor(double factor)
{
    m_state->settings.annotationalFactor = factor;
    m_state->damageAll();
}

void Vrel::SetLwtToDeviceUnitsTransform(double pixelsPerMillimetre)
{
    m_state->settings.pixelsPerMillimetre = pixelsPerMillimetre;
    m_state->damageAll();
}

void Vrel::SetDefaultLineweightIndex(int index)
{
    m_state->settings.defaultWeight = index;
    m_state->damageAll();
}

int Vrel::ComputeLwtInDeviceUnits(int index, bool) const
{
    // Asks a Painter made just for this call, which is handed the settings as they stand now. The
    // second argument has no effect.
    return zr::Painter(m_state->scene, m_state->viewports, m_state->settings).pixelWidth(index);
}

void Vrel::SetLayerLineweight(int layer, int weightIndex)
{
    auto& weights = m_state->settings.layerWeights;
    const auto index = static_cast<std::size_t>(layer);
    if (weights.size() <= index)
        weights.resize(index + 1);
    // The index is kept in one byte, so it has to lie between 0 and 255 to compare equal when the
    // same one is set again.
    if (std::exchange(weights[index], static_cast<std::uint8_t>(weightIndex)) != weightIndex)
        m_state->damageAll();
}

void Vrel::SetCustomLineweights(int first, int count, const float* millimetres)
{
    constexpr int most = 32; // as many as a line can name
    auto& weights = m_state->settings.customWeights;
    // Brings the table to its full size at the first call; weights not given yet are 0.
    weights.resize(most);
    // Cuts the range to the table while millimetres stays counted from first. With first = 30 and
    // count = 5, only the first two values are used, for 30 and 31; with first = -2, the first two
    // are passed over.
    for (int i = std::max(first, 0); i < std::min(first + count, most); ++i)
        weights[static_cast<std::size_t>(i)] = millimetres[i - first];
    m_state->damageAll();
}

float Vrel::GetCustomLineweight(int index) const
{
    const auto& weights = m_state->settings.customWeights;
    // A negative index becomes a huge one here, so it fails the size test and gives 0 like any
    // other index beyond the table.
    const auto place = static_cast<std::size_t>(index);
    return place < weights.size() ? static_cast<float>(weights[place]) : 0;
}

void Vrel::setAAType(int type)
{
    // Any type but 0 turns smoothing on, so going from 1 to 2 changes nothing and redraws nothing.
    if (std::exchange(m_state->settings.smoothsLines, type != 0) != (type != 0))
        m_state->damageAll();
}

void Vrel::EnableDisableMergeControl(bool on)
{
    if (std::exchange(m_state->settings.mergesLines, on) != on)
        m_state->damageAll();
}

bool Vrel::GetMergeControl() const
{
    return m_state->settings.mergesLines;
}

void Vrel::DimDisplay(double strength)
{
    // Clamped before the comparison, so that 1.5 after 1 counts as no change.
    strength = std::clamp(strength, 0.0, 1.0);
    if (std::exchange(m_state->settings.strength, strength) != strength)
        m_state->damageAll();
}

void Vrel::SetSkipImageDrawing(bool skips)
{
    if (std::exchange(m_state->settings.skipsImages, skips) != skips)
        m_state->damageAll();
}
