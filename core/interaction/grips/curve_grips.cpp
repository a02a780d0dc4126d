// What the grips of curves and hatches can do besides stretching them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/hatch_patterns.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "geometry/bulges.h"
#include "geometry/matrices.h"
#include "grips/private/GripsOf.h"

using Status = Zorv::ErrorStatus;

using namespace GripWay;

namespace
{
// These are compared with grip indices as they come, so the numbering (0, 1, 2) matters: a line's
// or an arc's grips must be listed in this order.
enum { Start, End, Middle };

class LineGrips : public GripsOf<ZrDbLine>
{
    Ways waysOf(const ZrDbLine&, int grip) const override
    {
        // The middle grip of a line has no ways of its own to choose from; an end can be stretched
        // freely or kept on the line.
        return grip == Middle ? Ways() : Ways{Stretch, Lengthen};
    }
    std::vector<GripMeasure> measure(const ZrDbLine& line, int grip, Way mode) const override
    {
        if (grip == Middle)
            return {};
        // An end is measured from the opposite one, which stays. When lengthening, the measure is
        // also bound to the line, so a typed size cannot turn it.
        return {{.from = grip == Start ? line.endPoint() : line.startPoint(), .isOnLine = mode == Lengthen}};
    }
    // The way is not looked at, since Lengthen is the one that waysOf offers besides Stretch.
    Status move(ZrDbLine& line, const ZrDbGripData& grip, Way, const ZrGeVector3d& way) const override
    {
        const ZrGeVector3d along = (line.endPoint() - line.startPoint()).normal();
        // The part of the drag that runs along the line is kept and the rest dropped. With a line
        // from (0, 0) to (10, 0) whose end is dragged by (3, 4), the dot product is 3 and the end
        // lands on (13, 0).
        const ZrGeVector3d offset = along * along.dotProduct(way);
        return grip.index == Start ? line.setStartPoint(line.startPoint() + offset)
                                   : line.setEndPoint(line.endPoint() + offset);
    }
};

// Of an arc that turns about the normal from start to end, which stay.
GripMeasure radiusBetweenEnds(const ZrGePoint3d& start, const ZrGePoint3d& end, const ZrGePoint3d& centre,
                              const ZrGeVector3d& normal, bool isMajor)
{
    const ZrGePoint3d chord = start + (end - start) / 2; // its middle
    const double half = start.distanceTo(end) / 2;
    // Seen along the chord from start to end, an arc that turns about the normal lies on this side
    // whether it is minor or major. Start and end must therefore come in turning order;
    // measuresOfSegment swaps them where needed.
    const ZrGeVector3d across = (end - start).crossProduct(normal).normal(); // towards the arc
    // Both lambdas capture by value because they are handed back in the measure and called after
    // this function has returned.
    const auto centreFor = [=](const ZrGePoint3d& middle) {
        ZrGeCircArc3d through;
        // Three points in a row have no circle through them; the centre from before the drag then
        // stands in.
        return through.set(start, middle, end) ? through.center() : centre;
    };
    const auto middleFor = [=](double radius) {
        if (radius < half)
            return start; // no arc goes there: it is refused
        // The height of the major arc over its chord. The two heights multiply to half * half, so
        // the minor one comes from a division, which keeps its digits where the radius is much
        // larger than the chord. With half 3 and radius 5, high is 5 + 4 = 9 and the minor height
        // is 9 / 9 = 1.
        const double high = radius + std::sqrt(radius * radius - half * half);
        return chord + across * (isMajor ? high : half * half / high);
    };
    return {.from = centre, .isRadius = true, .fromFor = centreFor, .gripFor = middleFor};
}

// The centre stays, but for stretching: then the ends do.
class ArcGrips : public GripsOf<ZrDbArc>
{
    Ways waysOf(const ZrDbArc&, int grip) const override
    {
        // Indices beyond Middle get no ways. The middle can change the radius about the fixed
        // centre, while the ends can run along the circle.
        return grip > Middle ? Ways() : Ways{Stretch, grip == Middle ? Radius : Lengthen};
    }
    std::vector<GripMeasure> measure(const ZrDbArc& arc, int grip, Way mode) const override
    {
        // An end has a measure while it is lengthened but none while it is stretched.
        if (grip != Middle)
            return mode == Lengthen ? std::vector{lengthFrom(arc, grip)} : std::vector<GripMeasure>();
        // Stretching the middle keeps both ends and moves the centre, so the radius has to be
        // worked out from the chord. A sweep beyond half a turn picks the higher of the two arcs
        // that have the same radius.
        if (mode == Stretch) {
            ZrGePoint3d start, end;
            arc.getStartPoint(start);
            arc.getEndPoint(end);
            return {radiusBetweenEnds(start, end, arc.center(), arc.normal(),
                                      arc.sweepAngle() > std::numbers::pi)};
        }
        return {{.from = arc.center(), .isRadius = true}};
    }
    Status move(ZrDbArc& arc, const ZrDbGripData& grip, Way, const ZrGeVector3d& way) const override
    {
        // The angle at which the grip sits now, in the plane of the arc; the middle is half a
        // sweep on from the start.
        const double angle = grip.index == Start ? arc.startAngle()
                             : grip.index == End ? arc.endAngle()
                                                 : arc.startAngle() + arc.sweepAngle() / 2;
        // After the next line, arm leads from the centre to the new place of the grip, in plane
        // coordinates. With radius 5, an end at angle 0 and a drag of (0, 5), it is (5, 5), so the
        // end angle becomes 45 degrees. A middle at 90 degrees that is dragged by (0, 2) gives the
        // radius 7.
        ZrGeVector3d arm = ZrGeMatrix3d::worldToPlane(arc.normal()) * way;
        arm += ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * arc.radius();
        const double length = std::hypot(arm.x, arm.y);
        // On the centre itself there is neither a direction for an end nor a radius for the
        // middle. This also catches the centre that lengthFrom returns for lengths that no arc can
        // have.
        if (length < ZrGeContext::gTol.equalPoint())
            return Zorv::eBadArgument;
        return grip.index == Middle  ? arc.setRadius(length)
               : grip.index == Start ? arc.setStartAngle(std::atan2(arm.y, arm.x))
                                     : arc.setEndAngle(std::atan2(arm.y, arm.x));
    }

