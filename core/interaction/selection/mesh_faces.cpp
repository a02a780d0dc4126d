#include "selection/mesh_faces.h"

#include "documents/ZrApDocImpManager.h"
#include "input/ZrEdImpInputPointManager.h"
#include "modeler/mesh.h"
#include "selection/private/filter_notices.h"

namespace
{
class MeshFaces : public ZrEdSubSelectFilter, ZrApDocManagerReactor
{
public:
    MeshFaces() { zrDocManagerPtr()->addReactor(this); }
    ~MeshFaces() override
    {
        if (ZrApDocManager* const documents = zrDocManagerPtr())
            documents->removeReactor(this);
    }

private:
    void documentCreated(ZrApDocument* document) override
    {
        static_cast<ZrEdImpInputPointManager*>(document->inputPointManager())->addSubSelectFilter(this);
    }

    void subSelectClassList(RxClasses& classes) override { classes.append(ZrDbSubDMesh::desc()); }
    bool selectEntity(const SubSelectPick& pick, int flags, ZrDbEntity& entity) override
    {
        return flags & SelectionFilterFlag::Parts && !faceAt(pick, entity).isNull();
    }
    Answer subSelectEntity(const SubSelectPick& pick, const How&, ZrDbEntity& entity, Paths& paths) override
    {
        const ZrDbSubentId face = faceAt(pick, entity);
        if (face.isNull())
            return Answer::Nothing;
        paths.append(ZrDbFullSubentPath(entity.objectId(), face));
        return Answer::Added;
    }

    static ZrDbSubentId faceAt(const SubSelectPick& pick, const ZrDbEntity& entity)
    {
        constexpr double farAway = 1e6;
        std::vector<ZrDbSubentId> faces;
        std::vector<double> distances;
        const ZrGePoint3d middle = pick.from + (pick.to - pick.from) / 2;
        static_cast<const ZrDbSubDMesh&>(entity).computeRayIntersection(middle - pick.viewDir * farAway,
                                                                        pick.viewDir, faces, distances);
        return faces.empty() ? ZrDbSubentId() : faces.front();
    }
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
