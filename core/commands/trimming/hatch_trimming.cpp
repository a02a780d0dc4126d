// TRIM in a hatch: what the edges enclose round the place goes out of its area.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/curve_net.h"
#include "geometry/matrices.h"
#include "geometry/samples.h"
#include "hatch/compared_areas.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_changes.h"
#include "trimming/private/TrimEdges.h"

namespace
{
using Curve2d = std::unique_ptr<ZrGeCurve2d>;

// Tags from 1 up stand for the edge objects: tag t means objects[t - 1], so this value has to be
// ruled out before a tag serves as an index. The first loopsOf numbers its curves differently,
// from 0 and without this offset.
constexpr std::size_t kOwn = 0; // tag of the hatch's rim; edges follow

ZrGePoint2d startOf(const ZrGeCurve2d& curve)
{
    return curve.evalPoint(curve.interval().lowerBound());
}
ZrGePoint2d endOf(const ZrGeCurve2d& curve)
{
    return curve.evalPoint(curve.interval().upperBound());
}
// Half way through the parameters, which needn't be half way along the length. Callers only need a
// place on the curve that is clear of its ends.
ZrGePoint2d middleOf(const ZrGeCurve2d& curve)
{
    const ZrGeInterval range = curve.interval();
    return curve.evalPoint(range.lowerBound() + range.length() / 2);
}

// What bounds the rest of a hatch: it lies on the left.
struct Edge {
    Curve2d curve;
    // The objects that the curve follows. They become the sources of the loop that the curve ends
    // up in.
    ZrDbObjectIdArray sources;
};

// The rim of an area that the hatch fills, of which stretches are taken away. What its island style leaves
// out deeper inside, or texts cover, is none.
class Rim
{
public:
    // The size is the diagonal of the hatch's extents, so the tolerance grows with the hatch: one
    // that measures 1000 across allows 0.0001 between a point and the rim.
    Rim(const ZrDbImpHatch::Region& region, double size) : m_allowed(size * 1e-7)
    {
        add(*region.outer, true);
        for (const ZrDbHatchLoop* const hole : region.holes)
            add(*hole, false);
    }

    void addTo(std::vector<zr::NetCurve>& net) const
    {
        // The net gets copies, because takeAway and rest still work on these curves afterwards.
        for (const Stretch& each : m_curves)
            net.emplace_back(std::shared_ptr<const ZrGeCurve2d>(each.curve->copy()), kOwn);
    }

    // False: the curve doesn't lie on the rim.
    bool takeAway(const ZrGeCurve2d& curve)
    {
        // A curve is matched by its start, middle and end alone, and only the first stretch that
        // has all three near it is shortened.
        for (Stretch& each : m_curves) {
            double from = 0, middle = 0, to = 0;
            if (!isOn(*each.curve, startOf(curve), from) || !isOn(*each.curve, middleOf(curve), middle) ||
                !isOn(*each.curve, endOf(curve), to))
                continue;
            const ZrGeInterval range = each.curve->interval();
            // Pieces from rimOfArea are turned round, so they may run against the stretch and give
            // falling parameters.
            if (from > to)
                std::swap(from, to);
            // Two ends on a ring bound two arcs, and the middle tells which one is meant. On a
            // circle from 0 to 6.28, ends at 1 and 5 with the middle at 3 take away 1 to 5. With
            // the middle at 6.14 they take away 0 to 1 and 5 to 6.28. A piece that goes all round
            // has equal ends, and the two ranges then cover everything.
            if (!each.curve->isClosed() || (from < middle && middle < to)) {
                each.gone.emplace_back(from, to);
            } else { // across the place where a ring begins, or all round
                each.gone.emplace_back(range.lowerBound(), from);
                each.gone.emplace_back(to, range.upperBound());
            }
            return true;
        }
        return false;
    }

    std::vector<Edge> rest()
    {
        std::vector<Edge> left;
        for (Stretch& each : m_curves) {
            const ZrGeInterval range = each.curve->interval();
            // The sweep below needs the ranges in rising order; they may overlap. On a stretch
            // from 0 to 10 with 2 to 4 and 3 to 6 gone, it keeps 0 to 2, moves on to 4, then to 6,
            // and at last keeps 6 to 10.
            std::ranges::sort(each.gone);
            double at = range.lowerBound();
            // This reads the current value of at, so it has to run before at moves past the range
            // that is gone.
            const auto keepTo = [&](double to) {
                Curve2d part(each.curve->copy());
                if (part->setInterval(ZrGeInterval(at, to)) &&
                    part->length(at, to) > m_allowed) // else only rounding is left
                    left.push_back({std::move(part), each.sources});
            };
            for (const auto& [from, to] : each.gone) {
                if (from > at)
                    keepTo(from);
                at = std::max(at, to);
            }
            if (range.upperBound() > at)
                keepTo(range.upperBound());
        }
        return left;
    }

