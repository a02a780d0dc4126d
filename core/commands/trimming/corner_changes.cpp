// What comes of the objects that a corner lies between, as FILLET and CHAMFER make it.
#include <array>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/object_copies.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "geometry/bulges.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "notices/succession.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "reporting/command_telemetry.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/CommandSourceObject.h"
#include "trimming/message_names.h"
#include "trimming/private/corner_changes.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/PolylineShape.h"
#include "viewports/ZrViewport.h"

namespace
{
CornerOutcome refused(FailureText why)
{
    return {why, {}, {}};
}

// --- What is drawn between two objects looks as they do, and as new objects where they differ.

constexpr double sameScale = 1e-6;

// The id counts only where the style is named by id. Otherwise it is left null, so that two
// entities with the same type compare equal whatever id the call filled in.
std::pair<ZrDb::PlotStyleNameType, ZrDbObjectId> plotStyleIn(const ZrDbEntity& entity)
{
    ZrDbObjectId style;
    const ZrDb::PlotStyleNameType type = entity.getPlotStyleNameId(style);
    return {type, type == ZrDb::kPlotStyleById ? style : ZrDbObjectId()};
}

// Starts from what a new object would get, takes over the look of the first object, and then puts
// back each property in which the two differ.
void lookLikeBoth(ZrDbEntity& made, const ZrDbEntity& first, const ZrDbEntity& second)
{
    made.setDatabaseDefaults(curDwg);
    // These have to be read before setPropertiesFrom, which overwrites them with those of the
    // first object.
    const ZrDb::LineWeight usualWeight = made.lineWeight();
    const ZrCmTransparency usualTransparency = made.transparency();
    const auto [usualType, usualStyle] = plotStyleIn(made);
    made.setPropertiesFrom(&first);
    if (first.lineWeight() != second.lineWeight())
        made.setLineWeight(usualWeight);
    if (first.transparency() != second.transparency())
        made.setTransparency(usualTransparency);
    // On different layers the plot style goes back to the usual one even where both objects have
    // the same.
    if (first.layerId() != second.layerId() || plotStyleIn(first) != plotStyleIn(second))
        made.setPlotStyleName(usualType, usualStyle);
    // On different layers colour, linetype and scale come from the current settings even if both
    // objects agree in them, so the comparisons below are skipped. Weight and transparency were
    // settled above and stay where they agree.
    if (first.layerId() != second.layerId()) {
        made.setLayer(curDwg->clayer());
        made.setColor(curDwg->cecolor());
        made.setLinetype(curDwg->celtype());
        made.setLinetypeScale(1);
        return;
    }
    if (!(first.color() == second.color()))
        made.setColor(curDwg->cecolor());
    if (first.linetypeId() != second.linetypeId())
        made.setLinetype(curDwg->celtype());
    if (std::abs(first.linetypeScale() - second.linetypeScale()) >= sameScale)
        made.setLinetypeScale(1);
}

// Kinds other than these three count as flat and give 0.
double thicknessOf(const ZrDbEntity& entity)
{
    const auto* const line = ZrDbLine::cast(&entity);
    const auto* const arc = ZrDbArc::cast(&entity);
    const auto* const polyline = ZrDbPolyline::cast(&entity);
    return line ? line->thickness() : arc ? arc->thickness() : polyline ? polyline->thickness() : 0;
}

// Null if the corner has nothing between its sides, which callers must expect. The look comes from
// both objects, but the thickness from the second one alone.
std::unique_ptr<ZrDbCurve> between(const Corner& corner, const ZrDbEntity& first, const ZrDbEntity& second)
{
    std::unique_ptr<ZrDbCurve> made = corner.between();
    if (!made)
        return nullptr;
    lookLikeBoth(*made, first, second);
    if (auto* const arc = ZrDbArc::cast(made.get()))
        arc->setThickness(thicknessOf(second));
    else if (auto* const line = ZrDbLine::cast(made.get()))
        line->setThickness(thicknessOf(second));
    return made;
}

// --- One corner

// An old polyline, which is only turned into a light one when the corner is made, is a light one for
// previews.
std::unique_ptr<ZrDbCurve> lightCopyOf(ZrDbObjectId id)
{
    std::unique_ptr<ZrDbCurve> curve = copyOf<ZrDbCurve>(id);
    const auto* const old = ZrDb2dPolyline::cast(curve.get());
    // Polylines with a fitted or splined form stay old ones. Picked::polyline() is null for them,
    // so they are handled as ordinary curves.
    return old && old->polyType() == ZrDb2dPolyline::kNoFit ? old->drawnPolyline() : std::move(curve);
}

// Empty for a sharp corner. An arc has its own middle; a straight cut has the one halfway between
// its ends: from (0,0) to (4,2) that is (2,1).
std::optional<ZrGePoint3d> middleOf(const Corner& corner)
{
    if (corner.isSharp())
        return {};
    return corner.radius > 0 ? corner.middle : corner.ends[0] + (corner.ends[1] - corner.ends[0]) / 2;
}

// Who picks the end of a curve means what leads there: from the corner itself nothing tells the way.
ZrGePoint3d keptOf(const ZrDbCurve& curve, const ZrGePoint3d& picked)
{
    constexpr double little = 1e-3; // of the curve
    ZrGePoint3d start, end, kept = picked;
    double from = 0, to = 0;
    // A closed curve has no end to step back from, and one whose ends or range can't be read gives
    // nothing to reckon with: the pick stays as it is.
    if (curve.isClosed() || curve.getStartPoint(start) != Zorv::eOk || curve.getEndPoint(end) != Zorv::eOk ||
        curve.paramRange(from, to) != Zorv::eOk)
        return picked;
    // Steps a thousandth of the parameter range inwards: with a range of 0 to 10, a pick at the
    // start becomes the point at 0.01 and one at the end the point at 9.99.
    if (zr::isSamePlace(picked, start))
        curve.pointAt(from + (to - from) * little, kept);
    else if (zr::isSamePlace(picked, end))
        curve.pointAt(to - (to - from) * little, kept);
    return kept;
}

// True if there is a corner, something is left of both sides, and both picks still lie on what is
// left, within 1e-6. A side without a remaining curve counts as lost.
bool keepsPicks(const CornerAnswer& answer, const CornerSide (&sides)[2])
{
    constexpr double onCurve = 1e-6;
    for (int i = 0; i < 2; ++i) {
        ZrGePoint3d closest;
        if (!answer.corner || !answer.corner->curves[i] ||
            answer.corner->curves[i]->getClosestPointTo(sides[i].near, closest) != Zorv::eOk ||
            closest.distanceTo(sides[i].near) > onCurve)
            return false;
    }
    return true;
}

// Where both curves end, if what was picked stays there.
std::optional<CornerAnswer> cornerAtSharedEnd(const CornerSide (&sides)[2], const CornerStyle& style)
{
    // Indexed by side, then by start (0) and end (1). A closed curve on either side rules this
    // attempt out.
    ZrGePoint3d ends[2][2];
    for (int i = 0; i < 2; ++i)
        if (sides[i].curve->isClosed() || sides[i].curve->getStartPoint(ends[i][0]) != Zorv::eOk ||
            sides[i].curve->getEndPoint(ends[i][1]) != Zorv::eOk)
            return {};
    for (const int a : {0, 1})
        for (const int b : {0, 1}) {
            if (!zr::isSamePlace(ends[0][a], ends[1][b]))
                continue;
            // The far end of each curve, 1 - a and 1 - b, is named as the part to keep, and the
            // shared end as the place of the corner.
            CornerAnswer shared = style.make({sides[0].curve, ends[0][1 - a], ends[0][a], true},
                                             {sides[1].curve, ends[1][1 - b], ends[1][b], true});
            // Tested against the picks themselves and not against the ends passed to make. Curves
            // that meet at both ends, such as two halves of a circle, get a second try at their
            // other meeting point.
            if (keepsPicks(shared, sides))
                return shared;
        }
    return {};
}

// At the crossing where a sharp corner would lie, if what was picked stays there.
std::optional<CornerAnswer> cornerAtCrossing(const CornerSide (&sides)[2], const CornerStyle& style)
{
    // Radius 0 whatever the style is: this merely finds the crossing. The corner that is handed
    // back is made by the style further down.
    const CornerAnswer sharp = roundCorner(sides[0], sides[1], 0);
    if (!sharp.corner)
        return {};
    CornerSide behind[] = {sides[0], sides[1]};
    // What is kept now lies just behind the crossing, a thousandth into the remaining curve, which
    // steers the style to this crossing rather than another. A side with nothing left, or a closed
    // one, keeps its old point.
    for (int i = 0; i < 2; ++i)
        if (const auto& left = sharp.corner->curves[i]; left && !left->isClosed())
            behind[i].kept = keptOf(*left, sharp.corner->ends[i]);
    CornerAnswer answer = style.make(behind[0], behind[1]);
    return keepsPicks(answer, sides) ? std::optional(std::move(answer)) : std::nullopt;
}

// Bent curves may cross once more before the picks. These lie on the other side then, and a corner there
// would cut off what was picked.
CornerAnswer cornerBetween(const CornerSide& first, const CornerSide& second, const CornerStyle& style)
{
    CornerAnswer answer = style.make(first, second);
    const CornerSide sides[] = {first, second};
    if (keepsPicks(answer, sides))
        return answer;
    // Tried in this order, and the first answer that keeps both picks wins.
    for (const auto& elsewhere : {cornerAtSharedEnd, cornerAtCrossing})
        if (auto kept = elsewhere(sides, style))
            return std::move(*kept);
    // Nothing kept both picks, so the first answer stands, with its corner or its reason for
    // refusing.
    return answer;
}

// One picked object, with a copy of its curve to reckon with, so that working out a corner leaves
// the drawing alone. The curve is null if the object is none; cornerOf refuses it then.
struct Picked {
    Picked(const EntityPick& pick) : id(pick.entry.entity), curve(lightCopyOf(id)), isNamed(!pick.place)
    {
        // An object that was named has no place. The origin stands in until findEndTowards chooses
        // an end.
        const ZrGePoint3d point = pick.place ? inWorld(*pick.place) : ZrGePoint3d();
        place = point;
        // The pick is brought onto the curve along the view direction, since on the screen it may
        // cover the curve without touching it in space.
        if (curve)
            curve->getClosestPointTo(point, GetCurVP()->settings().view.direction, place);
    }

