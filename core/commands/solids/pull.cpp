// PRESSPULL and IMPLIEDFACEX: what lies under the pointer is pulled out to a solid. In a face of a solid it
// goes on from that one, or leaves a hollow.
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "boundaries/boundary_command.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/plane.h"
#include "input/ZrEdOsnapDisabler.h"
#include "questions/questions.h"
#include "selection/ZrQueryEntity.h"
#include "solids/areas.h"
#include "solids/MarkedEdges.h"
#include "solids/message_names.h"
#include "solids/seen_faces.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
using Region = std::unique_ptr<ZrDbRegion>;

struct Pulled {
    Region area; // null: a bent face
    LocalPoint base;
    LocalVector outwards = localUp;
    ZrDbObjectId solid; // in whose face it lies; null: none
    int face = -1;      // of the solid, if it is pulled as a whole
};

// Faces

Region regionOf(const zr::SharedShape& solid, int face)
{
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
    const double beside = (solid->box().maxPoint() - solid->box().minPoint()).length() * 1e-5;
    const LocalVector x = levelAcross(sight);
    const ZrGeVector3d ahead = inWorld(sight.normal());
    ZrGeVector3d ways[2];
    for (int i = 0; i < 2; ++i) {
        const ZrGeVector3d aside = inWorld(i == 0 ? x : sight.crossProduct(x).normal()) * beside;
        const std::vector<zr::RayHit> hits =
            zr::shapeKernel()->rayHits(solid, face.hit.point + aside - ahead * face.hit.distance, ahead);
        if (hits.empty() || hits.front().face != face.hit.face)
            return {};
        ways[i] = hits.front().point - face.hit.point;
    }
    return LocalVector::fromWorld(ways[0].crossProduct(ways[1]).normal());
}

std::optional<Pulled> pulledFace(const SeenFace& face, const LocalVector& sight)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(face.solid);
    Region area = regionOf(solid->shape(), face.hit.face);
    const auto normal = area ? normalOf(*area) : normalOfBent(solid->shape(), face, sight);
    if (!normal)
        return {};
    const bool looksAway = normal->dotProduct(sight) > 0; // what is seen looks towards the eye
    return Pulled{std::move(area), LocalPoint::fromWorld(face.hit.point), looksAway ? -*normal : *normal,
                  face.solid, face.hit.face};
}

// Areas

Region regionWithin(const TracedLoop& loop, double elevation)
{
    const std::vector<std::unique_ptr<ZrDbEntity>> parts = entitiesOf(loop, elevation);
    std::vector<const ZrDbEntity*> curves;
    for (const auto& part : parts)
        curves.push_back(part.get());
    return areaWithin(curves);
}

// Without the islands in it.
Region regionAround(const LocalPoint& point, const TraceChoice& choice)
{
    const TracedArea traced = traceArea(point.numbers(), choice);
    if (traced.result != TraceResult::Found)
        return nullptr;
    Region area = regionWithin(traced.loops.front(), point.z);
    for (std::size_t i = 1; area && i < traced.loops.size(); ++i)
        if (const Region island = traced.loops[i].isText ? nullptr : regionWithin(traced.loops[i], point.z))
            area->booleanOper(ZrDb::kBoolSubtract, island.get());
    return area && !area->isNull() ? std::move(area) : nullptr;
}

std::optional<Pulled> pulledArea(const LocalPoint& point, const TraceChoice& choice)
{
    Pulled pulled{regionAround(point, choice), point, localUp, {}};
    if (!pulled.area)
        return {};
    constexpr double above = 1;
    const auto face = firstFace(inWorld(point + pulled.outwards * above), inWorld(-pulled.outwards));
    if (face && !isSize(face->hit.distance - above))
        pulled.solid = face->solid;
    return pulled;
}

// What is drawn on a face

