// PRESSPULL and IMPLIEDFACEX: what lies under the pointer is pulled out to a solid. In a face of a solid it
// goes on from that one, or leaves a hollow.
#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <set>

#include "application/current_drawing.h"
#include "application/pointer_position.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "boundaries/boundary_command.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/plane.h"
#include "input/points_show_things.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "selection/ZrQueryEntity.h"
#include "solids/areas.h"
#include "solids/MarkedEdges.h"
#include "solids/message_names.h"
#include "solids/parted_faces.h"
#include "solids/seen_faces.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "spaceviews/ShadedCopies.h"
#include "surfaces/bodies.h"
#include "undo/undo_scope.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
using Region = std::unique_ptr<ZrDbRegion>;

// One thing to be pulled, as it was found at a place. A flat face has an area and a face number, a
// bent one only the number. A part of a face, or an outline drawn on it, has an area and the solid
// but no number. A clicked object keeps its id in `curve`, with an area if it encloses one.
struct Pulled {
    Region area; // null: a bent face, or an open curve
    LocalPoint base;
    LocalVector outwards = localUp;
    ZrDbObjectId solid;              // in whose face it lies; null: none
    int face = -1;                   // of the solid, if it is pulled as a whole
    ZrDbObjectId curve = {};         // that was clicked on
    ZrDbObjectIdArray outlines = {}; // of an area round the click
    zr::AreaProperties size = {};    // of the area, once it is gathered with others

    enum Kind { Face, Area, Curve };
    // The face number comes first. A closed curve that was clicked on counts as Curve although it
    // has an area, while an area traced round a click has no curve and counts as Area.
    Kind kind() const { return face >= 0 ? Face : curve.isNull() ? Area : Curve; }
};

// Faces

Region regionOf(const zr::SharedShape& solid, int face)
{
    // Null for a bent face as well as for a region that refuses the shape; pulledFace() then turns
    // to normalOfBent().
    const zr::ShapeResult flat = zr::shapeKernel()->flatFace(solid, face);
    auto region = std::make_unique<ZrDbRegion>();
    return flat.status == Zorv::eOk && region->setShape(flat.shape) == Zorv::eOk ? std::move(region)
                                                                                 : nullptr;
}

// Null: it isn't flat.
std::optional<LocalVector> normalOf(const ZrDbRegion& area)
{
    ZrGeVector3d normal;
    return area.getNormal(normal) == Zorv::eOk ? std::optional(LocalVector::fromWorld(normal)) : std::nullopt;
}

// From three places that are seen close together. None: the face ends there.
std::optional<LocalVector> normalOfBent(const zr::SharedShape& solid, const SeenFace& face,
                                        const LocalVector& sight)
{
    // Scaled with the solid: a box diagonal of 100 puts the side rays 0.001 away.
    const double beside = (solid->box().maxPoint() - solid->box().minPoint()).length() * 1e-5;
    const LocalVector x = levelAcross(sight);
    const ZrGeVector3d ahead = inWorld(sight.normal());
    ZrGeVector3d ways[2];
    for (int i = 0; i < 2; ++i) {
        const ZrGeVector3d aside = inWorld(i == 0 ? x : sight.crossProduct(x).normal()) * beside;
        // Begins as far back as the first ray did, so that something in front of the face is hit
        // first, as the eye sees it.
        const std::vector<zr::RayHit> hits =
            zr::shapeKernel()->rayHits(solid, face.hit.point + aside - ahead * face.hit.distance, ahead);
        // Past an edge, or where another face comes before it, the two ways wouldn't lie in one
        // surface.
        if (hits.empty() || hits.front().face != face.hit.face)
            return {};
        // Both ways run from the hit along the face, nearly tangent to it, so their cross product
        // stands square to it. Which of the two sides it points to is settled in pulledFace().
        ways[i] = hits.front().point - face.hit.point;
    }
    return LocalVector::fromWorld(ways[0].crossProduct(ways[1]).normal());
}

