// The edges of hatches: what they go round, and which of them lie inside others.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "database/annotative_objects.h"
#include "database/curves/round_data.h"
#include "database/entity/setters.h"
#include "database/hatch/drawn_loops.h"
#include "database/hatch/filled_area.h"
#include "database/hatch/strips.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbText.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "geometry/samples.h"
#include "pal/stopping.h"

using Status = Zorv::ErrorStatus;
using Loop = ZrDbHatchLoop;

namespace
{

// For a loop whose box has a diagonal of 500, chords may stray 0.05 from the curve. The depth of a
// loop depends on it twice: in the sampled outline, and in how far test points are moved off an
// edge.
constexpr double outlineTolerance = 1e-4; // of the size of a loop, to find what lies inside
constexpr double gapTolerance = 1e-6;     // of its size, between one curve and the next

// The diagonal of the box. An empty box has size 0, so tolerances that are a share of the size
// become 0 as well.
double sizeOf(const ZrGeBoundBlock2d& box)
{
    ZrGePoint2d min, max;
    box.getMinMaxPoints(min, max);
    return box.isEmpty() ? 0 : max.distanceTo(min);
}

// The tangent of a quarter of the swept angle, negative when clockwise: a half circle gives
// tan(45°) = 1, a quarter circle about 0.414. Whatever is no arc counts as straight.
double bulgeOf(const ZrGeCurve2d& curve)
{
    const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&curve);
    if (!arc)
        return 0;
    const double bulge = std::tan((arc->endAng() - arc->startAng()) / 4);
    return arc->isClockWise() ? -bulge : bulge;
}

// A whole circle ends where it starts and a quarter of its turn has no finite tangent, so a corner
// with a bulge can't express it. It has to stay a curve.
bool isWhole(const ZrGeCircArc2d& arc)
{
    return arc.endAng() - arc.startAng() > zr::fullTurn - 1e-9;
}

bool isStraightOrRound(const ZrGeCurve2d& curve)
{
    const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&curve);
    return dynamic_cast<const ZrGeLineSeg2d*>(&curve) || (arc && !isWhole(*arc));
}

} // namespace

// Chooses between the two forms a loop can have: corners with bulges if there are several pieces,
// all of them segments or partial arcs, else the curves themselves, which the loop takes over. In
// the first form only starts are kept, so the end of the last piece is taken to be the first
// corner.
Loop Loop::ofCurves(std::vector<std::unique_ptr<ZrGeCurve2d>> curves)
{
    Loop loop;
    const bool isPolyline =
        curves.size() > 1 &&
        std::all_of(curves.begin(), curves.end(), [](const auto& each) { return isStraightOrRound(*each); });
    if (isPolyline) {
        loop.type = ZrDbHatch::kPolyline;
        for (const auto& each : curves) {
            loop.points.push_back(each->startPoint());
            loop.bulges.push_back(bulgeOf(*each));
        }
        // No bulges at all means straight throughout. Other methods rely on that: outline() then
        // returns the corners unchanged, and isClosed() asks for three corners instead of two.
        if (std::all_of(loop.bulges.begin(), loop.bulges.end(), [](double bulge) { return bulge == 0; }))
            loop.bulges.clear();
        return loop;
    }
    for (auto& each : curves)
        loop.curves.push_back(std::move(each));
    return loop;
}

// Gives both forms of a loop the same face, so that measuring code can walk from 0 to count(). The
// last corner leads back to the first one. Two equal corners in a row have no piece between them
// and give null, which callers must test for.
Loop::Curve Loop::piece(std::size_t i) const
{
    if (points.empty())
        return curves[i];
    const ZrGePoint2d &from = points[i], &to = points[i + 1 < points.size() ? i + 1 : 0];
    if (from == to)
        return nullptr;
    if (ZrDbBulgeArc::isStraight(bulge(i)))
        return std::make_shared<ZrGeLineSeg2d>(from, to);
    const ZrDbBulgeArc arc(from, to, bulge(i));
    // Angles run from 0 to the size of the sweep, measured from a reference direction that points
    // at the start. So the end angle is never below the start angle, even for arcs that pass the
    // zero direction, and the last argument alone carries the clockwise turn.
    return std::make_shared<ZrGeCircArc2d>(arc.center, arc.radius, 0, std::fabs(arc.sweep),
                                           ZrGeVector2d(std::cos(arc.startAngle), std::sin(arc.startAngle)),
                                           arc.sweep < 0);
}

ZrGeBoundBlock2d Loop::box() const
{
    ZrGeBoundBlock2d box;
    const auto add = [&](const ZrGeBoundBlock2d& other) {
        ZrGePoint2d min, max;
        other.getMinMaxPoints(min, max);
        box.extend(min);
        box.extend(max);
    };
    // Corners suffice for straight sides only. A half circle from (0, 0) to (2, 0) reaches one
    // unit beyond its chord, so pieces with a bulge add their own boxes below.
    for (const ZrGePoint2d& point : points)
        box.extend(point);
    for (std::size_t i = 0; i < count(); ++i)
        if (points.empty() || bulge(i) != 0)
            if (const Curve curve = piece(i))
                add(curve->boundBlock());
    return box;
}

// Boxes of texts may be marked external too, when nothing lies around them, but they don't start
// an area of their own.
bool Loop::isOutline() const
{
    return type & ZrDbHatch::kExternal && !(type & ZrDbHatch::kTextbox);
}

// Narrower than isOfText() below: derived loops are left out, though they may carry the flag of a
// text island.
bool Loop::isRoundText() const
{
    return type & (ZrDbHatch::kTextbox | ZrDbHatch::kTextIsland) && !(type & ZrDbHatch::kDerived);
}

// For corners this includes the side that closes the loop. For curves small gaps between them are
// not counted.
double Loop::length() const
{
    double sum = 0;
    for (std::size_t i = 0; i < count(); ++i)
        if (const Curve curve = piece(i))
            sum += curve->inSpace().length();
    return sum;
}

// Sums are taken from the first point, so that figures far from the origin keep their digits.
double Loop::area() const
{
    // Each piece adds the triangle between the origin and its chord, and the area that the curve
    // itself contributes. For a unit square from (0, 0) the four triangles give 0 + 1/2 + 1/2 + 0
    // = 1. Clockwise loops sum up to a negative figure, hence the absolute value at the end.
    double sum = 0;
    ZrGePoint2d origin;
    bool isFirst = true;
    for (std::size_t i = 0; i < count(); ++i) {
        if (const Curve curve = piece(i)) {
            const ZrGeInterval range = curve->interval();
            const ZrGePoint2d from = curve->startPoint(), to = curve->endPoint();
            if (std::exchange(isFirst, false))
                origin = from;
            sum += curve->area(range.lowerBound(), range.upperBound()) +
                   (from - origin).crossProduct(to - origin) / 2;
        }
    }
    return std::fabs(sum);
}

