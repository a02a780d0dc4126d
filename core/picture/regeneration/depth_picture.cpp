/*
 * Keeps the depth of the nearest face in a grid of cells over a window, and tells from it which
 * lines, points and areas are seen; greater depths are nearer. Faces are filled row by row, and a
 * cell also notes how steep its face is and how far lines lie off it, from which later tests
 * derive their tolerance. To fill a part anew, clear() comes before the faces, as it also limits
 * where they are filled. Depths count from the first face, so that zero is set before corners are
 * converted.
 */
#include "regeneration/depth_picture.h"

#include <algorithm>
#include <atomic>
#include <cfloat>
#include <cmath>

#include "pal/workers.h"
#include "spaceviews/SeenWindow.h"
#include "variables/system_variables.h"

namespace
{
constexpr int cellsPerPixel = 2, cellsPerPixelOfPrecise = 4; // HIDEPRECISION
constexpr int mostCells = 6000, mostFilled = 4000;           // in each direction: pages are fine
constexpr double bendOfFaces = 1.5; // the edge where a round one ends may lie a facet farther back

// Twice the area, as a vector upright on the polygon.
ZrGeVector3d normalOf(std::span<const ZrGePoint3d> corners)
{
    ZrGeVector3d normal;
    // A fan of triangles from the first corner; with a concave polygon the surplus cancels out by
    // its sign. Less than three corners give zero, which Slope::find() turns down.
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        normal += (corners[i] - corners[0]).crossProduct(corners[i + 1] - corners[0]);
    return normal;
}
} // namespace

DepthPicture::DepthPicture(const SeenWindow& seen, Keeps kept)
    : m_projection(seen.projection), m_pixel(seen.pixel), m_isDrawnOver(seen.isDrawnOver)
{
    const DisplayRect& window = seen.window;
    const double longest = std::max(window.width(), window.height());
    const int fineness = seen.isMoving                    ? 1
                         : getSysVarInt(L"HIDEPRECISION") ? cellsPerPixelOfPrecise
                                                          : cellsPerPixel;
    // The longer side gets 6000 cells at the most, or 4000 if colours are kept and the view isn't
    // fine. With 1920 pixels and four cells for each, 7680 would be needed: the cells then grow to
    // 0.32 of a pixel, and m_cellsPerPixel isn't set here.
    const double finest = longest / (kept == Keeps::Colours && !seen.isFine ? mostFilled : mostCells);
    m_cellSize = seen.pixel / fineness;
    if (m_cellSize >= finest)
        m_cellsPerPixel = fineness;
    else
        m_cellSize = finest;
    const auto cells = [&](double way) {
        const int count = static_cast<int>(std::ceil(way / m_cellSize)) + m_cellsPerPixel;
        // Up to whole pixels, with some to spare: at four cells per pixel 10 become 12, and 12
        // become 16. So even a window without width has cells.
        return count - count % m_cellsPerPixel;
    };
    m_width = cells(window.width());
    m_height = cells(window.height());
    m_filled = {0, 0, m_width, m_height};
    m_left = window.xMin;
    m_bottom = window.yMin;
    // In display units of depth, and smaller the closer one looks. It caps what offInDepth()
    // returns and scales several tolerances below.
    m_leastSlack = longest * 1e-3 / seen.closeness;
    m_cells.resize(static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height));
    if (kept == Keeps::Colours)
        m_colours.resize(m_cells.size());
}

ZrGePoint3d DepthPicture::inCells(const ZrGePoint3d& seen) const
{
    // x and y count cells from the lower left corner, while depth stays in display units. It is
    // counted from m_zero because cells store it as a float, which would lose the small
    // differences between large numbers.
    return {(seen.x - m_left) / m_cellSize, (seen.y - m_bottom) / m_cellSize, seen.z - m_zero.value_or(0)};
}

DepthPicture::Outline DepthPicture::inCells(const Outline& seen) const
{
    Outline corners;
    std::ranges::transform(seen, std::back_inserter(corners),
                           [this](const ZrGePoint3d& each) { return inCells(each); });
    return corners;
}

void DepthPicture::countDepthsFrom(const ZrGePoint3d& world)
{
    // Set once and then left alone: depths already stored count from it.
    if (!m_zero)
        m_zero = m_projection.toDisplay(world).z;
}