// The place that was hit becomes the base, and the solid and the number of the face are kept even
// if it is flat, so that it can be offset as a whole. None where a bent face gives no normal.
std::optional<Pulled> pulledFace(const SeenFace& face, const LocalVector& sight)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(face.solid);
    Region area = regionOf(solid->shape(), face.hit.face);
    const auto normal = area ? normalOf(*area) : normalOfBent(solid->shape(), face, sight);
    if (!normal)
        return {};
    // Looking down along (0, 0, -1) at a normal of (0, 0, -1) gives 1, so the normal is turned to
    // point up.
    const bool looksAway = normal->dotProduct(sight) > 0; // what is seen looks towards the eye
    return Pulled{std::move(area), LocalPoint::fromWorld(face.hit.point), looksAway ? -*normal : *normal,
                  face.solid, face.hit.face};
}

// Areas

Region regionWithin(const TracedLoop& loop, double elevation)
{
    // Owns the entities that `curves` points to, so it has to last until the area is made.
    const std::vector<std::unique_ptr<ZrDbEntity>> parts = entitiesOf(loop, elevation);
    std::vector<const ZrDbEntity*> curves;
    for (const auto& part : parts)
        curves.push_back(part.get());
    return areaWithin(curves);
}

// Without the islands in it.
Region regionAround(const LocalPoint& point, const std::vector<TracedLoop>& loops)
{
    Region area = regionWithin(loops.front(), point.z);
    zr::FaceCurves borders;
    // The first loop is the outer one. Text is passed over and leaves no hole, and an island that
    // makes no area is left out.
    for (std::size_t i = 1; area && i < loops.size(); ++i)
        if (const Region island = loops[i].isText ? nullptr : regionWithin(loops[i], point.z))
            island->getEdges(borders);
    if (borders.empty())
        return area;
    // The borders of the islands divide the area, and the part round the point is kept. A point
    // that gets no part gives null.
    const zr::SharedShape part = partOfArea(area->shape(), borders, inWorld(point));
    return part && area->setShape(part) == Zorv::eOk ? std::move(area) : nullptr;
}

// From above outlines are seen at any height. None: it isn't a drawn one, or that isn't from where one looks.
std::optional<double> heightOfOutline(const LocalPoint& point, const TraceChoice& choice)
{
    // The cross product of two unit vectors is the sine of the angle between them, so a slanted
    // look gives up here unless the height was left out.
    if (!isHeightLeftOut() &&
        towardsEye(point).normal().crossProduct(localUp).length() > ZrGeContext::gTol.equalVector())
        return {};
    // Uses the caller's choice as it is, not the one limited to the plane, since the outline is
    // expected at another height.
    const TracedArea seen = traceArea(point.numbers(), choice);
    const ZrDbObjectPointer<ZrDbCurve> curve(seen.result == TraceResult::Found ? seen.loops.front().objects[0]
                                                                               : ZrDbObjectId());
    ZrGePoint3d start;
    // The start of the first curve stands for the height of the whole outline.
    return curve && curve->getStartPoint(start) == Zorv::eOk ? std::optional(LocalPoint::fromWorld(start).z)
                                                             : std::nullopt;
}

// The base has the height at which the outline was found, which may differ from that of the point.
struct Outlined {
    LocalPoint base;
    TracedArea traced;
    ZrDbObjectId solid; // in whose face it lies; null: none
};

// What lies elsewhere in space throws no shadow on it.
std::optional<Outlined> outlinedAt(const LocalPoint& point, const TraceChoice& choice)
{
    TraceChoice inPlane = choice;
    inPlane.inPlaneOnly = true;
    Outlined found{point, traceArea(point.numbers(), inPlane), {}};
    const bool isFound = found.traced.result == TraceResult::Found;
    // Another height is looked for only if the plane itself has no outline; the second trace is
    // then limited to the plane at that height.
    if (const auto height = isFound ? std::nullopt : heightOfOutline(point, choice)) {
        found.base.z = *height;
        found.traced = traceArea(found.base.numbers(), inPlane);
    }
    if (found.traced.result != TraceResult::Found)
        return {};
    constexpr double above = 1;
    // Looks down from 1 above the base, so a face that the outline lies in is hit at a distance of
    // 1. With the base at 5 a face at 5.5 is hit at 0.5, and the solid stays null.
    const auto face = firstFace(inWorld(found.base + localUp * above), inWorld(-localUp));
    if (face && !isSize(face->hit.distance - above))
        found.solid = face->solid;
    return found;
}