// A polygon whose last point is not the first one again: users close it themselves. The tolerance
// has no effect on loops with straight sides only.
std::vector<ZrGePoint2d> Loop::outline(double tolerance) const
{
    if (!points.empty() && bulges.empty())
        return points;
    std::vector<ZrGePoint2d> all;
    for (std::size_t i = 0; i < count(); ++i) {
        const Curve curve = piece(i);
        if (!curve)
            continue;
        const auto some = zr::samplesOf(*curve, tolerance);
        // The last sample of a piece is dropped because the next piece begins there. Kept, it
        // would make edges without length.
        all.insert(all.end(), some.begin(), some.end() - (some.isEmpty() ? 0 : 1));
    }
    return all;
}

// Corners close by themselves, so only their number matters: two enclose something only if a side
// between them is bent. Curves must each end where the next one starts, the last one at the first.
bool Loop::isClosed() const
{
    if (!points.empty())
        return points.size() > 2 || (points.size() == 2 && !bulges.empty());
    // With a diagonal of 100 ends may be 1e-4 apart. The lower bound keeps rounding from opening
    // very small loops.
    const double allowed = std::max(gapTolerance * sizeOf(box()), 1e-10);
    for (std::size_t i = 0; i < curves.size(); ++i)
        if (curves[i]->endPoint().distanceTo(curves[i + 1 < curves.size() ? i + 1 : 0]->startPoint()) >
            allowed)
            return false;
    return !curves.empty();
}

void Loop::transformBy(const ZrGeMatrix3d& matrix)
{
    // The lengths to which the two axes are stretched, and below how far they are from being
    // square to each other. Arcs remain arcs only if both stretch alike and stay perpendicular;
    // otherwise they become parts of ellipses, which a bulge can't hold.
    const double scaleX = std::hypot(matrix(0, 0), matrix(1, 0)),
                 scaleY = std::hypot(matrix(0, 1), matrix(1, 1));
    const double skew = matrix(0, 0) * matrix(0, 1) + matrix(1, 0) * matrix(1, 1);
    const bool staysRound =
        std::fabs(scaleX - scaleY) <= 1e-10 * scaleX && std::fabs(skew) <= 1e-10 * scaleX * scaleY;
    if (points.empty() || (!bulges.empty() && !staysRound)) {
        std::vector<Curve> made;
        for (std::size_t i = 0; i < count(); ++i)
            if (const Curve curve = piece(i)) {
                // The way leads through space because the matrix is one of space. One curve may
                // come back as several flat ones, so the number of pieces can change.
                const std::unique_ptr<ZrGeCurve3d> moved(curve->inSpace().transformedCopy(matrix));
                for (auto& flat : zr::flattened(*moved))
                    made.push_back(std::move(flat));
            }
        // Only now, since piece() reads the old form up to here. The corners must go as well: a
        // loop that has any is taken for a polyline by every method that asks which form it has.
        curves = std::move(made);
        points.clear();
        bulges.clear();
        type &= ~ZrDbHatch::kPolyline;
        return;
    }
    // A negative determinant mirrors, and what went counterclockwise goes clockwise afterwards, so
    // bulges change their sign.
    const bool isMirrored = matrix(0, 0) * matrix(1, 1) - matrix(0, 1) * matrix(1, 0) < 0;
    for (ZrGePoint2d& point : points) {
        const ZrGePoint3d moved = matrix * ZrGePoint3d(point.x, point.y, 0);
        point = {moved.x, moved.y};
    }
    // Subtracting from 0 keeps a straight side at plain 0, where a minus sign would give negative
    // zero.
    for (double& bulge : bulges)
        if (isMirrored)
            bulge = 0 - bulge;
}

namespace
{

// So is the outline of an island that the hatch follows beyond its edge: it cuts as those of texts do.
bool isOfText(const Loop& loop)
{
    return loop.type & (ZrDbHatch::kTextbox | ZrDbHatch::kTextIsland);
}

// In which others each loop lies. Loops may touch: most of some points decide.
class Nesting
{
public:
    explicit Nesting(const std::vector<const Loop*>& loops) : m_around(loops.size())
    {
        // Boxes of all loops come first and go into a tree, so that each loop is compared only
        // with those whose boxes the tree finds near its own. The loops are held by pointer and
        // must outlive this object.
        std::vector<zr::FlatBox> boxes;
        for (const Loop* const loop : loops) {
            const ZrGeBoundBlock2d box = loop->box();
            zr::FlatBox& flat = boxes.emplace_back();
            box.getMinMaxPoints(flat.min, flat.max);
            m_all.emplace_back(*loop, flat, outlineTolerance * sizeOf(box));
        }
        const zr::BoxTree tree(std::move(boxes));
        // All places must exist before the first comparison. Of three squares inside each other
        // the innermost gets the other two, thus depth 2, in whatever order the tree reports them.
        for (std::size_t i = 0; i < loops.size(); ++i)
            tree.visit(tree.box(i), [&](std::size_t other) {
                if (other != i && isWithin(m_all[i], m_all[other]))
                    m_around[i].push_back(other);
            });
    }

    const std::vector<std::size_t>& around(std::size_t loop) const { return m_around[loop]; }
    std::size_t depth(std::size_t loop) const { return m_around[loop].size(); }
    bool contains(std::size_t loop, ZrGePoint2d point) const { return m_all[loop].contains(point); }
    bool mayMeet(std::size_t one, std::size_t other) const { return m_all[one].box.meets(m_all[other].box); }
    // Compares boxes and areas instead of corners, so that two copies match even if they start
    // elsewhere or run the other way. With a diagonal of 100, box corners may differ by 1e-7 and
    // areas by 1e-5.
    bool areSame(std::size_t one, std::size_t other) const
    {
        constexpr double allowed = 1e-9;
        const Place &a = m_all[one], &b = m_all[other];
        const double size = a.box.min.distanceTo(a.box.max);
        return a.box.min.distanceTo(b.box.min) <= allowed * size &&
               a.box.max.distanceTo(b.box.max) <= allowed * size &&
               std::fabs(a.area() - b.area()) <= allowed * size * size;
    }

private:
    // Most of the hundreds of areas in a hatch lie apart: only those whose boxes meet are measured.
    class Place
    {
    public:
        Place(const Loop& loop, const zr::FlatBox& room, double tolerance)
            : box(room), m_loop(&loop), m_tolerance(tolerance)
        {
        }