void DepthPicture::clear(const DisplayRect& part)
{
    const auto cell = [&](double way, double limit) {
        return static_cast<int>(std::clamp(std::floor(way / m_cellSize), 0., limit));
    };
    // The end is one past the last cell. With m_left at 0 and cells of 0.5, a part from 1.2 to 2.1
    // gives columns 2 to 4, and an end of 5. fill() stays within this range until the next call.
    m_filled = {cell(part.xMin - m_left, m_width), cell(part.yMin - m_bottom, m_height),
                cell(part.xMax - m_left + m_cellSize, m_width),
                cell(part.yMax - m_bottom + m_cellSize, m_height)};
    const auto count = static_cast<std::size_t>(m_filled.endColumn - m_filled.firstColumn);
    for (int row = m_filled.firstRow; row < m_filled.endRow; ++row) {
        const auto first = static_cast<std::ptrdiff_t>(row) * m_width + m_filled.firstColumn;
        // A new Cell lies behind whatever face is filled into it, and depthAt() takes that depth
        // to mean that there is none.
        std::fill_n(m_cells.begin() + first, count, Cell());
        if (keepsColours())
            std::fill_n(m_colours.begin() + first, count, 0);
        if (!m_isTinted.empty())
            std::fill_n(m_isTinted.begin() + first, count, 0);
    }
}

void DepthPicture::addFace(std::span<const ZrGePoint3d> world, double linesOff)
{
    if (world.empty())
        return;
    countDepthsFrom(world[0]);
    if (const std::vector<ZrGePoint3d> corners = cornersInCells(world); !corners.empty())
        fillBent(corners, linesOff);
}

void DepthPicture::addSeenFace(std::span<const ZrGePoint3d> seen, double linesOff)
{
    if (seen.empty())
        return;
    // inCells() subtracts the zero, so it has to be there before the first corner is converted.
    m_zero = m_zero.value_or(seen[0].z);
    m_corners.clear();
    for (const ZrGePoint3d& each : seen)
        m_corners.push_back(inCells(each));
    fillBent(m_corners, linesOff);
}

void DepthPicture::fillBent(std::span<const ZrGePoint3d> corners, double linesOff)
{
    if (corners.size() == 4) { // it hides as its two halves
        const ZrGeVector3d normal = normalOf(corners);
        // Divided by the length of the normal this is how far the fourth corner lies off the plane
        // through the first. A flat quadrangle is filled in one go; a bent one has no single slope
        // and is split along the diagonal from corner 0 to corner 2.
        const double bend = std::abs((corners[3] - corners[0]).dotProduct(normal));
        if (bend > 1e-6 * normal.length()) {
            fill(std::array{corners[0], corners[1], corners[2]}, linesOff);
            fill(std::array{corners[0], corners[2], corners[3]}, linesOff);
            return;
        }
    }
    fill(corners, linesOff);
}

template <class Take>
void DepthPicture::forRowsOf(std::span<const ZrGePoint3d> corners, int firstRow, int endRow, const Take& take)
{
    const auto [lowest, highest] = std::ranges::minmax(corners, {}, &ZrGePoint3d::y);
    // Rows are cut at their middles. Corners with y from 1.2 to 3.7 give rows 1 to 3, with middles
    // at 1.5, 2.5 and 3.5. The limit of -1 keeps numbers far below the window from overflowing the
    // int. There must be at least one corner.
    const int from = std::max(firstRow, static_cast<int>(std::ceil(std::max(lowest.y, -1.0) - 0.5)));
    const int to = std::min<double>(endRow - 1, std::floor(highest.y - 0.5));
    std::array<double, 4> few; // most faces have three corners, and there are hundreds of thousands
    // A row crosses an edge once at the most, so there are never more crossings than corners.
    std::vector<double> many(corners.size() > few.size() ? corners.size() : 0);
    double* const crossings = many.empty() ? few.data() : many.data();
    for (int row = from; row <= to; ++row) {
        const double y = row + 0.5;
        std::size_t count = 0;
        const ZrGePoint3d* last = &corners.back();
        for (const ZrGePoint3d& corner : corners) {
            const ZrGePoint3d &a = *std::exchange(last, &corner), &b = corner;
            // With <= on both sides a corner right on the middle of a row counts for one of its
            // edges if the outline passes through, and for both or neither if it turns back. Level
            // edges never count, so nothing is divided by zero and the number of crossings is
            // even.
            if ((a.y <= y) != (b.y <= y))
                crossings[count++] = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
        }
        std::sort(crossings, crossings + count);
        // Taken in pairs, so holes and concave faces come out as several pieces of one row, from
        // left to right.
        for (std::size_t i = 0; i + 1 < count; i += 2)
            take(row, crossings[i], crossings[i + 1]);
    }
}

namespace
{
// How the depth of a plane changes from cell to cell.
struct Slope {
    double alongX = 0, alongY = 0;

    // False: it is seen on edge.
    bool find(std::span<const ZrGePoint3d> corners, double cellSize)
    {
        const ZrGeVector3d normal = normalOf(corners);
        const double aside =
            ZrGeVector2d(normal.x, normal.y).length() / cellSize; // depths are in display units
        // Dividing by the cell size makes both sides of the test alike, as x and y count cells and
        // z doesn't. Written with a not, so that NaN is turned down as well.
        if (!(std::abs(normal.z) > 1e-9 * aside))
            return false;
        // The corners (0, 0, 0), (1, 0, 2) and (0, 1, 0) have the normal (-2, 0, 1): the depth
        // grows by 2 from one column to the next, and not at all from row to row.
        alongX = -normal.x / normal.z;
        alongY = -normal.y / normal.z;
        return true;
    }
    double depthAt(const ZrGePoint3d& corner, double x, double y) const
    {
        return corner.z + (x - corner.x) * alongX + (y - corner.y) * alongY;
    }
};
} // namespace

