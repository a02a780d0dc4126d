/*
 * Hollows a solid of revolution by working on its flat section. The constructor finds the axis,
 * reads each face as a line in the XY plane, chains the lines into an outline and checks by the
 * area of the skin that turning it gives the body again. Walls come from offsetting this outline
 * inwards or outwards and cutting areas from one another; what is left is turned about the Y axis
 * and carried back to the body's place. Open faces are replaced by lids farther out, so that the
 * room breaks through them. Misfits throw Standard_DomainError.
 */
#include "kernel/walls/turned_solids.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <numbers>
#include <numeric>
#include <ranges>
#include <vector>

#include <BOPTools_AlgoTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <Geom_BSplineCurve.hxx>
#include <GeomLib.hxx>
#include <gp_Pln.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/composite.h"
#include "geometry/matrices.h"
#include "geometry/offset.h"
#include "geometry/plane.h"
#include "kernel/bodies/areas.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/forms/turned_faces.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
using Curve = std::unique_ptr<ZrGeCurve3d>;

// In the section this is a length: ends closer than that count as one point, and shorter pieces
// are dropped.
constexpr double near = 1e-6, fullTurn = 2 * std::numbers::pi;
const ZrGeVector3d towardsEye{0, 0, 1};

// Callers rely on its not returning: what follows a call needs no second check.
[[noreturn]] void refuse(const char* why)
{
    throw Standard_DomainError(why);
}

Curve lineBetween(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    return std::make_unique<ZrGeLineSeg3d>(from, to);
}

bool isAtAxis(const ZrGePoint3d& place)
{
    return std::fabs(place.x) < near;
}

// The outline lies in the XY plane here, beside the Y axis, about which it is turned. It runs with the solid
// at its left.
struct Side {
    Curve line;
    // Such a side gets no wall.
    bool isOpen = false;
};

// Tells which end of a line is meant, in its own direction; reversing the line swaps them.
enum class End { First, Last };

// Out of the solid, which lies to the left.
ZrGeVector3d outwardsOf(const ZrGeCurve3d& line)
{
    // Uses the chord, so a bent line gets one direction for its whole length. A line that runs up,
    // (0, 1, 0), gives (1, 0, 0): away from the axis, with the solid at its left.
    return (line.endPoint() - line.startPoint()).crossProduct(towardsEye).normal();
}

// Null: it would turn back before.
Curve longerArc(const ZrGeCircArc3d& arc, End end, const ZrGeVector3d& up, double height)
{
    // Share of the radius above the centre. Close to 1 the arc is almost level at its top, and a
    // little more height would need much more arc.
    constexpr double highest = 0.98;
    const ZrGePoint3d place = end == End::Last ? arc.endPoint() : arc.startPoint();
    const double risen = (place - arc.center()).dotProduct(up) / arc.radius(),
                 wanted = risen + height / arc.radius();
    if (wanted > highest)
        return nullptr;
    // Heights above the centre become angles from the top. With radius 10, an end level with the
    // centre and a height of 5, risen is 0 and wanted 0.5: the arc grows by 90 - 60 = 30 degrees.
    // The max keeps a risen rounded to just below -1 from giving no number.
    const double more = std::acos(std::max(risen, -1.)) - std::acos(wanted);
    auto longer = std::make_unique<ZrGeCircArc3d>(arc);
    // Only the angle at the lengthened end changes, so the arc still meets its neighbour at the
    // other.
    longer->setAngles(arc.startAng() - (end == End::First ? more : 0),
                      arc.endAng() + (end == End::Last ? more : 0));
    return longer;
}

Curve longerSpline(const ZrGeCurve3d& line, End end, const gp_Pnt& target)
{
    constexpr int asBent = 2;
    const std::vector<TopoDS_Edge> edges = edgesOf({&line});
    if (edges.size() != 1)
        refuse("the line has corners");
    double first = 0, last = 0;
    // The copy keeps the edge's own curve unchanged while this one is extended. The cast gives
    // null for curves without ends of their own.
    auto longer = Handle(Geom_BoundedCurve)::DownCast(BRep_Tool::Curve(edges.front(), first, last)->Copy());
    if (longer.IsNull())
        refuse("the line doesn't go on");
    // Continuity up to the second derivative carries the bend over the joint, so the offset finds
    // no kink there.
    GeomLib::ExtendCurveToPoint(longer, target, asBent, end == End::Last);
    return ownCurve(longer, longer->FirstParameter(), longer->LastParameter());
}