    // On its circle, up to the other end.
    static GripMeasure lengthFrom(const ZrDbArc& arc, int grip)
    {
        constexpr double round = 2 * std::numbers::pi;
        ZrGePoint3d held, other;
        // The two calls fill held with the end that is dragged and other with the one that stays,
        // whichever grip it is.
        arc.getStartPoint(grip == Start ? held : other);
        arc.getEndPoint(grip == Start ? other : held);
        const ZrGePoint3d centre = arc.center();
        const double radius = arc.radius(), sweep = arc.sweepAngle();
        // Turning about this axis makes the arc longer at the dragged end: the end runs on with
        // the arc, the start runs against it. Growth is thus positive for a longer arc at both
        // ends.
        const ZrGeVector3d onwards = grip == Start ? -arc.normal() : arc.normal(); // it turns about this
        const auto growthFor = [=](const ZrGePoint3d& place) {
            const ZrGeVector3d from = other - centre, arm = place - centre;
            // The angle from the fixed end to the pointer, counted in the direction of growth. As
            // atan2 gives negative values past half a turn, a full turn is added to those. With
            // radius 10 and a quarter arc from (10, 0), an end dragged to (0, -10) gives -90
            // degrees, thus 270, and the growth is 15 pi - 5 pi, about 31.4.
            const double angle = std::atan2(arm.dotProduct(onwards.crossProduct(from)), arm.dotProduct(from));
            return (angle < 0 ? angle + round : angle) * radius - sweep * radius;
        };
        const auto gripFor = [=](double growth) {
            const double turn = growth / radius;
            // The new sweep must stay strictly between nothing and a full turn.
            if (sweep + turn <= 0 || sweep + turn >= round)
                return centre; // no arc is as long: it is refused
            // What a lambda captures by value is const in it, and rotateBy changes the point it is
            // called on, so a copy is turned.
            ZrGePoint3d place = held;
            return place.rotateBy(turn, onwards, centre);
        };
        return {.from = centre, .gripFor = gripFor, .growthFor = growthFor};
    }
};

// The grips of circles and ellipses: the centre comes first. Those of ellipses keep to their axes.
template <class Entity> class RoundGrips : public GripsOf<Entity>
{
    Ways waysOf(const Entity&, int) const override { return {}; }
    std::vector<GripMeasure> measure(const Entity& entity, int grip, Way) const override
    {
        constexpr int lastQuadrant = 4;
        // Index 0 is the centre, which has no radius to measure; 1 to 4 are the quadrants.
        if (grip < 1 || grip > lastQuadrant)
            return {};
        return {{entity.center(), true, std::is_same_v<Entity, ZrDbEllipse>}};
    }
    Status move(Entity&, const ZrDbGripData&, Way, const ZrGeVector3d&) const override
    {
        // Since waysOf offers nothing here, there is no way that this could carry out.
        return Zorv::eNotApplicable;
    }
};

// Vertices come first among the grips, and segment i has the index count + i. The methods below
// tell the two apart by comparing the index with the number of vertices.
class PolylineGrips : public GripsOf<ZrDbPolyline>
{
    Ways waysOf(const ZrDbPolyline& line, int grip) const override
    {
        const int count = static_cast<int>(line.numVerts());
        // Removing a vertex is offered from three on, so that two are left.
        if (grip < count)
            return count > 2 ? Ways{Stretch, AddVertex, RemoveVertex} : Ways{Stretch, AddVertex};
        const bool isBent = line.segType(static_cast<unsigned>(grip - count)) == ZrDbPolyline::kCurved;
        return {Stretch, AddVertex, isBent ? MakeLine : MakeArc};
    }