    // The corner lies at that end of a line that is named which is nearer to the other one, and the rest of
    // it stays. False: both are as near.
    bool findEndTowards(const Picked& other)
    {
        ZrGePoint3d ends[2];
        // Objects picked by a place need no choice of end. A missing curve isn't reported here but
        // left to cornerOf.
        if (!isNamed || !curve || !other.curve)
            return true;
        if (curve->getStartPoint(ends[0]) != Zorv::eOk || curve->getEndPoint(ends[1]) != Zorv::eOk)
            return false;
        // First measured to the other curve as it is, then to its extension. A line from (0,0) to
        // (10,0) has both ends 7.07 from a line from (5,5) to (6,7). To the extended one they are
        // 2.24 and 6.71 away, so the corner goes to (0,0).
        for (const bool extends : {false, true}) {
            double off[2];
            for (int i = 0; i < 2; ++i) {
                ZrGePoint3d there = ends[i];
                other.curve->getClosestPointTo(ends[i], there, extends);
                off[i] = there.distanceTo(ends[i]);
            }
            // A difference within rounding would choose an end by chance, so it counts as none.
            if (std::abs(off[0] - off[1]) > 4 * zr::roundingAt(ends[0])) {
                // The comparisons serve as indices: with distances 5 and 2, the place is ends[1]
                // and ends[0] is kept.
                place = ends[off[1] < off[0]];
                kept = ends[off[0] < off[1]];
                return true;
            }
        }
        return false;
    }