// Takes nested composites apart, since isSpiky asks single pieces for their type. Tiny pieces are
// left out, as they have no dependable direction to offset; the given line is only copied.
void addPieces(ZrGeCompositeCurve3d& outline, const ZrGeCurve3d& line)
{
    if (const auto* const pieces = dynamic_cast<const ZrGeCompositeCurve3d*>(&line))
        for (int i = 0; i < pieces->numCurves(); ++i)
            addPieces(outline, pieces->curveAt(i));
    else if (line.length() > near)
        outline.append(Curve(line.copy()));
}

// How a line leaves its end.
struct Way {
    ZrGePoint3d place;
    ZrGeVector3d ahead, bend; // of length 1; square to that, as long as one by the radius

    Way(const ZrGeCurve3d& line, End end)
    {
        const double at = end == End::Last ? line.interval().upperBound() : line.interval().lowerBound();
        // Dividing by the squared speed makes the second derivative independent of how the line is
        // parametrized.
        const ZrGeVector3d along = line.derivative(at, 1),
                           second = line.derivative(at, 2) / along.lengthSqrd();
        place = line.evalPoint(at);
        // Points out of the line at either end, so at the start it is against the line's
        // direction.
        ahead = along.normal() * (end == End::Last ? 1 : -1);
        // What is left after taking away the part along the line is the curvature. A circle of
        // radius 5 gives a length of 0.2, towards its centre, at both ends alike.
        bend = second - ahead * second.dotProduct(ahead);
    }
};

// Null: it would turn back before.
Curve longerAsBent(const ZrGeCurve3d& line, End end, const ZrGeVector3d& up, double height)
{
    constexpr double mostTurn = 0.5;
    const Way way(line, end);
    // The way along the slope that gains the height: with a rise of 0.6, a height of 3 takes a
    // length of 5.
    const double rise = way.ahead.dotProduct(up), length = height / rise;
    const ZrGePoint3d target = way.place + way.ahead * length;
    if (line.type() == ZrGe::kLineSeg3d)
        return end == End::Last ? lineBetween(line.startPoint(), target)
                                : lineBetween(target, line.endPoint());
    if (line.type() == ZrGe::kCircArc3d)
        return longerArc(static_cast<const ZrGeCircArc3d&>(line), end, up, height);
    // The direction turns by about bend times length, and may lose at most half its rise by that.
    // With a rise of 0.6 and a length of 5 the bend must stay below 0.06. The target leaves the
    // straight line by half the bend times the squared length, as a parabola does.
    return way.bend.length() * length < mostTurn * rise
               ? longerSpline(line, end, pointOf(target + way.bend * (length * length / 2)))
               : nullptr;
}

// Goes on to that height above where it ends: as it is bent, or straight where it would turn back before.
// What leads there almost level ends in an edge as wide as the wall.
Curve longer(const ZrGeCurve3d& line, End end, const ZrGeVector3d& up, double height)
{
    // Sine of the angle to the open side, about 24 degrees. Below that a line would run far
    // sideways before it gained the height, so it is led straight up instead.
    constexpr double level = 0.4;
    if (const auto* const pieces = dynamic_cast<const ZrGeCompositeCurve3d*>(&line)) {
        auto all = std::make_unique<ZrGeCompositeCurve3d>();
        // Only the piece at that end grows; the others are copied in their order.
        const int last = end == End::Last ? pieces->numCurves() - 1 : 0;
        for (int i = 0; i < pieces->numCurves(); ++i)
            addPieces(*all, i == last ? *longer(pieces->curveAt(i), end, up, height) : pieces->curveAt(i));
        return all;
    }
    const Way way(line, end);
    const double rise = way.ahead.dotProduct(up);
    if (rise < near)
        refuse("it leads along the open side, or comes from above");
    if (Curve bent = rise > level ? longerAsBent(line, end, up, height) : nullptr)
        return bent;
    // Dividing by the rise makes both choices gain exactly the height: with a rise of 0.5 and a
    // height of 3, the line goes on for 6.
    const ZrGePoint3d target = way.place + (rise > level ? way.ahead / rise : up) * height;
    auto both = std::make_unique<ZrGeCompositeCurve3d>();
    // Pieces are appended in running order, so at the first end the new one comes before the line
    // and runs towards it.
    if (end == End::First)
        both->append(lineBetween(target, way.place));
    both->append(Curve(line.copy()));
    if (end == End::Last)
        both->append(lineBetween(way.place, target));
    return both;
}