std::optional<Pulled> pulledArea(const Outlined& outlined)
{
    Region area = regionAround(outlined.base, outlined.traced.loops);
    if (!area)
        return {};
    Pulled pulled{std::move(area), outlined.base, localUp, outlined.solid};
    // Collects the curves of all loops, islands too, for what pull() says about widths at the end.
    for (const TracedLoop& loop : outlined.traced.loops)
        pulled.outlines.append(loop.objects);
    return pulled;
}

// What IMPLIEDFACEX looks for: outlined areas only. A solid matters here just as what the area
// lies on.
std::optional<Pulled> areaAt(const LocalPoint& point, const TraceChoice& choice)
{
    const auto outlined = outlinedAt(point, choice);
    return outlined ? pulledArea(*outlined) : std::nullopt;
}

// The part round the place, where lines divide the face.
std::optional<Pulled> pulledPartOf(const SeenFace& face, const LocalVector& sight, const TraceChoice& choice)
{
    // Begins with the whole face and narrows it.
    std::optional<Pulled> pulled = pulledFace(face, sight);
    if (!pulled)
        return {};
    // A bent face isn't divided.
    if (!pulled->area)
        return pulled;
    auto area = std::make_unique<ZrDbRegion>();
    const auto part = partOfFace(face, inWorld(pulled->outwards),
                                 choice.followsPointer ? PartFor::Pointer : PartFor::Click);
    // Too many lines to divide it by while the pointer moves: nothing is marked, and the click
    // works it out.
    if (!part)
        return {};
    // Null means that no line parts the face, so it stays whole and keeps its number. With the
    // number gone the kind becomes Area, and the part is pulled as a body of its own, not offset
    // together with the sides.
    if (*part && area->setShape(*part) == Zorv::eOk) {
        pulled->area = std::move(area);
        pulled->face = -1;
    }
    return pulled;
}

// Square to the plane of a curve, on the user's side. Those without one go up.
LocalVector normalOf(const ZrDbCurve& curve)
{
    // A straight line has no single plane, so it goes up as well. A normal that lies level is left
    // as it is.
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (curve.getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar)
        return localUp;
    const LocalVector normal = LocalVector::fromWorld(plane.normal());
    return normal.z < 0 ? -normal : normal;
}

// The curve or the region that he clicks on.
std::optional<Pulled> pulledObject(const LocalPoint& point)
{
    ZrQueryEntity query;
    const ZrDbObjectIdArray found =
        query.DoPick(point, QueryFlag::WithoutGroups, RejectBit::ForEditing).ids();
    // Only the first object found counts.
    const ZrDbObjectPointer<ZrDbEntity> entity(found.isEmpty() ? ZrDbObjectId() : found[0]);
    Region area = entity ? areaOf(*entity) : nullptr;
    // Only a curve without an area comes here. One that encloses an area gets it below and keeps
    // its id as well, for the messages after the pull.
    if (const auto* const curve = area ? nullptr : ZrDbCurve::cast(entity.object()))
        return Pulled{nullptr, point, normalOf(*curve), {}, -1, found[0]};
    const auto normal = area ? normalOf(*area) : std::nullopt;
    if (!normal)
        return {};
    return Pulled{std::move(area), point, normal->z < 0 ? -*normal : *normal, {}, -1, found[0]};
}

// A ray towards a place: it begins `farAway` before the place, so a hit at just that distance lies
// in the place itself.
struct Look {
    LocalVector ahead; // 1 long
    double farAway;    // from the place, where it begins
};

bool isSameWay(const Look& one, const Look& other)
{
    return (one.ahead - other.ahead).length() <= ZrGeContext::gTol.equalVector();
}

Look lookFromEye(const LocalPoint& point)
{
    constexpr double farthest = 1e6;
    const LocalVector toEye = towardsEye(point);
    const ZrViewport* const viewport = GetCurVP();
    // In perspective the ray begins at the eye, so that nothing behind it is hit. Parallel views
    // have no such place, and it begins far outside.
    return {-toEye.normal(), viewport && viewport->projection().isPerspective() ? toEye.length() : farthest};
}

std::optional<SeenFace> firstFace(const LocalPoint& point, const Look& look)
{
    return firstFace(inWorld(point - look.ahead * look.farAway), inWorld(look.ahead));
}