    double allowed() const { return m_allowed; }

private:
    struct Stretch {
        Curve2d curve;
        ZrDbObjectIdArray sources;
        // Parameter ranges of the curve, each with its lower end first. They stand in the order in
        // which they were taken away until rest sorts them.
        std::vector<std::pair<double, double>> gone;
    };

    void add(const ZrDbHatchLoop& loop, bool isOuter)
    {
        if (loop.isRoundText())
            return;
        ZrGePoint2d low, high;
        loop.box().getMinMaxPoints(low, high);
        // Only the sign counts, so an outline as coarse as a thousandth of the box's diagonal will
        // do.
        const bool isLeft = zr::signedArea(loop.outline(low.distanceTo(high) * 1e-3)) > 0;
        for (std::size_t i = 0; i < loop.count(); ++i)
            if (const ZrDbHatchLoop::Curve piece = loop.piece(i)) {
                Curve2d curve(piece->copy());
                // An outer loop has to run with its inside on the left, a hole with its inside on
                // the right; then the hatch lies on the left of both. A hole that runs
                // counter-clockwise is therefore turned. Each piece is turned by itself and the
                // order stays, so the list is no connected path.
                if (isLeft != isOuter)
                    curve->reverse();
                // Which source belongs to which piece isn't known here, so each piece carries
                // those of its whole loop. keepSourcesAlong sorts them out later.
                m_curves.push_back({std::move(curve), loop.sources, {}});
            }
    }

    // The parameter is that of the nearest place on the curve, and means something to takeAway
    // only if the point turns out to be on it.
    bool isOn(const ZrGeCurve2d& curve, ZrGePoint2d point, double& param) const
    {
        return curve.closestPointTo(point, param).distanceTo(point) <= m_allowed;
    }