// What goes on towards the axis ends there.
Curve upToAxis(Curve line, End end)
{
    constexpr int halvings = 50;
    double low = line->interval().lowerBound(), high = line->interval().upperBound();
    // Lines that end at the axis or short of it stay as they are.
    if ((end == End::Last ? line->endPoint() : line->startPoint()).x > -near)
        return line;
    const ZrGeInterval whole = line->interval();
    for (int i = 0; i < halvings; ++i) {
        // Halves the range between a place beside the axis and one beyond it. For the last end low
        // is the place beside it, for the first end high. This counts on a single crossing.
        const double middle = std::midpoint(low, high);
        ((line->evalPoint(middle).x > 0) == (end == End::Last) ? low : high) = middle;
    }
    // Keeps the bound with positive x, so the line stops just before the axis and not behind it.
    line->setInterval(end == End::Last ? ZrGeInterval(whole.lowerBound(), low)
                                       : ZrGeInterval(high, whole.upperBound()));
    return line;
}

// Beyond an acute corner with an arc the other side would run on for long.
bool isSpiky(const ZrGeCurve3d& moved, const ZrGeCompositeCurve3d& outline, double distance)
{
    // Two straight sides at 60 degrees put the corner 2 distances away, and pass; below about 47
    // degrees it lies farther than 2.5, and the kinds of its sides decide.
    constexpr double farthest = 2.5; // distances; where two lines meet, a corner is sharp at any angle
    const auto* const pieces = dynamic_cast<const ZrGeCompositeCurve3d*>(&moved);
    const auto isStraight = [&](int side) {
        return outline.curveAt(side % outline.numCurves()).type() == ZrGe::kLineSeg3d;
    };
    for (int i = 0; i < (pieces ? pieces->numCurves() : 0); ++i) {
        const ZrGePoint3d corner = pieces->curveAt(i).endPoint();
        if (outline.distanceTo(corner) <= farthest * std::fabs(distance))
            continue;
        const auto sides = std::views::iota(0, outline.numCurves());
        // Looks for the outline's own corner that this one came from. It is the end of side
        // "nearest" and the start of the next, which for the last side is the first again.
        const int nearest = *std::ranges::min_element(
            sides, {}, [&](int side) { return outline.curveAt(side).endPoint().distanceTo(corner); });
        if (!isStraight(nearest) || !isStraight(nearest + 1))
            return true;
    }
    return false;
}

// To the left, with sharp corners where they may be.
std::vector<Curve> movedOutline(const ZrGeCompositeCurve3d& outline, double distance)
{
    // A negative distance goes to the right, out of the solid. The result may be several loops, or
    // none.
    std::vector<Curve> moved = trimmedOffset(outline, distance, towardsEye, ZrGe::kExtend);
    const auto hasSpike = [&](const Curve& each) { return isSpiky(*each, outline, distance); };
    // One spike is enough to redo the whole outline with rounded corners. The move is needed, as a
    // vector of unique pointers can't be copied.
    return std::ranges::any_of(moved, hasSpike) ? trimmedOffset(outline, distance, towardsEye, ZrGe::kFillet)
                                                : std::move(moved);
}

TopoDS_Face areaIn(const ZrGeCurve3d& loop)
{
    const std::vector<TopoDS_Wire> wires = wiresOf(edgesOf({&loop}));
    // Several wires would leave it open which of them bounds the area.
    if (wires.size() != 1 || !BRep_Tool::IsClosed(wires.front()))
        refuse("the outline isn't closed");
    return BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), wires.front(), true);
}