        const zr::FlatBox box;

        double area() const
        {
            // Measured at the first request and kept. The loop must not change while the nesting
            // is in use, or the kept figure no longer belongs to it.
            if (!m_area)
                m_area = m_loop->area();
            return *m_area;
        }
        const std::vector<ZrGePoint2d>& outline() const
        {
            // The direction is found together with the outline. So isClockwise() has to ask for
            // the outline first, before it reads the flag.
            if (!m_outline) {
                m_outline = m_loop->outline(m_tolerance);
                m_isClockwise = zr::signedArea(*m_outline) < 0;
            }
            return *m_outline;
        }
        bool isClockwise() const { return outline(), m_isClockwise; }
        // Areas on both sides of where an outline crosses itself don't add up.
        double boxArea() const { return (box.max.x - box.min.x) * (box.max.y - box.min.y); }
        // Edges that both have may lie beside each other by what their chords leave out.
        double offEdge(const Place& other) const
        {
            // The shift covers the chord errors of both loops, but at most a hundredth of the
            // loop's own diagonal, lest a small loop be left on its far side. Diagonals of 10 and
            // 100 give 0.022; 10 and 1000 would give 0.202 and are held at 0.1.
            constexpr double most = 0.01;
            const double own = box.min.distanceTo(box.max);
            return std::min(2 * outlineTolerance * (own + other.box.min.distanceTo(other.box.max)),
                            most * own);
        }
        bool contains(ZrGePoint2d point) const
        {
            // The box is asked first, which spares sampling the outline for points that are far
            // away.
            return box.meets({point, point}) && zr::contains(outline(), point);
        }

    private:
        const Loop* m_loop;
        double m_tolerance;
        mutable std::optional<double> m_area;
        mutable std::optional<std::vector<ZrGePoint2d>> m_outline;
        mutable bool m_isClockwise = false;
    };

    static bool isWithin(const Place& inner, const Place& outer)
    {
        // Only something smaller can lie within: by area, or by a box of less than half the size
        // where the area can't be relied on. Two copies of a loop pass neither test, so neither
        // lies in the other and both get the same depth.
        if (!(inner.area() < outer.area()) && !(2 * inner.boxArea() < outer.boxArea()))
            return false;
        // Five points vote and three decide, so one side has won after the fifth at the latest and
        // the index below stays within the outline. An outline of 8 corners is tested at edges 0,
        // 1, 3, 4 and 6.
        constexpr std::size_t samples = 5, most = samples / 2 + 1;
        std::size_t inside = 0, outside = 0;
        const std::vector<ZrGePoint2d>& outline = inner.outline();
        const std::size_t count = outline.size();
        // The perpendicular points to the left of an edge, which is the inner side when the
        // outline runs counterclockwise. For a clockwise one the shift is therefore negative.
        const double inwards = inner.isClockwise() ? -inner.offEdge(outer) : inner.offEdge(outer);
        for (std::size_t i = 0; count > 0 && inside < most && outside < most; ++i) {
            const std::size_t at = i * count / samples;
            const ZrGePoint2d &p = outline[at], &q = outline[(at + 1) % count];
            const ZrGeVector2d edge = q - p;
            const double length = edge.length();
            const ZrGeVector2d off = length > 0 ? edge.perpVector() * (inwards / length) : ZrGeVector2d();
            const bool isInside = outer.contains(p + edge * 0.37 + off); // seldom a corner of it
            ++(isInside ? inside : outside);
        }
        // An empty outline casts no votes and lies in nothing.
        return inside >= most;
    }

    std::vector<Place> m_all;
    std::vector<std::vector<std::size_t>> m_around;
};

std::vector<std::size_t> depthsOf(const std::vector<const Loop*>& loops)
{
    // A single loop keeps depth 0 without any nesting being built.
    std::vector<std::size_t> depths(loops.size());
    if (loops.size() > 1) {
        const Nesting nesting(loops);
        for (std::size_t i = 0; i < loops.size(); ++i)
            depths[i] = nesting.depth(i);
    }
    return depths;
}

// Those that lie around each. Where two areas of a hatch border on each other a loop occurs twice, and
// is no edge; a text that lies over a hole is none either.
std::vector<std::vector<std::size_t>> edgesAround(const std::vector<const Loop*>& loops)
{
    std::vector<std::vector<std::size_t>> edges(loops.size());
    if (loops.size() < 2)
        return edges;
    const Nesting nesting(loops);
    for (std::size_t i = 0; i < loops.size(); ++i) {
        std::vector<std::size_t> around;
        for (const std::size_t each : nesting.around(i)) {
            // Copies cancel in pairs: the second one removes the first, so two leave no edge and
            // three leave one. This keeps right whether the number of edges is even or odd, which
            // decides between filled and empty.
            const auto twin =
                std::ranges::find_if(around, [&](std::size_t o) { return nesting.areSame(o, each); });
            if (twin != around.end())
                around.erase(twin);
            else if (!isOfText(*loops[each]) && !nesting.areSame(i, each))
                around.push_back(each);
        }
        edges[i] = std::move(around);
    }
    return edges;
}

// How many edges lie around each within its area. An outline in a hole is one that was picked for itself, as
// the floor of a pool is beside the rim around it: there it begins anew.
std::vector<std::size_t> depthsInAreas(const std::vector<const Loop*>& loops)
{
    const std::vector<std::vector<std::size_t>> edges = edgesAround(loops);
    // Reads the marks that the loops have so far. An outline counts as picked only with an even
    // number of edges around it, that is, where it lies outside of everything or in a hole.
    const auto isPicked = [&](std::size_t loop) {
        return loops[loop]->isOutline() && edges[loop].size() % 2 == 0;
    };
    std::vector<std::size_t> depths;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        // The edges outside the innermost picked outline are subtracted. Say rim A has hole B, and
        // in it lies the picked floor C with an island D. C has 2 edges around it and 2 outside,
        // so depth 0; D has 3 around it and 2 outside, so depth 1.
        std::size_t outside = isPicked(i) ? edges[i].size() : 0;
        for (const std::size_t each : edges[i])
            if (isPicked(each))
                outside = std::max(outside, edges[each].size());
        depths.push_back(edges[i].size() - outside);
    }
    return depths;
}

} // namespace

// As a whole

ZrGeMatrix3d ZrDbImpHatch::toWorld() const
{
    // The right matrix acts first: points are lifted to the elevation, then turned into the world.
    return ZrGeMatrix3d::planeToWorld(extruded.normal()) * ZrGeMatrix3d::translation({0, 0, elevation});
}

