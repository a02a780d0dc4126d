#include "database/dimensions/measured_space.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "database/dimensions/measured_arc.h"
#include "database/layout/shown_places.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbViewport.h"

namespace zr
{

ZrGePoint3d MeasuredSpace::here(const ZrGePoint3d& point, const ZrGePoint3d& before) const
{
    ZrGePoint3d found = toDimension * point;
    if (isOnSheet)
        found.z = before.z;
    return found;
}

ZrGeVector3d MeasuredSpace::sight() const
{
    return isOnSheet ? (toDimension.inverse() * ZrGeVector3d::kZAxis).normal() : ZrGeVector3d();
}

ZrGeMatrix3d fromModel(const ZrDbViewport& viewport)
{
    const ZrGePoint2d middle = viewport.viewCenterPoint();
    return ZrGeMatrix3d::translation(viewport.centerPoint().asVector()) *
           ZrGeMatrix3d::scaling(viewport.customScale()) *
           ZrGeMatrix3d::translation({-middle.x, -middle.y, 0}) *
           ZrGeMatrix3d::rotation(viewport.viewTwist(), ZrGeVector3d::kZAxis) *
           ZrGeMatrix3d::worldToPlane(viewport.viewDirection()) *
           ZrGeMatrix3d::translation(-viewport.target().asVector());
}

static bool isKnownTo(const ZrDbDimension& dimension, const ZrDbEntity& shows) // its ties follow that
{
    return std::ranges::any_of(dimension.reactors(),
                               [&](ZrDbObjectId ties) { return shows.hasPersistentReactor(ties); });
}

// At least a part of it. What has no end is seen everywhere.
static bool isInView(const ZrDbEntity& object, const ZrDbViewport& viewport)
{
    ZrDbExtents box;
    if (object.getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return true;
    box.transformBy(fromModel(viewport));
    const ZrGePoint3d middle = viewport.centerPoint();
    constexpr double rounding = 1e-6;
    const double width = viewport.width() / 2 * (1 + rounding),
                 height = viewport.height() / 2 * (1 + rounding);
    return box.minPoint().x <= middle.x + width && box.maxPoint().x >= middle.x - width &&
           box.minPoint().y <= middle.y + height && box.maxPoint().y >= middle.y - height;
}

static bool hasScale(const ZrDbViewport& viewport)
{
    return viewport.customScale() > 0 && !viewport.perspectiveEnabled();
}

ZrDbObjectId viewUnder(const ZrDbDimension& dimension)
{
    return viewportShowing(dimension.feet(), dimension.ownerId(), hasScale);
}

bool knowsDepths(const ZrDbDimension& dimension)
{
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d foot;
            dimension.findOnObject(i, foot) && std::abs(foot.z) > ZrGeContext::gTol.equalPoint())
            return true;
    return false;
}

std::optional<MeasuredSpace> throughView(ZrDbObjectId view)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(view);
    return viewport ? std::optional(MeasuredSpace{fromModel(*viewport), true, viewport->customScale(), view})
                    : std::nullopt;
}

static std::optional<MeasuredSpace> throughViewport(const ZrDbDimension& dimension, const ZrDbEntity& object,
                                                    const ZrGePoint3d& place)
{
    const auto isFollowed = [&](const ZrDbViewport& viewport) {
        return hasScale(viewport) && isKnownTo(dimension, viewport);
    };
    ZrDbObjectId id = viewportShowing({}, dimension.ownerId(), isFollowed);
    if (id.isNull())
        id = viewportShowing({place}, dimension.ownerId(), [&](const ZrDbViewport& viewport) {
            return hasScale(viewport) && isInView(object, viewport);
        });
    return throughView(id);
}

// The reference that it follows. Before it follows one, and the block stands several times, nobody knows
// which is meant.
static std::optional<MeasuredSpace> throughReference(const ZrDbDimension& dimension, ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbObjectIdArray references;
    if (!record || record->isLayout() || record->getBlockReferenceIds(references) != Zorv::eOk)
        return {};
    std::vector<MeasuredSpace> all, followed;
    for (const ZrDbObjectId id : references)
        if (const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            reference && reference->ownerId() == dimension.ownerId())
            (isKnownTo(dimension, *reference) ? followed : all)
                .push_back({reference->blockTransform(), false, 1, id});
    const std::vector<MeasuredSpace>& meant = followed.empty() ? all : followed;
    return meant.size() == 1 ? std::optional(meant.front()) : std::nullopt;
}

std::optional<MeasuredSpace> measuredSpace(const ZrDbDimension& dimension, ZrDbObjectId object,
                                           const ZrGePoint3d& near)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    if (!entity)
        return {};
    const ZrDbObjectId own = dimension.ownerId(), other = entity->ownerId();
    if (own == other || !dimension.database())
        return MeasuredSpace();
    ZrGePoint3d seen = near;
    if (measuresCircle(dimension)) // the centre of a flat arc lies beside the view that shows the arc
        dimension.findMeasured(1, seen);
    return other == dimension.database()->modelSpaceId() ? throughViewport(dimension, *entity, seen)
                                                         : throughReference(dimension, other);
}

namespace
{
struct Shown {
    ZrDbObjectId reference; // in the space, or around others
    ZrGeMatrix3d transform;
};

void findShown(ZrDbObjectId block, ZrDbObjectId space, const ZrGeMatrix3d& inner, std::vector<Shown>& all)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbObjectIdArray references;
    if (!record || record->isLayout() || record->getBlockReferenceIds(references) != Zorv::eOk)
        return;
    for (const ZrDbObjectId id : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            continue;
        const ZrGeMatrix3d transform = reference->blockTransform() * inner;
        if (reference->ownerId() == space)
            all.push_back({id, transform});
        else
            findShown(reference->ownerId(), space, transform, all);
    }
}
} // namespace

ZrDbObjectId referenceThatShows(const ZrDbDimension& dimension, const ZrDbPointRef& place,
                                const ZrGePoint3d& near)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(place.geometry);
    if (!entity || entity->ownerId() == dimension.ownerId() || measuredSpace(dimension, place.geometry, near))
        return {};
    std::vector<Shown> all;
    findShown(entity->ownerId(), dimension.ownerId(), {}, all);
    ZrDbObjectId nearest;
    double least = 0;
    for (const Shown& each : all) {
        ZrGePoint3d point = each.transform.inverse() * near;
        if (!place.find(point))
            continue;
        const double distance = (each.transform * point).distanceTo(near);
        if (nearest.isNull() || distance < least) {
            nearest = each.reference;
            least = distance;
        }
    }
    return nearest;
}

} // namespace zr
