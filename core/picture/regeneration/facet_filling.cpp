// Triangles fill a picture of depths and colours, band by band on all cores. The same comes out however many
// there are.
#include "regeneration/depth_picture.h"

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cmath>

#include "imaging/SharedPicture.h"
#include "pal/workers.h"
#include "regeneration/face_picture.h"

namespace
{
constexpr std::uint32_t opaque = 255;
constexpr double liftOfFills = 0.1; // of the least slack: more than errors of rounding

// Of faces in one plane the last one lies on top, however their depths were rounded. That counts where they
// are seen: beside the eye, where a floor may reach, depths have no end.
constexpr float rounding = 4 * FLT_EPSILON;

// Four channels, from alpha down, in 65536ths.
using Colour = std::array<int, 4>;
constexpr int shifts[] = {24, 16, 8, 0}, oneStep = 1 << 16;

// A share of the way from one to the other; half a step more, so that cutting it off rounds.
Colour mixed(std::uint32_t dark, std::uint32_t bright, double share)
{
    Colour colour;
    for (std::size_t i = 0; i < colour.size(); ++i) {
        const int from = static_cast<int>(dark >> shifts[i] & 255),
                  to = static_cast<int>(bright >> shifts[i] & 255);
        // Halfway from 100 to 201 is 150.5; with the half step added, word cuts it off to 151.
        colour[i] = static_cast<int>((from + (to - from) * share) * oneStep) + oneStep / 2;
    }
    return colour;
}

// Channels must not be negative and must stay below 256 steps, or they would run into their
// neighbours. The half step is harmless: 255.5 is cut to 255.
std::uint32_t word(const Colour& colour)
{
    std::uint32_t word = 0;
    for (std::size_t i = 0; i < colour.size(); ++i)
        word |= static_cast<std::uint32_t>(colour[i] / oneStep) << shifts[i];
    return word;
}

// Both are multiplied by their own alpha.
std::uint32_t over(std::uint32_t above, std::uint32_t below)
{
    // What the upper colour lets through: an alpha of 128 leaves 127, so that a channel of 200
    // below adds 100. Rounding may bring a sum above 255, hence the limit.
    const std::uint32_t left = opaque - (above >> 24);
    std::uint32_t sum = 0;
    for (const int shift : shifts)
        sum |= std::min(opaque, (above >> shift & 255) + ((below >> shift & 255) * left + 127) / 255)
               << shift;
    return sum;
}

// Layers keep their colours as they were given, and over needs them multiplied by alpha. A channel
// of 200 at an alpha of 128 becomes 100.
std::uint32_t multiplied(std::uint32_t colour)
{
    const std::uint32_t alpha = colour >> 24;
    std::uint32_t result = alpha << 24;
    for (const int shift : {16, 8, 0})
        result |= ((colour >> shift & 255) * alpha + 127) / 255 << shift;
    return result;
}

// While a polygon is being cut, the place is still as toDisplay gave it; it is in cells once it
// has been projected.
struct LitCorner {
    ZrGePoint3d place; // x and y in cells
    double light;
};

// Keeps the part of a convex polygon where inside is not negative, with its corners in the same
// order. A triangle that loses one corner has four afterwards, and one that lies outside leaves an
// empty list.
template <class Inside> std::vector<LitCorner> cutAt(const std::vector<LitCorner>& polygon, Inside inside)
{
    std::vector<LitCorner> kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const LitCorner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = inside(from.place), b = inside(to.place);
        if (a >= 0)
            kept.push_back(from);
        // With 1 inside and -3 outside the border is cut at a quarter of the way. A corner right
        // on the limit may come out twice; the triangles without area that this makes are dropped
        // in addSeen.
        if ((a < 0) != (b < 0)) {
            const double share = a / (a - b);
            kept.push_back(
                {from.place + (to.place - from.place) * share, from.light + (to.light - from.light) * share});
        }
    }
    return kept;
}
} // namespace

// A triangle ready to be filled. Depth and light are planes over the cells, given by their values
// at the first corner and their slopes, so any cell can be worked out without the others. Rows go
// from firstRow up to but without endRow, inside of what m_filled allows. addSeen sets the fields
// by position, so their order counts.
struct DepthPicture::SeenFacet {
    std::array<ZrGePoint3d, 3> corners; // x and y in cells
    double depthX, depthY;              // how the depth changes from cell to cell
    double lightX, lightY, light;       // of the first corner
    std::uint32_t dark, bright;
    bool isFill;
    const FacePicture* picture;
    bool isBlank, isDrawnLater;
    double linesOff;
    std::uint32_t order; // in the drawing; counted from 1
    int firstRow, endRow;