// A face before the user's plane hides what is drawn there.
std::optional<Pulled> pulledAreaOrFace(const LocalPoint& point, const Look& look, const TraceChoice& choice,
                                       bool wantsFace)
{
    const auto face = firstFace(point, look);
    // With the ray beginning 1000000 away, a face hit at 999990 lies 10 before the place and hides
    // it. One hit farther away than the place gives 0 and hides nothing.
    const bool isBefore = face && isSize(std::max(0., look.farAway - face->hit.distance));
    const auto outlined = isBefore || wantsFace ? std::nullopt : outlinedAt(point, choice);
    // An outline on a solid's face is passed over here if a face is seen: pulledPartOf() then
    // divides that face by the same lines. Elsewhere the outline wins over a face that lies behind
    // it.
    auto area = outlined && (!face || outlined->solid.isNull()) ? pulledArea(*outlined) : std::nullopt;
    if (!face || area)
        return area;
    return wantsFace ? pulledFace(*face, look.ahead) : pulledPartOf(*face, look.ahead, choice);
}

std::optional<Pulled> pulledAreaOrFace(const LocalPoint& point, const TraceChoice& choice, bool wantsFace)
{
    const Look fromEye = lookFromEye(point);
    // With the height left out the place may be meant straight along another way than the eye
    // looks. That way is tried first, unless the face seen by the eye already lies straight from
    // the point. If it finds nothing, the look from the eye decides.
    if (isHeightLeftOut())
        if (const Look straight{LocalVector::fromWorld(-wayToWhatIsMeant()), fromEye.farAway};
            !isSameWay(straight, fromEye)) {
            const auto seen = firstFace(point, fromEye);
            if (!seen || !liesStraightFrom(inWorld(point), seen->hit.point))
                if (auto pulled = pulledAreaOrFace(point, straight, choice, wantsFace))
                    return pulled;
        }
    return pulledAreaOrFace(point, fromEye, choice, wantsFace);
}

// In a wide view a curve is found at numbers that were typed between curves, too.
bool isBesideTyped(const Pulled& object, const LocalPoint& point)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(object.curve);
    const ZrGePoint3d place = inWorld(point);
    ZrGePoint3d closest;
    // The closest point is sought along the upward axis. If it isn't straight above or below the
    // typed place, the curve only came within the pick box. Regions aren't curves and so never
    // count as beside.
    return documentInput()->tentativeIsTyped && curve &&
           curve->getClosestPointTo(place, inWorld(localUp), closest) == Zorv::eOk &&
           !liesStraightFrom(place, closest);
}

// What is drawn on a face comes before it, unless Ctrl is held.
std::optional<Pulled> whatLiesAt(const LocalPoint& point, const TraceChoice& choice)
{
    ZrGeVector3d into;
    // With a typed height the face through that place comes before objects and outlines. `into` is
    // filled by the search and serves as the direction of sight.
    if (const auto typed = isHeightTyped() ? faceThrough(inWorld(point), FacesOf::Solids, shownStep(), &into)
                                           : std::nullopt) // a near one may lie below an outline
        return pulledPartOf(*typed, LocalVector::fromWorld(into), choice);
    const bool wantsFace = isControlHeld();
    auto object = wantsFace ? std::nullopt : pulledObject(point);
    if (object && !isBesideTyped(*object, point))
        return object;
    auto within = pulledAreaOrFace(point, choice, wantsFace);
    // An object beside typed numbers is the last resort, when neither an area nor a face is found
    // there.
    return within ? std::move(within) : std::move(object);
}

// Pulling

using Pulls = std::vector<Pulled>;

// Roundings and leaning sides go along.
zr::ShapeResult withFacesOffset(ZrDbObjectId id, const std::vector<int>& faces, double distance)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
    return solid ? zr::shapeKernel()->withFacesOffset(solid->shape(), faces, distance)
                 : zr::ShapeResult{solid.openStatus(), nullptr};
}

// Groups the faces by solid, because offsetting one by one would change the shape that the other
// numbers refer to. Parts of faces and outlines aren't among them.
std::map<ZrDbObjectId, std::vector<int>> wholeFaces(const Pulls& pulls)
{
    std::map<ZrDbObjectId, std::vector<int>> faces;
    for (const Pulled& each : pulls)
        if (each.kind() == Pulled::Face)
            faces[each.solid].push_back(each.face);
    return faces;
}