    bool isExtra(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        return grip.index >= static_cast<int>(ZrDbPolyline::cast(&entity)->numVerts());
    }
    std::vector<GripMeasure> measure(const ZrDbPolyline& line, int grip, Way mode) const override
    {
        std::vector<GripMeasure> measures;
        const int count = static_cast<int>(line.numVerts());
        if (grip >= count && mode == Stretch)
            return measuresOfSegment(line, static_cast<unsigned>(grip - count));
        // What remains without a measure: a segment that is given a vertex or another shape, and a
        // vertex that is to be removed.
        if (grip >= count || (mode != Stretch && mode != AddVertex))
            return measures;
        if (mode == AddVertex) { // a new piece begins here
            ZrGePoint3d point;
            line.getPointAt(static_cast<unsigned>(grip), point);
            return {{point}};
        }
        // A stretched vertex is measured against its neighbours, one on each side, provided that
        // the segment between them is straight.
        for (const int step : {-1, 1}) {
            // A closed polyline wraps round: with 4 vertices, grip 0 has the neighbours 3 and 1.
            // An open one yields -1 or count at its ends, which the test below drops. It also
            // drops a neighbour that is the vertex itself, as with a single closed vertex.
            const int other = line.isClosed() ? (grip + step + count) % count : grip + step;
            // A segment bears the number of the vertex it starts from, so the one leading to this
            // grip is numbered after the neighbour before it.
            const int segment = step < 0 ? other : grip;
            ZrGePoint3d point;
            if (other >= 0 && other < count && other != grip &&
                line.segType(static_cast<unsigned>(segment)) == ZrDbPolyline::kStraight &&
                line.getPointAt(static_cast<unsigned>(other), point) == Zorv::eOk)
                measures.push_back({point});
        }
        return measures;
    }
    Status move(ZrDbPolyline& line, const ZrDbGripData& grip, Way mode,
                const ZrGeVector3d& way) const override
    {
        const unsigned count = line.numVerts(), number = static_cast<unsigned>(grip.index);
        // Removal needs no place, so it comes before the drag is turned into plane coordinates.
        if (mode == RemoveVertex)
            return line.removeVertexAt(number);
        const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(line.normal()) * way;
        const ZrGeVector2d offset(inPlane.x, inPlane.y);
        if (number >= count)
            return changeSegment(line, number - count, mode, offset);
        ZrGePoint2d point;
        line.getPointAt(number, point);
        // At the start of an open polyline the new vertex goes in front and lengthens it. At other
        // vertices it goes behind, which at the last one lengthens the far end.
        if (number == 0 && !line.isClosed())
            return addVertex(line, 0, point + offset);
        double bulge = 0; // an arc goes on from the new vertex
        // The bulge must be read before it is cleared. If vertex A carries 0.5 towards B, the
        // piece from A to the new vertex becomes straight and the new vertex carries 0.5 on to B.
        line.getBulgeAt(number, bulge);
        line.setBulgeAt(number, 0);
        return addVertex(line, number + 1, point + offset, bulge);
    }