bool isInPlane(const ZrGePlane& plane, const ZrGeCurve3d& curve)
{
    const ZrGeInterval range = curve.interval();
    const auto isIn = [&](double share) {
        const ZrGePoint3d point = curve.evalPoint(range.lowerBound() + range.length() * share);
        return !isSize((point - plane.pointOnPlane()).dotProduct(plane.normal()));
    };
    return range.isBounded() && isIn(0) && isIn(1. / 3) && isIn(1);
}

zr::FaceCurves curvesIn(const ZrGePlane& plane)
{
    zr::FaceCurves curves;
    const ZrDbSpace* const space = curDwg ? zrdbSpaceOf(curDwg->currentSpaceId()) : nullptr;
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDbCurve> curve{ZrDbObjectId(stub)};
        zr::FaceCurves pieces;
        if (!curve || curve->visibility() != ZrDb::kVisible || curve->getEdges(pieces) != Zorv::eOk)
            continue;
        for (auto& piece : pieces)
            if (isInPlane(plane, *piece))
                curves.push_back(std::move(piece));
    }
    return curves;
}

// The part round the place, where lines divide the face.
std::optional<Pulled> pulledPartOf(const SeenFace& face, const LocalVector& sight)
{
    std::optional<Pulled> pulled = pulledFace(face, sight);
    if (!pulled)
        return {};
    if (!pulled->area)
        return pulled;
    const zr::FaceCurves drawn = curvesIn(ZrGePlane(face.hit.point, inWorld(pulled->outwards)));
    zr::Curves lines;
    for (const auto& curve : drawn)
        lines.push_back(curve.get());
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const ZrDbObjectPointer<ZrDb3dSolid> solid(face.solid);
    const zr::SharedShape divided = lines.empty() ? nullptr : kernel.imprinted(solid->shape(), lines).shape;
    const ZrGeVector3d inwards = inWorld(-pulled->outwards);
    const auto hits =
        divided ? kernel.rayHits(divided, face.hit.point - inwards, inwards) : std::vector<zr::RayHit>();
    for (const zr::RayHit& hit : hits)
        if (Region part = regionOf(divided, hit.face); part && !isSize(hit.distance - 1)) {
            pulled->area = std::move(part);
            pulled->face = -1;
            break;
        }
    return pulled;
}

// The closed curve or the region that he clicks on.
std::optional<Pulled> pulledObject(const LocalPoint& point)
{
    ZrQueryEntity query;
    const ZrDbObjectIdArray found =
        query.DoPick(point.numbers(), QueryFlag::WithoutGroups, RejectBit::ForEditing).ids();
    const ZrDbObjectPointer<ZrDbEntity> entity(found.isEmpty() ? ZrDbObjectId() : found[0]);
    Region area = entity ? areaOf(*entity) : nullptr;
    const auto normal = area ? normalOf(*area) : std::nullopt;
    if (!normal)
        return {};
    return Pulled{std::move(area), point, normal->z < 0 ? -*normal : *normal, {}};
}

// A face before the user's plane hides what is drawn there; what is drawn on a face comes before it, unless
// Ctrl is held.
std::optional<Pulled> whatLiesAt(const LocalPoint& point, const TraceChoice& choice)
{
    const bool wantsFace = isControlHeld();
    if (auto object = wantsFace ? std::nullopt : pulledObject(point))
        return object;
    constexpr double farthest = 1e6;
    const LocalVector toEye = towardsEye(point), ahead = -toEye.normal();
    const ZrViewport* const viewport = GetCurVP();
    const double farAway = viewport && viewport->projection().isPerspective() ? toEye.length() : farthest;
    const auto face = firstFace(inWorld(point - ahead * farAway), inWorld(ahead));
    const bool isBefore = face && isSize(std::max(0., farAway - face->hit.distance));
    auto area = isBefore || wantsFace ? std::nullopt : pulledArea(point, choice);
    if (area || !face)
        return area;
    return wantsFace ? pulledFace(*face, ahead) : pulledPartOf(*face, ahead);
}

// Pulling

// Roundings and leaning sides go along.
zr::ShapeResult withFaceOffset(const Pulled& pulled, double distance)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled.solid);
    return solid ? zr::shapeKernel()->withFacesOffset(solid->shape(), {pulled.face}, distance)
                 : zr::ShapeResult{solid.openStatus(), nullptr};
}