// A quick test by the box round the corners, which spares fill() small faces that lie between the
// middles of cells. It may say yes to a face that fills nothing in the end.
bool DepthPicture::mayHoldMiddle(std::span<const ZrGePoint3d> corners) const
{
    ZrGePoint3d low = corners[0], high = corners[0];
    for (const ZrGePoint3d& corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y), 0};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y), 0};
    }
    const auto may = [](double from, double to, int first, int end) {
        constexpr double middle = 0.5, onIt = 1e-6;
        from = std::max<double>(from, first) + middle - onIt;
        to = std::min<double>(to, end) + middle;
        // Adding 0.5 puts the middles on whole numbers: 2.1 to 2.4 becomes 2.6 to 2.9 and holds
        // none, 2.4 to 2.6 becomes 2.9 to 3.1 and holds 3. from < to is tested first, as it keeps
        // both within the filled range before they are cast.
        return from < to && static_cast<int>(from) < static_cast<int>(to);
    };
    return may(low.x, high.x, m_filled.firstColumn, m_filled.endColumn) &&
           may(low.y, high.y, m_filled.firstRow, m_filled.endRow);
}

// Never more than without knowing it, as where the face is seen nearly on edge.
DepthPicture::Rough DepthPicture::offInDepth(double linesOff, double depth, double alongX,
                                             double alongY) const
{
    if (linesOff == 0 || !std::isfinite(linesOff))
        return Rough(linesOff == 0 ? 0 : m_leastSlack);
    // The point that lies linesOff nearer to the viewer is projected, and the difference is how
    // much that makes in depth here. On a sloping face it takes more depth to get equally far off:
    // at a slope of 1 the factor is about 1.41.
    const double there = depth + m_zero.value_or(0),
                 before =
                     m_projection.projected({0, 0, m_projection.depthBefore(there) + linesOff}).z - there,
                 off = before * std::hypot(1, alongX / m_cellSize, alongY / m_cellSize);
    // Put this way round, NaN gives m_leastSlack too.
    return Rough(off < m_leastSlack ? off : m_leastSlack);
}

void DepthPicture::fill(std::span<const ZrGePoint3d> corners, double linesOff)
{
    Slope slope;
    if (!mayHoldMiddle(corners) || !slope.find(corners, m_cellSize))
        return; // it hides nothing
    // The sum of both slopes is what the depth may change by from one cell to the next one across
    // the corner. It is stored with the cell because the face itself is forgotten afterwards.
    const Rough change(bendOfFaces * (std::abs(slope.alongX) + std::abs(slope.alongY))),
        off = offInDepth(linesOff, corners[0].z, slope.alongX, slope.alongY);
    forRowsOf(corners, m_filled.firstRow, m_filled.endRow, [&](int row, double left, double right) {
        const auto columnAt = [&](double x) { // huge faces begin and end far outside
            return static_cast<int>(std::clamp<double>(x, m_filled.firstColumn - 1, m_filled.endColumn));
        };
        // The columns whose middles lie within: from 2.3 to 5.6 these are 2 to 5.
        const int first = std::max(m_filled.firstColumn, columnAt(std::ceil(left - 0.5)));
        const int last = std::min(m_filled.endColumn - 1, columnAt(std::floor(right - 0.5)));
        const std::size_t start = static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width);
        for (int column = first; column <= last; ++column) {
            Cell& cell = m_cells[start + static_cast<std::size_t>(column)];
            const auto depth = static_cast<float>(slope.depthAt(corners[0], column + 0.5, row + 0.5));
            // The nearest face wins, whatever the order they come in; at equal depth the first one
            // stays.
            if (depth > cell.depth)
                cell = {depth, change, off};
        }
    });
}

namespace
{
// Pieces of rows, put together to areas: each goes on as long as one piece lies over another.
class AreaOfRuns
{
public:
    struct Run {
        int row;
        double left, right;
    };

