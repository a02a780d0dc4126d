// The operations of all entities: the public call, and what holds for a class that has nothing to say.
#include "database/annotative/annotation_data.h"
#include "database/assoc/constraint_group.h"
#include "database/curves/snap_points.h"
#include "database/editor_hooks.h"
#include "database/entity/marked_edges.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"

using Status = Zorv::ErrorStatus;

Status ZrDbEntity::getGeomExtents(ZrDbExtents& extents) const
{
    return subGetGeomExtents(extents);
}
bool ZrDbEntity::bounds(ZrDbExtents& extents) const
{
    return getGeomExtents(extents) == Zorv::eOk;
}
void ZrDbEntity::getEcs(ZrGeMatrix3d& matrix) const
{
    subGetEcs(matrix);
}
Status ZrDbEntity::getPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return subGetPlane(plane, planarity);
}

Status ZrDbEntity::transformBy(const ZrGeMatrix3d& matrix)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const bool isAnnotative = imp()->extras() && imp()->extras()->annotation;
    std::vector<ZrDbObjectContextData> contexts;
    if (isAnnotative)
        contexts = zr::changedContexts(
            *this, [&](ZrDbEntity& copy) { return copy.transformBy(matrix) == Zorv::eOk; });
    if (const Status status = subTransformBy(matrix); status != Zorv::eOk)
        return status;
    if (imp()->extras())
        zr::transformXData(*imp(), matrix);
    if (isAnnotative) {
        zr::AnnotationData data = zr::annotationOf(*this);
        data.contexts = std::move(contexts);
        zr::setAnnotation(*this, std::move(data));
    }
    if (reactors().isEmpty())
        return Zorv::eOk;
    zr::tellScaled(*this, matrix);
    if (const auto tell = zrdbEditorHooks().followedHasMoved)
        tell(this, matrix);
    return Zorv::eOk;
}

Status ZrDbEntity::getTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const
{
    copy = nullptr;
    return subGetTransformedCopy(matrix, copy);
}

Status ZrDbEntity::explode(ZrArray<void*>& pieces) const
{
    return subExplode(pieces);
}

Status ZrDbEntity::intersectWith(const ZrDbEntity* other, ZrDb::Intersect kind, ZrArray<ZrGePoint3d>& points,
                                 long long thisMarker, long long otherMarker) const
{
    return other ? subIntersectWith(other, kind, nullptr, points, thisMarker, otherMarker)
                 : Zorv::eNullObject;
}

Status ZrDbEntity::intersectWith(const ZrDbEntity* other, ZrDb::Intersect kind, const ZrGePlane& plane,
                                 ZrArray<ZrGePoint3d>& points, long long thisMarker,
                                 long long otherMarker) const
{
    return other ? subIntersectWith(other, kind, &plane, points, thisMarker, otherMarker) : Zorv::eNullObject;
}

Status ZrDbEntity::getEdges(std::vector<std::unique_ptr<ZrGeCurve3d>>& edges, bool prolonged) const
{
    return subGetEdges(prolonged, edges);
}

bool ZrDbEntity::cloneMeForDragging()
{
    return subCloneMeForDragging();
}
bool ZrDbEntity::hideMeForDragging() const
{
    return subHideMeForDragging();
}
void ZrDbEntity::dragStatus(ZrDb::DragStat status)
{
    subDragStatus(status);
}

// Classes that can't do it

Status ZrDbEntity::subGetGeomExtents(ZrDbExtents&) const
{
    return Zorv::eNoExtents;
}
void ZrDbEntity::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::kIdentity;
}
Status ZrDbEntity::subGetPlane(ZrGePlane&, ZrDb::Planarity& planarity) const
{
    planarity = ZrDb::kNotPlanar;
    return Zorv::eNotApplicable;
}
Status ZrDbEntity::subTransformBy(const ZrGeMatrix3d&)
{
    return Zorv::eNotHandled;
}

Status ZrDbEntity::subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const
{
    copy = cast(clone());
    if (!copy)
        return Zorv::eNotHandled;
    const Status status = copy->transformBy(matrix);
    if (status != Zorv::eOk) {
        delete copy;
        copy = nullptr;
    }
    return status;
}

Status ZrDbEntity::subExplode(ZrArray<void*>&) const
{
    return Zorv::eNotApplicable;
}
Status ZrDbEntity::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>&) const
{
    return Zorv::eNotApplicable;
}
// The points that stretch it, unless it has others.
Status ZrDbEntity::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    return subGetStretchPoints(points);
}
Status ZrDbEntity::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return subMoveStretchPointsAt(indices, offset);
}
Status ZrDbEntity::subGetStretchPoints(ZrArray<ZrGePoint3d>&) const
{
    return Zorv::eNotApplicable;
}
Status ZrDbEntity::subMoveStretchPointsAt(const ZrArray<int>&, const ZrGeVector3d&)
{
    return Zorv::eNotApplicable;
}
// Whoever has edges can be snapped to: by a marker to one of them.
Status ZrDbEntity::subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                     const ZrGePoint3d& last, const ZrGeMatrix3d&,
                                     ZrArray<ZrGePoint3d>& points, ZrArray<int>&, const ZrGeMatrix3d&) const
{
    const auto edges = zr::edgesAt(*this, marker);
    for (const auto& edge : edges)
        zr::snapPoints(*edge, mode, pick, last, points);
    return edges.empty() ? Zorv::eNotHandled : Zorv::eOk;
}
