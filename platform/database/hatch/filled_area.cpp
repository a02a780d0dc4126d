/*
 * Measures what a set of loops fills by looking at the two sides of their edges. The constructor
 * lists edges, their places in the loops and the gaps between curves; findMeetings then marks on
 * the edges where they meet and builds the box tree. After it, size and isAny split the edges by
 * partsOf and ask filledSide about a point within each part, which counts the crossings on a line
 * through that point. Loops that weren't brought to the origin are still the caller's and must
 * outlive the object.
 */
#include "database/hatch/filled_area.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "database/hatch/line_cutter.h"

// Nearly in the middle: that of a circle faces its ends.
static double beside(double from, double to)
{
    return from + (to - from) * 0.4871;
}

// Small ones in the coordinates of a country: rounding there would hide which edge lies on which side.
void FilledArea::bringToOrigin()
{
    ZrGeBoundBlock2d all;
    for (const ZrDbImpHatch::Shown& each : m_loops) {
        ZrGePoint2d min, max;
        each.loop->box().getMinMaxPoints(min, max);
        all.extend(min);
        all.extend(max);
    }
    ZrGePoint2d min, max;
    all.getMinMaxPoints(min, max);
    constexpr double small = 1e-6;
    // Measured against the distance of the lower left corner: loops 5 across at 1e7 from the
    // origin are brought, as 5 is below 10; at 1e6 they stay, as the limit is 1 there.
    if (all.isEmpty() || min.distanceTo(max) > small * min.asVector().length())
        return;
    // A mere shift changes neither area nor length, so the results needn't be brought back.
    const ZrGeMatrix3d way = ZrGeMatrix3d::translation({-min.x, -min.y, 0});
    // The loops below point into this vector. Without the room reserved it would move its elements
    // as it grows, and those pointers would dangle.
    m_brought.reserve(m_loops.size());
    for (ZrDbImpHatch::Shown& each : m_loops) {
        m_brought.push_back(*each.loop);
        m_brought.back().transformBy(way);
        each.loop = &m_brought.back();
    }
}

FilledArea::FilledArea(std::vector<ZrDbImpHatch::Shown> loops) : m_loops(std::move(loops))
{
    // Has to come first, since edges and gaps are taken from the loops as they lie afterwards.
    bringToOrigin();
    ZrGeBoundBlock2d all;
    for (std::size_t loop = 0; loop < m_loops.size(); ++loop) {
        const auto& curves = m_loops[loop].loop->curves;
        // The last curve is paired with the first: three curves give the gaps 0-1, 1-2 and 2-0,
        // and a single one is paired with itself.
        for (std::size_t i = 0; i < curves.size(); ++i)
            m_gaps.push_back({curves[i]->endPoint(), curves[i + 1 < curves.size() ? i + 1 : 0]->startPoint(),
                              m_loops[loop].cuts});
        for (std::size_t i = 0; i < m_loops[loop].loop->count(); ++i)
            if (const ZrDbHatchLoop::Curve curve = m_loops[loop].loop->piece(i)) {
                // Pieces without a curve are passed over, so an edge's position in m_edges doesn't
                // tell its number in the loop. The tag leads to the place that does.
                m_edges.emplace_back(curve, m_places.size());
                m_places.push_back({loop, i});
                all.extend(m_edges.back().min);
                all.extend(m_edges.back().max);
            }
    }
    ZrGePoint2d max;
    all.getMinMaxPoints(m_origin, max);
    m_size = all.isEmpty() ? 0 : m_origin.distanceTo(max);
    m_allowed = 1e-9 * m_size;
}

// Of many areas that were clicked one after the other the first edge tells it.
bool FilledArea::isSurelyAny() const
{
    constexpr std::size_t few = 4;
    // Looks at whole edges, so it needs no meetings. One filled side proves an area; no such side
    // among these few proves nothing.
    return std::any_of(
        m_edges.begin(), m_edges.begin() + std::min(few, m_edges.size()), [&](const zr::NetCurve& edge) {
            const ZrGeInterval range = edge.curve->interval();
            return filledSide(*edge.curve, beside(range.lowerBound(), range.upperBound())) != 0;
        });
}

