/*
 * Translates what the user points at in a viewport into whole units, in which selection compares
 * places with drawn vectors. The constructor takes a snapshot of the current viewport: the seen
 * rectangle, the clip outline and whether selection ends at the edge of the view. Boxes for picks
 * and windows and edges for fences and polygons are then made from display points with cvdtsc, and
 * withinOutline cuts vectors down to what the outline shows. Without a viewport the constructor
 * stops early, and the methods that convert places mustn't be called.
 */
#include "selection/private/selection_view.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "application/current_drawing.h"
#include "display/clip_outline.h"
#include "display/display_services.h"
#include "geometry/area.h"
#include "graphics/window.h"
#include "regeneration/unseen_views.h"
#include "runtime/ZrPoint.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

SelectionView::SelectionView() : m_viewport(GetCurVP())
{
    if (!m_viewport)
        return;
    drawUnseenViews(); // a script clicks on what nobody has looked at yet
    const PixelRect seen = m_viewport->logicalView();
    m_seen = {seen.x1, seen.y1, seen.x2, seen.y2};
    // At 0, places outside the view can't be picked and windows are cut to the view.
    m_isLimited = getSysVarInt(L"SELECTIONOFFSCREEN") < 1;
    m_outline = clipLoopsOf(*m_viewport);
    for (std::vector<ZrGePoint2d>& loop : m_outline)
        for (ZrGePoint2d& corner : loop) {
            // The outline comes in pixels. It goes through display coordinates into units, because
            // isHidden and withinOutline compare it with m_seen and with vectors in units.
            const ZrPoint<int> unit = m_viewport->cvdtsc(m_viewport->pixelToDisplay(
                {static_cast<int>(std::lround(corner.x)), static_cast<int>(std::lround(corner.y))}));
            corner = {static_cast<double>(unit.x), static_cast<double>(unit.y)};
        }
}

// As a share of the way from one place to the other. None: it runs beside the side.
static std::optional<double> crossingOf(const ZrGePoint2d& from, const ZrGePoint2d& to,
                                        const ZrGePoint2d& start, const ZrGePoint2d& end)
{
    const ZrGeVector2d across = (end - start).perpVector(), aside = (to - from).perpVector();
    // Scaled distances of both ends from the line through the side. From (0,0) to (10,0) against a
    // side from (4,-5) to (4,5), they are 40 and -60 or the reverse, and a / (a - b) gives 0.4.
    const double a = across.dotProduct(from - start), b = across.dotProduct(to - start);
    // Zero counts as not negative in both tests, so a way that passes through a corner shared by
    // two sides meets one of them, not both. Signs that differ also keep a - b from being zero; a
    // parallel way has equal signs and gives none.
    const bool isMet =
        (a < 0) != (b < 0) && (aside.dotProduct(start - from) < 0) != (aside.dotProduct(end - from) < 0);
    return isMet ? std::optional(a / (a - b)) : std::nullopt;
}

bool SelectionView::isHidden(const ZrGePoint2d& place) const
{
    const bool isBeside = place.x < m_seen.xmin || place.x > m_seen.xmax || place.y < m_seen.ymin ||
                          place.y > m_seen.ymax; // what lies there may be selected
    const auto holds = [&](const auto& loop) { return zr::contains(loop, place); };
    // Loops within loops cut holes: a place in one loop counts 1 and is shown, a place in that
    // loop and an inner one counts 2 and is hidden.
    return !isBeside && std::ranges::count_if(m_outline, holds) % 2 == 0;
}

std::vector<svector> SelectionView::withinOutline(const svector& vector) const
{
    const ZrGePoint2d from(vector.x1, vector.y1), to(vector.x2, vector.y2);
    // Both ends belong to the list, so a vector that crosses nothing is still tested as one piece.
    std::vector<double> places{0, 1};
    const auto cutAt = [&](const std::vector<ZrGePoint2d>& loop) {
        for (std::size_t i = 0; i < loop.size(); ++i)
            if (const auto place = crossingOf(from, to, loop[i], loop[(i + 1) % loop.size()]))
                places.push_back(*place);
    };
    const double left = m_seen.xmin, right = m_seen.xmax, low = m_seen.ymin, high = m_seen.ymax;
    // The seen rectangle cuts too, since isHidden changes its answer there: beyond it nothing is
    // hidden.
    cutAt({{left, low}, {right, low}, {right, high}, {left, high}});
    std::ranges::for_each(m_outline, cutAt);
    std::ranges::sort(places);
    const auto unit = [](double value) { return static_cast<int>(std::lround(value)); };
    std::vector<svector> parts;
    // With crossings at 0.4 and 0.7 the pieces are 0 to 0.4, 0.4 to 0.7 and 0.7 to 1. Between two
    // cuts the answer can't change, so the middle speaks for the piece. Visible neighbours aren't
    // joined again.
    for (std::size_t i = 1; i < places.size(); ++i) {
        const ZrGePoint2d a = from + (to - from) * places[i - 1], b = from + (to - from) * places[i];
        if (!isHidden(a + (b - a) / 2))
            parts.push_back({unit(a.x), unit(a.y), unit(b.x), unit(b.y)});
    }
    return parts;
}