    // The part may be the whole curve or one segment of a polyline. An end chosen by
    // findEndTowards goes before what the pick itself tells.
    CornerSide sideOf(const ZrDbCurve& part) const
    {
        return {&part, kept ? *kept : keptOf(part, place), place};
    }
    const ZrDbPolyline* polyline() const { return ZrDbPolyline::cast(curve.get()); }

    // Must stay declared before the curve, which is copied by this id while the members are
    // initialized.
    ZrDbObjectId id;
    std::unique_ptr<ZrDbCurve> curve;
    const bool isNamed;
    ZrGePoint3d place;                 // on it
    std::optional<ZrGePoint3d> kept{}; // else what leads to the place
};

// The polyline with other vertices.
CornerOutcome::Change changed(const Picked& picked, const PolylineShape& shape)
{
    // The cast needs a pick whose curve is a light polyline; the callers here see to that. The
    // pick's own curve stays unchanged.
    auto polyline = copyOf(*picked.curve);
    shape.writeTo(static_cast<ZrDbPolyline&>(*polyline));
    return {picked.id, std::move(polyline)};
}

// Cuts the shape at the corner, and turns it so that it ends there, or begins. `left` is what stays of the
// cut segment. True: the shape runs the other way now.
bool leadToCorner(PolylineShape& shape, int segment, const ZrDbCurve& left, const ZrGePoint3d& corner,
                  bool endsThere)
{
    ZrGePoint3d start, end;
    left.getStartPoint(start);
    left.getEndPoint(end);
    const ZrGePoint3d first = shape.placeOf(segment);
    // Both ends are tested, so it doesn't matter which way the remaining curve runs. If the corner
    // lies on the segment's first vertex, touching that vertex proves nothing, and the part behind
    // the corner is the one that stays.
    const bool keepsStart =
        (zr::isSamePlace(start, first) || zr::isSamePlace(end, first)) && !zr::isSamePlace(corner, first);
    shape.cutAt(segment, corner, keepsStart);
    // With its start kept, the shape runs up to the corner; otherwise it sets out from there. It
    // needs turning just when that isn't what was asked for.
    if (keepsStart == endsThere)
        return false;
    shape.reverse();
    return true;
}

// What a corner ends of a picked curve: of a polyline the segment, and what lies behind it.
class CornerPart
{
public:
    // Of a polyline the segment at the pick takes part in the corner, while the shape remembers
    // the rest. Other curves take part as a whole.
    explicit CornerPart(const Picked& picked) : m_picked(picked)
    {
        if (!picked.polyline())
            return;
        m_shape.emplace(*picked.polyline());
        m_index = m_shape->segmentAt(picked.place);
        m_segment = m_shape->segment(m_index);
    }
    const ZrDbCurve& curve() const { return m_segment ? *m_segment : *m_picked.curve; }
    CornerSide side() const { return m_picked.sideOf(curve()); }