    // Runs have to come by rising rows and from left to right within a row, as forRowsOf()
    // delivers them. A new row number closes the row before.
    void add(const Run& run)
    {
        constexpr double same = 1e-6; // cells
        if (!m_row.empty() && m_row[0].row != run.row)
            endRow();
        if (!m_row.empty() && run.left - m_row.back().right < same)
            m_row.back().right = run.right; // an edge leads there to a hole and back
        else
            m_row.push_back(run);
    }
    std::vector<std::vector<Run>> take()
    {
        // The first call puts the last row on top of the open areas. The second finds an empty
        // row, so that no area goes on and all of them are ended.
        endRow();
        endRow();
        return std::move(m_ended);
    }

private:
    void endRow()
    {
        const auto overlaps = [](const Run& a, const Run& b) {
            return a.row + 1 == b.row && a.left < b.right && b.left < a.right;
        };
        std::vector<std::vector<Run>> open;
        std::vector<bool> goesOn(m_open.size());
        std::vector<Run> last;
        // Copied, because the open areas are moved away below while their last runs are still
        // compared.
        for (const std::vector<Run>& each : m_open)
            last.push_back(each.back());
        for (const Run& run : m_row) {
            std::vector<std::size_t> below;
            for (std::size_t i = 0; i < last.size(); ++i)
                if (overlaps(last[i], run))
                    below.push_back(i);
            // An area goes on only if one run lies over it and that run lies over no other area.
            // Where it forks or two of them join, new areas begin and the old ones end, so an area
            // has one run in each row and a plain outline.
            const bool isAlone = below.size() == 1 && std::ranges::count_if(m_row, [&](const Run& each) {
                                                          return overlaps(last[below[0]], each);
                                                      }) == 1;
            if (isAlone) {
                goesOn[below[0]] = true;
                open.push_back(std::move(m_open[below[0]]));
                open.back().push_back(run);
            } else {
                open.push_back({run});
            }
        }
        for (std::size_t i = 0; i < m_open.size(); ++i)
            if (!goesOn[i])
                m_ended.push_back(std::move(m_open[i]));
        m_open = std::move(open);
        m_row.clear();
    }

    std::vector<Run> m_row;
    std::vector<std::vector<Run>> m_open, m_ended;
};

// Up one side and down the other; what lies on a line between its neighbours is left out.
std::vector<ZrGePoint2d> outlineOf(const std::vector<AreaOfRuns::Run>& runs)
{
    // Cells. No viewer shows paper between two areas then, and no border lies on the middle of a pixel.
    constexpr double straight = 1e-3, overlap = 0.5, above = 0.25;
    const auto side = [&](double AreaOfRuns::Run::*end) {
        // The area reaches from a quarter into its first row to half a row past its last: rows 3
        // to 5 give 3.25 to 6.5. One that begins on row 6 starts at 6.25, so the two overlap.
        std::vector<ZrGePoint2d> points{{runs[0].*end, runs[0].row + above}};
        for (const AreaOfRuns::Run& each : runs) {
            const ZrGePoint2d next(each.*end, each.row + 0.5);
            const std::size_t count = points.size();
            if (count > 1) {
                const ZrGePoint2d &a = points[count - 2], &b = points[count - 1];
                // Where the straight line from the point before the last to the new one passes the
                // height of the last point. If that point lies on it, it is dropped. Heights rise
                // from point to point, so the divisor isn't zero.
                const double there = a.x + (next.x - a.x) * (b.y - a.y) / (next.y - a.y);
                if (std::abs(there - b.x) < straight)
                    points.pop_back();
            }
            points.push_back(next);
        }
        points.emplace_back(runs.back().*end, runs.back().row + 1 + overlap);
        return points;
    };
    std::vector<ZrGePoint2d> outline = side(&AreaOfRuns::Run::left);
    const std::vector<ZrGePoint2d> back = side(&AreaOfRuns::Run::right);
    outline.insert(outline.end(), back.rbegin(), back.rend());
    return outline;
}
} // namespace