TopoDS_Shape without(const TopoDS_Shape& area, const TopoDS_Shape& other)
{
    BRepAlgoAPI_Cut cut(area, other);
    return cut.IsDone() ? cut.Shape() : throw Standard_DomainError("the areas don't cross");
}

TopoDS_Shape commonOf(const TopoDS_Shape& area, const TopoDS_Shape& other)
{
    BRepAlgoAPI_Common common(area, other);
    return common.IsDone() ? common.Shape() : throw Standard_DomainError("the areas don't cross");
}

// Of a solid with rooms inside each has a skin of its own.
TopoDS_Shape withOwnSkins(const TopoDS_Shape& solid)
{
    TopTools_ListOfShape skins;
    // Groups faces that hang together by edges. The wall round a closed room gives two groups, the
    // outer skin and that of the room.
    BOPTools_AlgoTools::MakeConnexityBlocks(solid, TopAbs_EDGE, TopAbs_FACE, skins);
    if (skins.Extent() == 1)
        return solid;
    const BRep_Builder builder;
    TopoDS_Solid parted;
    builder.MakeSolid(parted);
    for (const TopoDS_Shape& faces : skins) {
        TopoDS_Shell skin;
        builder.MakeShell(skin);
        for (TopExp_Explorer face(faces, TopAbs_FACE); face.More(); face.Next())
            builder.Add(skin, face.Current());
        // The builder doesn't find out by itself that a shell is closed, so the flag is set by
        // hand.
        skin.Closed(true);
        builder.Add(parted, skin);
    }
    return parted;
}

class TurnedSolid
{
public:
    TurnedSolid(const TopoDS_Shape& body, const std::set<int>& openFaces)
    {
        const std::vector<TopoDS_Face> faces = facesOf(body);
        // Comes first, as lineOf needs the axis and the way to the plane.
        findAxis(faces);
        std::vector<Side> sides;
        // The numbers in openFaces count the faces in the order facesOf gives them, so this order
        // must be the caller's as well.
        for (std::size_t i = 0; i < faces.size(); ++i)
            sides.push_back({lineOf(faces[i]), openFaces.contains(static_cast<int>(i))});
        putInOrder(std::move(sides));
        const double skin = skinOf(body);
        // Windows, notches or other cuts change the skin but not the lines. The body is taken only
        // if the turned outline has the same area, to a millionth.
        if (std::fabs(skinOf(turned(halfSection())) - skin) > near * skin)
            refuse("it was cut");
    }

    TopoDS_Shape withWallsInside(double thickness) const
    {
        // The room is cut from the half section, so its mirrored part beyond the axis takes
        // nothing away. If no room comes back, nothing is cut and the body stays full.
        TopoDS_Shape section = halfSection();
        for (const Curve& room : movedOutline(outlineUpTo(beyond * thickness), thickness))
            section = without(section, areaIn(*room));
        return turned(section);
    }

    TopoDS_Shape withWallsOutside(double thickness) const
    {
        const ZrGeCompositeCurve3d outline = outlineUpTo(beyond * thickness);
        std::vector<TopoDS_Face> areas;
        for (const Curve& each : movedOutline(outline, -thickness))
            areas.push_back(areaIn(*each));
        if (areas.empty())
            refuse("nothing lies round it");
        // The largest area is taken as the outside of the walls, and the others as holes in it.
        std::ranges::sort(areas, std::greater(), [](const TopoDS_Face& area) { return skinOf(area); });
        TopoDS_Shape section = areas.front();
        for (const TopoDS_Face& hole : areas | std::views::drop(1))
            section = without(section, hole);
        // Now the body itself is taken out, with its lids. For a thickness of 2 an open side has
        // its lid 3 above it, and a cap from 3 to 5 remains there until areaBehind cuts it off.
        section = without(section, areaIn(outline));
        // The outline was mirrored, so only the half beside the axis may be turned. A ring wasn't;
        // if its walls reach over the axis, turning would make them overlap.
        if (m_reachesAxis)
            section = commonOf(section, areaBeside({0, 0, 0}, {1, 0, 0}));
        else if (boxOf(section).minPoint().x < 0)
            refuse("no hole would be left in the ring");
        for (const Side& side : m_sides)
            if (side.isOpen)
                section = commonOf(section, areaBehind(side));
        return turned(section);
    }

private:
    // Must be more than 1. The lid moves inwards by one thickness with the rest, and half a
    // thickness is left beyond the open side, so that the cut goes clean through it.
    static constexpr double beyond = 1.5; // thicknesses: there the lid of an open side lies

