/*
 * Works out the faces that an entity with thickness gets: the floors it stands on and the walls
 * that rise from their edges. Filled areas and circles give one floor, wide polylines one for each
 * segment, and what has no floor gets walls from its straight edges. Marks on a floor's sides tell
 * which of them raise no wall, so floors are complete before walls are made. Wide polylines also
 * yield their side curves, from the same path but cut more finely.
 */
#include <cmath>
#include <numbers>

#include "database/drawing_faces.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "geometry/wide_path.h"

namespace
{
using Face = ZrDbDynamicUCSPE::Face;
constexpr int chordsInTurn = 64; // as faces of bodies have them

Face floorOf(const ZrDbFilledArea& area)
{
    Face floor;
    for (const int corner : {0, 1, 3, 2})
        if (ZrGePoint3d place; area.getVertexAt(corner, place) == Zorv::eOk &&
                               (floor.outline.empty() || !place.isEqualTo(floor.outline.back())))
            floor.outline.push_back(place);
    // New entries are false, so each side of a filled area raises a wall.
    floor.bends.resize(floor.outline.size());
    return floor;
}

Face floorOf(const ZrDbCircle& circle)
{
    ZrArray<ZrGePoint3d> rim;
    const std::unique_ptr<ZrGeCurve3d> curve(circle.toGeCurve());
    curve->getSamplePoints(chordsInTurn, rim);
    return {
        {}, {rim.begin(), rim.end()}, {}, std::vector<bool>(static_cast<std::size_t>(rim.length()), true)};
}

// Cuts an arc so that no chord spans more than 1/inTurn of a turn. A sweep of 1 radian with 64
// gives 1 + 10 = 11 chords, so ten points come between the ends. Straight segments and those of no
// length give just their two ends.
std::vector<ZrGePoint2d> pointsOf(const ZrDbImpPolyline& line, std::size_t segment, int inTurn)
{
    const ZrGePoint2d from = line.points[segment], to = line.points[line.next(segment)];
    const double bulge = line.bulges.at(segment);
    std::vector<ZrGePoint2d> points{from};
    if (!ZrDbBulgeArc::isStraight(bulge) && !from.isEqualTo(to)) {
        const ZrDbBulgeArc arc(from, to, bulge);
        const int chords = 1 + static_cast<int>(std::abs(arc.sweep) / (2 * std::numbers::pi) * inTurn);
        for (int i = 1; i < chords; ++i) {
            const double angle = arc.startAngle + arc.sweep * i / chords;
            points.push_back(arc.center + ZrGeVector2d(std::cos(angle), std::sin(angle)) * arc.radius);
        }
    }
    // The stored end is used, not a computed one, so neighbouring segments meet exactly.
    points.push_back(to);
    return points;
}

WidePath pathOf(const ZrDbImpPolyline& line, int inTurn = chordsInTurn)
{
    WidePath path;
    for (std::size_t i = 0; i < line.segments(); ++i)
        path.add(pointsOf(line, i, inTurn), line.widthsAt(i).start, line.widthsAt(i).end);
    if (line.closed)
        path.close();
    return path;
}

// One for each segment. Where the next one goes on there is no edge.
std::vector<Face> floorsOf(const ZrDbPolyline& polyline)
{
    const auto& line = static_cast<const ZrDbImpPolyline&>(*polyline.impEntity());
    const WidePath path = pathOf(line);
    std::vector<Face> floors;
    for (std::size_t i = 0; i < path.count(); ++i) {
        const WideSides sides = path.sides(i);
        const bool isBent = sides.left.size() > 2;
        Face& floor = floors.emplace_back();
        for (const ZrGePoint2d& corner : sides.outline())
            floor.outline.push_back(line.toWorld() * ZrGePoint3d(corner.x, corner.y, 0));
        floor.bends.assign(floor.outline.size(), isBent);
        // Side left.size() - 1 of the outline leads from the end of the left side across to the
        // right, and the last one closes it at the start. With two points on each side those are 1
        // and 3. Both are marked where a neighbouring segment joins, so only the free ends of an
        // open line get a wall.
        floor.bends[sides.left.size() - 1] = line.closed || i + 1 < path.count();
        floor.bends.back() = line.closed || i > 0;
    }
    return floors;
}

std::vector<Face> floorsOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    // Owns the converted polyline while line points at it, so it has to last until the floors are
    // made.
    const std::unique_ptr<ZrDbPolyline> drawn = old ? old->drawnPolyline() : nullptr;
    const ZrDbPolyline* const line = drawn ? drawn.get() : ZrDbPolyline::cast(&entity);
    if (line)
        return line->hasWidth() ? floorsOf(*line) : std::vector<Face>();
    if (const auto* const area = ZrDbFilledArea::cast(&entity))
        return {floorOf(*area)};
    const auto* const circle = ZrDbCircle::cast(&entity);
    return circle ? std::vector{floorOf(*circle)} : std::vector<Face>();
}
} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> zr::sidesOf(const ZrDbPolyline& wide)
{
    constexpr int exact = 256; // places in a turn that a smooth curve goes through
    const auto& line = static_cast<const ZrDbImpPolyline&>(*wide.impEntity());
    const WidePath path = pathOf(line, exact);
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;
    for (std::size_t i = 0; i < path.count(); ++i) {
        const WideSides sides = path.sides(i);
        for (const std::vector<ZrGePoint2d>* const side : {&sides.left, &sides.right}) {
            std::vector<ZrGePoint3d> places;
            for (const ZrGePoint2d& place : *side)
                places.push_back(line.toWorld() * ZrGePoint3d(place.x, place.y, 0));
            // Two places make a line segment, more are interpolated; a side whose interpolation
            // fails is left out.
            if (auto curve = std::make_unique<ZrGeNurbCurve3d>(); places.size() == 2)
                curves.push_back(std::make_unique<ZrGeLineSeg3d>(places[0], places[1]));
            else if (curve->interpolate(places, SplineParameters::Chord))
                curves.push_back(std::move(curve));
        }
    }
    return curves;
}