std::vector<DepthPicture::Outline> DepthPicture::visibleParts(const Outline& seen, Fill fill) const
{
    const Outline corners = inCells(seen);
    Slope slope;
    if (corners.empty() || !slope.find(corners, m_cellSize))
        return {};
    const auto isSeen = [&](int column, int row) {
        const double x = column + 0.5, y = row + 0.5;
        return isVisibleAt(x, y, slope.depthAt(corners[0], x, y));
    };
    const auto isShownThere = [&](int column, int row) {
        return fill == Fill::SeenThrough && isTintedAt(column, row);
    };
    bool isWhole = true, isTiny = true;
    // A first pass, to hand back the outline as it came if nothing hides it. Left is rounded down
    // and right up, so cells that are covered in part are tested as well. isTiny stays true if no
    // row is met, or none with a cell in the window.
    forRowsOf(corners, 0, m_height, [&](int row, double left, double right) {
        const int first = static_cast<int>(std::clamp<double>(std::floor(left), 0, m_width)),
                  end = static_cast<int>(std::clamp<double>(std::ceil(right), 0, m_width));
        isTiny &= first == end;
        for (int column = first; column < end && isWhole; ++column)
            isWhole = isSeen(column, row) && !isShownThere(column, row);
    });
    if (isTiny) // between the middles of cells
        return isVisible(seen[0]) ? std::vector<Outline>{seen} : std::vector<Outline>();
    if (isWhole)
        return {seen};
    // What hides it keeps the line along its border. Where faces are filled they show there what is left out.
    const int beside = keepsColours() ? m_cellsPerPixel : m_cellsPerPixel / 2;
    // A face that bears it has the same slope. Where another one rises from it, its line stays.
    const double own = std::abs(slope.alongX) + std::abs(slope.alongY),
                 bend = keepsColours() ? 1 : bendOfFaces;
    const auto isBefore = [&](int column, int row) {
        constexpr double alike = 0.05, nearly = 0.1;
        const double x = column + 0.5, y = row + 0.5;
        const Cell* const cell = cellAt(x, y);
        const bool isOther = cell && std::abs(cell->change / bend - own) > alike * (own + m_leastSlack);
        // A cell with the same slope may belong to the face that bears this one and gets the full
        // slack. Another slope means another face, which has to lie behind but for a tenth of the
        // least slack. Off the window nothing is in front.
        return !cell || slope.depthAt(corners[0], x, y) + (isOther ? nearly * m_leastSlack : slack(*cell)) >=
                            cell->depth;
    };
    const auto isSoRound = [](const auto& test, int column, int row, int distance) {
        return test(column - distance, row) && test(column + distance, row) && test(column, row - distance) &&
               test(column, row + distance);
    };
    const auto isMostlySeen = [&](int column, int row) { // slivers of faces have no slope, nor a depth
        return isSeen(column, row) || isSeen(column + 1, row) || isSeen(column, row + 1);
    };
    // Shown are cells that are seen together with four others round them, so what hides the area
    // keeps a margin. Besides, either the stricter test by slope holds there too, or the places
    // two pixels away are mostly seen.
    const auto isClear = [&](int column, int row) {
        return isSeen(column, row) && isSoRound(isSeen, column, row, beside) &&
               ((isBefore(column, row) && isSoRound(isBefore, column, row, beside)) ||
                isSoRound(isMostlySeen, column, row, 2 * m_cellsPerPixel));
    };
    constexpr double nothing = 1e-6;
    constexpr double aside = 0.25; // cells: on the middle of a pixel rounding would tell whether it is filled
    AreaOfRuns area;
    forRowsOf(corners, 0, m_height, [&](int row, double left, double right) {
        const int first = static_cast<int>(std::clamp<double>(std::floor(left), 0, m_width)),
                  end = static_cast<int>(std::clamp<double>(std::ceil(right), 0, m_width));
        int start = -1; // of what is seen
        // Goes one past the last column, which never counts as shown, so that a run still open is
        // closed.
        for (int column = first; column <= end; ++column) {
            const bool isShown = column < end && isClear(column, row) && !isShownThere(column, row);
            if (isShown && start < 0)
                start = column;
            if (!isShown && start >= 0) {
                // At its own border the area keeps the exact crossing; where something hides it,
                // the run stops a quarter of a cell short. If columns 3 to 6 are seen between
                // hidden ones, it goes from 3.25 to 6.75.
                const double from = start > first ? start + aside : left,
                             to = column < end ? column - aside : right;
                // Where an edge to a hole crosses one it fills a line without width; and specks at a border
                // would part the area.
                if (to - from > (start > first || column < end ? m_cellsPerPixel : nothing))
                    area.add({row, from, to});
                start = -1;
            }
        }
    });
    std::vector<Outline> parts;
    for (const auto& runs : area.take()) {
        Outline& part = parts.emplace_back();
        // Back to display units. The depth isn't kept; it is 0 in the parts, unlike in an outline
        // that is returned whole.
        for (const ZrGePoint2d& each : outlineOf(runs))
            part.emplace_back(m_left + each.x * m_cellSize, m_bottom + each.y * m_cellSize, 0);
    }
    return parts;
}