    void findAxis(const std::vector<TopoDS_Face>& faces)
    {
        const auto isFlat = [](const TopoDS_Face& face) {
            return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane;
        };
        // A plane fixes only the direction of an axis, not its place, so a face that isn't flat
        // has to give it.
        const auto first = std::ranges::find_if_not(faces, isFlat);
        if (first == faces.end())
            refuse("it has flat sides only");
        m_axis = axisOfTurn(*first);
        m_start = turnOf(*first, m_axis).start;
        // Coordinates in this system have x along m_start and y along the axis; z is square to
        // both, and 0 in the section.
        m_toPlane.SetTransformation(
            gp_Ax3(m_axis.Location(), m_start.Crossed(gp_Vec(m_axis.Direction())), m_start));
    }

    Curve lineOf(const TopoDS_Face& face) const
    {
        if (BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane)
            return lineAcross(face);
        const Turn turn = turnOf(face, m_axis);
        if (turn.angle < fullTurn - near)
            refuse("it doesn't go all round");
        gp_Trsf back;
        // The line may stand anywhere round the axis. It is turned to m_start first, then brought
        // into the plane: in the product the right factor acts first.
        back.SetRotation(m_axis, -m_start.AngleWithRef(turn.start, m_axis.Direction()));
        double first = 0, last = 0;
        const Handle(Geom_Curve) line =
            BRep_Tool::Curve(TopoDS::Edge(turn.line.Moved(m_toPlane * back)), first, last);
        Curve own = ownCurve(line, first, last);
        return own ? std::move(own) : throw Standard_DomainError("it has no such line");
    }