    CornerOutcome::Change endedAt(const ZrGePoint3d& corner, std::unique_ptr<ZrDbCurve> left)
    {
        // Without a segment the remaining curve is already the complete new form of the object.
        if (!m_segment)
            return {m_picked.id, std::move(left)};
        // A polyline that was turned to end at the corner is turned back, so that its vertices
        // keep their old direction.
        if (leadToCorner(*m_shape, m_index, *left, corner, true))
            m_shape->reverse();
        return changed(m_picked, *m_shape);
    }

private:
    // Only a reference: the pick has to outlive this object.
    const Picked& m_picked;
    std::optional<PolylineShape> m_shape;
    int m_index = 0;
    std::unique_ptr<ZrDbCurve> m_segment; // none: it isn't a polyline
};

// Both objects stay separate, with the corner as a third one between them, if there is anything to
// draw.
CornerOutcome joinCurves(const Picked& first, const Picked& second, const CornerStyle& style, bool trims)
{
    CornerPart parts[] = {CornerPart(first), CornerPart(second)};
    CornerAnswer answer = cornerBetween(parts[0].side(), parts[1].side(), style);
    if (!answer.corner)
        return refused(answer.refusal);
    Corner& corner = *answer.corner;
    CornerOutcome outcome;
    // Closed curves stay whole, as there is no end that could move to the corner. A side without a
    // remaining curve isn't changed either.
    for (int i = 0; trims && i < 2; ++i)
        if (corner.curves[i] && !parts[i].curve().isClosed())
            outcome.changes.push_back(parts[i].endedAt(corner.ends[i], std::move(corner.curves[i])));
    outcome.between = between(corner, *first.curve, *second.curve);
    outcome.place = middleOf(corner);
    return outcome;
}

bool fitsInPolyline(const ZrDbCurve& curve)
{
    return ZrDbPolyline::cast(&curve) || ZrDbLine::cast(&curve) || ZrDbArc::cast(&curve);
}

// Joined to the polyline, what sticks out of its plane would be laid flat.
bool liesInPlaneOf(const ZrDbPolyline& polyline, const ZrDbCurve& curve)
{
    constexpr double tolerance = 1e-6;
    ZrGePoint3d place;
    polyline.getStartPoint(place);
    const ZrGePlane plane(place, polyline.normal());
    // Tests whatever was last read into `place`, so it has to be called after each reading. The
    // plane was built from the earlier value and doesn't move along.
    const auto isIn = [&] { return plane.distanceTo(place) < tolerance; };
    const auto isLevel = [&](const ZrGeVector3d& normal) {
        // The length of the cross product is also near 0 for opposite normals, so a curve seen
        // from behind counts as level.
        return normal.crossProduct(plane.normal()).length() < tolerance;
    };
    if (const auto* const other = ZrDbPolyline::cast(&curve)) {
        bool hasArcs = false;
        for (unsigned i = 0; i < other->numVerts(); ++i) {
            double bulge = 0;
            if (other->getPointAt(i, place) != Zorv::eOk || !isIn())
                return false;
            hasArcs |= other->getBulgeAt(i, bulge) == Zorv::eOk && std::abs(bulge) >= leastBulge;
        }
        // Straight segments lie in the plane if their vertices do, whatever the normal says. With
        // arcs the normal matters, because they bulge in the plane it defines.
        return !hasArcs || isLevel(other->normal());
    }
    const auto* const arc = ZrDbArc::cast(&curve);
    // Two ends settle it for a line. An arc could still rise out of the plane between them, hence
    // the test of its normal.
    return curve.getStartPoint(place) == Zorv::eOk && isIn() && curve.getEndPoint(place) == Zorv::eOk &&
           isIn() && (!arc || isLevel(arc->normal()));
}

// One polyline comes of two curves: the first polyline goes on over the corner.
CornerOutcome joinToPolyline(const Picked& first, const Picked& second, const CornerStyle& style, bool trims)
{
    const std::array<const Picked*, 2> picked{&first, &second};
    // If both are polylines, the one picked first goes on and the other is absorbed.
    const std::size_t main = first.polyline() ? 0 : 1, other = 1 - main;
    if (!liesInPlaneOf(*picked[main]->polyline(), *picked[other]->curve))
        return refused(Message::NotInOnePlane);
    std::array<std::optional<PolylineShape>, 2> shapes;
    shapes[main].emplace(*picked[main]->polyline());
    // A line or an arc becomes a shape of its own, made with the main shape at hand, so that both
    // can be handled alike below.
    if (const ZrDbPolyline* const polyline = picked[other]->polyline())
        shapes[other].emplace(*polyline);
    else
        shapes[other].emplace(*picked[other]->curve, *shapes[main]);

    std::array<int, 2> segments{};
    std::array<std::unique_ptr<ZrDbCurve>, 2> curves;
    for (std::size_t i = 0; i < 2; ++i) {
        segments[i] = shapes[i]->segmentAt(picked[i]->place);
        curves[i] = shapes[i]->segment(segments[i]);
        if (!curves[i])
            return refused(Message::NoSuchCorner);
    }
    // Sides go in by order of picking, not by which one is the main polyline; the answer's curves
    // and ends come back in that order.
    CornerAnswer answer = cornerBetween(first.sideOf(*curves[0]), second.sideOf(*curves[1]), style);
    if (!answer.corner)
        return refused(answer.refusal);
    Corner& corner = *answer.corner;
    // Untrimmed, both objects stay as they are and separate: there is a new object between them
    // and no list of changes.
    if (!trims)
        return {{}, {}, between(corner, *first.curve, *second.curve), middleOf(corner)};

    bool isReversed = false;
    for (std::size_t i = 0; i < 2; ++i) {
        const ZrDbCurve& left = corner.curves[i] ? *corner.curves[i] : *curves[i];
        // The main shape has to end at the corner and the other one to begin there, so that they
        // can be appended. If nothing is left of a side, its whole segment serves to tell the
        // direction.
        const bool isTurned = leadToCorner(*shapes[i], segments[i], left, corner.ends[i], i == main);
        isReversed |= isTurned && i == main;
    }
    // The ends are in order of picking, but the joined shape reaches the corner from the main one.
    // If that was picked second, they must change places.
    if (main == 1)
        std::swap(corner.ends[0], corner.ends[1]);
    shapes[other]->layInto(*shapes[main]);
    shapes[main]->append(*shapes[other], corner);
    // The result runs as the main polyline did. If A-B-C is cut at P near A, it becomes C-B-P,
    // then C-B-P-Q-Z with the other one appended, and at last Z-Q-P-B-C.
    if (isReversed)
        shapes[main]->reverse();
    CornerOutcome outcome;
    outcome.place = middleOf(corner);
    outcome.changes.push_back(changed(*picked[main], *shapes[main]));
    // No curve means that the object is erased by apply(): its course is now part of the main
    // polyline.
    outcome.changes.push_back({picked[other]->id, nullptr});
    return outcome;
}

// The vertex away from the corner is the one to keep and the other is where the corner lies.
// keepsStart is thus true for the segment before the corner and false for the one after it.
CornerSide sideOf(const PolylineShape& shape, const ZrDbCurve& segment, int index, bool keepsStart)
{
    const ZrGePoint3d start = shape.placeOf(index), end = shape.placeOf(shape.next(index));
    return {&segment, keepsStart ? start : end, keepsStart ? end : start, true};
}

// Neighbours, or with one segment between them that makes way. The first one comes before the corner.
bool findNeighbours(const PolylineShape& shape, const ZrGePoint3d& pick, int& first, int& second,
                    bool& isSwapped)
{
    const auto follows = [&](int a, int b, int steps) {
        return shape.isClosed ? (a + steps) % shape.count() == b : a + steps == b;
    };
    // Direct neighbours go first. In a closed triangle, segments 0 and 1 touch, yet going on from
    // 1 by two steps also leads to 0.
    for (const int steps : {1, 2}) {
        const bool inOrder = follows(first, second, steps), backwards = follows(second, first, steps);
        if (!inOrder && !backwards)
            continue;
        isSwapped = !inOrder;
        // Both hold in a closed shape of two segments, or for opposite sides of one with four: (0
        // + 2) % 4 is 2 and (2 + 2) % 4 is 0. If the pick is nearer to the start of the first
        // segment, the corner before it is meant, so the order is swapped.
        if (inOrder && backwards) // the corner nearer to the pick
            isSwapped =
                pick.distanceTo(shape.placeOf(first)) < pick.distanceTo(shape.placeOf(shape.next(first)));
        if (isSwapped)
            std::swap(first, second);
        return true;
    }
    return false;
}

// Of two segments of which the first one comes before the corner, though it may have been picked last.
CornerOutcome joinSegments(PolylineShape shape, int first, int second, bool isSwapped, const Picked& one,
                           const Picked& other, const CornerStyle& style, bool trims)
{
    const auto before = shape.segment(first), after = shape.segment(second);
    if (!before || !after)
        return refused(Message::NoSuchCorner);
    // Ordered along the polyline: [0] before the corner, [1] after it. The side picked first is
    // therefore sides[isSwapped].
    CornerSide sides[] = {sideOf(shape, *before, first, true), sideOf(shape, *after, second, false)};
    if (shape.next(first) != second) { // what lies between makes way, and doesn't tell where to
        sides[isSwapped].near = one.place;
        sides[!isSwapped].near = other.place;
    }
    CornerAnswer answer = style.make(sides[isSwapped], sides[!isSwapped]); // as they were picked
    if (!answer.corner)
        return refused(answer.refusal);
    if (!trims)
        return {{}, {}, between(*answer.corner, *one.curve, *one.curve), middleOf(*answer.corner)};
    // Back from the order of picking to the order along the polyline, in which the segments are
    // passed to putCorner.
    if (isSwapped)
        std::swap(answer.corner->ends[0], answer.corner->ends[1]);
    shape.putCorner(first, second, *answer.corner);
    shape.dropUsedUpSegments();
    CornerOutcome outcome;
    outcome.place = middleOf(*answer.corner);
    outcome.changes.push_back(changed(one, shape));
    return outcome;
}

CornerOutcome joinInsidePolyline(const Picked& one, const Picked& other, const CornerStyle& style, bool trims)
{
    PolylineShape shape(*one.polyline());
    const int picked[] = {shape.segmentAt(one.place), shape.segmentAt(other.place)};
    // One segment can't form a corner with itself.
    if (picked[0] == picked[1])
        return refused(Message::SameObjectTwice);
    // Copies, because findNeighbours may swap them and the test for the two end segments below
    // needs them as picked.
    int first = picked[0], second = picked[1];
    bool isSwapped = false;
    CornerOutcome outcome = findNeighbours(shape, one.place, first, second, isSwapped)
                                ? joinSegments(shape, first, second, isSwapped, one, other, style, trims)
                                : refused(Message::SegmentsTooFarApart);
    const int last = shape.segments() - 1;
    // With two segments the ends are neighbours already, so at least three are needed for a corner
    // that closes the polyline.
    const bool areEnds =
        last > 1 && std::min(picked[0], picked[1]) == 0 && std::max(picked[0], picked[1]) == last;
    // Closing is tried only after the usual way was refused. With three segments that was an
    // attempt to let the middle one make way.
    if (!outcome.refusal || shape.isClosed || !areEnds)
        return outcome;
    shape.isClosed = true; // by the corner between its ends
    // The last segment comes before the closing corner and segment 0 after it, so the order is
    // swapped if segment 0 was picked first. joinSegments got a copy of the shape before, so this
    // one is unspoilt.
    CornerOutcome closed = joinSegments(shape, last, 0, picked[0] == 0, one, other, style, trims);
    // If three segments fail both ways, the reason from the first try is told. With more, that was
    // merely that they lie too far apart, and the closing corner's reason says more.
    return closed.refusal && last == 2 ? std::move(outcome) : std::move(closed);
}

// --- All corners of a polyline

class WholePolyline
{
public:
    // The whole work happens on construction, on a shape apart from the drawing; run() and
    // planned() then put the result to use.
    WholePolyline(const ZrDbPolyline& polyline, const CornerStyle& style, bool trims)
        : m_style(style), m_trims(trims), m_shape(polyline)
    {
        // An open polyline has no corner at its two ends: four vertices give two corners, or four
        // if it is closed.
        int left = m_shape.isClosed ? m_shape.count() : m_shape.count() - 2;
        // goOver also lowers `left` itself where it replaces an old arc, which uses up two corners
        // at once.
        for (int first = 0; left > 0; --left)
            first = goOver(m_shape, first, left, polyline);
        // Left until the loop is over, since that finds its way by segment index.
        if (m_made > 0)
            m_shape.dropUsedUpSegments();
    }