    // The alpha of dark stands for the whole facet; with a picture the pixels have a say as well,
    // which fillRows sees to.
    bool isOpaque() const { return dark >> 24 == opaque; }

    std::pair<double, double> crossings(double y) const // with its edges, from the left
    {
        // If no edge is met this stays reversed, left beyond right, and fillRows finds no cells in
        // the row.
        std::pair found(HUGE_VAL, -HUGE_VAL);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const ZrGePoint3d *low = &corners[i], *high = &corners[(i + 1) % corners.size()];
            // A corner right on y counts as below it, so two edges that go on upwards through it
            // are met once there. Level edges are passed over, which also keeps the division below
            // from being by zero.
            if ((low->y <= y) == (high->y <= y))
                continue;
            if (low->y > high->y)
                std::swap(low, high); // neighbours find the same place on their common edge
            const double x = low->x + (high->x - low->x) * (y - low->y) / (high->y - low->y);
            found = {std::min(found.first, x), std::max(found.second, x)};
        }
        return found;
    }
};

// The corners go through the same steps as those of facets in addSeen, without light. What is cut
// off in depth may add corners or leave none, so callers can't count on as many as they gave.
std::vector<ZrGePoint3d> DepthPicture::cornersInCells(std::span<const ZrGePoint3d> world) const
{
    std::vector<LitCorner> polygon;
    for (const ZrGePoint3d& corner : world)
        polygon.push_back({m_projection.toDisplay(corner, false), 0});
    if (m_projection.clipsDepth()) {
        // Greater z is nearer. The cut comes before projected, because in perspective a corner
        // behind the eye has no proper place in the picture.
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return m_projection.nearest() - p.z; });
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.z - m_projection.farthest(); });
    }
    std::vector<ZrGePoint3d> corners;
    for (const LitCorner& each : polygon)
        corners.push_back(inCells(m_projection.projected(each.place)));
    return corners;
}

// Appends what is left of a facet after cutting in depth: nothing, one triangle or several, which
// share the same order. It changes nothing but seen, so several workers can run it with lists of
// their own.
void DepthPicture::addSeen(const LitFacet& facet, std::uint32_t order, std::vector<SeenFacet>& seen) const
{
    const auto add = [&](const LitCorner& a, const LitCorner& b, const LitCorner& c) {
        const ZrGeVector3d toB = b.place - a.place, toC = c.place - a.place;
        const double area = toB.x * toC.y - toB.y * toC.x;
        // Area over both lengths is the sine of the angle at a, so the limit does not depend on
        // the size of the triangle. Written this way round it also turns down values that are not
        // numbers, and slopes can divide by area.
        if (!(std::abs(area) > 1e-9 * std::hypot(toB.x, toB.y) * std::hypot(toC.x, toC.y)))
            return; // seen on edge it hides nothing
        // Solves for the change per cell in x and in y from the changes towards b and c. With b 4
        // cells to the right, c 2 cells up, and changes of 2 and 1, both slopes are 0.5.
        const auto slopes = [&](double atB, double atC) {
            return std::pair((atB * toC.y - atC * toB.y) / area, (atC * toB.x - atB * toC.x) / area);
        };
        const auto [depthX, depthY] = slopes(toB.z, toC.z);
        const auto [lightX, lightY] = slopes(b.light - a.light, c.light - a.light);
        const auto [lowest, highest] = std::minmax({a.place.y, b.place.y, c.place.y});
        // The first row whose middle is at or above y: 2.3 and 2.5 give 2, 2.6 gives 3. A triangle
        // that ends at y and one that begins there thus share no row. The clamp comes before the
        // cast, as int can't hold every double.
        const auto row = [&](double y) {
            return static_cast<int>(
                std::ceil(std::clamp<double>(y, m_filled.firstRow, m_filled.endRow) - 0.5));
        };
        const auto [left, right] = std::minmax({a.place.x, b.place.x, c.place.x});
        if (row(lowest) < row(highest) && left < m_filled.endColumn && right > m_filled.firstColumn)
            seen.push_back({{a.place, b.place, c.place},
                            depthX,
                            depthY,
                            lightX,
                            lightY,
                            a.light,
                            facet.dark,
                            facet.bright,
                            facet.isFill,
                            facet.picture,
                            facet.isBlank,
                            facet.isDrawnLater && m_isDrawnOver,
                            facet.linesOff,
                            order,
                            row(lowest),
                            row(highest)});
    };
    std::array<LitCorner, 3> corners;
    bool isWhole = true;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const ZrGePoint3d place = m_projection.toDisplay(facet.corners[i], false);
        corners[i] = {place, facet.lights[i]};
        // One corner beyond the limits is enough to send the triangle the longer way through
        // cutAt.
        isWhole &= !m_projection.clipsDepth() ||
                   (place.z <= m_projection.nearest() && place.z >= m_projection.farthest());
    }
    const auto project = [this](LitCorner& corner) {
        corner.place = inCells(m_projection.projected(corner.place));
    };
    if (isWhole) {
        std::ranges::for_each(corners, project);
        return add(corners[0], corners[1], corners[2]);
    }
    std::vector<LitCorner> polygon(corners.begin(), corners.end());
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return m_projection.nearest() - p.z; });
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.z - m_projection.farthest(); });
    std::ranges::for_each(polygon, project);
    // A fan is enough, since a convex polygon stays convex when it is cut. Fewer than three
    // corners give no triangle.
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i)
        add(polygon[0], polygon[i], polygon[i + 1]);
}