std::unique_ptr<ZrDb3dSolid> bodyOf(const Pulled& pulled, double height)
{
    auto body = std::make_unique<ZrDb3dSolid>();
    if (!pulled.area) {
        const zr::SharedShape shape = withFaceOffset(pulled, height).shape;
        return shape && body->setShape(shape) == Zorv::eOk ? std::move(body) : nullptr;
    }
    const ZrGeVector3d way = inWorld(pulled.outwards) * height;
    return body->extrude(pulled.area.get(), way) == Zorv::eOk ? std::move(body) : nullptr;
}

// What is pushed all the way through leaves the part behind the solid.
Zorv::ErrorStatus changeSolid(ZrDb3dSolid& solid, const ZrDb3dSolid& body, bool isPull)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const auto how = isPull ? zr::Combination::Unite : zr::Combination::Subtract;
    zr::ShapeResult result = kernel.combined(how, solid.shape(), body.shape());
    if (result.status == Zorv::eNothingThere)
        result = kernel.combined(how, body.shape(), solid.shape());
    return result.status == Zorv::eOk ? solid.setShape(result.shape) : result.status;
}

bool pull(const Pulled& pulled)
{
    Standing standing{.base = pulled.base, .axis = pulled.outwards};
    if (!askHeight(standing, Freedom::Height, [&] { return bodyOf(pulled, shownSize(standing.height)); }))
        return false;
    if (standing.height > 0) // what is pushed in says nothing about the next solid
        lastSolid().height = standing.height;
    const zr::ShapeResult whole =
        pulled.face >= 0 ? withFaceOffset(pulled, standing.height) : zr::ShapeResult();
    if (whole.shape || !pulled.area) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled.solid, ZrDb::kForWrite);
        if (!whole.shape || !solid || solid->setShape(whole.shape) != Zorv::eOk)
            aprintf(rcCoreMsg(Message::CannotMakeSolid), zorvErrorStatusText(whole.status));
        return true;
    }
    std::unique_ptr<ZrDb3dSolid> body = bodyOf(pulled, standing.height);
    Zorv::ErrorStatus status = body ? Zorv::eOk : Zorv::eNoSuchShape;
    if (body && pulled.solid.isNull())
        return addToDrawing(std::move(body));
    if (body) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled.solid, ZrDb::kForWrite);
        status = solid ? changeSolid(*solid, *body, standing.height > 0) : solid.openStatus();
    }
    if (status != Zorv::eOk)
        aprintf(rcCoreMsg(Message::CannotMakeSolid), zorvErrorStatusText(status));
    return true;
}

// False: the user has finished.
template <class Find> bool pullOne(unsigned question, const Find& find)
{
    LocalPoint point;
    {
        const ZrEdOsnapDisabler clicksStayWhereTheyAre;
        const PointedEdges preview([&](const ZrGePoint3d& place, MarkedEdges& marks) {
            TraceChoice quick;
            quick.followsPointer = true;
            const std::optional<Pulled> pulled = find(LocalPoint::ofNumbers(place), quick);
            if (pulled && !pulled->area) {
                const ZrDbObjectPointer<ZrDb3dSolid> solid(pulled->solid);
                marks.show(solid->shape(), solid->shape()->edgesOf(pulled->face));
            } else {
                pulled ? marks.show(pulled->area->shape()) : marks.hide();
            }
        });
        if (!askPoint(question, point, {.layPlane = true}).isGiven())
            return false;
    }
    const std::optional<Pulled> pulled = find(point, {});
    if (!pulled)
        aprint(rcCoreMsg(Message::NothingToPull));
    return !pulled || pull(*pulled);
}
} // namespace

void presspull()
{
    while (pullOne(Message::AskToPull, whatLiesAt)) {
    }
}

void impliedface()
{
    pullOne(Message::AskAreaToPull, pulledArea);
}