    static bool run(ZrDbObjectId id, const CornerStyle& style, bool trims) // false: it is no polyline
    {
        // Has to come before the copy is taken, which would otherwise still be an old polyline.
        // The old kind is restored when this goes out of scope, on each way out.
        const AsLight light(id);
        const auto curve = copyOf<ZrDbCurve>(id);
        const auto* const polyline = ZrDbPolyline::cast(curve.get());
        if (!polyline)
            return false;
        WholePolyline corners(*polyline, style, trims);
        if (trims && corners.m_made > 0) {
            const ZrDbObjectPointer<ZrDbPolyline> changed(id, ZrDb::kForWrite);
            if (!changed || corners.m_shape.writeTo(*changed) != Zorv::eOk)
                return false;
        }
        // Filled only when nothing is trimmed. What can't be added to the drawing is taken off the
        // count, so the report has to come after this.
        for (std::unique_ptr<ZrDbCurve>& each : corners.m_between)
            corners.m_made -= !addBeside(id, each.release());
        corners.report();
        return true;
    }

    // The new object has an id only once it is appended, so what refers to it follows that. The
    // polyline is named among its own successors because it stays.
    static bool addBeside(ZrDbObjectId polyline, ZrDbCurve* made)
    {
        if (apndrZrDbEntity(made) != Zorv::eOk)
            return false;
        succeed(polyline, {polyline, made->objectId()});
        drawInPlaceOf(polyline, {made->objectId()});
        return true;
    }