    const double m_allowed;
    std::vector<Stretch> m_curves;
};

// Each end needs some edge that starts there. An edge may go on in itself, so a full circle counts
// as closed, and an empty list isn't open either.
bool isAnyOpen(const std::vector<Edge>& edges, double allowed)
{
    const auto goesOn = [&](const Edge& edge) {
        const ZrGePoint2d end = endOf(*edge.curve);
        return std::ranges::any_of(
            edges, [&](const Edge& next) { return startOf(*next.curve).distanceTo(end) <= allowed; });
    };
    return !std::ranges::all_of(edges, goesOn);
}

// Round each area that lies on the left of edges, and round what is left out of it: areas that only touch at
// corners stay several.
std::vector<ZrDbHatchLoop> loopsOf(const std::vector<Edge>& edges, double allowed)
{
    std::vector<zr::NetCurve> curves;
    // The size is read before the curve is added, so each tag is the index of its edge; the
    // sources are looked up with it below.
    for (const Edge& each : edges)
        curves.emplace_back(std::shared_ptr<const ZrGeCurve2d>(each.curve->copy()), curves.size());
    const auto net = zr::CurveNet::ofEnds(curves, allowed);
    // The net also finds the areas on the wrong side of the edges, such as the one that was
    // trimmed away. A loop is wanted if an edge runs the same way at the middle of its curve: the
    // directions then have a positive dot product, while an edge that runs against it gives a
    // negative one.
    const auto runsAlong = [&](const ZrGeCurve2d& curve) { // where two areas meet there are edges both ways
        const ZrGePoint2d place = middleOf(curve);
        const ZrGeInterval range = curve.interval();
        const ZrGeVector2d onwards = curve.derivative(range.lowerBound() + range.length() / 2, 1);
        return std::ranges::any_of(curves, [&](const zr::NetCurve& edge) {
            double param = 0;
            // The boxes rule out most edges cheaply before the nearest point is worked out.
            return place.x >= edge.min.x - allowed && place.x <= edge.max.x + allowed &&
                   place.y >= edge.min.y - allowed && place.y <= edge.max.y + allowed &&
                   edge.curve->closestPointTo(place, param).distanceTo(place) <= allowed &&
                   edge.curve->derivative(param, 1).dotProduct(onwards) > 0;
        });
    };
    std::vector<ZrDbHatchLoop> loops;
    const auto add = [&](std::vector<zr::CurveNet::Loop> found, int type) {
        for (zr::CurveNet::Loop& each : found) {
            // The first curve speaks for the whole loop, so a loop has to have at least one.
            if (!runsAlong(*each.curves.front()))
                continue;
            // Only the curves are moved out of the found loop; its tags are still read below.
            ZrDbHatchLoop& loop = loops.emplace_back(ZrDbHatchLoop::ofCurves(std::move(each.curves)));
            loop.type |= type;
            for (const std::size_t tag : each.tags)
                for (const ZrDbObjectId source : edges[tag].sources)
                    if (!loop.sources.contains(source))
                        loop.sources.append(source);
        }
    };
    // The outer loops go in before those round what is left out, and only they are marked as
    // external.
    add(net.areas(), ZrDbHatch::kDerived | ZrDbHatch::kExternal);
    add(net.rims(), ZrDbHatch::kDerived);
    return loops;
}

// The curves of a loop follow each other, so their samples strung together make the polygon that
// zr::contains needs.
std::vector<ZrGePoint2d> outlineOf(const zr::CurveNet::Loop& loop, double tolerance)
{
    std::vector<ZrGePoint2d> outline;
    for (const Curve2d& curve : loop.curves) {
        const auto points = zr::samplesOf(*curve, tolerance);
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

// What bounds the area round the point, as seen from outside: its outline, and the islands that lie directly
// in it.
std::vector<Edge> rimOfArea(std::vector<zr::CurveNet::Loop> loops, double tolerance,
                            const std::vector<TrimEdges::EdgeShapes>& objects)
{
    // The outlines have to be taken first, since the loop below moves the curves out of the loops
    // one after the other.
    std::vector<std::vector<ZrGePoint2d>> outlines;
    for (const zr::CurveNet::Loop& each : loops)
        outlines.push_back(outlineOf(each, tolerance));
    std::vector<Edge> rim;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        // Loop 0 is the outline round the place and the others are islands. One point of an island
        // is enough to tell whether it lies in another one.
        const auto holds = [&](std::size_t j) {
            return j > 0 && j != i && zr::contains(outlines[j], outlines[i].front());
        };
        bool isInIsland = false;
        // The outline itself is kept without a test. An island within an island is dropped,
        // because it doesn't border on the area.
        for (std::size_t j = 1; i > 0 && j < loops.size(); ++j)
            isInIsland |= holds(j);
        if (isInIsland)
            continue;
        // Pieces of the hatch's own rim get no source here: takeAway removes them again, and the
        // rest of the rim brings its own sources along.
        ZrDbObjectIdArray sources;
        for (const std::size_t tag : loops[i].tags)
            if (tag != kOwn && !sources.contains(objects[tag - 1].id))
                sources.append(objects[tag - 1].id);
        // The area goes away and the rest lies on its other side, so turning the curves puts the
        // rest on their left.
        for (Curve2d& curve : loops[i].curves) {
            curve->reverse();
            rim.push_back({std::move(curve), sources});
        }
    }
    return rim;
}

// Else it would lose its boundary with an edge that lies elsewhere. Blocks and bodies have several.
bool isAlong(ZrDbObjectId source, const ZrDbHatchLoop& loop, const ZrDbImpHatch& hatch, double allowed)
{
    const ZrDbObjectPointer<ZrDbCurve> object(source);
    // What can't be opened as a curve is kept without a test.
    if (!object)
        return true;
    for (std::size_t i = 0; i < loop.count(); ++i) {
        const ZrDbHatchLoop::Curve piece = loop.piece(i);
        if (!piece)
            continue;
        // The middle is tested, not an end: an end also lies on the neighbouring side, and would
        // keep the source of a side that is gone.
        const ZrGePoint2d middle = middleOf(*piece);
        const ZrGePoint3d place = hatch.toWorld() * ZrGePoint3d(middle.x, middle.y, 0);
        ZrGePoint3d closest;
        // The nearest point is sought along the hatch's normal and compared in its plane, so a
        // curve at another height still counts.
        if (object->getClosestPointTo(place, hatch.extruded.normal(), closest) == Zorv::eOk &&
            hatch.planePoint(closest).distanceTo(middle) <= allowed)
            return true;
    }
    return false;
}

// A piece of the old rim names the sources of its whole former loop. Those whose side was trimmed
// away are dropped here.
void keepSourcesAlong(ZrDbHatchLoop& loop, const ZrDbImpHatch& hatch, double allowed)
{
    ZrDbObjectIdArray along;
    for (const ZrDbObjectId source : loop.sources)
        if (isAlong(source, loop, hatch, allowed))
            along.append(source);
    loop.sources = along;
}

// Only the boxes are compared, so a text beside a slanted area may count as in it. For loops that
// aren't round a text this is false, and trimmed relies on that to clear out the old boundaries.
bool isTextIn(const ZrDbHatchLoop& text, const std::vector<ZrDbHatchLoop>& areas)
{
    return text.isRoundText() && std::ranges::any_of(areas, [box = text.box()](const ZrDbHatchLoop& area) {
               return !area.box().isDisjoint(box);
           });
}

// What is trimmed goes below such texts, too.
bool leavesRoomFor(const ZrDbHatch& hatch, ZrDbObjectId text)
{
    return std::ranges::any_of(hatch.impHatch()->loops, [=](const ZrDbHatchLoop& loop) {
        return loop.isRoundText() && loop.sources.contains(text);
    });
}

// Whoever looks for the areas again begins there.
void putSeedsInside(ZrDbImpHatch& hatch)
{
    hatch.seedPoints.clear();
    // Each part is put into a hatch of its own for a moment, so that the middle is worked out
    // without the other parts.
    for (ZrDbImpHatch::Part& part : hatch.parts()) {
        ZrDbHatch alone;
        alone.impHatch()->loops = std::move(part.loops);
        hatch.seedPoints.push_back(alone.impHatch()->middle());
    }
}
} // namespace

// The filled places are worked out anew at each call. To test many places, get them once, as
// justInside does.
bool fills(const ZrDbHatch& hatch, const ZrGePoint3d& place)
{
    return filledPlacesOf(*hatch.impHatch()).holds(hatch.impHatch()->planePoint(place));
}

// Tries eight places at the given distance round this one and moves it by the mean of those that
// are filled. On a straight edge with the hatch above it, the directions at 45, 90 and 135 degrees
// are filled, which moves the place inwards by about 0.8 of the reach.
ZrGePoint3d justInside(const ZrDbHatch& hatch, const ZrGePoint3d& place, double reach)
{
    constexpr int directions = 8;
    const FilledPlaces filledPlaces = filledPlacesOf(*hatch.impHatch());
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    ZrGeVector3d inwards;
    int filled = 0;
    for (int i = 0; i < directions; ++i) {
        const double angle = 2 * std::numbers::pi * i / directions;
        const ZrGeVector3d aside = toWorld * ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * reach;
        if (filledPlaces.holds(hatch.impHatch()->planePoint(place + aside))) {
            inwards += aside;
            ++filled;
        }
    }
    // With none filled there is nothing to divide by, and with all filled the place is inside
    // already, so it stays.
    return filled == 0 || filled == directions ? place : place + inwards / filled;
}

// Copies, the outer loop first, so that the region can go into another hatch.
static std::vector<ZrDbHatchLoop> loopsOf(const ZrDbImpHatch::Region& region)
{
    std::vector<ZrDbHatchLoop> loops{*region.outer};
    for (const ZrDbHatchLoop* const hole : region.holes)
        loops.push_back(*hole);
    return loops;
}

// The one round the place comes first: others may touch it.
static std::vector<ZrDbImpHatch::Region> regionsFrom(ZrGePoint2d place, const ZrDbImpHatch& hatch,
                                                     double width)
{
    std::vector<ZrDbImpHatch::Region> regions = hatch.regions();
    const auto isRound = [&](const ZrDbImpHatch::Region& region) {
        return FilledPlaces(loopsOf(region), width / 4).holds(place);
    };
    // A single region is taken without a search. If the place is in none of several, the order
    // stays, and the guard below also covers a hatch without regions.
    const auto found = regions.size() > 1 ? std::ranges::find_if(regions, isRound) : regions.begin();
    if (found != regions.end())
        std::iter_swap(regions.begin(), found);
    return regions;
}

// The rim and the edges form a net, and the area of it round the place is to go. Where its
// boundary lies on the rim, both lose that stretch; what is left of both bounds the rest. For a
// square from 0 to 10, a line at x = 4 and a place at x = 2, the left side and the ends of top and
// bottom cancel out. The line and the right part remain and make a loop 6 wide.
ObjectChange trimmed(const ZrDbHatch& hatch, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    const auto refused = [] { return ObjectChange::refused(Message::NothingCutsIt); };
    ZrGePoint2d low, high;
    if (!hatch.impHatch()->getGeomExtents2d(low, high) || !fills(hatch, place))
        return refused();
    const double size = low.distanceTo(high);
    const std::vector<ZrDbImpHatch::Region> regions =
        regionsFrom(hatch.impHatch()->planePoint(place), *hatch.impHatch(), outlineWidth * size);
    if (regions.empty())
        return refused();
    Rim rim(regions.front(), size);
    std::vector<zr::NetCurve> curves;
    rim.addTo(curves);
    const zr::PlaceInPlane here{ZrGeMatrix3d::worldToPlane(hatch.normal()), low + (high - low) / 2, size};
    std::vector<TrimEdges::EdgeShapes> others = edges.shapesIn(hatch, id);
    // This has to happen before the tags are given out, since they are positions in the shortened
    // list, and rimOfArea looks them up in the same one.
    std::erase_if(others, [&](const TrimEdges::EdgeShapes& each) { return leavesRoomFor(hatch, each.id); });
    for (std::size_t i = 0; i < others.size(); ++i)
        for (const auto& shape : others[i].shapes)
            for (Curve2d& flat : zr::seenFromAbove(*shape, here))
                curves.emplace_back(std::move(flat), i + 1);
    const ZrGePoint3d point = here.toPlane * place;
    auto found = zr::CurveNet(std::move(curves)).around({point.x, point.y});
    if (!found || found->empty())
        return refused();

    std::vector<Edge> pieces = rimOfArea(std::move(*found), size * 1e-3, others);
    // The test also changes the rim: each piece that is dropped is marked there as gone. So rest
    // may only be called after this.
    std::erase_if(pieces, [&](const Edge& edge) { return rim.takeAway(*edge.curve); });
    for (Edge& each : rim.rest())
        pieces.push_back(std::move(each));
    // Nothing bounds a rest, so the area is the whole hatch. An empty change then says that it
    // goes entirely, if the caller allows that. With further regions the hatch lives on in them.
    if (pieces.empty() && regions.size() == 1)
        return takesWhole ? ObjectChange() : refused();
    // Ends may lie ten times as far apart as a point from the rim, since both ends carry rounding.
    // For a hatch of size 100 that is 0.0001; the lower bound takes over below a size of 0.001.
    const double allowed = std::max(rim.allowed() * 10, 1e-9);
    std::vector<ZrDbHatchLoop> loops =
        isAnyOpen(pieces, allowed) ? std::vector<ZrDbHatchLoop>() : loopsOf(pieces, allowed);
    // Pieces that don't close into loops can't bound a hatch, so the hatch stays as it is.
    if (loops.empty() && !pieces.empty())
        return refused();

    // The hatch itself isn't touched: the changes go into a clone, which also keeps the regions
    // valid, as they point to loops of the original.
    std::unique_ptr<ZrDbHatch> rest(static_cast<ZrDbHatch*>(hatch.clone()));
    ZrDbImpHatch& data = *rest->impHatch();
    for (ZrDbHatchLoop& each : loops) {
        if (hatch.associative())
            keepSourcesAlong(each, data, allowed);
        else
            each.sources.clear();
        if (data.style == ZrDbHatch::kNormal) // areas in holes belong to those around these
            each.type &= ~ZrDbHatch::kExternal;
    }
    // The other regions go over as they were, sources included.
    for (auto other = regions.begin() + 1; other != regions.end(); ++other)
        std::ranges::move(loopsOf(*other), std::back_inserter(loops));
    // The texts have to be compared with the new loops before those are moved out of the list in
    // the next step.
    std::erase_if(data.loops, [&](const ZrDbHatchLoop& each) { return !isTextIn(each, loops); });
    std::ranges::move(loops, std::back_inserter(data.loops));
    // Roles and seeds depend on the full set of loops, so they come after the last one is in
    // place, and the evaluation comes last.
    data.markLoopRoles();
    if (hatch.associative())
        putSeedsInside(data);
    rest->evaluateHatch();
    ObjectChange change;
    change.pieces.push_back(std::move(rest));
    return change;
}
