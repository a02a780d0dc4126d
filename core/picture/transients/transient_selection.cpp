/*
 * Finds the transients that lie in a window of pixels. The pixels become units of the display, a
 * tree kept for each viewport names the drawables whose bounds come near, and these are sorted
 * from the lowest up. Then the vectors of each candidate are tested one by one, and each run of
 * vectors with one marker that hits gives one result. The trees are built when a viewport is first
 * asked about, and later transients are added to them at the next question.
 */
#include "transients/transient_selection.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "gi/ZrGiDrawable.h"
#include "graphics/iterator.h"
#include "regeneration/segment_output.h"
#include "transients/private/ZrTransientOcttree.h"
#include "transients/transient_modes.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Feeds on the vectors of a picture and tells whether something of it lies in the window: a stroke that
// passes through, or an area around it.
class Hit
{
public:
    explicit Hit(const LogicalWindow& window) : m_window(window) {}

    bool isFound() const { return m_isFound; }
    // The edges of an area must come in sequence, each area closed before the next begins, because
    // the state of the ray test is carried from call to call.
    void add(const LogicalVector& v, bool isEdgeOfArea)
    {
        const DisplayRect window{double(m_window.x1), double(m_window.y1), double(m_window.x2),
                                 double(m_window.y2)};
        const glineseg line{{double(v.x1), double(v.y1), 0}, {double(v.x2), double(v.y2), 0}};
        double from = 0, to = 1;
        m_isFound = m_isFound || findPartIn(window, line, from, to);
        if (isEdgeOfArea)
            addEdge(v);
    }

private:
    const LogicalWindow m_window;
    bool m_isFound = false;
    bool m_isInside = false, m_isOpen = false; // of the area whose edges come now
    int m_startX = 0, m_startY = 0;

    // How often a ray to the right crosses the edges.
    void addEdge(const LogicalVector& v)
    {
        // The first edge of an area fixes the point at which the area will close.
        if (!std::exchange(m_isOpen, true)) {
            m_startX = v.x1;
            m_startY = v.y1;
            m_isInside = false;
        }
        // One corner of the window is enough: an edge that cuts the window was found already,
        // otherwise the window lies wholly inside or outside. The half keeps the ray off corners
        // with whole coordinates. With x1 = 3 and y1 = 2, the edge from (10, 0) to (10, 4) spans
        // 2.5 and crosses at 10, right of 3, so the side changes.
        const double x = m_window.x1, y = m_window.y1 + 0.5;
        if ((v.y1 > y) != (v.y2 > y) && x < v.x1 + (y - v.y1) * (double(v.x2) - v.x1) / (double(v.y2) - v.y1))
            m_isInside = !m_isInside;
        if (v.x2 != m_startX || v.y2 != m_startY)
            return;
        m_isOpen = false;
        m_isFound = m_isFound || m_isInside;
    }
};

std::vector<long long> markersIn(const Vrel& display, Vrel::Segment segment, int viewport,
                                 const LogicalWindow& window)
{
    std::vector<long long> markers;
    ZorvVectorIterator vectors;
    vectors.start(display, segment, viewport);
    while (!vectors.atEnd()) {
        // A run ends where the marker changes. A marker that comes again later in the segment
        // starts a new run and can be reported twice.
        const long long marker = vectors.marker();
        Hit hit(window);
        for (; !vectors.atEnd() && vectors.marker() == marker; vectors.next())
            hit.add(vectors.segment(), vectors.isEdgeOfArea());
        if (hit.isFound())
            markers.push_back(marker);
    }
    return markers;
}

bool letsItselfBePicked(ZrGiDrawable& drawable)
{
    ZrGiSubEntityTraitsImp traits;
    drawable.setAttributes(&traits);
    return !(traits.selectionFlags() & ZrGiDrawableTraits::kNotSelectable);
}