    // The same corners as run() makes, for showing: it works on a copy and neither changes the
    // drawing nor reports anything.
    static ObjectChange planned(ZrDbObjectId id, const CornerStyle& style, bool trims)
    {
        std::unique_ptr<ZrDbCurve> curve = lightCopyOf(id);
        auto* const polyline = ZrDbPolyline::cast(curve.get());
        if (!polyline)
            return ObjectChange::refused(Message::OnlyPolylines);
        WholePolyline corners(*polyline, style, trims);
        ObjectChange change;
        std::ranges::move(corners.m_between, std::back_inserter(change.pieces));
        if (trims && corners.m_shape.writeTo(*polyline) == Zorv::eOk)
            change.pieces.push_back(std::move(curve));
        return change;
    }

private:
    // The corner after the segment. Answers the segment that comes after it.
    int goOver(PolylineShape& shape, int first, int& left, const ZrDbCurve& source)
    {
        int second = shape.next(first);
        // Replacing an arc takes the corners at both its ends. With just one left to visit, the
        // second was either done already or doesn't exist.
        const bool replaces = left > 1 && isOldCorner(shape, first, second);
        if (replaces) {
            second = shape.next(second);
            --left;
        }
        const auto before = shape.segment(first), after = shape.segment(second);
        const bool hasArc = shape.isArc(first) || shape.isArc(second);
        // Left alone: segments that can't be had, joints that are already smooth, and corners at
        // arcs unless the style is round and FILLETPOLYARC isn't 0. Unset, that variable counts as
        // 1.
        if (!before || !after || (!replaces && isSmooth(*before, *after, shape.placeOf(second))) ||
            (hasArc && (!m_style.isRound || !ZrRxVariablesDictionary::getInt16(L"FILLETPOLYARC", 1))))
            return second;
        const CornerSide sides[] = {sideOf(shape, *before, first, true),
                                    sideOf(shape, *after, second, false)};
        const CornerAnswer answer = m_style.make(sides[0], sides[1]);
        // A corner that can't be made doesn't stop the others; it is counted for the report.
        if (!answer.corner) {
            ++m_refused;
            return second;
        }
        // Where an old arc is replaced, a sharp corner is a real change: radius 0 takes the
        // rounding out again.
        if (!replaces && answer.corner->isSharp()) // as before
            return second;
        if (m_trims) {
            ++m_made;
            // Putting in a corner may shift the indices, so putCorner tells where to go on.
            return shape.putCorner(first, second, *answer.corner);
        }
        ++m_made;
        // Both sides belong to the same polyline, so the new object simply takes its look.
        if (auto made = between(*answer.corner, source, source))
            m_between.push_back(std::move(made));
        return second;
    }

