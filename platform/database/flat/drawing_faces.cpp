#include "database/drawing_faces.h"

#include <memory>

#include "database/ZrDbFace.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"

ZR_RX_CLASS(ZrDbDynamicUCSPE, L"ZrRxObject", nullptr)

namespace
{

std::vector<ZrGePoint3d> outlineOf(const ZrDbFace& face)
{
    std::vector<ZrGePoint3d> outline;
    for (int i = 0; i < 4; ++i) {
        ZrGePoint3d corner;
        face.getVertexAt(i, corner);
        if (outline.empty() || !(corner.isEqualTo(outline.back()) || corner.isEqualTo(outline.front())))
            outline.push_back(corner);
    }
    return outline;
}

struct SingleFace : ZrDbDynamicUCSPE {
    void getFaces(const ZrDbEntity& entity, std::vector<Face>& faces) const override
    {
        if (const ZrDbFace* const face = ZrDbFace::cast(&entity))
            faces.push_back({{ZrDb::kFaceSubentType, 1}, outlineOf(*face)});
    }
};

// A mesh falls into its faces.
struct MeshFaces : ZrDbDynamicUCSPE {
    void getFaces(const ZrDbEntity& entity, std::vector<Face>& faces) const override
    {
        ZrArray<void*> pieces;
        entity.explode(pieces);
        for (int i = 0; i < pieces.length(); ++i) {
            const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(pieces[i]));
            if (const ZrDbFace* const face = ZrDbFace::cast(piece.get()))
                faces.push_back({{ZrDb::kFaceSubentType, i + 1}, outlineOf(*face)});
        }
    }
};

const SingleFace singleFace;
const MeshFaces meshFaces;

template <class Entity> void attach(const ZrDbDynamicUCSPE& extension)
{
    Entity::rxInit()->addX(ZrDbDynamicUCSPE::rxInit(), const_cast<ZrDbDynamicUCSPE*>(&extension));
}

[[maybe_unused]] const bool attached = [] {
    attach<ZrDbFace>(singleFace);
    attach<ZrDbPolyFaceMesh>(meshFaces);
    attach<ZrDbPolygonMesh>(meshFaces);
    return true;
}();

} // namespace