// What lets others through, from the farthest to the nearest in each cell of a band.
class DepthPicture::SeenThrough
{
public:
    explicit SeenThrough(std::size_t cells) : m_farthest(cells, none), m_fills(cells), m_areWanted(cells) {}

    // An opaque fill: it lies on faces in its plane, and over what was drawn there before it.
    void noteFill(std::size_t cell, std::uint32_t order) { m_fills[cell] = order; }
    // Orders count from 1, so for a face that is no fill, any noted fill lies over it. For a fill,
    // the later one does: with 7 noted, number 5 is covered and number 9 is not.
    bool hasFillOver(std::size_t cell, const SeenFacet& facet) const
    {
        return m_fills[cell] > (facet.isFill ? facet.order : 0);
    }

    void want(std::size_t cell) { m_areWanted[cell] = true; } // else all that is there is drawn later

    // Over those that are nearer by less than `lift`.
    void add(std::size_t cell, float depth, float lift, std::uint32_t colour)
    {
        const auto place = static_cast<std::uint32_t>(m_layers.size());
        const float lifted = depth + lift;
        // This points at the link that leads to the next layer, in m_farthest or in a layer, so
        // the new one goes in the same way at the start, in the middle and at the end.
        std::uint32_t* before = &m_farthest[cell];
        while (*before != none && m_layers[*before].depth < lifted) {
            // The depth rises to that of the layers passed, so the list stays in order. With 5.0
            // and 5.3 there, a new one of 4.9 and a lift of 0.2 goes between them and is kept as
            // 5.0.
            depth = std::max(depth, m_layers[*before].depth);
            before = &m_layers[*before].next;
        }
        // The old link is copied and the new one set before push_back, which may move the layers
        // and with them what before points to.
        const Layer layer{depth, colour, *before};
        *before = place;
        m_layers.push_back(layer);
    }
    // The colours already hold what is opaque; the layers go over it from the farthest on. Cells
    // that nobody wanted keep their colour and are not marked.
    void layOver(std::uint32_t* colours, std::uint8_t* areTinted) const
    {
        for (std::size_t cell = 0; cell < m_farthest.size(); ++cell) {
            if (!m_areWanted[cell])
                continue;
            areTinted[cell] = true;
            for (std::uint32_t each = m_farthest[cell]; each != none; each = m_layers[each].next)
                colours[cell] = over(multiplied(m_layers[each].colour), colours[cell]);
        }
    }

private:
    // Links are indices into m_layers, which stay right when it grows.
    struct Layer {
        float depth;
        std::uint32_t colour, next;
    };
    static constexpr std::uint32_t none = UINT32_MAX;

