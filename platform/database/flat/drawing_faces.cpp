#include "database/drawing_faces.h"

#include <memory>

#include "database/blocks/block_contents.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "runtime/ZrRxClass.h"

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

bool zr::hasFaces(const ZrRxClass& kind)
{
    return kind.queryX(ZrDbDynamicUCSPE::desc());
}

bool zr::hasFaces(const ZrDbEntity& entity)
{
    const ZrDbExtrusion* const extrusion = entity.impEntity()->extrusion();
    const bool isThick = extrusion && extrusion->thickness() != 0;
    return hasFaces(*entity.isA()) ||
           (isThick && (ZrDbFilledArea::cast(&entity) || ZrDbCurve::cast(&entity)));
}

static std::vector<zr::PartWithFaces> findFaces(ZrDbObjectId block)
{
    const zr::BlockDepth deeper;
    std::vector<zr::PartWithFaces> found;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            const ZrDbEntity* const entity = walk.impEntity();
            const auto* const reference = ZrDbBlockReference::cast(entity);
            ZrDbExtents box;
            if (entity &&
                (reference ? !zr::partsWithFaces(reference->blockTableRecord())->empty()
                           : zr::hasFaces(*entity)) &&
                entity->getGeomExtents(box) == Zorv::eOk)
                found.push_back({walk.currentStub(), box, reference != nullptr});
        } while (walk.nextStub());
    return found;
}

zr::PartsWithFaces zr::partsWithFaces(ZrDbObjectId id)
{
    ZrDbStub* const block = id;
    if (!block || BlockDepth::isTooDeep())
        return std::make_shared<const std::vector<PartWithFaces>>();
    extentsOfBlock(block); // makes the record
    if (const PartsWithFaces known = block->database()->blockExtents()[block].withFaces)
        return known;
    const auto found = std::make_shared<const std::vector<PartWithFaces>>(findFaces(id));
    extentsOfBlock(block);
    return block->database()->blockExtents()[block].withFaces = found;
}