// The height above the plane is dropped, so points off the plane land at the foot of their
// perpendicular.
ZrGePoint2d ZrDbImpHatch::planePoint(const ZrGePoint3d& world) const
{
    const ZrGePoint3d point = ZrGeMatrix3d::worldToPlane(extruded.normal()) * world;
    return {point.x, point.y};
}

std::vector<ZrDbImpHatch::Shown> ZrDbImpHatch::shownLoops() const
{
    // Indexed by the style. A loop without any flags would fail even against ~0, which is why the
    // normal style is tested separately below.
    constexpr int wanted[] = {~0, ZrDbHatch::kExternal | ZrDbHatch::kOutermost, ZrDbHatch::kExternal};
    // If no loop is marked external, the marks say nothing about roles, and sorting by them could
    // leave nothing to show. Then the style affects texts alone.
    const bool isMarked = std::any_of(loops.begin(), loops.end(),
                                      [](const Loop& loop) { return loop.type & ZrDbHatch::kExternal; });
    // The result points into the loops of the hatch and holds only until these are changed or
    // moved.
    std::vector<Shown> shown;
    for (const Loop& loop : loops) {
        const bool isText = isOfText(loop);
        if (isText && style != ZrDbHatch::kIgnore)
            shown.push_back({&loop, true});
        else if (!isText && (!isMarked || style == ZrDbHatch::kNormal || loop.type & wanted[style]))
            shown.push_back({&loop, false});
    }
    return shown;
}

// Even depths are filled, odd ones are holes of the loop directly around them. Three squares
// inside each other give two regions: the outer one with the middle one as its hole, and the
// innermost without holes. Loops that cut never start a region but may be a hole.
std::vector<ZrDbImpHatch::Region> ZrDbImpHatch::regions() const
{
    std::vector<const Loop*> all;
    const std::vector<Shown> shown = shownLoops();
    for (const Shown& each : shown)
        all.push_back(each.loop);
    const Nesting nesting(all);
    std::vector<Region> regions;
    // The number of loops stands for no region. There can't be more regions than loops, so this
    // value never passes the test against regions.size().
    std::vector<std::size_t> regionOf(all.size(), all.size());
    for (std::size_t i = 0; i < all.size(); ++i)
        if (nesting.depth(i) % 2 == 0 && !shown[i].cuts) {
            regionOf[i] = regions.size();
            regions.push_back({all[i], {}});
        }
    // A second pass, because a hole may come before its outer loop in the list.
    for (std::size_t i = 0; i < all.size(); ++i)
        for (const std::size_t outer : nesting.around(i))
            if (nesting.depth(outer) + 1 == nesting.depth(i) && regionOf[outer] < regions.size())
                regions[regionOf[outer]].holes.push_back(all[i]);
    return regions;
}

// Divides the hatch into areas that can stand alone: each picked outline with all that lies in it,
// down to the next picked outline. The parts own copies of their loops, so they can be changed
// without touching the hatch.
std::vector<ZrDbImpHatch::Part> ZrDbImpHatch::parts() const
{
    std::vector<const Loop*> all;
    for (const Loop& loop : loops)
        all.push_back(&loop);
    const Nesting nesting(all);
    std::vector<Part> parts;
    std::vector<std::size_t> partOf(all.size(), all.size());
    const auto isPicked = [&](std::size_t loop) { // also below a text that is larger
        const auto isText = [&](std::size_t each) { return isOfText(loops[each]); };
        const auto isRoundText = [&](std::size_t each) { return loops[each].isRoundText(); };
        const std::vector<std::size_t>& around = nesting.around(loop);
        // Boxes of texts don't count as edges, but derived outlines of islands do. With two edges
        // around it an outline lies in a hole and begins a new part; with one it is itself a hole.
        const std::ptrdiff_t edges = std::ranges::count_if(around, std::not_fn(isRoundText));
        return std::ranges::all_of(around, isText) || (edges % 2 == 0 && loops[loop].isOutline());
    };
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (!isPicked(i) || isOfText(loops[i]))
            continue;
        partOf[i] = parts.size();
        Part& part = parts.emplace_back(Part{{loops[i]}, {}});
        // Only the outer edge is asked. A seed in a part that lies within another one goes to
        // both.
        std::ranges::copy_if(seedPoints, std::back_inserter(part.seedPoints),
                             [&](ZrGePoint2d seed) { return nesting.contains(i, seed); });
    }
    // Starts again from the first loop, since the part that a loop belongs to may have been found
    // only later in the list. Of several parts around it the deepest takes it.
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (partOf[i] < parts.size())
            continue;
        std::size_t innermost = all.size();
        for (const std::size_t outer : nesting.around(i))
            if (partOf[outer] < parts.size() &&
                (innermost == all.size() || nesting.depth(outer) > nesting.depth(innermost)))
                innermost = outer;
        if (innermost < all.size())
            parts[partOf[innermost]].loops.push_back(loops[i]);
        if (innermost < all.size() || !isOfText(loops[i]))
            continue;
        // A text that lies in no part is given to each part whose box it meets. That may be
        // several, and boxes may meet where the outlines don't.
        for (std::size_t outer = 0; outer < all.size(); ++outer) // it may lie across an edge
            if (partOf[outer] < parts.size() && nesting.mayMeet(i, outer))
                parts[partOf[outer]].loops.push_back(loops[i]);
    }
    return parts;
}

void ZrDbImpHatch::markLoopRoles()
{
    std::vector<const Loop*> all;
    for (const Loop& loop : loops)
        all.push_back(&loop);
    // Must come before the flags are cleared below: the depths depend on which loops are marked
    // external now.
    const std::vector<std::size_t> depths = depthsInAreas(all);
    for (std::size_t i = 0; i < loops.size(); ++i) {
        int& type = loops[i].type;
        // Depth 0 becomes external, depth 1 outermost, and deeper loops get neither. The box of a
        // text inside an edge becomes a text island, while one that lies free is treated like
        // other loops.
        type &= ~(ZrDbHatch::kExternal | ZrDbHatch::kOutermost | ZrDbHatch::kTextIsland);
        if (type & ZrDbHatch::kTextbox && depths[i] > 0)
            type |= ZrDbHatch::kTextIsland;
        else if (depths[i] < 2)
            type |= depths[i] == 0 ? ZrDbHatch::kExternal : ZrDbHatch::kOutermost;
    }
}

// False for an index out of range, which leaves the corners alone, and for a loop without extent,
// where they are overwritten all the same.
bool ZrDbImpHatch::findLoopBoxAt(int index, ZrGePoint2d& min, ZrGePoint2d& max) const
{
    if (index < 0 || index >= static_cast<int>(loops.size()))
        return false;
    const ZrGeBoundBlock2d box = loops[static_cast<std::size_t>(index)].box();
    box.getMinMaxPoints(min, max);
    return !box.isEmpty();
}