template <class IsMeant>
std::optional<PixelsInPlace> DepthPicture::filledWithin(const Outline& seen, const IsMeant& isMeant) const
{
    // Picks out the colours of cells that the outline covers, where it is visible and isMeant()
    // agrees. m_colours is read without a test, so the picture has to keep colours.
    const Outline corners = inCells(seen);
    Slope slope;
    if (corners.empty() || !slope.find(corners, m_cellSize))
        return {};
    struct Run {
        int row, first, end;
    };
    std::vector<Run> runs;
    forRowsOf(corners, 0, m_height, [&](int row, double left, double right) {
        const auto column = [&](double x) {
            // The first column whose middle is at or right of x. A piece from 2.3 to 5.5 takes
            // columns 2 to 4, and one that goes on from 5.5 begins at 5: no cell is taken twice.
            return static_cast<int>(std::clamp<double>(std::ceil(x - 0.5), 0, m_width));
        };
        if (column(left) < column(right))
            runs.push_back({row, column(left), column(right)});
    });
    if (runs.empty())
        return {};
    // Both round to whole pixels, one down and one up: with four cells per pixel, cells 5 to 10
    // widen to 4 to 12. The rows come in rising order, so the first and last run give bottom and
    // top.
    const auto pixelFrom = [this](int cell) { return cell - cell % m_cellsPerPixel; };
    const auto pixelTo = [&](int cell) { return pixelFrom(cell + m_cellsPerPixel - 1); };
    const int left = pixelFrom(std::ranges::min(runs, {}, &Run::first).first),
              right = pixelTo(std::ranges::max(runs, {}, &Run::end).end),
              bottom = pixelFrom(runs.front().row), top = pixelTo(runs.back().row + 1);
    // Starts as zeros, and what isn't taken over below stays without colour and fully transparent.
    std::vector<std::uint32_t> colours(static_cast<std::size_t>(right - left) *
                                       static_cast<std::size_t>(top - bottom));
    std::atomic<bool> isAny = false;
    constexpr std::size_t together = 32;
    // Each task gets up to 32 runs; 70 runs make three tasks. Runs don't share cells, so the tasks
    // write to different places of `colours`, and just the common flag has to be atomic.
    zr::parallel((runs.size() + together - 1) / together, [&](std::size_t part) {
        for (std::size_t i = part * together; i < std::min(runs.size(), (part + 1) * together); ++i)
            for (int column = runs[i].first; column < runs[i].end; ++column) {
                const int row = runs[i].row;
                const double x = column + 0.5, y = row + 0.5, depth = slope.depthAt(corners[0], x, y);
                const auto cell = static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
                                  static_cast<std::size_t>(column);
                // The top byte is opacity: what is partly transparent is left out. The cheap test
                // comes first, and isMeant() is asked only about visible cells.
                if (m_colours[cell] >> 24 != 255 || !isVisibleAt(x, y, depth) ||
                    !isMeant(cell, column, row, depth))
                    continue;
                colours[static_cast<std::size_t>(row - bottom) * static_cast<std::size_t>(right - left) +
                        static_cast<std::size_t>(column - left)] = m_colours[cell];
                isAny = true;
            }
    });
    if (!isAny)
        return {};
    // The rectangle is calculated from the same cell limits as the pixels, so each of these covers
    // its own place.
    return PixelsInPlace{asPixels(colours, right - left, top - bottom),
                         {m_left + left * m_cellSize, m_bottom + bottom * m_cellSize,
                          m_left + right * m_cellSize, m_bottom + top * m_cellSize}};
}

std::optional<PixelsInPlace> DepthPicture::tintedWithin(const Outline& seen) const
{
    if (m_isTinted.empty())
        return {};
    return filledWithin(seen, [this](std::size_t cell, int, int, double) { return m_isTinted[cell]; });
}

std::optional<PixelsInPlace> DepthPicture::filledBy(const FacePicture& picture, const Outline& seen) const
{
    return filledWithin(seen, [&](std::size_t, int column, int row, double depth) {
        return colourOf(picture, column, row, depth) >> 24 == 255;
    });
}

const DepthPicture::Cell* DepthPicture::cellAt(double x, double y) const
{
    const double column = std::floor(x), row = std::floor(y);
    // Compared as floating point numbers before the cast, so places far outside give null and
    // don't overflow.
    return column >= 0 && row >= 0 && column < m_width && row < m_height
               ? &m_cells[static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
                          static_cast<std::size_t>(column)]
               : nullptr;
}

bool DepthPicture::isVisibleAt(double x, double y, double depth, LineKind kind) const
{
    const Cell* const cell = cellAt(x, y);
    // The place may lie behind the face by the slack of its cell and still counts as visible,
    // since the cell knows the depth at its middle only. Edges get two more chances, where round
    // faces end or meet others.
    if (!cell || depth + slackFor(*cell) >= cell->depth) // off the window nobody knows
        return true;
    return kind == LineKind::Edge &&
           (isWhereRoundFaceEnds(x, y, depth, *cell) || isWhereRoundFaceMeetsAnother(x, y, depth, *cell));
}

// There it turns away from the viewer within the cell, by twice as much as its slope at the middle tells, and
// more where that cell holds several facets. A line at its end has nothing of it beside.
bool DepthPicture::isWhereRoundFaceEnds(double x, double y, double depth, const Cell& cell) const
{
    constexpr double slacks = 3;
    // A cell whose lines lie directly on the face gets no such allowance, nor does a place more
    // than three slacks behind it.
    if (cell.linesOff == 0 || depth + slacks * slackFor(cell) < cell.depth)
        return false;
    // The face ends here if the place lies clearly before what one of the four neighbours shows.
    const auto isBefore = [&](double dx, double dy) {
        const Cell* const beside = cellAt(x + dx, y + dy);
        return beside && depth > beside->depth + slackFor(*beside);
    };
    return isBefore(1, 0) || isBefore(-1, 0) || isBefore(0, 1) || isBefore(0, -1);
}