    // Two straight segments with an arc between them that was made for their corner. Those for which it would
    // turn by half a circle or more have none: it is the round end of a slot, or the bow of a hook.
    bool isOldCorner(const PolylineShape& shape, int first, int second) const
    {
        const int third = shape.next(second);
        // A bulge is the tangent of a quarter of the arc's angle: about 0.414 for a quarter circle
        // and 1 for half a circle. The sign gives the turning direction and is ignored.
        constexpr double halfCircle = 1 - 1e-6;
        if (!m_style.isRound || shape.isArc(first) || !shape.isArc(second) || shape.isArc(third) ||
            std::abs(shape.vertices[static_cast<std::size_t>(second)].bulge) > halfCircle)
            return false;
        const auto before = shape.segment(first), arc = shape.segment(second), after = shape.segment(third);
        return before && arc && after && isSmooth(*before, *arc, shape.placeOf(second)) &&
               isSmooth(*arc, *after, shape.placeOf(third));
    }

    static ZrGeVector3d directionAt(const ZrDbCurve& curve, const ZrGePoint3d& place)
    {
        ZrGeVector3d tangent;
        curve.tangentAt(paramNear(curve, place), tangent);
        // A vector without length can't be normalized. In isSmooth it passes as parallel with a
        // dot product of 0, so a joint without a known direction is left alone.
        return tangent.isZeroLength() ? tangent : tangent.normal();
    }
    static bool areParallel(const ZrGeVector3d& one, const ZrGeVector3d& other)
    {
        constexpr double tolerance = 1e-6;
        // For unit vectors this is the sine of the angle between them; opposite directions pass
        // too.
        return one.crossProduct(other).length() < tolerance;
    }

    // Where they turn back, as between circles that touch, there is a corner.
    static bool isSmooth(const ZrDbCurve& before, const ZrDbCurve& after, const ZrGePoint3d& joint)
    {
        // Points away from the joint on either curve, whichever way it runs.
        const auto leaving = [&](const ZrDbCurve& curve) {
            ZrGePoint3d start;
            curve.getStartPoint(start);
            const ZrGeVector3d direction = directionAt(curve, joint);
            return zr::isSamePlace(start, joint) ? direction : -direction;
        };
        const ZrGeVector3d one = leaving(before), other = leaving(after);
        // Going straight on, the two leave in opposite directions: (-1,0) and (1,0) give -1. If
        // the second runs back over the first, both are (-1,0), which gives 1 and counts as a
        // corner.
        return areParallel(one, other) && one.dotProduct(other) <= 0;
    }