// An open curve makes a surface.
zr::ShapeResult bodyOn(const Pulled& pulled, double height)
{
    // A negative height turns the way round, into the solid.
    const ZrGeVector3d way = inWorld(pulled.outwards) * height;
    if (pulled.area) { // its outline may come in pieces, which leave no lines on the walls
        const zr::ShapeResult body = zr::shapeKernel()->extruded(pulled.area->shape(), way);
        const zr::ShapeResult whole = body.shape ? zr::shapeKernel()->cleaned(body.shape) : body;
        // If tidying up fails, the body with its extra lines still serves.
        return whole.shape ? whole : body;
    }
    zr::FaceCurves pieces;
    const ZrDbObjectPointer<ZrDbEntity> curve(pulled.curve);
    if (!curve || curve->getEdges(pieces) != Zorv::eOk)
        return {Zorv::eNoSuchShape, nullptr};
    // Borrowed from `pieces`, which has to last until the extrusion is made.
    zr::Curves line;
    for (const auto& piece : pieces)
        line.push_back(piece.get());
    return zr::shapeKernel()->extrudedLine(line, way);
}

// The preview: all bodies in one, without the solids being changed. Null when nothing can be made
// at this height.
std::unique_ptr<ZrDbEntity> shown(const Pulls& pulls, double height)
{
    zr::SharedShape all;
    const auto add = [&](const zr::SharedShape& shape) {
        // The first shape is taken as it is. One that can't be made or united drops out, and what
        // was gathered so far stays.
        const zr::SharedShape both =
            all && shape ? zr::shapeKernel()->combined(zr::Combination::Unite, all, shape).shape : shape;
        all = both ? both : all;
    };
    for (const auto& [solid, faces] : wholeFaces(pulls))
        add(withFacesOffset(solid, faces, height).shape);
    // A whole flat face is extruded plainly only while nothing else is there, as when the offset
    // has failed; pullFaces() falls back in the same way.
    for (const Pulled& each : pulls)
        if (each.kind() != Pulled::Face || (each.area && !all))
            add(bodyOn(each, height).shape);
    std::unique_ptr<ZrDbShapedEntity> body = all ? bodyOf(all) : nullptr;
    if (const ZrDbObjectPointer<ZrDbEntity> solid(pulls.front().solid); solid && body)
        body->setPropertiesFrom(solid);
    return body;
}

// What is pushed all the way through leaves the part behind the solid.
Zorv::ErrorStatus changeSolid(ZrDb3dSolid& solid, const zr::SharedShape& body, bool isPull)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const auto how = isPull ? zr::Combination::Unite : zr::Combination::Subtract;
    zr::ShapeResult result = kernel.combined(how, solid.shape(), body);
    // If the whole top of a block 10 high is pushed in by 15, nothing of the block remains. The
    // other way round, the body less the block leaves the 5 behind it.
    if (result.status == Zorv::eNothingThere)
        result = kernel.combined(how, body, solid.shape());
    return result.status == Zorv::eOk ? solid.setShape(result.shape) : result.status;
}

using Areas = std::vector<const Pulled*>;

// Points into `pulls`, which must not change as long as the result is used.
std::map<ZrDbObjectId, Areas> areasInSolids(const Pulls& pulls)
{
    std::map<ZrDbObjectId, Areas> areas;
    for (const Pulled& each : pulls)
        if (each.kind() != Pulled::Face && !each.solid.isNull())
            areas[each.solid].push_back(&each);
    return areas;
}

// One by one each would wait for a solid that has all those before. Not eOk: nothing is changed.
Zorv::ErrorStatus pullTogether(ZrDbObjectId id, const Areas& areas, double height)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
    if (!solid)
        return solid.openStatus();
    std::vector<zr::SharedShape> bodies;
    for (const Pulled* const area : areas) {
        const zr::ShapeResult body = bodyOn(*area, height);
        // Leaves before the solid is touched.
        if (!body.shape)
            return body.status;
        bodies.push_back(body.shape);
    }
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Pulling out unites the solid with all bodies at once; pushing in takes all of them off it in
    // one go.
    if (height > 0)
        bodies.push_back(solid->shape());
    const zr::ShapeResult result = height > 0 ? kernel.united(bodies) : kernel.leftOf(solid->shape(), bodies);
    return result.shape ? solid->setShape(result.shape) : result.status;
}