// Their edge may lie much farther back than the slope at the middle tells. The other one tells exactly where:
// the edge lies on it.
bool DepthPicture::isWhereRoundFaceMeetsAnother(double x, double y, double depth, const Cell& cell) const
{
    constexpr double turn = 0.1; // so much the other one may bend from cell to cell
    const auto isOnFace = [&](int right, int up) {
        const Cell* const beside = cellAt(x + right, y + up);
        // A cheap test that settles most cases, before five cells are looked up to continue the
        // face.
        if (!beside || std::abs(depth - beside->depth) > 2 * slack(*beside))
            return false; // as nearly all that is hidden
        const std::optional<double> there = depthOfFaceBeside(x, y, right, up);
        return there && std::abs(depth - *there) <= offFace(*beside) + turn * (beside->change + m_cellSize);
    };
    return cell.linesOff > 0 && (isOnFace(1, 0) || isOnFace(-1, 0) || isOnFace(0, 1) || isOnFace(0, -1));
}

// If the face that is seen in the cell on that side went on to this place.
std::optional<double> DepthPicture::depthOfFaceBeside(double x, double y, int right, int up) const
{
    const int across = std::abs(up), along = std::abs(right); // the other direction
    const Cell *const beside = cellAt(x + right, y + up), *const beyond = cellAt(x + 2 * right, y + 2 * up),
                      *const before = cellAt(x + right - across, y + up - along),
                      *const after = cellAt(x + right + across, y + up + along);
    if (!beside || !beyond || !before || !after)
        return {};
    // `away` is the change in depth from the neighbour to the cell beyond it, `aside` the one
    // across that direction. Of the two differences across, the smaller is taken.
    const double away = beyond->depth - beside->depth, one = beside->depth - before->depth,
                 other = after->depth - beside->depth,
                 aside = std::abs(one) < std::abs(other) ? one : other; // one of them may leave the face
    const double fromMiddleX = x - std::floor(x) - 0.5, fromMiddleY = y - std::floor(y) - 0.5;
    // The middle of the neighbour is one cell away, hence the -1. With depth 10 in the neighbour
    // and 12 beyond it, the face continues to 8 at the middle of this cell.
    return beside->depth + away * (fromMiddleX * right + fromMiddleY * up - 1) +
           aside * (fromMiddleX * across + fromMiddleY * along);
}

double DepthPicture::slackFor(const Cell& cell) const
{
    // Where lines lie far enough off their face the full slack applies; otherwise it is just what
    // the depth may change by within about half a cell, plus the distance of the lines.
    if (cell.linesOff >= m_leastSlack)
        return slack(cell);
    // Else thin panels would show what is behind them. The line is half a cell off the middle at the most.
    constexpr double half = 0.55;
    const double bend = keepsColours() ? 1 : bendOfFaces;
    return half * cell.change / bend + offFace(cell);
}

double DepthPicture::offFace(const Cell& cell) const
{
    constexpr double least = 0.02;
    constexpr float rounding = 4 * FLT_EPSILON;
    // The second limit follows the precision of a float: at a depth of 1e6 it is about 0.48.
    // Without it a line on a distant face could vanish by rounding.
    return cell.linesOff +
           std::max(least * m_leastSlack, static_cast<double>(std::abs(cell.depth) * rounding));
}

bool DepthPicture::isTintedAt(int column, int row) const
{
    return !m_isTinted.empty() && column >= 0 && row >= 0 && column < m_width && row < m_height &&
           m_isTinted[static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
                      static_cast<std::size_t>(column)];
}

bool DepthPicture::isVisible(const ZrGePoint3d& seen) const
{
    const ZrGePoint3d place = inCells(seen);
    return isVisibleAt(place.x, place.y, place.z);
}

// `test` gets a cell, and how far the place lies before what it shows.
template <class Test> bool DepthPicture::isAnyRound(const ZrGePoint3d& seen, Test test) const
{
    constexpr double roundIt[] = {-1, 0, 1};
    const ZrGePoint3d place = inCells(seen);
    // Looks at the cell and its eight neighbours and stops at the first that passes. Cells off the
    // window are left out, so a place far outside gives false.
    for (const double x : roundIt)
        for (const double y : roundIt)
            if (const Cell* const cell = cellAt(place.x + x, place.y + y);
                cell && test(*cell, place.z - cell->depth))
                return true;
    return false;
}

bool DepthPicture::isOnFace(const ZrGePoint3d& seen) const
{
    return isAnyRound(
        seen, [this](const Cell& cell, double before) { return std::abs(before) <= 2 * slack(cell); });
}

bool DepthPicture::isBehindFace(const ZrGePoint3d& seen) const
{
    constexpr double slacks = 3; // the middle of a cell beside it may lie so much nearer on a steep face
    // `before` is negative where the place lies behind the face.
    return isAnyRound(seen,
                      [&](const Cell& cell, double before) { return before < -slacks * slackFor(cell); });
}

bool DepthPicture::isAtFace(const ZrGePoint3d& seen) const
{
    // There is no lower limit: a place on a face passes, and one any distance behind it as well.
    return isAnyRound(seen, [this](const Cell& cell, double before) { return before <= 2 * slack(cell); });
}