zr::GrownFaces zr::grownFaces(const ZrDbEntity& entity)
{
    const ZrDbExtrusion* const extrusion = entity.impEntity()->extrusion();
    if (!extrusion || extrusion->thickness() == 0 || !hasFaces(entity))
        return {};
    GrownFaces grown{extrusion->normal() * extrusion->thickness(), floorsOf(entity), {}};
    // Goes along the floor and back along the top: (0,0,0) to (2,0,0) with a rise of (0,0,3) gives
    // (0,0,0), (2,0,0), (2,0,3), (0,0,3).
    const auto addWall = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        grown.walls.push_back({{}, {from, to, to + grown.rise, from + grown.rise}});
    };
    for (Face& floor : grown.floors) {
        for (std::size_t i = 0; i < floor.outline.size(); ++i)
            if (!floor.bends[i])
                addWall(floor.outline[i], floor.outline[(i + 1) % floor.outline.size()]);
        // Has to come after the walls, which are chosen by the marks that this overwrites.
        if (constexpr std::size_t straight = 4; floor.outline.size() > straight) // its ends lead nowhere
            floor.bends.assign(floor.outline.size(), true);
    }
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    // Edges count only when there is no floor, or sides would get their walls twice.
    if (grown.floors.empty())
        entity.getEdges(edges);
    for (const auto& edge : edges)
        if (edge->type() == ZrGe::kLineSeg3d)
            addWall(edge->startPoint(), edge->endPoint());
    // Numbers start at 1 and run through the floors, then the walls: after two floors the first
    // wall is 3. A new order here changes which face an id means.
    long long number = 0;
    for (std::vector<Face>* const faces : {&grown.floors, &grown.walls})
        for (Face& each : *faces)
            each.id = {ZrDb::kFaceSubentType, ++number};
    return grown;
}