    // A disc or a ring: from circle to circle, or from the axis.
    Curve lineAcross(const TopoDS_Face& face) const
    {
        std::vector<ZrGePoint3d> ends;
        for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
            const BRepAdaptor_Curve edge(TopoDS::Edge(each.Current()));
            if (edge.GetType() != GeomAbs_Circle)
                refuse("its side isn't round");
            const gp_Circ circle = edge.Circle().Transformed(m_toPlane);
            const gp_Pnt middle = circle.Location();
            // The circle must have its centre on the Y axis and lie square to it; otherwise radius
            // and height wouldn't describe the side.
            if (std::hypot(middle.X(), middle.Z()) > near ||
                !circle.Axis().Direction().IsParallel(gp::DY(), near))
                refuse("its side lies aslant");
            const ZrGePoint3d end{circle.Radius(), middle.Y(), 0};
            // A circle split into several arcs gives the same end again, and counts once.
            if (ends.empty() || ends.back().distanceTo(end) > near)
                ends.push_back(end);
        }
        if (ends.empty() || ends.size() > 2)
            refuse("its side has more borders");
        // One circle makes a disc: radius 5 at height 2 becomes the line from (0, 2) to (5, 2).
        // Two make a ring, with a line from one radius to the other. putInOrder sees to the
        // direction.
        return lineBetween(ends.size() == 1 ? ZrGePoint3d(0, ends.front().y, 0) : ends.back(), ends.front());
    }

    // One line goes on where the other ends: from axis to axis, or round a ring.
    void putInOrder(std::vector<Side> sides)
    {
        const auto endsAt = [](const ZrGePoint3d& place) {
            return [=](const Side& side) {
                return side.line->startPoint().distanceTo(place) < near ||
                       side.line->endPoint().distanceTo(place) < near;
            };
        };
        // A chain that touches the axis has to begin there. If begun in the middle, it would come
        // to the axis and find no next line. A ring may begin with any side.
        const auto first = std::ranges::find_if(sides, [](const Side& side) {
            return isAtAxis(side.line->startPoint()) || isAtAxis(side.line->endPoint());
        });
        m_reachesAxis = first != sides.end();
        if (m_reachesAxis) {
            std::iter_swap(sides.begin(), first);
            if (!isAtAxis(sides.front().line->startPoint()))
                sides.front().line->reverse();
        }
        m_sides.push_back(std::move(sides.front()));
        sides.erase(sides.begin());
        while (!sides.empty()) {
            const ZrGePoint3d end = m_sides.back().line->endPoint();
            const auto next = std::ranges::find_if(sides, endsAt(end));
            // Lines are left over but none goes on from here, as with a body that already has a
            // room inside.
            if (next == sides.end())
                refuse("it has several outlines");
            // It was found by either of its ends; now it has to start where the last one stopped.
            if (next->line->startPoint().distanceTo(end) >= near)
                next->line->reverse();
            m_sides.push_back(std::move(*next));
            sides.erase(next);
        }
        const ZrGePoint3d start = m_sides.front().line->startPoint(), end = m_sides.back().line->endPoint();
        if (m_reachesAxis ? !isAtAxis(end) : start.distanceTo(end) > near)
            refuse("its outline isn't closed");
        const ZrGeCompositeCurve3d outline = outlineUpTo(0);
        // The sign of the area tells which way round the outline runs. offsets and outwardsOf need
        // the solid at the left, so otherwise both the order of the sides and each line are turned
        // round.
        if (outline.area(0, outline.interval().upperBound(), ZrGePlane()) > 0)
            return;
        std::ranges::reverse(m_sides);
        for (const Side& side : m_sides)
            side.line->reverse();
    }

    // The whole section. Open sides are left out: there the others go on to a lid at that height.
    ZrGeCompositeCurve3d outlineUpTo(double height) const
    {
        std::vector<Curve> lines;
        const std::size_t count = m_sides.size();
        const auto beside = [&](std::size_t side, End end) -> const Side* {
            // At the axis the outline has no neighbour, only its own mirror image. Elsewhere the
            // last side is followed by the first.
            if (m_reachesAxis && side == (end == End::First ? 0 : count - 1))
                return nullptr;
            return &m_sides[(side + (end == End::First ? count - 1 : 1)) % count];
        };
        for (std::size_t i = 0; i < count; ++i) {
            Curve line(m_sides[i].line->copy());
            for (const End end : {End::First, End::Last})
                if (const Side* const other = beside(i, end); height > 0 && other && other->isOpen) {
                    if (m_sides[i].isOpen)
                        refuse("two open sides meet");
                    // The second end works on what the first has made, so a side between two open
                    // ones grows at both.
                    line = longer(*line, end, outwardsOf(*other->line), height);
                    if (m_reachesAxis)
                        line = upToAxis(std::move(line), end);
                }
            lines.push_back(std::move(line));
        }
        // Lids come after the loop above, as they join the lengthened ends of their neighbours. No
        // lid waits for another, since open sides can't meet.
        for (std::size_t i = 0; i < count && height > 0; ++i)
            if (m_sides[i].isOpen)
                lines[i] = lid(i, lines);
        ZrGeCompositeCurve3d outline;
        for (const Curve& line : lines)
            addPieces(outline, *line);
        // Without the other half the axis would count as a side, and the offset would move away
        // from it as from a wall. The lines return in reverse order and direction, so that the
        // outline runs on and closes. They are changed in place, which is why their copies went
        // into the outline before.
        if (m_reachesAxis)
            for (const Curve& line : lines | std::views::reverse) {
                line->transformBy(ZrGeMatrix3d::mirroring(ZrGePoint3d(), ZrGeVector3d(0, 1, 0)));
                line->reverse();
                addPieces(outline, *line);
            }
        return outline;
    }

    Curve lid(std::size_t side, const std::vector<Curve>& lines) const
    {
        const ZrGeCurve3d& open = *m_sides[side].line;
        const std::size_t count = lines.size();
        if (open.type() != ZrGe::kLineSeg3d || count == 1)
            refuse("its open side is bent");
        // These sides touch the axis, so one end of the lid has no neighbour. It is put on the
        // axis, level with the other end; a sloping side would come to a tip there.
        const bool isFirst = m_reachesAxis && side == 0, isLast = m_reachesAxis && side == count - 1;
        if ((isFirst || isLast) && std::fabs(open.startPoint().y - open.endPoint().y) > near)
            refuse("its open side has a tip");
        const ZrGePoint3d from = lines[(side + count - 1) % count]->endPoint(),
                          to = lines[(side + 1) % count]->startPoint();
        return lineBetween(isFirst ? ZrGePoint3d(0, to.y, 0) : from, isLast ? ZrGePoint3d(0, from.y, 0) : to);
    }

    TopoDS_Shape halfSection() const
    {
        ZrGeCompositeCurve3d outline;
        for (const Side& side : m_sides)
            outline.append(Curve(side.line->copy()));
        // Here the axis itself closes the area, as nothing is offset.
        if (m_reachesAxis)
            outline.append(lineBetween(outline.endPoint(), outline.startPoint()));
        return areaIn(outline);
    }

    // All that lies on the side of the line to which that way leads.
    TopoDS_Shape areaBeside(const ZrGePoint3d& place, const ZrGeVector3d& way) const
    {
        const ZrGeBoundBlock3d room = outlineUpTo(0).orthoBoundBlock();
        constexpr double farther = 4;
        // A large rectangle serves as the half plane. Its first side runs through the place,
        // square to the way, and its size grows with the outline and with the distance of the
        // place from it.
        const double reach =
            farther * (room.minPoint().distanceTo(room.maxPoint()) + place.distanceTo(room.minPoint()));
        const ZrGeVector3d along = way.crossProduct(towardsEye) * reach;
        BRepBuilderAPI_MakePolygon border;
        for (const ZrGePoint3d& corner :
             {place - along, place + along, place + along + way * reach, place - along + way * reach})
            border.Add(pointOf(corner));
        border.Close();
        return BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), border.Wire(), true).Shape();
    }

    TopoDS_Shape areaBehind(const Side& open) const
    {
        const ZrGePoint3d place = open.line->startPoint();
        const ZrGeVector3d inwards = -outwardsOf(*open.line);
        for (const Side& side : m_sides)
            for (const double share : {0., 0.25, 0.5, 0.75}) {
                const ZrGeInterval range = side.line->interval();
                const ZrGePoint3d other =
                    side.line->evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share));
                // Cutting along the open side would also take the walls of whatever rises beyond
                // it. Four places on each line are compared with its level.
                if ((other - place).dotProduct(inwards) < -near)
                    refuse("it goes on beyond its open side");
            }
        return areaBeside(place, inwards);
    }

    TopoDS_Shape turned(const TopoDS_Shape& section) const
    {
        const std::vector<TopoDS_Face> areas = facesOf(section);
        // No area means nothing is left to turn, and several would become separate solids.
        if (areas.size() != 1)
            refuse("nothing is left, or it falls apart");
        const TopoDS_Shape solid = BRepPrimAPI_MakeRevol(areas.front(), gp::OY()).Shape();
        // The rooms get their skins before the solid is carried from the plane back to where the
        // body stood.
        return BRepBuilderAPI_Transform(withOwnSkins(solid), m_toPlane.Inverted(), true).Shape();
    }

    gp_Ax1 m_axis;
    gp_Vec m_start; // away from the axis, to the outline
    gp_Trsf m_toPlane;
    // In running order after putInOrder, with the solid at the left.
    std::vector<Side> m_sides;
    bool m_reachesAxis = false;
};
} // namespace

TopoDS_Shape hollowTurned(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness)
{
    const TurnedSolid solid(body, openFaces);
    // Above zero the walls take their room from the body, which keeps its outer size. Below, the
    // body becomes the hollow: -2 puts walls of 2 round it.
    return thickness > 0 ? solid.withWallsInside(thickness) : solid.withWallsOutside(-thickness);
}
} // namespace zr::kernel