bool SelectionView::pickBox(const ZrGePoint2d& place, bool touch, apbox& box) const
{
    const ZrPoint<int> centre = m_viewport->cvdtsc(place);
    const bool isSeen = centre.x >= m_seen.xmin && centre.x <= m_seen.xmax && centre.y >= m_seen.ymin &&
                        centre.y <= m_seen.ymax;
    if (m_isLimited && !isSeen)
        return false;
    // The variable gives the pixels on each side of the middle one, and grows with the scaling of
    // the screen.
    const double pixels = (touch ? getSysVarInt(L"SELECTIONTOUCHAREA") : getSysVarInt(L"PICKBOX")) *
                          double{zredGetDpiScalingValue()};
    const ViewScale& scale = m_viewport->scale();
    // The added half is the middle pixel's own. With a setting of 3, no screen scaling and 10
    // units a pixel, half is 35, so the box spans 7 pixels. At least 1 keeps it from shrinking to
    // a point where a pixel is less than a unit.
    const double half =
        std::max(1., std::trunc((pixels + 0.5) * scale.displayPerPixel * scale.unitsPerDisplay));
    static constexpr double farthest = std::numeric_limits<int>::max(); // points may be typed beyond it
    // Held before the cast, because converting a double that an int can't hold is undefined.
    const auto held = [](double unit) { return static_cast<int>(std::clamp(unit, -farthest, farthest)); };
    box = {held(centre.x - half), held(centre.y - half), held(centre.x + half), held(centre.y + half)};
    // A box whose centre lies outside isn't cut: its sides could change places.
    if (isSeen) // what is just outside isn't meant
        box = {std::max(box.xmin, m_seen.xmin), std::max(box.ymin, m_seen.ymin),
               std::min(box.xmax, m_seen.xmax), std::min(box.ymax, m_seen.ymax)};
    return true;
}

bool SelectionView::area(const ZrGePoint2d& from, const ZrGePoint2d& to, apbox& box) const
{
    // Half a pixel on each side.
    return area(from, to, m_viewport->scale().displayPerPixel / 2, box);
}

constexpr double rounding = 2; // units of the sheet, by which curves may lie beside their place

bool SelectionView::exactArea(const ZrGePoint2d& from, const ZrGePoint2d& to, apbox& box) const
{
    // The margin is added before the conversion to units, so it has to be given in display units.
    return area(from, to, rounding / m_viewport->scale().unitsPerDisplay, box);
}

bool SelectionView::area(const ZrGePoint2d& from, const ZrGePoint2d& to, double margin, apbox& box) const
{
    // The corners may come in either order. The margin widens the box before it is rounded to
    // units.
    const ZrPoint<int> low =
        m_viewport->cvdtsc({std::min(from.x, to.x) - margin, std::min(from.y, to.y) - margin});
    const ZrPoint<int> high =
        m_viewport->cvdtsc({std::max(from.x, to.x) + margin, std::max(from.y, to.y) + margin});
    box = {low.x, low.y, high.x, high.y};
    if (m_isLimited)
        box = {std::max(low.x, m_seen.xmin), std::max(low.y, m_seen.ymin), std::min(high.x, m_seen.xmax),
               std::min(high.y, m_seen.ymax)};
    // Cutting turns a box beside the view inside out: with a view from 0 to 1000, one from 1200 to
    // 1300 becomes 1200 to 1000, and the answer is false.
    return box.xmin <= box.xmax && box.ymin <= box.ymax;
}

double SelectionView::unitsPerPixel() const
{
    return m_viewport->scale().displayPerPixel * m_viewport->scale().unitsPerDisplay;
}

std::vector<LogicalWay> SelectionView::pixelAround(const std::vector<ZrGePoint2d>& path) const
{
    std::vector<LogicalWay> ways;
    // The path stays open, so a single point gives no way at all. Each way carries the size of a
    // pixel as its last value.
    for (const svector& edge : edges(path, false))
        ways.push_back({double(edge.x1), double(edge.y1), double(edge.x2), double(edge.y2), unitsPerPixel()});
    return ways;
}

apbox SelectionView::pixelAround(const ZrGePoint2d& place) const
{
    const ZrPoint<int> centre = m_viewport->cvdtsc(place);
    const auto unit = [&](int middle, int way) {
        // Rounded up, so that the box reaches at least a pixel to each side: 2.3 units make 3, and
        // a centre at 100 gives 97 to 103. At the rim it is held between 0 and the largest unit.
        return static_cast<int>(
            std::clamp(middle + way * std::ceil(unitsPerPixel()), 0., ViewScale::largestUnit));
    };
    return {unit(centre.x, -1), unit(centre.y, -1), unit(centre.x, 1), unit(centre.y, 1)};
}

