/*
 * Cuts lines and polygons in world coordinates to what clip boundaries leave. The constructor
 * splits an outline into convex cells, each a list of half-spaces, and moves them to world
 * coordinates; cut() then goes through them cell by cell. Pieces of a line are joined again across
 * the seams between cells, those of a polygon aren't. To get a frame without seams, clippedFrame()
 * throws the outline itself on it. Several boundaries work in turn, each on what the one before
 * has left.
 */
#include "regeneration/clip_boundaries.h"

#include <algorithm>
#include <cmath>

#include "drawcontext/ZrGiContextImp.h"
#include "geometry/area.h"

namespace
{
// Used in three measures: as a length in the plane for flat cells, as a fraction of a line where
// its parts are joined, and relative to the lengths of the vectors in loopsOn().
constexpr double tolerance = 1e-12;

void addCrossings(const std::vector<ZrGePoint2d>& corners, std::vector<double>& columns)
{
    const auto corner = [&](std::size_t i) { return corners[i % corners.size()]; };
    // Edge i runs from corner i to the next, the last one back to the first. `j` starts two
    // further on, since neighbours meet at their common corner, whose x is a column anyway.
    for (std::size_t i = 0; i < corners.size(); ++i)
        for (std::size_t j = i + 2; j < corners.size(); ++j) {
            const ZrGePoint2d a = corner(i), b = corner(i + 1), c = corner(j), d = corner(j + 1);
            if (!zr::doCross(a, b, c, d))
                continue;
            const ZrGeVector2d way = b - a, other = d - c;
            // For a = (0, 0), b = (2, 2), c = (0, 2), d = (2, 0) the cross products are -4 and -8:
            // the edges meet half way along a-b, at x = 1.
            columns.push_back(a.x + way.x * ((c - a).crossProduct(other) / way.crossProduct(other)));
        }
}

std::vector<double> columnsOf(const std::vector<ZrGePoint2d>& corners)
{
    std::vector<double> columns;
    for (const ZrGePoint2d& corner : corners)
        columns.push_back(corner.x);
    addCrossings(corners, columns);
    std::sort(columns.begin(), columns.end());
    columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
    return columns;
}
} // namespace

// The outline falls into slabs between its corners and where it crosses itself; in each of them its edges lie
// above one another.
ClipBoundary::ClipBoundary(const ZrGiClipBoundary& boundary, const ZrGeMatrix3d& toWorld)
    : m_toPlane(boundary.toPlane), m_corners(boundary.corners()), m_isInverted(boundary.isInverted)
{
    // The one cell has no sides, so cut() keeps whatever it gets. Front and back aren't looked at
    // in this case.
    if (m_corners.empty()) { // nothing is said of where it ends
        m_cells.emplace_back();
        return;
    }
    // Inverted, this leads from the world back, and toPlane from there into the plane of the
    // outline. If a matrix can't be inverted there are no cells, and isValid() is false.
    ZrGeMatrix3d moved = toWorld * boundary.toBlock;
    if (!moved.invert())
        return;
    m_toWorld = m_toPlane = boundary.toPlane * moved;
    if (!m_toWorld.invert())
        return;
    // In the plane's coordinates these mean z <= front and z >= back. They must be set before the
    // first addCell(), which adds them to the sides of each cell.
    if (boundary.hasFront)
        m_heights.push_back({0, 0, -1, boundary.front});
    if (boundary.hasBack)
        m_heights.push_back({0, 0, 1, -boundary.back});
    const std::vector<double> columns = columnsOf(m_corners);
    for (std::size_t i = 1; i < columns.size(); ++i)
        addSlab(m_corners, columns[i - 1], columns[i], boundary.isInverted);
    // What lies left of the first column and right of the last is outside the outline too, so it
    // is kept. If all corners share one x there are no slabs, and the boundary stays without
    // cells.
    if (boundary.isInverted && !m_cells.empty()) {
        addCell({{-1, 0, 0, columns.front()}});
        addCell({{1, 0, 0, -columns.back()}});
    }
}

void ClipBoundary::addSlab(const std::vector<ZrGePoint2d>& corners, double left, double right,
                           bool isInverted)
{
    struct Edge {
        double slope, start, middle; // y = slope * x + start
    };
    std::vector<Edge> edges;
    const double middle = (left + right) / 2;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const ZrGePoint2d &a = corners[i], &b = corners[(i + 1) % corners.size()];
        // Only edges that pass the middle of the slab count. An upright one has both ends on the
        // same side, so the slope never divides by zero. As the outline is closed, their number is
        // even.
        if ((a.x < middle) == (b.x < middle))
            continue;
        const double slope = (b.y - a.y) / (b.x - a.x);
        edges.push_back({slope, a.y - slope * a.x, a.y + slope * (middle - a.x)});
    }
    // Edges don't cross within a slab, so their order at the middle holds from left to right.
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.middle < b.middle; });
    const Cell slab{{1, 0, 0, -left}, {-1, 0, 0, right}};
    // Counted from below, what lies between the first and second edge is inside, then between the
    // third and fourth. With two edges the outline gives the cell above = 1; inverted it gives 0
    // and 2, below the lower edge and above the upper one, each open on one side.
    for (std::size_t above = isInverted ? 0 : 1; above <= edges.size(); above += 2) {
        Cell cell = slab;
        if (above > 0)
            cell.push_back({-edges[above - 1].slope, 1, 0, -edges[above - 1].start});
        if (above < edges.size())
            cell.push_back({edges[above].slope, -1, 0, edges[above].start});
        // Two edges that run along each other enclose nothing.
        const bool isFlat =
            above > 0 && above < edges.size() && edges[above].middle - edges[above - 1].middle < tolerance;
        if (!isFlat)
            addCell(cell);
    }
}