Zorv::ErrorStatus pullOne(const Pulled& pulled, double height)
{
    const zr::ShapeResult body = bodyOn(pulled, height);
    if (!body.shape)
        return body.status;
    // On no solid the body becomes an object of its own.
    if (pulled.solid.isNull())
        return addBody(body.shape).isNull() ? Zorv::eNoSuchShape : Zorv::eOk;
    const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled.solid, ZrDb::kForWrite);
    return solid ? changeSolid(*solid, body.shape, height > 0) : solid.openStatus();
}

Zorv::ErrorStatus pullFaces(ZrDbObjectId id, const std::vector<int>& faces, double height, const Pulls& pulls)
{
    // Tried for all faces of the solid together, before the solid is opened for writing.
    const zr::ShapeResult whole = withFacesOffset(id, faces, height);
    if (whole.shape) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
        return solid ? solid->setShape(whole.shape) : solid.openStatus();
    }
    if (whole.status == Zorv::eCancelled) // not impossible: a plain pull would leave the roundings behind
        return whole.status;
    Zorv::ErrorStatus status = Zorv::eOk; // flat ones go out of what is beside them
    // After the first failure the others are left alone. A bent face has no area to extrude, so
    // the error of the offset is handed on.
    for (const Pulled& each : pulls)
        if (each.solid == id && status == Zorv::eOk)
            status = each.area ? pullOne(each, height) : whole.status;
    // Said only when every face went through alone, since roundings and leaning sides then stay
    // behind.
    if (status == Zorv::eOk)
        sayLoss(Message::PulledAlone);
    return status;
}

void pullAreas(const Pulls& pulls, double height, const std::function<void(Zorv::ErrorStatus)>& tell)
{
    std::set<ZrDbObjectId> done;
    for (const auto& [solid, areas] : areasInSolids(pulls)) {
        // Not applicable stands for not tried: a single area gains nothing from being pulled
        // together.
        const Zorv::ErrorStatus status =
            areas.size() > 1 ? pullTogether(solid, areas, height) : Zorv::eNotApplicable;
        if (status == Zorv::eCancelled)
            tell(status);
        // Solids whose common pull failed otherwise aren't done, so their areas are tried one by
        // one below and each tells its own result. After a cancel they aren't tried again.
        if (status == Zorv::eOk || status == Zorv::eCancelled)
            done.insert(solid);
    }
    for (const Pulled& each : pulls)
        if (each.kind() != Pulled::Face && !done.contains(each.solid))
            tell(pullOne(each, height));
}

// Who clicks on an outline in place of what is in it gets a plug where he may have meant a hole.
bool liesOnSolid(const Pulled& pulled)
{
    // Only clicked curves that are closed can be meant; a part of a face or a traced area has no
    // curve and gives false.
    const ZrDbObjectPointer<ZrDbCurve> curve(pulled.curve);
    ZrGePoint3d start;
    if (!curve || !curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk)
        return false;
    constexpr double above = 1;
    const ZrGeVector3d outwards = inWorld(pulled.outwards);
    // The same test as in outlinedAt(), but at the start of the curve and along the way it is
    // pulled.
    const auto face = firstFace(start + outwards * above, -outwards);
    return face && !isSize(face->hit.distance - above);
}

// Asks for one height for all pulls, then changes the drawing. False only when the height is
// cancelled; errors while pulling are told, and the result is still true.
bool pull(const Pulls& pulls)
{
    // The height is measured from the place of the last click.
    Standing standing{.base = pulls.back().base, .axis = pulls.back().outwards};
    std::vector<ZrDbObjectId> changed;
    for (const Pulled& each : pulls)
        changed.push_back(each.solid);
    const ShownInPlaceOf others(std::move(changed));
    // The preview reads the height anew each time, since `standing` changes during the question.
    if (!askHeight(standing, Freedom::Height, [&] { return shown(pulls, shownSize(standing.height)); }))
        return false;
    if (standing.height > 0) // what is pushed in says nothing about the next solid
        lastSolid().height = standing.height;
    const auto tell = [](Zorv::ErrorStatus status) {
        if (status != Zorv::eOk)
            say(Message::CannotMakeSolid, zorvErrorStatusText(status));
    };
    for (const auto& [solid, faces] : wholeFaces(pulls))
        tell(pullFaces(solid, faces, standing.height, pulls));
    // Has to be looked at before the areas are pulled: afterwards the solid's face may no longer
    // be where the curve lies.
    const bool isPlug = std::ranges::any_of(pulls, liesOnSolid);
    pullAreas(pulls, standing.height, tell);
    // Open curves become surfaces and are reported apart. For the others the clicked curve counts,
    // or the curves of the traced area; faces bring none.
    ZrDbObjectIdArray outlines, lines;
    for (const Pulled& each : pulls)
        if (each.kind() == Pulled::Curve && !each.area)
            lines.append(each.curve);
        else
            outlines.append(each.area && !each.curve.isNull() ? ZrDbObjectIdArray{each.curve}
                                                              : each.outlines);
    tellIfWide(outlines);
    tellIfWidthIsLost(lines);
    if (isPlug)
        say(Message::PulledOutline);
    if (!lines.isEmpty())
        say(Message::PulledLine);
    return true;
}