ZrGePoint3d SelectionView::inWorld(int x, int y) const
{
    // The way back of cvdtsc, from units to display, and from there to the world with a display
    // depth of 0.
    const ZrGePoint2d at = m_viewport->cvsctd({x, y});
    return m_viewport->cvdtw({at.x, at.y, 0});
}

// The part of a polygon on one side of a line along an axis.
template <class Above>
static std::vector<ZrGePoint2d> partAbove(const std::vector<ZrGePoint2d>& polygon, const Above& above)
{
    std::vector<ZrGePoint2d> part;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ZrGePoint2d &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        // Corners with a value of zero or more stay, and a side whose ends differ in sign adds the
        // point where it crosses. Values 3 and -1 cross at 3/4 of the side.
        const double a = above(from), b = above(to);
        if (a >= 0)
            part.push_back(from);
        if ((a < 0) != (b < 0))
            part.push_back(from + (to - from) * (a / (a - b)));
    }
    return part;
}

// Units end far beyond the sheet. A corner that was only moved there would take its edges along, and a large
// window that lies across the view had missed what is in it.
static std::vector<ZrGePoint2d> withinUnits(std::vector<ZrGePoint2d> polygon, const ViewScale& scale)
{
    constexpr double most = 0.99; // rounding mustn't lead beyond
    const double farthest = most * ViewScale::largestUnit / scale.unitsPerDisplay;
    const ZrGePoint2d middle(scale.sheet.xMin, scale.sheet.yMin);
    // Two turns make four cuts. With farthest at 100, a corner 130 to the right of the sheet's
    // corner gets -30 in the first turn and is cut off, but 230 in the second.
    for (const double way : {1, -1}) {
        polygon = partAbove(polygon, [&](ZrGePoint2d p) { return farthest - way * (p.x - middle.x); });
        polygon = partAbove(polygon, [&](ZrGePoint2d p) { return farthest - way * (p.y - middle.y); });
    }
    return polygon;
}

std::vector<svector> SelectionView::edges(const std::vector<ZrGePoint2d>& points, bool closed) const
{
    std::vector<svector> edges;
    const auto join = [&](const ZrGePoint2d& from, const ZrGePoint2d& to) {
        const ZrPoint<int> a = m_viewport->cvdtsc(from), b = m_viewport->cvdtsc(to);
        edges.push_back({a.x, a.y, b.x, b.y});
    };
    // Cut as one outline, so that new sides along the limit close it again; cutting side by side
    // would leave gaps. With two points or fewer it is treated as open.
    if (closed && points.size() > 2) {
        const std::vector<ZrGePoint2d> polygon = withinUnits(points, m_viewport->scale());
        for (std::size_t i = 0; i < polygon.size(); ++i)
            join(polygon[i], polygon[(i + 1) % polygon.size()]);
        return edges;
    }
    // A segment is cut as a polygon of two points. The first two points of the result are its ends
    // in their old direction, and what follows only repeats the way back. Nothing is left of a
    // segment wholly beyond the limit, so it is dropped.
    for (std::size_t i = 1; i < points.size(); ++i)
        if (const auto part = withinUnits({points[i - 1], points[i]}, m_viewport->scale()); part.size() > 1)
            join(part[0], part[1]);
    return edges;
}

// Each side goes outwards by as much.
static std::vector<ZrGePoint2d> swollen(const std::vector<ZrGePoint2d>& polygon, double width)
{
    constexpr double sharpest = 0.1; // of a right angle: else the corner would go far away
    // The corners below move to the right of the way round, which is outside only if it runs
    // counterclockwise; otherwise the width changes its sign.
    const double way = zr::signedArea(polygon) > 0 ? width : -width;
    std::vector<ZrGePoint2d> larger;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ZrGePoint2d &before = polygon[(i + polygon.size() - 1) % polygon.size()], &here = polygon[i],
                          &next = polygon[(i + 1) % polygon.size()];
        const ZrGeVector2d from = (here - before).normal(), to = (next - here).normal();
        const ZrGeVector2d aside = -(from.perpVector() + to.perpVector()); // to the right of the way round
        // Dividing by 1 plus the cosine of the turn puts both sides out by the full width. At the
        // corner (10,0) of a counterclockwise square aside is (1,-1) and the divisor 1, so a width
        // of 2 leads to (12,-2). The lower limit holds a needle's tip within about 4.5 widths.
        larger.push_back(here + aside * (way / std::max(1 + from.dotProduct(to), sharpest)));
    }
    return larger;
}

std::vector<svector> SelectionView::border(const std::vector<ZrGePoint2d>& polygon) const
{
    // Swollen in display units first and cut to the limit afterwards, so the widening can't push a
    // corner beyond it again.
    return edges(swollen(polygon, rounding / m_viewport->scale().unitsPerDisplay), true);
}