// The pixels in the units of what the display keeps.
LogicalWindow logicalWindow(const PixelRect& pixels, const ZrViewport& viewport)
{
    const PixelRect view = viewport.logicalView();
    const double unitsPerPixel = viewport.scale().unitsPerDisplay * viewport.scale().displayPerPixel;
    // Clamped before it is scaled, so a window that reaches out of the viewport is cut at its
    // border.
    const auto unit = [&](int origin, int pixel, int count) {
        return origin + static_cast<int>(std::clamp(pixel, 0, count) * unitsPerPixel);
    };
    const int width = viewport.pixelWidth(), height = viewport.pixelHeight();
    const auto [left, right] = std::minmax(pixels.x1, pixels.x2);
    const auto [low, high] = std::minmax(pixels.y1, pixels.y2);
    // The far side is one pixel further, so a single pixel still has an area. With 100 pixels of
    // 10 units from 0, pixel 5 gives 50 to 60, and pixel 150 gives 990 to 1000.
    return {unit(view.x1, left, width - 1), unit(view.y1, low, height - 1), unit(view.x1, right + 1, width),
            unit(view.y1, high + 1, height)};
}
} // namespace

void ZrGiTransientManagerImp::place(const Shown& shown, int viewport, ZrTransientOcttree& places) const
{
    const Shown& root = rootOf(shown);
    if (!shown.segment || IsSkipSelectionDrawingMode(root.mode, root.order))
        return;
    // Starts as a box turned inside out. If it still is one afterwards, the segment has nothing in
    // this viewport and gets no place.
    int x1 = ViewScale::largestUnit, y1 = x1, x2 = -x1, y2 = -x1;
    m_display->AccumulateSegmentBounds(shown.segment, viewport, x1, y1, x2, y2);
    if (x1 <= x2)
        places.addTransient(shown.drawable, {x1, y1, x2, y2});
}

const ZrTransientOcttree& ZrGiTransientManagerImp::placesIn(const ZrViewport& viewport)
{
    // Must come before the lookup below. A new tree is filled from m_shown, so what waited would
    // get into it twice, and the loop would meet an entry that is still null.
    for (ZrGiDrawable* const drawable : std::exchange(m_unplaced, {}))
        for (const auto& [index, places] : m_places)
            place(*find(drawable), index, *places);
    std::unique_ptr<ZrTransientOcttree>& wanted = m_places[viewport.index()];
    if (!wanted) {
        const PixelRect view = viewport.logicalView();
        wanted = std::make_unique<ZrTransientOcttree>(LogicalWindow{view.x1, view.y1, view.x2, view.y2});
        for (const auto& [drawable, shown] : m_shown)
            place(shown, viewport.index(), *wanted);
    }
    return *wanted;
}

std::vector<ZrEdSelectedTransient>
ZrGiTransientManagerImp::selectTransientsByBound(const ZrViewport& viewport, const LogicalWindow& window)
{
    refresh();
    std::vector<const Shown*> near;
    for (const ZrGiDrawable* const drawable : placesIn(viewport).getTransientsByBound(window))
        near.push_back(find(drawable));
    // The tree promises no order, but callers get the lowest first.
    std::ranges::sort(near, [this](const Shown* a, const Shown* b) { return isBelow(a, b); });
    std::vector<ZrEdSelectedTransient> found;
    for (const Shown* const shown : near) {
        if (!letsItselfBePicked(*shown->drawable))
            continue;
        // A child is reported with its own drawable and parent, but with the mode and order of its
        // root.
        const Shown& root = rootOf(*shown);
        for (const long long marker : markersIn(*m_display, shown->segment, viewport.index(), window))
            found.emplace_back(shown->parent, shown->drawable, marker, root.mode, root.order);
    }
    return found;
}

Zorv::ErrorStatus zredSelectTransients(const PixelRect& pixels, int viewport,
                                       std::vector<ZrEdSelectedTransient>& found)
{
    if (viewport < 0 && !GetCurVP())
        return TransientSelection::NoCurrentViewport;
    const ZrViewport* const searched = viewport < 0 ? GetCurVP() : findvport(viewport);
    if (!searched)
        return Zorv::eBadArgument;
    // Without a manager there is nothing to find: the call succeeds and leaves found alone.
    if (ZrGiTransientManagerImp* const transients = currentTransients()) {
        const auto hits = transients->selectTransientsByBound(*searched, logicalWindow(pixels, *searched));
        found.insert(found.end(), hits.begin(), hits.end());
    }
    return Zorv::eOk;
}