    static std::vector<GripMeasure> measuresOfSegment(const ZrDbPolyline& line, unsigned segment)
    {
        ZrGeCircArc3d arc;
        double bulge = 0;
        ZrGePoint3d from, to;
        if (line.segType(segment) != ZrDbPolyline::kCurved || line.getArcSegAt(segment, arc) != Zorv::eOk)
            return {};
        line.getBulgeAt(segment, bulge);
        line.getPointAt(segment, from);
        // The segment that closes the polyline ends at vertex 0, hence the remainder.
        line.getPointAt((segment + 1) % line.numVerts(), to);
        // A negative bulge turns against the normal. With its ends swapped, the same arc turns
        // about the normal, as radiusBetweenEnds needs it. A bulge of 1 is half a circle, so a
        // larger one means the major arc.
        if (bulge < 0)
            std::swap(from, to);
        return {radiusBetweenEnds(from, to, arc.center(), line.normal(), std::fabs(bulge) > 1)};
    }

    static Status addVertex(ZrDbPolyline& line, unsigned before, const ZrGePoint2d& point, double bulge = 0)
    {
        double width = 0, end = 0;
        // The new piece goes on at the width with which the piece before it ends: after one that
        // widens from 2 to 4, it is 4 throughout. In front of vertex 0 there is no piece, so the
        // first one lends its end width.
        line.getWidthsAt(before ? before - 1 : 0, width, end);
        return line.addVertexAt(before, point, bulge, end, end);
    }