bool FilledArea::findMeetings()
{
    std::vector<zr::FlatBox> boxes;
    for (const zr::NetCurve& edge : m_edges)
        boxes.push_back({edge.min, edge.max});
    m_boxes.emplace(std::move(boxes));
    return zr::findMeetings(m_edges, m_allowed, [&](const zr::NetCurve& a, const zr::NetCurve& b) {
        return followEachOther(m_places[a.tag], m_places[b.tag]);
    });
}

bool FilledArea::followEachOther(Place a, Place b) const
{
    const std::size_t count = m_loops[a.loop].loop->count();
    // The remainder joins the ends of the loop: of four pieces, 3 and 0 follow each other as well.
    return a.loop == b.loop && ((a.number + 1) % count == b.number || (b.number + 1) % count == a.number);
}

std::vector<ZrGeInterval> FilledArea::partsOf(const zr::NetCurve& edge) const
{
    const ZrGeCurve2d& curve = *edge.curve;
    const ZrGeInterval range = curve.interval();
    std::vector<double> places = edge.places;
    places.push_back(range.lowerBound());
    places.push_back(range.upperBound());
    std::sort(places.begin(), places.end());
    std::vector<ZrGeInterval> parts;
    for (std::size_t i = 1; i < places.size(); ++i) {
        const double from = places[i - 1], to = places[i];
        // Both tests are needed. The ends of a full circle coincide too, but its range is far more
        // than a millionth of itself, so it is kept.
        const bool isRounding = curve.evalPoint(from).distanceTo(curve.evalPoint(to)) <= m_allowed &&
                                !(to - from > 1e-6 * range.length());
        if (!isRounding)
            parts.push_back({from, to});
    }
    return parts;
}

ZrDbImpHatch::Size FilledArea::size() const
{
    ZrDbImpHatch::Size sum{0, 0};
    for (const zr::NetCurve& edge : m_edges)
        for (const ZrGeInterval& part : partsOf(edge)) {
            const double from = part.lowerBound(), to = part.upperBound(),
                         side = filledSide(*edge.curve, beside(from, to));
            if (side == 0)
                continue;
            // With a side of -1 the sector is taken off, so it doesn't matter which way a loop
            // runs. Parts that have filling on both sides or on neither were passed over above.
            sum.area += side * seenFromOrigin(*edge.curve, from, to);
            sum.perimeter += std::fabs(side) * edge.lengthBetween(from, to);
        }
    return sum.area > 0 ? sum : ZrDbImpHatch::Size{0, 0}; // also where numbers are none
}

// One filled side is enough. Where many edges lie on each other all their parts have none, so each edge shows
// one part first.
bool FilledArea::isAny() const
{
    for (const bool isOneEnough : {true, false})
        for (const zr::NetCurve& edge : m_edges)
            for (const ZrGeInterval& part : partsOf(edge)) {
                if (filledSide(*edge.curve, beside(part.lowerBound(), part.upperBound())) != 0)
                    return true;
                if (isOneEnough)
                    break;
            }
    return false;
}

// The area between them: above 0 where the curve goes round it to the left.
double FilledArea::seenFromOrigin(const ZrGeCurve2d& curve, double from, double to) const
{
    // The triangle from m_origin to both ends, and to that what the curve adds beside its chord.
    // Ends at (2, 0) and (0, 2) from there give 2. Over a closed edge the choice of the point
    // cancels out; a near one keeps the products small.
    const ZrGeVector2d start = curve.evalPoint(from) - m_origin, end = curve.evalPoint(to) - m_origin;
    return curve.area(from, to) + start.crossProduct(end) / 2;
}