// Choosing

bool isSame(const Pulled& a, const Pulled& b)
{
    // Both are of one kind, which Gathering::add() has checked before.
    if (a.kind() == Pulled::Face)
        return a.solid == b.solid && a.face == b.face;
    // An open curve is told by its id.
    if (!a.area || !b.area)
        return a.curve == b.curve && !a.curve.isNull();
    const zr::AreaProperties &one = a.size, &other = b.size;
    // For a square with sides of 10 the perimeter may differ by 0.000004 and the area by 0.00016,
    // that is by that length all along the border. Sizes have to be filled in before, as add()
    // does.
    const double near = 1e-7 * one.perimeter; // the same corner may be found so far off from another point
    return std::abs(one.perimeter - other.perimeter) <= near &&
           std::abs(one.area - other.area) <= near * one.perimeter &&
           one.centroid.distanceTo(other.centroid) <= near;
}

using Find = std::function<std::optional<Pulled>(const LocalPoint& point, const TraceChoice& choice)>;

// What comes out lies on the current layer, unless it belongs to the solid there.
bool landsOnLockedLayer(const Pulled& pulled)
{
    ZrDbObjectId id = curDwg->clayer();
    if (const ZrDbObjectPointer<ZrDbEntity> solid(pulled.solid); solid)
        id = solid->layerId();
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
    return layer && layer->isLocked();
}

// A flat face or an area shows its outline, a bent face the edges it has in the solid, an open
// curve itself.
void mark(const Pulled& pulled, MarkedEdges& marks)
{
    if (pulled.area)
        marks.show(pulled.area->shape());
    else if (const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled.solid); solid)
        marks.show(solid->shape(), solid->shape()->edgesOf(pulled.face));
    else if (const ZrDbObjectPointer<ZrDbEntity> curve(pulled.curve); curve)
        marks.show(*curve);
}

Answer askWhat(unsigned question, const Find& find, std::optional<Pulled>& pulled)
{
    LocalPoint point;
    const PointsShowThings clicksStayWhereTheyAre;
    // Until the pointer moves, the user's plane lies where the last pull has left it.
    const PointedEdges preview([&, rest = zredGetCurrentCursorPos(),
                                hasMoved = false](const ZrGePoint3d& place, MarkedEdges& marks) mutable {
        // Stays true once the pointer has moved, so coming back to the first position doesn't hide
        // the marks.
        hasMoved = hasMoved || zredGetCurrentCursorPos() != rest;
        if (!hasMoved)
            return marks.hide();
        TraceChoice quick;
        quick.followsPointer = true;
        const std::optional<Pulled> pulled = find(LocalPoint::ofNumbers(place), quick);
        pulled ? mark(*pulled, marks) : marks.hide();
    });
    const Answer answer = askPoint(question, point, {.layPlane = true});
    if (answer.isGiven()) {
        // Looked for again without the haste of the preview, so a click can find a part that the
        // pointer didn't show.
        pulled = find(point, {});
        const bool isLocked = pulled && landsOnLockedLayer(*pulled);
        if (!pulled || isLocked)
            say(isLocked ? Message::PullIsLocked : Message::NothingToPull);
        // The answer still counts as given, so the callers ask again instead of ending.
        if (isLocked)
            pulled.reset();
    }
    return answer;
}