    // The 0 is for m_fills; an empty list in m_farthest has none, as 0 is the index of the first
    // layer.
    std::vector<std::uint32_t> m_farthest, m_fills; // 0: none
    std::vector<std::uint8_t> m_areWanted;
    std::vector<Layer> m_layers;
};

// The depth is counted from m_zero, as in the cells. The point one cell to the right at the same
// depth tells how large a cell is there, from which the picture chooses its level.
std::uint32_t DepthPicture::colourOf(const FacePicture& picture, int column, int row, double depth) const
{
    const double before = m_projection.depthBefore(depth + m_zero.value_or(0));
    const auto plain = [&](double cells) {
        return m_projection.unprojected(
            {m_left + (column + 0.5 + cells) * m_cellSize, m_bottom + (row + 0.5) * m_cellSize, before});
    };
    const ZrGePoint3d place = plain(0);
    return picture.colourAt(m_projection.toWorld(place), plain(1).x - place.x);
}

// Both alphas together, rounded: 128 of 255 on a pixel that has 128 itself gives 64. The other
// channels are not multiplied, as multiplied does that later.
static std::uint32_t withAlpha(std::uint32_t colour, std::uint32_t share)
{
    const std::uint32_t alpha = ((colour >> 24) * share + opaque / 2) / opaque;
    return alpha << 24 | (colour & 0xFFFFFF);
}

// Null: all are opaque.
void DepthPicture::fillRows(const SeenFacet& facet, int from, int to, Pass pass, SeenThrough* seenThrough)
{
    // Depth, light and their slopes are measured from this corner, as addSeen worked them out.
    const ZrGePoint3d& a = facet.corners[0];
    const Rough change(std::abs(facet.depthX) + std::abs(facet.depthY)),
        off = offInDepth(facet.linesOff, a.z, facet.depthX, facet.depthY);
    const auto liftOfFill = static_cast<float>(m_leastSlack * liftOfFills), leastLift = liftOfFill / 100;
    // Light from 0 to 1 goes from dark to bright, and from 1 to 2 on to white: 1.5 is halfway
    // there. The alpha of bright is kept on that second way.
    const auto litBy = [&](double light) {
        constexpr std::uint32_t white = 0xFFFFFF;
        return light <= 1 ? mixed(facet.dark, facet.bright, std::max(light, 0.))
                          : mixed(facet.bright, facet.bright | white, std::min(light - 1, 1.));
    };
    const std::uint32_t evenColour = word(litBy(facet.light));
    const bool isEven = facet.lightX == 0 && facet.lightY == 0;
    const auto width = static_cast<std::size_t>(m_width), bandStart = static_cast<std::size_t>(from) * width;
    // Rows outside of the band belong to other workers and must not be touched, though the facet
    // may reach there.
    for (int row = std::max(from, facet.firstRow); row < std::min(to, facet.endRow); ++row) {
        const double y = row + 0.5;
        const auto [left, right] = facet.crossings(y);
        const auto columnAt = [&](double x) { // huge facets begin and end far outside
            return static_cast<int>(
                std::clamp<double>(std::ceil(x - 0.5), m_filled.firstColumn, m_filled.endColumn));
        };
        // A cell counts if its middle lies from left up to but without right: 2.3 to 5.5 fills
        // columns 2 to 4, and column 5 is left to the neighbour beyond that edge.
        const int first = columnAt(left), last = columnAt(right) - 1;
        if (last < first) // as in most rows of small facets
            continue;
        const double alongRow = first + 0.5 - a.x, upwards = y - a.y;
        double depth = a.z + alongRow * facet.depthX + upwards * facet.depthY;
        const double light = facet.light + alongRow * facet.lightX + upwards * facet.lightY;
        // Light and colours change evenly along a row, and stay between those of its ends.
        Colour colour{}, step{};
        if (!isEven)
            colour = litBy(light);
        // A single cell needs no step, and dividing by last - first would fail. The division cuts
        // towards zero, so the sums do not run past the colour of the last cell.
        if (!isEven && last > first) {
            step = litBy(light + (last - first) * facet.lightX);
            for (std::size_t i = 0; i < step.size(); ++i)
                step[i] = (step[i] - colour[i]) / (last - first);
        }
        std::size_t place = static_cast<std::size_t>(row) * width + static_cast<std::size_t>(first);
        // It stands in the head of the loop so that cells left by continue move depth, place and
        // colour on as well.
        const auto goOn = [&] {
            depth += facet.depthX;
            ++place;
            for (std::size_t i = 0; !isEven && i < colour.size(); ++i)
                colour[i] += step[i];
        };
        for (int column = first; column <= last; ++column, goOn()) {
            Cell& cell = m_cells[place];
            const auto here = static_cast<float>(depth);
            const float lift = facet.isFill ? liftOfFill : std::max(std::abs(here) * rounding, leastLift);
            // Greater depth is nearer. Thanks to the lift a facet at the same depth as the cell
            // still gets through, and so the one drawn last wins in a common plane.
            if (here + lift <= cell.depth)
                continue;
            // The depths are those of the finished opaque pass. A facet that does not stand
            // clearly before them is hidden if an opaque fill lies over it in that cell.
            if (pass == Pass::SeenThrough && here <= cell.depth + liftOfFill &&
                seenThrough->hasFillOver(place - bandStart, facet))
                continue;
            const std::uint32_t seen =
                facet.picture ? withAlpha(colourOf(*facet.picture, column, row, depth), facet.dark >> 24)
                : isEven      ? evenColour
                              : word(colour);
            // Facets with pictures come in both passes: opaque pixels are taken in the first, the
            // rest in the second.
            if (facet.picture && (seen >> 24 == opaque) == (pass == Pass::SeenThrough))
                continue; // its pixels are of both kinds
            // Layers leave the depth of the cell as it is, so that those behind them still get in,
            // whatever the order they come in.
            if (pass == Pass::SeenThrough) {
                seenThrough->add(place - bandStart, here, lift, seen);
                if (!facet.isDrawnLater)
                    seenThrough->want(place - bandStart);
                continue;
            }
            // A facet that won by its lift alone must not push the cell back, or many in one plane
            // would sink step by step. At 5.0, one of 4.95 with a lift of 0.1 is drawn and the
            // depth stays 5.0.
            cell = {std::max(here, cell.depth), change, off};
            // A blank facet hides what is behind it through its depth but leaves no colour.
            m_colours[place] = facet.isBlank ? 0 : seen;
            // A face that comes over a fill takes its note away, as 0 stands for none.
            if (seenThrough)
                seenThrough->noteFill(place - bandStart, facet.isFill ? facet.order : 0);
        }
    }
}