// Lines that the outline was drawn along would come and go with the place of the reference.
double ClipBoundary::Side::at(const ZrGePoint3d& p) const
{
    constexpr double rounding = 1e-14;
    const double a = x * p.x, b = y * p.y, c = z * p.z, sum = a + b + c + rest;
    const double size = std::abs(a) + std::abs(b) + std::abs(c) + std::abs(rest);
    // The limit grows with the terms: where 1e6 and -1e6 nearly cancel, a sum up to 2e-8 counts as
    // 0, on the border. cut() keeps what is on a border.
    return std::abs(sum) > rounding * size ? sum : 0;
}

// Kept in world coordinates, so that nothing has to be turned there and back.
void ClipBoundary::addCell(const Cell& inPlane)
{
    Cell cell;
    const auto add = [&](const Side& side) {
        const auto column = [&](int i) {
            // A side is a row of four numbers; multiplied by the matrix from world to plane it
            // gives the same sum for a world point as the old side did for that point in the
            // plane.
            return side.x * m_toPlane(0, i) + side.y * m_toPlane(1, i) + side.z * m_toPlane(2, i);
        };
        cell.push_back({column(0), column(1), column(2), column(3) + side.rest});
    };
    std::for_each(inPlane.begin(), inPlane.end(), add);
    std::for_each(m_heights.begin(), m_heights.end(), add);
    m_cells.push_back(std::move(cell));
}

void ClipBoundary::cut(const glineseg& line, std::vector<glineseg>& kept) const
{
    std::vector<std::pair<double, double>> parts;
    for (const Cell& cell : m_cells) {
        double from = 0, to = 1;
        for (const Side& side : cell) {
            // The values change evenly along the line. With a = -1 and b = 3 it enters at -1 / -4
            // = 0.25; with a = 3 and b = -1 it leaves at 0.75. from = 2 lies beyond the end, so
            // nothing is left in this cell.
            const double a = side.at(line.from), b = side.at(line.to);
            if (a < 0 && b < 0)
                from = 2;
            else if (a < 0)
                from = std::max(from, a / (a - b));
            else if (b < 0)
                to = std::min(to, a / (a - b));
        }
        if (from < to || (from == to && line.from == line.to))
            parts.emplace_back(from, to);
    }
    std::sort(parts.begin(), parts.end());
    const ZrGeVector3d way = line.to - line.from;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const double from = parts[i].first;
        // Parts that meet at a seam become one line again: 0 to 0.4 and 0.4 to 1 give 0 to 1. A
        // line along a seam is found in both cells with the same range, and is joined here as
        // well.
        while (i + 1 < parts.size() && parts[i + 1].first - parts[i].second < tolerance)
            ++i;
        // Ends that weren't cut are copied, not calculated, and so stay exactly the same.
        kept.push_back({from > 0 ? line.from + way * from : line.from,
                        parts[i].second < 1 ? line.from + way * parts[i].second : line.to});
    }
}

void ClipBoundary::cut(const std::vector<ZrGePoint3d>& polygon,
                       std::vector<std::vector<ZrGePoint3d>>& kept) const
{
    constexpr std::size_t fewest = 3;
    constexpr double touching = 1e-9; // of what lies outside: what only ends there would be painted as a line
    for (const Cell& cell : m_cells) {
        std::vector<ZrGePoint3d> rest = polygon;
        // Each side takes the corners the last one left and cuts off what is beyond it. Corners on
        // the border stay, and new ones are put where an edge passes it.
        for (const Side& side : cell) {
            double within = 0, beyond = 0;
            std::vector<ZrGePoint3d> inside;
            for (std::size_t i = 0; i < rest.size(); ++i) {
                const ZrGePoint3d &from = rest[i], &to = rest[(i + 1) % rest.size()];
                const double a = side.at(from), b = side.at(to);
                within = std::max(within, a);
                beyond = std::max(beyond, -a);
                if (a >= 0)
                    inside.push_back(from);
                // Always from within: facets that share an edge run along it both ways, and share its end to
                // the last bit.
                if (a > 0 && b < 0)
                    inside.push_back(from + (to - from) * (a / (a - b)));
                else if (a < 0 && b > 0)
                    inside.push_back(to + (from - to) * (b / (b - a)));
            }
            // A polygon that lies flat in the side itself has beyond == 0 and is kept. One that
            // reaches 2 beyond and touches the border with an edge goes.
            if (beyond > 0 && within <= touching * beyond)
                inside.clear();
            rest = std::move(inside);
        }
        if (rest.size() >= fewest)
            kept.push_back(std::move(rest));
    }
}

