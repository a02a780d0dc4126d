// The edges of an entity as parts that can be picked and taken out.
#include "database/curve_conversion.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "geometry/curves3d.h"

using Status = Zorv::ErrorStatus;

Status ZrDbEntity::getSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker, const ZrGePoint3d& pick,
                                            const ZrGeMatrix3d& view,
                                            ZrArray<ZrDbFullSubentPath>& paths) const
{
    return subGetSubentPathsAtGsMarker(type, marker, pick, view, paths);
}

Status ZrDbEntity::getGsMarkersAtSubentPath(const ZrDbFullSubentPath& path, ZrArray<long long>& markers) const
{
    return subGetGsMarkersAtSubentPath(path, markers);
}

// Builds all the edges just to count them. A failure counts as 0, which the marker methods below
// turn into eNotApplicable.
int ZrDbEntity::subEdgeCount() const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    return subGetEdges(false, edges) == Zorv::eOk ? static_cast<int>(edges.size()) : 0;
}

Status ZrDbEntity::subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker, const ZrGePoint3d&,
                                               const ZrGeMatrix3d&, ZrArray<ZrDbFullSubentPath>& paths) const
{
    const int count = type == ZrDb::kEdgeSubentType ? subEdgeCount() : 0;
    if (count == 0)
        return Zorv::eNotApplicable;
    const auto isIt = [&](long long edge) {
        return count == 1 || subMarkerOfEdge(static_cast<int>(edge)) == marker; // a single edge needs none
    };
    // Tries the edge whose number equals the marker before searching from the start: marker 5 of 8
    // edges first tests edge 4, counted from 0. The search compares real markers, so other
    // numberings work too, but each step asks for one.
    long long edge = marker >= 1 && marker <= count && isIt(marker - 1) ? marker - 1 : 0; // most likely
    while (edge < count && !isIt(edge))
        ++edge;
    if (edge == count)
        return Zorv::eBadArgument;
    // Edges count from 0 in the code and from 1 in a path, hence the added 1; the methods below
    // subtract it again.
    paths.append(ZrDbFullSubentPath(objectId(), {type, edge + 1}));
    return Zorv::eOk;
}

Status ZrDbEntity::subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                               ZrArray<long long>& markers) const
{
    const int count = path.subentId().type() == ZrDb::kEdgeSubentType ? subEdgeCount() : 0;
    if (count == 0)
        return Zorv::eNotApplicable;
    // Checked while still long long, so that a huge index cannot be cut down to a valid int.
    const long long index = path.subentId().index();
    if (index < 1 || index > count)
        return Zorv::eBadIndex;
    markers.append(subMarkerOfEdge(static_cast<int>(index) - 1));
    return Zorv::eOk;
}

// Gives a new curve with the properties of this entity, which the caller must delete, or null if
// the path names no edge or the edge cannot be converted.
ZrDbEntity* ZrDbEntity::subentPtr(const ZrDbFullSubentPath& path) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    const long long index = path.subentId().index();
    // The type is tested first, so that no edges are built for other kinds of parts. Index 0 and
    // negative ones are refused before the cast to an unsigned number; index 1 takes edges[0].
    if (path.subentId().type() != ZrDb::kEdgeSubentType || getEdges(edges) != Zorv::eOk || index < 1 ||
        index > static_cast<long long>(edges.size()))
        return nullptr;
    ZrDbCurve* made = nullptr;
    if (zrdbConvertGelibCurveToZrDbCurve(*edges[static_cast<std::size_t>(index) - 1], made) == Zorv::eOk)
        made->setPropertiesFrom(this);
    return made;
}

Status ZrDbEntity::getSubentPathGeomExtents(const ZrDbFullSubentPath& path, ZrDbExtents& extents) const
{
    // The part exists only for this question, and unique_ptr deletes it on return.
    const std::unique_ptr<ZrDbEntity> part(subentPtr(path));
    return part ? part->getGeomExtents(extents) : Zorv::eNotHandled;
}

Status ZrDbEntity::transformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                          const ZrGeMatrix3d& matrix)
{
    // Write access is checked before the sub method runs, so that one may change the entity
    // without asking again.
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    return subTransformSubentPathsBy(paths, matrix);
}
Status ZrDbEntity::deleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths)
{
    const Status status = assertWriteEnabled();
    return status == Zorv::eOk ? subDeleteSubentPaths(paths) : status;
}
// Parts cannot be moved or deleted by these two: they change nothing and say so with eNotHandled.
Status ZrDbEntity::subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>&, const ZrGeMatrix3d&)
{
    return Zorv::eNotHandled;
}
Status ZrDbEntity::subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>&)
{
    return Zorv::eNotHandled;
}

Status ZrDbEntity::getCompoundObjectTransform(ZrGeMatrix3d& matrix) const
{
    // The cast gives null for anything but a block reference, and matrix is then left as it was.
    const auto* const reference = ZrDbBlockReference::cast(this);
    if (!reference)
        return Zorv::eNotApplicable;
    matrix = reference->blockTransform();
    return Zorv::eOk;
}