    static Status changeSegment(ZrDbPolyline& line, unsigned segment, Way mode, const ZrGeVector2d& offset)
    {
        if (mode == MakeLine)
            return line.setBulgeAt(segment, 0);
        const unsigned next = (segment + 1) % line.numVerts();
        ZrGePoint2d from, to;
        line.getPointAt(segment, from);
        line.getPointAt(next, to);
        const ZrGeVector2d chord = to - from;
        const double length = chord.length();
        // Without a chord there is no direction for the side below, and its length is a divisor
        // there.
        if (length < ZrGeContext::gTol.equalPoint())
            return Zorv::eBadArgument;
        if (mode == MakeArc) {
            // The grip of a straight segment is the middle of its chord, so this is where it has
            // been dragged. No bulge comes back if no arc leads through that place.
            const std::optional<double> through = bulgeThrough(from, from + chord / 2 + offset, to);
            return through ? line.setBulgeAt(segment, *through) : Zorv::eBadArgument;
        }
        // A unit vector towards the side on which an arc of positive bulge lies. A negative bulge
        // turns the height below to the other side by its sign.
        const ZrGeVector2d side = -chord.perpVector() / length;
        double bulge = 0;
        line.getBulgeAt(segment, bulge);
        // Each half of an arc turns half as far.
        const double half = std::tan(std::atan(bulge) / 2);
        line.setBulgeAt(segment, half);
        // The height of an arc is bulge * length / 2. From (0, 0) to (10, 0) with bulge 1, the
        // middle is (5, -5), and each half is a quarter circle with bulge tan(22.5 degrees), about
        // 0.414. For the closing segment the new index equals the number of vertices, so the
        // vertex is appended.
        return addVertex(line, segment + 1, from + chord / 2 + side * (bulge * length / 2) + offset, half);
    }
};

// Fit points come first, then control points.
class SplineGrips : public GripsOf<ZrDbSpline>
{
    Ways waysOf(const ZrDbSpline& spline, int grip) const override
    {
        const int fitPoints = spline.fitPointCount();
        if (grip < fitPoints)
            return fitPoints > 2 ? Ways{Stretch, AddVertex, RemoveVertex} : Ways{Stretch, AddVertex};
        // A spline needs one control point more than its degree: a cubic with 5 can lose one, with
        // 4 it cannot. None can be added here.
        return spline.numControlPoints() > spline.degree() + 1 ? Ways{Stretch, RemoveVertex} : Ways();
    }
    Status move(ZrDbSpline& spline, const ZrDbGripData& grip, Way mode,
                const ZrGeVector3d& way) const override
    {
        const int fitPoints = spline.fitPointCount(), number = grip.index;
        // The mode need not be looked at: a control point has no way but removal besides being
        // stretched.
        if (number >= fitPoints)
            return spline.removeControlPointAt(number - fitPoints);
        if (mode == RemoveVertex)
            return spline.removeFitPointAt(number);
        ZrGePoint3d point;
        const Status status = spline.getFitPoint(number, point);
        // As with polylines, the first point gets the new one in front of it and the others get it
        // behind. The new point starts from the place of its neighbour plus the drag.
        return status == Zorv::eOk ? spline.insertFitPointAt(number ? number + 1 : 0, point + way) : status;
    }
};

class HelixGrips : public GripsOf<ZrDbHelix>
{
    Ways waysOf(const ZrDbHelix&, int) const override { return {}; }
    std::vector<GripMeasure> measure(const ZrDbHelix& helix, int grip, Way) const override
    {
        const HelixShape& shape = helix.shape();
        switch (grip) {
        case ZrDbHelix::StartGrip: return {{shape.base, true, true}};
        case ZrDbHelix::EndGrip: return {{shape.top(), true, true}};
        case ZrDbHelix::TopGrip: return {{.from = shape.base, .isOnLine = true}};
        case ZrDbHelix::TurnGrip:
            // One turn height below the point after a turn, so the distance to the grip is the
            // height of that turn.
            return {{.from = shape.afterATurn() - shape.axis * shape.turnHeight(), .isOnLine = true}};
        default: return {};
        }
    }
    Status move(ZrDbHelix&, const ZrDbGripData&, Way, const ZrGeVector3d&) const override
    {
        return Zorv::eNotApplicable;
    }
};

// Its first grip, in the middle, has to do with the pattern.
class HatchGrips : public GripsOf<ZrDbHatch>
{
    Ways waysOf(const ZrDbHatch& hatch, int grip) const override
    {
        // A solid fill without a gradient has no pattern that could be turned, scaled or shifted.
        if (grip != 0 || (hatch.isSolidFill() && !hatch.isGradient()))
            return {};
        return hatch.isGradient() ? Ways{Stretch, HatchAngle}
                                  : Ways{Stretch, HatchOrigin, HatchAngle, HatchScale};
    }
    Status move(ZrDbHatch& hatch, const ZrDbGripData& grip, Way mode, const ZrGeVector3d& way) const override
    {
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
        // One drag serves three purposes: its direction is the angle, its length is the scale, and
        // its end is the origin. A drag of (1, 1) means 45 degrees, and one that is 2.5 long sets
        // the scale 2.5, not 2.5 times the old one. GripEditor::sampleValue packs typed angles and
        // lengths into a vector to suit this.
        const ZrGeVector3d inPlane = toPlane * way;
        const ZrGePoint3d place = toPlane * (grip.point + way);
        const double angle = std::atan2(inPlane.y, inPlane.x);
        if (hatch.isGradient())
            return hatch.setGradientAngle(angle);
        // It has to be taken ahead of the setters, as movePattern needs the placing from before
        // the change.
        const zr::PatternPlace before = zr::placeOf(hatch);
        const Status status = mode == HatchOrigin  ? hatch.setOriginPoint(place.x, place.y)
                              : mode == HatchAngle ? hatch.setPatternAngle(angle)
                                                   : hatch.setPatternScale(inPlane.length());
        return status == Zorv::eOk ? zr::movePattern(hatch, before) : status;
    }
};

// The classes above add no fields, so one const object can serve all entities of its kind.
const LineGrips lineGrips;
const ArcGrips arcGrips;
const RoundGrips<ZrDbCircle> circleGrips;
const RoundGrips<ZrDbEllipse> ellipseGrips;
const PolylineGrips polylineGrips;
const SplineGrips splineGrips;
const HelixGrips helixGrips;
const HatchGrips hatchGrips;
} // namespace