    void report() const
    {
        // The number is told if no corner was made or if muttering() holds; refused corners are
        // told in any case.
        if (m_made == 0 || muttering())
            sayDone(m_style.isRound ? Message::CornersRounded : Message::CornersCut, m_made);
        if (m_refused)
            sayLoss(Message::CornersTooShort, m_refused);
    }

    const CornerStyle m_style;
    const bool m_trims;
    PolylineShape m_shape;
    std::vector<std::unique_ptr<ZrDbCurve>> m_between; // beside it, where it isn't trimmed
    int m_made = 0, m_refused = 0;
};

} // namespace

static CornerOutcome cornerOf(const Picked& first, const Picked& second, const CornerStyle& style, bool trims)
{
    if (!first.curve || !second.curve)
        return refused(Message::NoCurveThere);
    // Two picks on one object make sense only for a polyline, where they can mean two segments.
    if (first.id == second.id)
        return first.polyline() ? joinInsidePolyline(first, second, style, trims)
                                : refused(Message::SameObjectTwice);
    // One polyline is enough to join, if the other object can become a part of it. Two plain lines
    // stay separate objects, and so do a polyline and an ellipse.
    const bool isJoined = (first.polyline() || second.polyline()) && fitsInPolyline(*first.curve) &&
                          fitsInPolyline(*second.curve);
    return isJoined ? joinToPolyline(first, second, style, trims) : joinCurves(first, second, style, trims);
}

CornerOutcome makeCorner(const EntityPick (&picks)[2], const CornerStyle& style, bool trims)
{
    Picked first(picks[0]), second(picks[1]);
    // The choice rests on the curves alone, not on the place chosen for the other, so the order of
    // these two calls doesn't matter.
    if (!first.findEndTowards(second) || !second.findEndTowards(first))
        return refused(Message::WhereOnItIsUnknown);
    CornerOutcome outcome = cornerOf(first, second, style, trims);
    // The second object comes first: apply() draws what lies between in place of joined[0].
    outcome.joined = {second.id, first.id};
    return outcome;
}

FailureText apply(CornerOutcome outcome, ZrDbObjectId& between)
{
    // Noted now, because release() empties the pointer before this is needed again.
    const bool isNewBetween = outcome.between != nullptr;
    if (outcome.between) {
        const CommandSourceObject source(outcome.changes.empty() ? ZrDbObjectId()
                                                                 : outcome.changes.front().entity);
        ZrDbCurve* const made = outcome.between.release();
        // Appended before the picked objects are touched, so a failure here leaves them as they
        // were.
        if (apndrZrDbEntity(made) != Zorv::eOk)
            return Message::NoSuchCorner;
        between = made->objectId();
        succeed(outcome.joined, between);
        drawInPlaceOf(outcome.joined[0], {between});
    }
    ZrDbObjectIdArray parts;
    ZrDbObjectId whole; // a polyline that takes the other side in
    for (const CornerOutcome::Change& each : outcome.changes) {
        parts.append(each.entity);
        // Without a new object between, a reshaped polyline is what the changed objects turn into.
        if (!isNewBetween && ZrDbPolyline::cast(each.curve.get()))
            whole = each.entity;
    }
    // An entry without a curve stands for an object to be erased.
    for (const CornerOutcome::Change& each : outcome.changes)
        if (each.curve ? !reshape(each.entity, *each.curve) : !delent(each.entity))
            return Message::NoSuchCorner;
    if (!whole.isNull())
        succeed(parts, whole);
    // An outcome that was refused has no changes and nothing between, so it passes through to here
    // and hands on its reason.
    return outcome.refusal;
}

AsLight::AsLight(ZrDbObjectId id) : m_id(id)
{
    ZrDbEntity* old = nullptr;
    if (zrdbOpenObject(old, id, ZrDb::kForWrite) != Zorv::eOk)
        return;
    auto light = std::make_unique<ZrDbPolyline>();
    // On success the light polyline takes the old one's place under the same id. It then belongs
    // to the drawing and must be closed, not deleted, hence the release.
    if (ZrDb2dPolyline::cast(old) && light->convertFrom(old) == Zorv::eOk) {
        m_isConverted = true;
        light.release()->close();
    } else {
        old->close();
    }
}

AsLight::~AsLight()
{
    ZrDbPolyline* light = nullptr;
    ZrDb2dPolyline* old = nullptr;
    if (!m_isConverted || zrdbOpenObject(light, m_id, ZrDb::kForWrite) != Zorv::eOk)
        return;
    // Whichever of the two is in the drawing afterwards is open and has to be closed: the old kind
    // on success, else the light one.
    if (light->convertTo(old) == Zorv::eOk)
        old->close();
    else
        light->close();
}

bool makeAllCorners(ZrDbObjectId id, const CornerStyle& style, bool trims)
{
    return WholePolyline::run(id, style, trims);
}

ObjectChange plannedCorners(ZrDbObjectId id, const CornerStyle& style, bool trims)
{
    return WholePolyline::planned(id, style, trims);
}