bool ZrDbImpHatch::getGeomExtents2d(ZrGePoint2d& min, ZrGePoint2d& max) const
{
    // The corners passed in serve as scratch space for each loop and receive the total only at the
    // end. They mean something only if the result is true.
    ZrGeBoundBlock2d all;
    for (int i = 0; i < static_cast<int>(loops.size()); ++i)
        if (findLoopBoxAt(i, min, max)) {
            all.extend(min);
            all.extend(max);
        }
    all.getMinMaxPoints(min, max);
    return !all.isEmpty();
}

Status ZrDbImpHatch::checkLoopsGeometry() const
{
    // Without loops all of them count as closed, so the empty hatch has to be ruled out
    // separately.
    const bool isSound =
        std::all_of(loops.begin(), loops.end(), [](const Loop& loop) { return loop.isClosed(); });
    return isSound && !loops.empty() ? Zorv::eOk : Zorv::eNotApplicable;
}

static bool isAnyCut(const std::vector<ZrDbImpHatch::Shown>& shown)
{
    return std::ranges::any_of(shown, &ZrDbImpHatch::Shown::cuts);
}

// Below texts, too, unless there is nothing else.
static zr::DrawnLoops measuredLoops(const ZrDbImpHatch& hatch)
{
    return zr::DrawnLoops(hatch, std::ranges::all_of(hatch.loops, &Loop::isRoundText));
}

static ZrDbImpHatch::Size sizeOf(const std::vector<ZrDbImpHatch::Shown>& shown)
{
    // Signs by depth are right only while no loops cross and none cuts. Otherwise the filled area
    // is worked out as a whole, and the meetings are looked for before its size is asked.
    if (FilledArea filled(shown); filled.findMeetings() || isAnyCut(shown))
        return filled.size();
    std::vector<const Loop*> all;
    for (const ZrDbImpHatch::Shown& each : shown)
        all.push_back(each.loop);
    const std::vector<std::size_t> depths = depthsOf(all);
    ZrDbImpHatch::Size sum{0, 0};
    for (std::size_t i = 0; i < all.size(); ++i) {
        // A square of 10 with a square hole of 4 gives 100 - 16 = 84. Its perimeter counts both
        // edges, 40 + 16 = 56.
        sum.area += depths[i] % 2 ? -all[i]->area() : all[i]->area();
        sum.perimeter += all[i]->length();
    }
    // Rounding may bring the sum of nearly equal areas just below 0.
    return {std::max(sum.area, 0.0), sum.perimeter};
}

ZrDbImpHatch::Size ZrDbImpHatch::filledSize() const
{
    return sizeOf(measuredLoops(*this).all());
}

// The share is taken of each loop's own diagonal: 0.01 allows 0.5 for a loop of 50. Loops that
// don't meet are returned as they are, holes included as outlines of their own; where they cross
// or cut, the result is the strips between them.
std::vector<std::vector<ZrGePoint2d>> ZrDbImpHatch::filledOutlines(double share) const
{
    const zr::DrawnLoops drawn = measuredLoops(*this);
    std::vector<zr::CrossingLoop> all;
    for (const auto& [loop, cuts] : drawn.all()) {
        ZrGePoint2d min, max;
        loop->box().getMinMaxPoints(min, max);
        all.push_back({loop->outline(share * min.distanceTo(max)), cuts});
    }
    std::vector<std::vector<ZrGePoint2d>> outlines;
    if (FilledArea(drawn.all()).findMeetings() || isAnyCut(drawn.all()))
        for (const zr::Strip& strip : zr::stripsBetween(all))
            outlines.emplace_back(strip.begin(), strip.end());
    else
        for (zr::CrossingLoop& each : all)
            outlines.push_back(std::move(each.outline));
    return outlines;
}

bool ZrDbImpHatch::hasArea() const
{
    const zr::DrawnLoops drawn(*this);
    FilledArea filled(drawn.all());
    // Goes from the quick answer to the costly ones: the full measuring happens only if the first
    // test finds nothing certain. The second test also prepares the area for isAny().
    return filled.isSurelyAny() ||
           (filled.findMeetings() || isAnyCut(drawn.all()) ? filled.isAny() : sizeOf(drawn.all()).area > 0);
}

// Draws level lines through the box and takes the middle of the longest filled stretch. For a ring
// with radii 1 and 2 about the origin, the line at y = 0 is crossed at -2, -1, 1 and 2, and the
// result is (-1.5, 0). Without extents it returns a default point, without crossings the middle of
// the box.
ZrGePoint2d ZrDbImpHatch::middle() const
{
    ZrGePoint2d min, max;
    if (!getGeomExtents2d(min, max))
        return {};
    // The middle of the longest stretch across; of an L or a ring the middle of the box lies outside.
    ZrGePoint2d best = min + (max - min) / 2;
    double longest = 0;
    for (const double share : {0.5, 0.37, 0.63, 0.21, 0.79}) {
        std::vector<double> crossings;
        const double y = min.y + (max.y - min.y) * share;
        for (const Shown& each : shownLoops()) {
            const std::vector<ZrGePoint2d> outline =
                each.loop->outline(outlineTolerance * max.distanceTo(min));
            for (std::size_t i = 0; i < outline.size(); ++i) {
                const ZrGePoint2d &p = outline[i], &q = outline[(i + 1) % outline.size()];
                // An end exactly on the line counts as below it. So a corner that the outline
                // passes through is counted once, level edges are left out, and the division never
                // meets a height of 0.
                if ((p.y > y) != (q.y > y))
                    crossings.push_back(p.x + (q.x - p.x) * (y - p.y) / (q.y - p.y));
            }
        }
        std::sort(crossings.begin(), crossings.end());
        // Sorted crossings alternate between entering and leaving, so every second gap is filled.
        // The small factor lets the leftmost of equal stretches win in spite of rounding.
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
            if (crossings[i + 1] - crossings[i] > longest * (1 + 1e-9)) {
                longest = crossings[i + 1] - crossings[i];
                best = {(crossings[i] + crossings[i + 1]) / 2, y};
            }
        // The other heights are tried only if this one crossed nothing of any length.
        if (longest > 0)
            break;
    }
    return best;
}

// Loops of entities

