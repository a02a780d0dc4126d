/*
 * Turns what the user picks into solid shapes in world coordinates. Each picked object is walked
 * down to its seen parts; a part that has a skin is copied into the world, converted if it is a
 * watertight mesh, and cut to the limits it is seen in. The resulting shapes gather in one list,
 * which is then united into a single shape, or handed back one by one if that fails. An empty list
 * means that nothing was picked or that the user cancelled.
 */
#include "solidediting/private/printable.h"

#include <algorithm>
#include <initializer_list>

#include "application/say.h"
#include "commandloop/command_loop.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "modeler/mesh.h"
#include "modeler/shape_kernel.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "questions/taken_kinds.h"
#include "regeneration/seen_parts.h"
#include "solidediting/message_names.h"
#include "solidediting/private/clipped_solids.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"
#include "throat/machine.h"

namespace
{
// What is seen of the objects, also within blocks and references.
class Collecting
{
public:
    // How many parts are left out. One, too, where there is nothing to print.
    int add(ZrDbObjectId object)
    {
        // The list grows across calls, so only its growth tells whether this object gave anything.
        // A block with two solids and one open mesh returns 1, and so does a lone line, though its
        // part was skipped without being counted.
        const std::size_t before = shapes.size();
        int left = 0;
        forEachSeenPart(object, [&](const SeenPart& part) {
            if (usrbrk()) {
                isCancelled = true;
                return false;
            }
            if (!hasSkin(part.entity))
                return true;
            const zr::ShapeResult shown = shapeOf(part);
            if (shown.shape)
                shapes.push_back(shown.shape);
            // A part that its limits hide completely is no loss, since the user doesn't see it
            // either.
            left += !shown.shape && shown.status != Zorv::eNothingThere;
            return true;
        });
        return shapes.size() == before ? 1 : left;
    }

    std::vector<zr::SharedShape> shapes;
    bool haveMeshes = false, isCancelled = false;
    double lostByMeshes = 0; // of their width

private:
    static bool hasSkin(const ZrDbEntity& entity)
    {
        return std::ranges::any_of(
            std::initializer_list<ZrRxClass*>{ZrDb3dSolid::desc(), ZrDbSurface::desc(), ZrDbSubDMesh::desc(),
                                              ZrDbPolygonMesh::desc(), ZrDbPolyFaceMesh::desc(),
                                              ZrDbFace::desc()},
            [&](const ZrRxClass* kind) { return entity.isKindOf(kind); });
    }

    zr::ShapeResult shapeOf(const SeenPart& part)
    {
        // The copy belongs to the caller, hence the unique_ptr right after the check. A part that
        // can't be transformed counts as left out.
        ZrDbEntity* copy = nullptr;
        if (part.entity.getTransformedCopy(part.toWorld, copy) != Zorv::eOk)
            return {Zorv::eNotApplicable, nullptr};
        const std::unique_ptr<ZrDbEntity> placed(copy);
        const auto* const solid = ZrDb3dSolid::cast(copy);
        const auto* const mesh = ZrDbSubDMesh::cast(copy);
        // Surfaces, faces, old-style meshes and open meshes pass the skin test but get no shape
        // here, which is how they come to be counted as left out.
        const zr::SharedShape shape = solid ? solid->shape()
                                      : mesh && mesh->isWatertight()
                                          ? convertedShape(*mesh, eMeshConversionOption::Solids)
                                          : nullptr;
        if (mesh && shape) {
            haveMeshes = true;
            // The largest loss of any one mesh, not the sum: 0.1 and 0.3 give 0.3.
            lostByMeshes = std::max(lostByMeshes, lostWidth(*mesh, *shape));
        }
        return shape ? shownOf(shape, part.limits) : zr::ShapeResult{Zorv::eNotApplicable, nullptr};
    }
};
} // namespace

std::vector<zr::SharedShape> askPrintableShapes()
{
    for (;;) {
        const std::vector<ZrDbObjectId> objects = askObjects(0);
        if (objects.empty())
            return {};
        Collecting found;
        int leftOut = 0;
        for (const ZrDbObjectId id : objects)
            if (!found.isCancelled)
                leftOut += found.add(id);
        if (found.isCancelled) {
            cancel_msg();
            return {};
        }
        // The only case that asks again; all other ways leave the loop.
        if (found.shapes.empty()) {
            say(Message::NothingToPrint);
            continue;
        }
        if (leftOut)
            sayLoss(Message::NotPrintable, leftOut);
        if (found.haveMeshes)
            printSmoothMeshConvertInfo();
        tellLostWidth(found.lostByMeshes);
        const zr::ShapeResult whole = zr::shapeKernel()->united(found.shapes);
        if (whole.shape)
            return {whole.shape};
        if (whole.status == Zorv::eCancelled) {
            cancel_msg();
            return {};
        }
        // Failing to unite loses nothing: the single shapes are still returned, and only the
        // message differs.
        sayShortfall(whole.status == Zorv::eStopped ? Message::JoiningTakesLong : Message::PrintedOneByOne,
                     static_cast<int>(found.shapes.size()));
        return found.shapes;
    }
}