bool DepthPicture::isFaceBeside(const ZrGePoint3d& seen, const ZrGeVector2d& aside) const
{
    constexpr double farthest = 10, bend = 2; // a round face is steeper at its border than here
    // Looks at the cell that lies `aside` from the place, at the depth of the place itself.
    const ZrGePoint3d place = inCells(seen + ZrGeVector3d(aside.x, aside.y, 0));
    const Cell* const cell = cellAt(place.x, place.y);
    const double width = aside.length();
    // True if that cell shows a face, and the place lies no farther before it than a steep slope
    // over this distance explains. Cell::change counts per cell, so the width is divided by the
    // cell size. A face nearer than the place passes, too.
    return cell && cell->depth > Cell().depth &&
           place.z - cell->depth < farthest * width + bend * cell->change * width / m_cellSize;
}

std::optional<double> DepthPicture::depthAt(const ZrGePoint2d& seen) const
{
    const ZrGePoint3d place = inCells({seen.x, seen.y, 0});
    const Cell* const cell = cellAt(place.x, place.y);
    return cell && cell->depth > Cell().depth ? std::optional(depthOf(*cell)) : std::nullopt;
}

bool DepthPicture::isSeenIn(const SeenWindow& seen) const
{
    constexpr double tolerance = 1e-3; // pixels
    const auto isSame = [&](double a, double b) { return std::abs(a - b) < tolerance * seen.pixel; };
    return isSame(m_left, seen.window.xMin) && isSame(m_bottom, seen.window.yMin) &&
           isSame(m_pixel, seen.pixel);
}

// The window may be a part of the picture, moved by whole pixels. The difference in pixel size
// adds up across the window: with 2000 pixels it may be 0.000005 of a pixel, so that the far end
// is off by less than 0.01.
bool DepthPicture::fits(const SeenWindow& seen) const
{
    constexpr double tolerance = 0.01; // pixels: as much smoothed borders hide
    const DisplayRect &window = seen.window, filled = place();
    const double little = tolerance * seen.pixel;
    // remainder() gives the distance to the nearest multiple, which may be negative: 2.995 pixels
    // and 3.005 pixels are both whole here.
    const auto isWhole = [&](double way) { return std::abs(std::remainder(way, seen.pixel)) < little; };
    const double across = std::max(window.width(), window.height()) / seen.pixel;
    return std::abs(m_pixel - seen.pixel) * across < little && isWhole(window.xMin - m_left) &&
           isWhole(window.yMin - m_bottom) &&
           DisplayRect{filled.xMin - little, filled.yMin - little, filled.xMax + little, filled.yMax + little}
               .contains(window);
}

DisplayRect DepthPicture::place() const
{
    return {m_left, m_bottom, m_left + m_width * m_cellSize, m_bottom + m_height * m_cellSize};
}

std::vector<glineseg> DepthPicture::visibleParts(const glineseg& seen, LineKind kind) const
{
    constexpr int shortest = 2; // cells: what is shorter is an error of the grid
    const ZrGePoint3d from = inCells(seen.from), to = inCells(seen.to);
    if (std::max(from.x, to.x) < 0 || std::max(from.y, to.y) < 0 || std::min(from.x, to.x) >= m_width ||
        std::min(from.y, to.y) >= m_height)
        return {seen}; // off the window nobody knows
    const double cells = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
    // About one step for each cell along the longer direction. A line without length still gets
    // one, and a line that runs far past the window 24000 at the most.
    const int steps = static_cast<int>(std::clamp(std::ceil(cells), 1.0, 4.0 * mostCells));
    const ZrGeVector3d step = (to - from) / steps;

    // Runs that are visible, as numbers of steps.
    std::vector<std::pair<int, int>> runs;
    for (int i = 0; i < steps; ++i) {
        // Each step is tested at its middle. The depth changes evenly along the line, as does its
        // place.
        const ZrGePoint3d place = from + step * (i + 0.5);
        if (!isVisibleAt(place.x, place.y, place.z, kind))
            continue;
        // Gaps of up to two steps are closed: after a run that ends at 5, step 7 still belongs to
        // it, though 5 and 6 were hidden.
        if (!runs.empty() && i - runs.back().second <= shortest)
            runs.back().second = i + 1;
        else
            runs.emplace_back(i, i + 1);
    }
    // Runs of up to two steps are dropped, but a line of four steps or less keeps them, or it
    // could vanish altogether.
    if (steps > 2 * shortest)
        std::erase_if(runs, [&](const auto& run) { return run.second - run.first <= shortest; });

    std::vector<glineseg> parts;
    const ZrGeVector3d way = seen.to - seen.from;
    for (const auto& [first, last] : runs)
        parts.push_back(
            {first <= shortest ? seen.from : seen.from + way * (static_cast<double>(first) / steps),
             last >= steps - shortest ? seen.to : seen.from + way * (static_cast<double>(last) / steps)});
    return parts;
}