namespace
{

// The corners round a text.
bool isText(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane, Loop& loop)
{
    ZrArray<ZrGePoint3d> corners;
    if (const auto* const text = ZrDbText::cast(&entity))
        text->getBoundingPoints(corners);
    else if (const auto* const paragraphs = ZrDbMText::cast(&entity))
        paragraphs->getBoundingPoints(corners);
    // The loop is still untouched here, and the caller goes on to look for curves.
    if (corners.isEmpty())
        return false;
    loop.type = ZrDbHatch::kPolyline | ZrDbHatch::kTextbox;
    for (const ZrGePoint3d& corner : corners) {
        const ZrGePoint3d flat = toPlane * corner;
        loop.points.emplace_back(flat.x, flat.y);
    }
    return true;
}

using Pieces = std::vector<std::unique_ptr<ZrGeCurve2d>>;

// Of a region the edges.
std::vector<std::unique_ptr<ZrGeCurve3d>> shapesOf(const ZrDbEntity& entity)
{
    // A hatch yields no shapes and so can't bound another one. A curve may yield a null entry,
    // which piecesOf() tests for.
    std::vector<std::unique_ptr<ZrGeCurve3d>> shapes;
    if (const auto* const curve = ZrDbCurve::cast(&entity))
        shapes.emplace_back(curve->toGeCurve());
    else if (!ZrDbHatch::cast(&entity))
        entity.getEdges(shapes);
    return shapes;
}

// How far apart ends are that count as one. Far from the origin coordinates have fewer digits.
double roundingOf(const ZrGePoint2d& end)
{
    // At (400, 600) the tolerance for equal points is multiplied by 1001.
    return ZrGeContext::gTol.equalPoint() * (1 + std::fabs(end.x) + std::fabs(end.y));
}

// Needs at least one piece. Only the outer ends are compared, since the pieces between them are
// already in order.
bool isRing(const Pieces& pieces)
{
    const ZrGePoint2d from = pieces.front()->startPoint();
    return from.distanceTo(pieces.back()->endPoint()) <= roundingOf(from);
}

// Both the order and each piece must be reversed, or the ends inside the chain would no longer
// meet.
void turnRound(Pieces& pieces)
{
    std::reverse(pieces.begin(), pieces.end());
    for (auto& piece : pieces)
        piece->reverse();
}

// Pieces in order from end to start, never none of them while the chain is in use. An object may
// occur among the sources more than once.
struct Chain {
    Pieces pieces;
    ZrDbObjectIdArray sources;
};

// Objects without an id can't be found again later and are left out.
void addSource(const ZrDbEntity& entity, ZrDbObjectIdArray& sources)
{
    if (!entity.objectId().isNull())
        sources.append(entity.objectId());
}

// Chains that are still to be joined, by where they end.
class OpenChains
{
public:
    // The tree of ends is built from the chains already moved into the member, so the order in
    // which the members are declared matters.
    OpenChains(std::vector<Chain> chains, double gap)
        : m_chains(std::move(chains)), m_isTaken(m_chains.size()), m_ends(boxesOfEnds(m_chains)), m_gap(gap)
    {
        if (m_chains.empty())
            return;
        zr::FlatBox all = m_ends.box(0);
        for (std::size_t i = 1; i < 2 * m_chains.size(); ++i)
            all.extend(m_ends.box(i));
        // For ends spread over a diagonal of 1000 about 0.001 is allowed.
        m_widestGap = 1e-6 * (1 + all.min.distanceTo(all.max));
    }

    // Chains that goOn() has used are skipped. The position only moves forward, as nothing that
    // was taken comes back.
    std::optional<Chain> takeFirst()
    {
        while (m_first < m_chains.size() && m_isTaken[m_first])
            ++m_first;
        return m_first < m_chains.size() ? std::optional(take(m_first)) : std::nullopt;
    }

    // A single piece must close by the strict rule. Under the wider one a short line in a large
    // area would count as a loop by itself.
    bool isClosed(const Chain& chain) const
    {
        const ZrGePoint2d end = chain.pieces.back()->endPoint();
        return isRing(chain.pieces) || (chain.pieces.size() > 1 &&
                                        end.distanceTo(chain.pieces.front()->startPoint()) <= touching(end));
    }

    // With the first one whose end touches, turned round if it must be. Else across the narrowest gap, which
    // may be that to its own start.
    bool goOn(Chain& chain)
    {
        const ZrGePoint2d end = chain.pieces.back()->endPoint(), start = chain.pieces.front()->startPoint();
        const double allowed = std::max(touching(end), m_gap);
        zr::FlatBox around{end, end};
        around.swell(allowed);
        // The index past all ends stands for nothing found.
        std::pair nearest(HUGE_VAL, 2 * m_chains.size());
        m_ends.visit(around, [&](std::size_t i) {
            // Chain i has its end at 2i and its start at 2i + 1. Touching ends all count as
            // distance 0, so the earliest chain wins among them. Chains in use are still in the
            // tree and must be passed over, among them the one being continued.
            const double distance = m_ends.box(i).min.distanceTo(end);
            if (distance <= allowed && !m_isTaken[i / 2])
                nearest = std::min(nearest, {distance <= touching(end) ? 0 : distance, i});
        });
        const double toStart = end.distanceTo(start);
        // Bridges to the own start only if that is nearer than any other end. A touching neighbour
        // has distance 0 and goes first.
        if (chain.pieces.size() > 1 && toStart <= m_gap && toStart < nearest.first) {
            chain.pieces.push_back(std::make_unique<ZrGeLineSeg2d>(end, start));
            return true;
        }
        if (nearest.second == 2 * m_chains.size())
            return false;
        Chain next = take(nearest.second / 2);
        // The neighbour was met at its end, so it is turned round to lead away from here.
        if (nearest.second % 2 == 0)
            turnRound(next.pieces);
        // A real gap gets a straight piece: from (0, 0) to a start at (0.5, 0) one of length 0.5,
        // if the gap allows it. This has to follow the turning, which decides where the neighbour
        // starts. Ends that touch are joined without one.
        if (nearest.first > 0)
            chain.pieces.push_back(std::make_unique<ZrGeLineSeg2d>(end, next.pieces.front()->startPoint()));
        std::ranges::move(next.pieces, std::back_inserter(chain.pieces));
        chain.sources.append(next.sources);
        return true;
    }

private:
    double touching(const ZrGePoint2d& end) const { return std::max(m_widestGap, roundingOf(end)); }

    // Of each its end, then its start.
    static std::vector<zr::FlatBox> boxesOfEnds(const std::vector<Chain>& chains)
    {
        std::vector<zr::FlatBox> boxes;
        for (const Chain& each : chains)
            for (const ZrGePoint2d end : {each.pieces.back()->endPoint(), each.pieces.front()->startPoint()})
                boxes.push_back({end, end});
        return boxes;
    }