// First the facets are made ready in parts, then the rows are filled in bands, both on several
// workers. Parts and the facets in them keep the order of drawing, and each band goes through them
// in that order, so the outcome does not depend on who is done first. facetAt is called from
// several threads at once and must allow for that.
void DepthPicture::addFacets(std::size_t count, const std::function<LitFacet(std::size_t)>& facetAt)
{
    if (count > 0)
        countDepthsFrom(facetAt(0).corners[0]);
    struct Part { // of the facets; those that follow one another lie in the same rows, mostly
        std::vector<SeenFacet> facets;
        // A part in which nothing is seen keeps these values, and fillThose passes it over, as
        // INT_MAX is beyond every band.
        int firstRow = INT_MAX, endRow = 0;
        bool isOpaque = true, hasFills = false;
    };
    constexpr std::size_t inOneGo = 1024;
    // Rounded up: 2500 facets make 3 parts. The list has its full length before the workers start,
    // and each of them writes to its own part.
    std::vector<Part> seen((count + inOneGo - 1) / inOneGo);
    zr::parallel(seen.size(), [&](std::size_t number) {
        Part& part = seen[number];
        part.facets.reserve(inOneGo);
        for (std::size_t i = number * inOneGo; i < std::min(count, (number + 1) * inOneGo); ++i)
            addSeen(facetAt(i), static_cast<std::uint32_t>(i + 1), part.facets);
        for (const SeenFacet& each : part.facets) {
            part.firstRow = std::min(part.firstRow, each.firstRow);
            part.endRow = std::max(part.endRow, each.endRow);
            // A picture may have pixels that let others through, so one is enough to call for the
            // second pass.
            part.isOpaque &= each.isOpaque() && !each.picture;
            part.hasFills |= each.isFill;
        }
    });
    const bool isAllOpaque = std::ranges::all_of(seen, &Part::isOpaque);
    // Marks from earlier calls are kept; cells that are new to the list start without one.
    if (!isAllOpaque)
        m_isTinted.resize(m_cells.size());

    constexpr int rows = 32;
    // Rounded up as well: 100 rows make 4 bands, the last with 4 rows. Bands have no cell in
    // common, so they need no locks.
    const int bands = (m_filled.endRow - m_filled.firstRow + rows - 1) / rows;
    zr::parallel(static_cast<std::size_t>(bands), [&](std::size_t band) {
        const int from = m_filled.firstRow + static_cast<int>(band) * rows,
                  to = std::min(m_filled.endRow, from + rows);
        const auto width = static_cast<std::size_t>(m_width);
        std::optional<SeenThrough> seenThrough;
        if (!isAllOpaque)
            seenThrough.emplace(static_cast<std::size_t>(to - from) * width);
        const auto fillThose = [&](bool areFills, Pass pass) {
            for (const Part& part : seen) {
                if (part.firstRow >= to || part.endRow <= from || (areFills && !part.hasFills))
                    continue;
                for (const SeenFacet& each : part.facets)
                    if (each.isFill == areFills &&
                        (each.picture || each.isOpaque() == (pass == Pass::Opaque)) && each.firstRow < to &&
                        each.endRow > from)
                        fillRows(each, from, to, pass, seenThrough ? &*seenThrough : nullptr);
            }
        };
        const auto fill = [&](Pass pass) { // fills come last: they lie on what is there
            fillThose(false, pass);
            fillThose(true, pass);
        };
        // The opaque ones must all be in before the second pass, which compares with their depths
        // and with the fills noted on the way.
        fill(Pass::Opaque);
        if (!seenThrough)
            return;
        fill(Pass::SeenThrough);
        const std::size_t start = static_cast<std::size_t>(from) * width;
        // Layers are blended once the whole band has been gathered, since a farther one may come
        // in last.
        seenThrough->layOver(m_colours.data() + start, m_isTinted.data() + start);
    });
}