// Thousands of islands lie in some: a slanting way is searched piece by piece, as its whole box holds half of
// them.
std::vector<std::size_t> FilledArea::edgesAlong(ZrGePoint2d from, ZrGeVector2d way, double near) const
{
    constexpr int pieces = 16;
    std::vector<std::size_t> edges;
    // Before findMeetings there is no tree, so the edges are all handed out. isSurelyAny comes
    // this way.
    if (!m_boxes) {
        edges.resize(m_edges.size());
        std::iota(edges.begin(), edges.end(), std::size_t{0});
        return edges;
    }
    for (int i = 0; i < pieces; ++i) {
        // The way is of length 1, and m_size is the diagonal of all loops, so the steps together
        // reach past the farthest edge. On a diagonal the sixteen boxes cover a sixteenth of the
        // one box round it.
        const ZrGeVector2d step = way * (m_size / pieces);
        zr::FlatBox box = zr::FlatBox::around(from + step * i, from + step * (i + 1));
        box.swell(near);
        m_boxes->visit(box, [&](std::size_t edge) { edges.push_back(edge); });
    }
    std::ranges::sort(edges);
    // An edge can lie in several of the boxes. Counted twice, it would turn odd into even in
    // filledSide.
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    return edges;
}

// 1 left, -1 right, 0 both or none. Edges that lie on each other share it.
double FilledArea::filledSide(const ZrGeCurve2d& curve, double place) const
{
    const ZrGeVector2d along = curve.derivative(place, 1);
    const ZrGePoint2d here = curve.evalPoint(place);
    const double length = std::hypot(along.x, along.y), apart = 4 * m_size;
    if (!(length > 0))
        return 0;
    const ZrGeVector2d way(along.x / length, along.y / length);
    // The line runs through the place at right angles to the edge, towards its left, so what lies
    // on the right has t below 0. The next line of the family is four times the size of all loops
    // away and meets none of them.
    const zr::LineFamily across(
        {std::atan2(way.x, -way.y), here.x, here.y, -way.x * apart, -way.y * apart, {}});
    zr::LineCutter cutter(across, zr::LineCutter::chordTolerance * m_size, -0.5, 0.5);
    const double pulled = zr::onLine * apart; // edges whose corners the cutter puts on the line count, too
    // Compares boxes only: the first half drops edges that lie wholly before or behind the line,
    // the second those wholly to the left.
    const auto isReached = [&](const zr::NetCurve& edge) { // from here to the right
        const ZrGeVector2d half = (edge.max - edge.min) / 2, middle = edge.min + half - here;
        return std::fabs(middle.dotProduct(way)) <=
                   half.x * std::fabs(way.x) + half.y * std::fabs(way.y) + pulled &&
               way.crossProduct(middle) <=
                   half.x * std::fabs(way.y) + half.y * std::fabs(way.x) + 100 * m_allowed;
    };
    for (const std::size_t i : edgesAlong(here, {way.y, -way.x}, pulled + 100 * m_allowed)) {
        const Place place = m_places[m_edges[i].tag];
        if (isReached(m_edges[i]))
            cutter.addPiece(*m_loops[place.loop].loop, place.number, m_loops[place.loop].cuts);
    }
    // Gaps are closed by chords, as a line that slipped through one would miss a crossing and
    // count wrongly from there on.
    for (const Gap& gap : m_gaps)
        if (std::fabs((gap.from - here).dotProduct(way)) <= gap.from.distanceTo(gap.to) + pulled)
            cutter.addChord(gap.from, gap.to, gap.cuts);
    int right[2] = {}, on[2] = {}; // of filling and of cutting edges
    const double touching = 1e-8 * m_size;
    // What lies to the left isn't counted: the crossings on the right tell how that side is
    // filled, and with those at the place itself they tell the left.
    for (const zr::LineCrossing& crossing : cutter.crossings())
        if (crossing.t <= touching)
            ++(crossing.t < -touching ? right : on)[crossing.cuts];
    const auto isFilled = [](int filling, int cutting) { return filling % 2 && !(cutting % 2); };
    // At an outline that runs to the left, nothing is on the right and one filling edge is at the
    // place: 1 - 0 = 1. At a text box within it, running the same way, the right is filled and the
    // left isn't: -1.
    const int sides = int(isFilled(right[0] + on[0], right[1] + on[1])) - int(isFilled(right[0], right[1]));
    // Three filling edges on each other get a third each, so size adds their part once.
    return on[0] + on[1] ? static_cast<double>(sides) / (on[0] + on[1]) : 0;
}