// Several that are pulled together: of one kind, each of them once.
class Gathering
{
public:
    // Each click may have laid the user's plane on another face.
    Pulls taken() &&
    {
        // Places and pulls have the same indexes. The world's coordinates are turned into those of
        // the plane as it lies now, so that all pulls share one.
        for (std::size_t i = 0; i < m_pulls.size(); ++i) {
            m_pulls[i].base = LocalPoint::fromWorld(m_places[i].first);
            m_pulls[i].outwards = LocalVector::fromWorld(m_places[i].second);
        }
        return std::move(m_pulls);
    }

    void add(Pulled pulled)
    {
        // Measured first, because isSame() compares areas by these numbers.
        if (pulled.area)
            pulled.area->getAreaProp(pulled.size);
        const int before = static_cast<int>(m_pulls.size());
        // The first one decides the kind for all.
        if (before > 0 && m_pulls.front().kind() != pulled.kind())
            return pulled.kind() == Pulled::Curve ? say(Message::CurveIsNotPulledToo, before)
                                                  : say(Message::OtherKindIsNotPulledToo, before);
        if (std::ranges::any_of(m_pulls, [&](const Pulled& each) { return isSame(each, pulled); }))
            return say(Message::IsPulledAlready, before);
        MarkedEdges& marks = *m_marks.emplace_back(std::make_unique<MarkedEdges>());
        // Taken before the pull is moved away. Pulls, places and marks are added only after all
        // checks, which keeps their indexes in step.
        m_places.emplace_back(inWorld(pulled.base), inWorld(pulled.outwards));
        m_pulls.push_back(std::move(pulled));
        mark(m_pulls.back(), marks);
        say(Message::PullsNow, before + 1);
    }

private:
    Pulls m_pulls;
    std::vector<std::pair<ZrGePoint3d, ZrGeVector3d>> m_places; // of them, in the world
    std::vector<std::unique_ptr<MarkedEdges>> m_marks;
};

bool isShiftHeld()
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
}

// With Shift until a click without it, else until Enter. Empty: cancelled.
Pulls gather(std::optional<Pulled> first)
{
    // Having a first one means that Shift was held at that click; after Multiple there is none.
    const bool goesWithShift = first.has_value();
    Gathering all;
    if (first)
        all.add(std::move(*first));
    for (;;) {
        std::optional<Pulled> next;
        const Answer answer = askWhat(Message::AskToPullToo, whatLiesAt, next);
        // A cancel drops what was gathered, and the marks go with it.
        if (!answer.isGiven() && !answer.isNothing())
            return {};
        // The click without Shift is still added before the end. One that finds nothing ends
        // nothing, whether Shift is held or not.
        const bool isLast = answer.isNothing() || (goesWithShift && next && !isShiftHeld());
        if (next)
            all.add(std::move(*next));
        if (isLast)
            return std::move(all).taken();
    }
}
} // namespace

void presspull()
{
    // One loop for each pull. After a single one the question comes again; several pulled together
    // end the command.
    for (UndoSteps steps;;) {
        std::optional<Pulled> pulled;
        const Answer answer = askWhat(Message::AskToPull, whatLiesAt, pulled);
        if (answer.is(L"Undo")) {
            if (!steps.takeBack())
                say(Message::NothingPulled);
            continue;
        }
        Pulls pulls;
        // Shift held at a click that found something starts gathering with that one, Multiple
        // starts with none.
        if (answer.is(L"Multiple") || (pulled && isShiftHeld()))
            pulls = gather(std::move(pulled));
        else if (pulled)
            pulls.push_back(std::move(*pulled));
        const bool isOver = !answer.is(L"Multiple") && !answer.isGiven();
        // Begun before the drawing changes, and not for clicks that find nothing, so Undo takes
        // back one pull at a time.
        if (!pulls.empty())
            steps.begin();
        // The pull itself happens in this condition. Ends on Enter or a cancel, when the height is
        // cancelled, or after several at once; an empty list goes round again.
        if (isOver || (!pulls.empty() && !pull(pulls)) || pulls.size() > 1)
            return;
    }
}

// One question and one pull, without Undo or gathering. A click that finds no area ends it.
void impliedface()
{
    std::optional<Pulled> pulled;
    if (askWhat(Message::AskAreaToPull, areaAt, pulled).isGiven() && pulled) {
        Pulls pulls;
        pulls.push_back(std::move(*pulled));
        pull(pulls);
    }
}