std::vector<ZrGePoint3d> ClipBoundary::outline() const
{
    std::vector<ZrGePoint3d> points;
    for (const ZrGePoint2d& corner : m_corners)
        points.push_back(m_toWorld * ZrGePoint3d(corner.x, corner.y, 0));
    return points;
}

// The outline is thrown on it along the sides of the boundary.
std::vector<std::vector<ZrGePoint3d>> ClipBoundary::loopsOn(const std::vector<ZrGePoint3d>& frame) const
{
    const ZrGeVector3d up = (frame[1] - frame[0]).crossProduct(frame[2] - frame[0]),
                       way = m_toWorld * ZrGeVector3d::kZAxis;
    const double steepness = up.dotProduct(way);
    // If the sides of the boundary run along the frame, the outline can't be thrown on it.
    if (std::abs(steepness) <= tolerance * up.length() * way.length())
        return {};
    std::vector<ZrGePoint3d> thrown = outline();
    for (ZrGePoint3d& point : thrown)
        point += way * ((frame[0] - point).dotProduct(up) / steepness);
    if (!m_isInverted)
        return {thrown};
    // Beyond the frame nothing may count as shown: printers draw a hair of the picture there.
    const ZrGeMatrix3d fromFrame =
        ZrGeMatrix3d().setCoordSystem(frame[0], frame[1] - frame[0], frame[3] - frame[0], up);
    std::vector<ZrGePoint2d> hole;
    for (const ZrGePoint3d& point : thrown) {
        const ZrGePoint3d flat = fromFrame.inverse() * point;
        hole.emplace_back(flat.x, flat.y);
    }
    std::vector<std::vector<ZrGePoint3d>> loops;
    // The outline becomes a hole in the unit square, so the parts stay within the frame when they
    // are taken back to the world.
    for (const std::vector<ZrGePoint2d>& part : zr::partsOf({{0, 0}, {1, 0}, {1, 1}, {0, 1}}, hole, false)) {
        std::vector<ZrGePoint3d>& loop = loops.emplace_back();
        for (const ZrGePoint2d corner : part)
            loop.push_back(fromFrame * ZrGePoint3d(corner.x, corner.y, 0));
    }
    return loops;
}

namespace
{
template <class Shape> std::vector<Shape> clipped(Shape shape, const std::vector<ClipBoundary>& boundaries)
{
    std::vector<Shape> left, before;
    left.push_back(std::move(shape));
    for (const ClipBoundary& boundary : boundaries) {
        before.swap(left);
        left.clear();
        // What one boundary leaves goes into the next. With no boundaries the shape comes back as
        // it is.
        for (const Shape& each : before)
            boundary.cut(each, left);
    }
    return left;
}
} // namespace

std::vector<ClipBoundary>& regenBoundaryList()
{
    return regenContext().boundaries();
}

std::vector<glineseg> clippedLine(const glineseg& line)
{
    return clipped(line, regenBoundaryList());
}

std::vector<std::vector<ZrGePoint3d>> clippedPolygon(std::vector<ZrGePoint3d> polygon,
                                                     const std::vector<ClipBoundary>& boundaries)
{
    return clipped(std::move(polygon), boundaries);
}

std::vector<std::vector<ZrGePoint3d>> clippedFrame(const std::vector<ZrGePoint3d>& frame)
{
    const std::vector<ClipBoundary>& all = regenBoundaryList();
    // Convex here means a single cell. A rectangle along the axes of its plane has one, but a
    // diamond has two, since its middle corners make a column.
    const auto bent = std::ranges::find_if_not(all, &ClipBoundary::isConvex);
    // loopsOn() knows nothing of front and back, so a bent boundary that has them won't do, nor
    // will a second bent one. If none is bent the result is empty too; clippedPolygon() then gives
    // one piece at the most, without seams.
    if (bent == all.end() || bent->hasHeights() ||
        !std::all_of(bent + 1, all.end(), [](const ClipBoundary& each) { return each.isConvex(); }))
        return {};
    std::vector<std::vector<ZrGePoint3d>> loops = bent->loopsOn(frame), cut;
    for (auto each = all.begin(); each != all.end(); ++each)
        if (each != bent) {
            // The others have one cell each, so a loop stays one loop, and counting odd and even
            // still holds after the cut.
            cut.clear();
            for (const std::vector<ZrGePoint3d>& loop : loops)
                each->cut(loop, cut);
            loops.swap(cut);
        }
    return loops;
}
