/*
 * Works out how an object that lies in another space than a dimension appears in the dimension's
 * own: as a matrix, a scale and the viewport or block reference between them. measuredSpace
 * chooses the way: none for the same space, throughViewport for the model, throughReference for
 * the rest. A reactor shared with the dimension identifies the viewport or reference it follows;
 * viewports can also be found by place. referencesThatShow stands apart and climbs through nested
 * blocks to the references in the dimension's space.
 */
#include "database/dimensions/measured_space.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "database/dimensions/dimension_ties.h"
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
    // A view flattens depth, so the transformed z says nothing on the sheet; the dimension keeps
    // the height it had.
    if (isOnSheet)
        found.z = before.z;
    return found;
}

ZrGeMatrix3d fromModel(const ZrDbViewport& viewport)
{
    const ZrGePoint2d middle = viewport.viewCenterPoint();
    // Applied from the last factor to the first: target to the origin, into the view plane, twist,
    // view centre to the origin, scale, viewport centre. The view centre is thus taken off in
    // unscaled units. Seen from above without twist, with target and view centre at 0, scale 0.01
    // and the viewport centred on (100, 50), the model's (1000, 200) lands on (110, 52).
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
    // An object whose extents can't be had counts as visible, so it doesn't rule a viewport out.
    if (object.getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return true;
    box.transformBy(fromModel(viewport));
    const ZrGePoint3d middle = viewport.centerPoint();
    constexpr double rounding = 1e-6;
    const double width = viewport.width() / 2 * (1 + rounding),
                 height = viewport.height() / 2 * (1 + rounding);
    // Two boxes overlap if they do so in x and in y. A viewport 200 wide about x = 100 reaches
    // from 0 to 200, so an object from 190 to 300 is in view; the rounding lets one that just
    // touches the edge count.
    return box.minPoint().x <= middle.x + width && box.maxPoint().x >= middle.x - width &&
           box.minPoint().y <= middle.y + height && box.maxPoint().y >= middle.y - height;
}

static bool hasScale(const ZrDbViewport& viewport)
{
    // In perspective the size depends on the depth, so no single scale, and no matrix such as
    // fromModel builds, would hold.
    return viewport.customScale() > 0 && !viewport.perspectiveEnabled();
}

// Then no other view takes the place of one that is gone.
static bool measuresThroughView(const ZrDbDimension& dimension)
{
    return std::ranges::any_of(dimension.reactors(), [](ZrDbObjectId id) {
        // Reactors may be of other kinds; the pointer is then empty and they are passed over.
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
        return ties && dataOf(ties.object()).scale > 0;
    });
}

static std::optional<MeasuredSpace> throughViewport(const ZrDbDimension& dimension, const ZrDbEntity& object,
                                                    const ZrGePoint3d& place)
{
    const auto isFollowed = [&](const ZrDbViewport& viewport) {
        return hasScale(viewport) && isKnownTo(dimension, viewport);
    };
    // The viewport that the ties listen to comes first, even if the object has left its view. Only
    // a dimension that has not measured through a view yet may pick one by place.
    ZrDbObjectId id = viewportShowing({}, dimension.ownerId(), isFollowed);
    if (id.isNull() && !measuresThroughView(dimension))
        id = viewportShowing({place}, dimension.ownerId(), [&](const ZrDbViewport& viewport) {
            return hasScale(viewport) && isInView(object, viewport);
        });
    // A null id opens nothing, which makes the result none.
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    return viewport ? std::optional(MeasuredSpace{fromModel(*viewport), true, viewport->customScale(), id})
                    : std::nullopt;
}

// The reference that it follows, as drawings of earlier releases name what lies in its block.
static std::optional<MeasuredSpace> throughReference(const ZrDbDimension& dimension, ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbObjectIdArray references;
    if (!record || record->isLayout() || record->getBlockReferenceIds(references) != Zorv::eOk)
        return {};
    // Several references may show the block, but only one sharing a reactor with the dimension
    // tells which is meant. The scale stays 1, since the reference's own enlargement is in its
    // matrix.
    for (const ZrDbObjectId id : references)
        if (const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            reference && reference->ownerId() == dimension.ownerId() && isKnownTo(dimension, *reference))
            return MeasuredSpace{reference->blockTransform(), false, 1, id};
    return {};
}

std::optional<MeasuredSpace> measuredSpace(const ZrDbDimension& dimension, ZrDbObjectId object,
                                           const ZrGePoint3d& near)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    if (!entity)
        return {};
    const ZrDbObjectId own = dimension.ownerId(), other = entity->ownerId();
    // The default has the matrix of the same space and a null `through`. A dimension outside a
    // database ends here as well, because the model space is asked of that database below.
    if (own == other || !dimension.database())
        return MeasuredSpace();
    ZrGePoint3d seen = near;
    if (measuresCircle(dimension)) // the centre of a flat arc lies beside the view that shows the arc
        dimension.findMeasured(1, seen);
    return other == dimension.database()->modelSpaceId() ? throughViewport(dimension, *entity, seen)
                                                         : throughReference(dimension, other);
}

static void findShown(ZrDbObjectId block, ZrDbObjectId space, std::vector<ZrDbObjectId>& all)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbObjectIdArray references;
    if (!record || record->isLayout() || record->getBlockReferenceIds(references) != Zorv::eOk)
        return;
    // Climbs outwards from the object's block until a reference stands in the wanted space;
    // another layout ends the branch. Each path adds its own entry: if A stands twice in B, and B
    // once in the space, B's reference is listed twice.
    for (const ZrDbObjectId id : references)
        if (const ZrDbObjectPointer<ZrDbBlockReference> reference(id); reference) {
            if (reference->ownerId() == space)
                all.push_back(id);
            else
                findShown(reference->ownerId(), space, all);
        }
}

std::vector<ZrDbObjectId> referencesThatShow(const ZrDbDimension& dimension, ZrDbObjectId object)
{
    std::vector<ZrDbObjectId> all;
    // An object in the dimension's own space, or one that can't be opened, leaves the list empty.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(object);
        entity && entity->ownerId() != dimension.ownerId())
        findShown(entity->ownerId(), dimension.ownerId(), all);
    return all;
}

} // namespace zr