    Chain take(std::size_t i)
    {
        // The entry is left empty by the move. The mark keeps it from being read again.
        m_isTaken[i] = true;
        return std::move(m_chains[i]);
    }

    std::vector<Chain> m_chains;
    std::vector<bool> m_isTaken;
    const zr::BoxTree m_ends;
    const double m_gap;     // that may be bridged
    double m_widestGap = 0; // goes with the size of the area, not with its place: surveys lie far off
    std::size_t m_first = 0;
};

Loop loopOf(Chain chain)
{
    // Repeated sources are dropped, but the order of their first appearance stays. It matters
    // later, when loops of the same object are recognised by equal lists.
    Loop loop = Loop::ofCurves(std::move(chain.pieces));
    std::set<ZrDbObjectId> known; // a region gives several edges
    for (const ZrDbObjectId source : chain.sources)
        if (known.insert(source).second)
            loop.sources.append(source);
    return loop;
}

} // namespace

// What lies across is hatched in its own plane. Lines between surveyed places have none.
static bool hasOwnPlane(const ZrDbEntity& entity)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    return entity.getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
}

// Of each shape of an object its pieces in the plane. None: some lie across it. Construction lines in a
// symbol bound nothing by themselves.
static std::vector<Pieces> piecesOf(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane)
{
    std::vector<Pieces> all;
    // One shape that can't be brought into the plane discards those already collected, so an
    // object is used whole or not at all. An object with unbounded shapes only also comes out
    // empty.
    for (const std::unique_ptr<ZrGeCurve3d>& shape : shapesOf(entity)) {
        if (!shape)
            return {};
        if (!shape->interval().isBounded())
            continue;
        const std::unique_ptr<ZrGeCurve3d> flat(shape->transformedCopy(toPlane));
        Pieces pieces = zr::flattened(*flat);
        // Curves without a plane of their own, such as lines between points of different heights,
        // are projected instead. A curve with another plane stays empty and fails below.
        if (pieces.empty() && !hasOwnPlane(entity))
            pieces = zr::seenFromAbove(*flat);
        if (pieces.empty())
            return {};
        all.push_back(std::move(pieces));
    }
    return all;
}

// A symbol may show an outline and its fill: taken twice, they would leave nothing out.
class RingsOfOne
{
public:
    // Each ring is remembered as it is asked about, so asking twice about the same one gives true
    // and then false. The comparison is by box and area, as in Nesting, and covers the rings of
    // one object.
    bool isNew(const Loop& ring)
    {
        constexpr double rounding = 1e-9;
        Ring each{{}, {}, ring.area()};
        ring.box().getMinMaxPoints(each.min, each.max);
        const double size = each.min.distanceTo(each.max);
        const bool isKnown = std::ranges::any_of(m_rings, [&](const Ring& other) {
            return each.min.distanceTo(other.min) <= rounding * size &&
                   each.max.distanceTo(other.max) <= rounding * size &&
                   std::fabs(each.area - other.area) <= rounding * size * size;
        });
        m_rings.push_back(each);
        return !isKnown;
    }

private:
    struct Ring {
        ZrGePoint2d min, max;
        double area;
    };
    std::vector<Ring> m_rings;
};

// Texts and closed shapes become loops at once; open ones are collected and joined end to end
// after all objects have been read. Loops are added to those passed in, and on failure what was
// found so far stays there, so callers must discard it before they try again.
Status zr::joinIntoLoops(const ZrArray<const ZrDbEntity*>& entities, const ZrGeVector3d& normal,
                         std::vector<ZrDbHatchLoop>& loops, double gap)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    std::vector<Chain> chains;
    bool isAnyOpen = false; // or can't bound anything
    for (const ZrDbEntity* const entity : entities) {
        if (isStopped())
            return Zorv::eCancelled;
        Loop text;
        if (isText(*entity, toPlane, text)) {
            addSource(*entity, text.sources);
            loops.push_back(std::move(text));
            continue;
        }
        std::vector<Pieces> shapes = piecesOf(*entity, toPlane);
        // An object that bounds nothing doesn't end the search, but the result will be a failure.
        isAnyOpen |= shapes.empty();
        RingsOfOne rings;
        for (Pieces& pieces : shapes) {
            Chain chain{std::move(pieces), {}};
            addSource(*entity, chain.sources);
            if (!isRing(chain.pieces))
                chains.push_back(std::move(chain));
            else if (Loop ring = loopOf(std::move(chain)); rings.isNew(ring))
                loops.push_back(std::move(ring));
        }
    }
    OpenChains open(std::move(chains), gap);
    while (std::optional<Chain> chain = isStopped() ? std::nullopt : open.takeFirst()) {
        // The inner loop ends with this still true if the chain has closed, and false if nothing
        // continues it or work was stopped. An open chain is dropped and the next one is tried.
        bool goesOn = true;
        while (goesOn && !open.isClosed(*chain))
            goesOn = !isStopped() && open.goOn(*chain);
        isAnyOpen |= !goesOn;
        if (goesOn)
            loops.push_back(loopOf(std::move(*chain)));
    }
    return isAnyOpen || loops.empty() || isStopped() ? Zorv::eNotApplicable : Zorv::eOk;
}

Status ZrDbImpHatch::insertLoopAt(int index, ZrDbHatchLoop loop)
{
    // The number of loops is a permitted index and appends.
    if (index < 0 || index > static_cast<int>(loops.size()))
        return Zorv::eBadIndex;
    if (!loop.isClosed())
        return Zorv::eNotApplicable;
    loops.insert(loops.begin() + index, std::move(loop));
    return Zorv::eOk;
}

Status ZrDbImpHatch::appendLoop2(const ZrArray<const ZrDbEntity*>& entities, int type, bool associative,
                                 double gap)
{
    // Loops are gathered here first, so that a failure leaves the hatch as it was.
    std::vector<ZrDbHatchLoop> made;
    const Status status = zr::joinIntoLoops(entities, extruded.normal(), made, gap);
    if (status != Zorv::eOk)
        return status;
    for (ZrDbHatchLoop& loop : made) {
        // Whether a loop is a polyline follows from how it is stored, so the caller's type has no
        // say in it.
        loop.type |= type & ~ZrDbHatch::kPolyline;
        if (!associative)
            loop.sources.clear();
        loops.push_back(std::move(loop));
    }
    return Zorv::eOk;
}

bool ZrDbImpHatch::hasAnnotativeBoundary() const
{
    // The flag is read from the stub of each source, so no object has to be opened. Erased ones
    // are passed over.
    return isAssociative && std::ranges::any_of(loops, [](const Loop& loop) {
               return std::ranges::any_of(loop.sources, [](ZrDbObjectId source) {
                   return !source.isErased() && static_cast<ZrDbStub*>(source)->has(ZrDbStubFlag::HasScales);
               });
           });
}

