/*
 * Lets a pick with the Parts flag reach into meshes and solids. While a MeshFaces lives it hears
 * of each new document and joins the filters of that document's input point manager. When asked
 * about a pick, selectEntity and subSelectEntity both send a ray through partsAt, the one to tell
 * whether anything is hit, the other to hand out the paths.
 */
#include "selection/mesh_faces.h"

#include "documents/ZrApDocImpManager.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/private/drill_down.h"
#include "selection/private/filter_notices.h"

namespace
{
class MeshFaces : public ZrEdSubSelectFilter, ZrApDocManagerReactor
{
public:
    MeshFaces() { zrDocManagerPtr()->addReactor(this); }
    ~MeshFaces() override
    {
        // The manager may be gone before this object is.
        if (ZrApDocManager* const documents = zrDocManagerPtr())
            documents->removeReactor(this);
    }

private:
    void documentCreated(ZrApDocument* document) override
    {
        auto& manager = static_cast<ZrEdImpInputPointManager&>(*document->inputPointManager());
        manager.addSubSelectFilter(this);
        manager.addSSgetFilterInputContextReactor(&m_drillDown);
    }

    void subSelectClassList(RxClasses& classes) override
    {
        classes.append(ZrDbSubDMesh::desc());
        classes.append(ZrDb3dSolid::desc());
    }
    bool selectEntity(const SubSelectPick& pick, int flags, ZrDbEntity& entity) override
    {
        return flags & SelectionFilterFlag::Parts && !partsAt(pick, entity).empty();
    }
    Answer subSelectEntity(const SubSelectPick& pick, const How&, ZrDbEntity& entity, Paths& paths) override
    {
        const std::vector<ZrDbSubentId> parts = partsAt(pick, entity);
        for (const ZrDbSubentId& part : parts)
            paths.append(ZrDbFullSubentPath(entity.objectId(), part));
        return parts.empty() ? Answer::Nothing : Answer::Added;
    }

    // Before the entity, but not far away: from there places come out less exact than small faces are.
    static ZrGePoint3d startOf(const SubSelectPick& pick, const ZrDbEntity& entity)
    {
        const ZrGePoint3d middle = pick.from + (pick.to - pick.from) / 2;
        ZrDbExtents box;
        if (entity.getGeomExtents(box) != Zorv::eOk)
            return middle;
        const ZrGeVector3d across = box.maxPoint() - box.minPoint(),
                           way = box.minPoint() + across / 2 - middle;
        // The start stays on the line of the pick, a whole diagonal before the middle of the box,
        // so that no corner lies behind it. With the middle 1000 along viewDir and a diagonal of
        // 10, it is at 990. This takes viewDir for a unit vector.
        return middle + pick.viewDir * (way.dotProduct(pick.viewDir) - across.length());
    }

    // Of a solid that knows its pieces the piece, then the face: whoever asks takes the first that he wants.
    static std::vector<ZrDbSubentId> partsAt(const SubSelectPick& pick, const ZrDbEntity& entity)
    {
        const ZrGePoint3d start = startOf(pick, entity);
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(&entity))
            return solid->partsAlong(start, pick.viewDir);
        std::vector<ZrDbSubentId> faces;
        std::vector<double> distances;
        // What is no solid has to be a mesh: subSelectClassList names just these two.
        static_cast<const ZrDbSubDMesh&>(entity).computeRayIntersection(start, pick.viewDir, faces,
                                                                        distances);
        // A mesh gives one face at most.
        faces.resize(std::min<std::size_t>(faces.size(), 1));
        return faces;
    }

    DrillDown m_drillDown;
};

std::unique_ptr<MeshFaces> meshFaces;
} // namespace

void startPickingMeshFaces()
{
    meshFaces = std::make_unique<MeshFaces>();
}

void stopPickingMeshFaces()
{
    meshFaces.reset();
}
