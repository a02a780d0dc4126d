#include "database/drawing_faces.h"

#include <memory>
#include <optional>

#include "database/blocks/block_contents.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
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

static bool findFaces(ZrDbObjectId block)
{
    const zr::BlockDepth deeper;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            const ZrRxClass* const kind = ZrDbObjectId(walk.currentStub()).objectClass();
            if (kind && zr::hasFaces(*kind))
                return true;
            const bool isReference = kind && kind->isDerivedFrom(ZrDbBlockReference::desc());
            if (const auto* const reference =
                    isReference ? ZrDbBlockReference::cast(walk.impEntity()) : nullptr;
                reference && zr::showsFaces(reference->blockTableRecord()))
                return true;
        } while (walk.nextStub());
    return false;
}

bool zr::showsFaces(ZrDbObjectId id)
{
    ZrDbStub* const block = id;
    if (!block || BlockDepth::isTooDeep())
        return false;
    extentsOfBlock(block); // makes the record
    if (const std::optional<bool> known = block->database()->blockExtents()[block].showsFaces)
        return *known;
    const bool found = findFaces(id);
    extentsOfBlock(block);
    block->database()->blockExtents()[block].showsFaces = found;
    return found;
}