// A text in a block, or what its clip leaves of it.
static bool isPartOf(const ZrDbEntity& source, const ZrDbHatchLoop& loop)
{
    // The whole reference would give other edges than the loop has, so updateHatchBoundary() gives
    // up on these.
    const auto* const reference = ZrDbBlockReference::cast(&source);
    return reference &&
           (loop.type & ZrDbHatch::kTextbox || !ZrDbIndexFilterManager::getFilter(reference).isNull());
}

// 0: all ends of its objects met. Bridges are the shortest of its straight pieces.
static double widestBridge(const ZrDbHatchLoop& loop, const ZrArray<const ZrDbEntity*>& entities,
                           const ZrGeVector3d& normal)
{
    if (loop.type & ZrDbHatch::kDerived) // made of parts of them
        return 0;
    // What the loop has beyond the pieces of its objects must be bridges. With 6 pieces, 4 of them
    // from objects, 2 are left; if the straight ones measure 0.1, 0.3, 5 and 5, the widest bridge
    // is the second, 0.3. The subtraction stops at 0, as the count has no sign.
    std::size_t bridges = loop.count();
    for (const ZrDbEntity* const entity : entities)
        for (const Pieces& pieces : piecesOf(*entity, ZrGeMatrix3d::worldToPlane(normal)))
            bridges -= std::min(bridges, pieces.size());
    std::vector<double> lengths;
    for (std::size_t i = 0; i < loop.count(); ++i)
        if (const auto piece = std::dynamic_pointer_cast<const ZrGeLineSeg2d>(loop.piece(i)))
            lengths.push_back(piece->startPoint().distanceTo(piece->endPoint()));
    std::ranges::sort(lengths);
    // Also 0 if there are more bridges than straight pieces, since the count then explains
    // nothing.
    return bridges > 0 && bridges <= lengths.size() ? lengths[bridges - 1] : 0;
}

// Traced loops may use parts of their objects only; those that join into one loop are that loop.
Status ZrDbImpHatch::updateHatchBoundary(ZrDbObjectId scale)
{
    // Works on a copy that replaces the loops only at the very end. Each early return leaves the
    // hatch unchanged.
    std::vector<ZrDbHatchLoop> changed = loops;
    std::map<ZrDbObjectId, std::vector<ZrDbHatchLoop>> known; // of regions, for each of their holes
    for (ZrDbHatchLoop& loop : changed) {
        if (loop.sources.isEmpty())
            continue;
        // The opened objects and the copies own what the plain pointers in the third list refer
        // to, so they must last until the joining is done.
        std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
        std::vector<std::unique_ptr<ZrDbEntity>> copies;
        ZrArray<const ZrDbEntity*> entities;
        for (const ZrDbObjectId source : loop.sources) {
            open.emplace_back(source);
            if (!open.back())
                return Zorv::eKeyNotFound;
            if (isPartOf(*open.back(), loop))
                return Zorv::eNotApplicable;
            entities.append(open.back().object());
            // An object that looks different at this scale is replaced by a copy made for it. If
            // there is no copy, the object itself is used.
            if (zrdbAnnotationView(*open.back(), scale, true) == AnnotationView::Otherwise)
                if (copies.push_back(zrdbCopyAtScale(*open.back(), scale)); copies.back())
                    entities.last() = copies.back().get();
        }
        std::vector<ZrDbHatchLoop> made;
        // Only a single source can have its loops shared. With several the id stays null, and no
        // entry is ever stored under that.
        ZrDbObjectId whole = loop.sources.length() == 1 ? loop.sources[0] : ZrDbObjectId();
        if (const auto joined = known.find(whole); joined != known.end()) {
            made.swap(joined->second);
        } else if (zr::joinIntoLoops(entities, extruded.normal(), made) != Zorv::eOk) {
            // The second attempt allows just the gap that this loop had, so its result must not be
            // kept for others. A bridge of 0.3 allows 0.3000003, as the same gap may now come out
            // a little wider.
            whole = {}; // gaps are those of each loop
            constexpr double rounding = 1 + 1e-6;
            const double bridge = widestBridge(loop, entities, extruded.normal());
            // The failed attempt may have left loops here.
            made.clear();
            if (bridge == 0 ||
                zr::joinIntoLoops(entities, extruded.normal(), made, rounding * bridge) != Zorv::eOk)
                return Zorv::eNotApplicable;
        }
        // Of a curve that crosses itself only some part was traced.
        if (loop.type & ZrDbHatch::kDerived && made.size() == 1 &&
            FilledArea({{&made.front(), false}}).findMeetings())
            return Zorv::eNotApplicable;
        // A region has holes: each of its loops is one of the hatch.
        const auto isOfTheSame = [&](const ZrDbHatchLoop& other) { return other.sources == loop.sources; };
        // The rank of this loop among those with the same sources: the third of them gets 2 and
        // takes the third loop made. Loops already updated still count, because they keep their
        // sources.
        const auto place = static_cast<std::size_t>(std::count_if(changed.data(), &loop, isOfTheSame));
        if (made.size() != 1 &&
            (loop.sources.length() != 1 || std::ssize(made) != std::ranges::count_if(changed, isOfTheSame)))
            return Zorv::eNotApplicable;
        // An edge between two areas occurs twice; what had several outlines, and has one now, doesn't.
        const double area = loop.area();
        // Compares with the loops as they were, not with the changed ones, some of which have
        // their new areas already. Copies of one edge agree within a millionth; anything else had
        // several outlines.
        if (made.size() == 1 && std::ranges::any_of(loops, [&](const ZrDbHatchLoop& other) {
                return isOfTheSame(other) && std::fabs(other.area() - area) > 1e-6 * area;
            }))
            return Zorv::eNotApplicable;
        ZrDbHatchLoop& own = made[made.size() == 1 ? 0 : place];
        // The role and other marks carry over, while the form is that of the new loop, which may
        // have turned from corners into curves or back.
        own.type |= loop.type & ~ZrDbHatch::kPolyline;
        // The new loop may name copies or lack ids, so the old sources are put back. Counting by
        // equal sources also depends on it.
        own.sources = loop.sources;
        loop = std::move(own);
        // Puts the loops back for the next one with this source. The one just used is left empty,
        // but each rank is asked for once.
        if (made.size() > 1 && !whole.isNull())
            known[whole].swap(made);
    }
    loops = std::move(changed);
    return Zorv::eOk;
}