namespace
{
// Of several cells; two channels are added at a time.
std::uint32_t meanOf(const std::uint32_t* lowest, std::size_t width, std::size_t side)
{
    // Two channels share a word, with 16 bits of room for the sum of each. That is enough for 256
    // cells, 65280 at most, so side must not be above 16.
    constexpr std::uint32_t everySecond = 0xFF00FF;
    std::uint32_t even = 0, odd = 0;
    for (std::size_t y = 0; y < side; ++y)
        for (std::size_t x = 0; x < side; ++x) {
            const std::uint32_t cell = lowest[y * width + x];
            even += cell & everySecond;
            odd += cell >> 8 & everySecond;
        }
    const auto cells = static_cast<std::uint32_t>(side * side);
    // Half of the count is added so that the division rounds: 10, 11, 11 and 11 add up to 43 and
    // give 11.
    const auto mean = [=](std::uint32_t sums, int shift) {
        return ((sums >> shift & 0xFFFF) + cells / 2) / cells;
    };
    return mean(odd, 16) << 24 | mean(even, 16) << 16 | mean(odd, 0) << 8 | mean(even, 0);
}
} // namespace

FacePixels DepthPicture::pixels() const
{
    return asPixels(m_colours, m_width, m_height);
}

// Each pixel is the mean of a square of cells, side by side of them. Cells beyond the last whole
// square are left out, as the divisions cut off.
FacePixels DepthPicture::asPixels(const std::vector<std::uint32_t>& colours, int columns, int rowCount) const
{
    const auto side = static_cast<std::size_t>(m_cellsPerPixel), cells = static_cast<std::size_t>(columns),
               width = cells / side, height = static_cast<std::size_t>(rowCount) / side;
    FacePixels pixels{static_cast<int>(width), static_cast<int>(height), {}};
    pixels.colours.resize(width * height);
    constexpr std::size_t rows = 16;
    zr::parallel((height + rows - 1) / rows, [&](std::size_t band) {
        for (std::size_t row = band * rows; row < std::min(height, (band + 1) * rows); ++row) {
            // Rows of cells go upwards and those of pixels downwards: with a height of 10 and a
            // side of 2, pixel row 0 begins at cell row 18.
            const std::uint32_t* const lowest = colours.data() + (height - 1 - row) * side * cells;
            for (std::size_t column = 0; column < width; ++column)
                pixels.colours[row * width + column] =
                    zr::withoutAlpha(meanOf(lowest + column * side, cells, side));
        }
    });
    return pixels;
}
