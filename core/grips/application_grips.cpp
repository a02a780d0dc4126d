/*
 * Lets services of applications stand in for an entity's own grip methods. Each document has its
 * own list of services, and questions go to the list of the current one. The entity's method runs
 * only if the answer is still eNotApplicable; the calls for parts of an entity stop at the
 * services. During a move, the entity that was copied can be had from zredGetOriginalDragEntity.
 */
#include "grips/application_grips.h"

#include "application/ZrDocGlobals.h"
#include "base/listeners.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "grips/grips.h"

using Status = Zorv::ErrorStatus;

namespace
{
using GripServices = ListenerList<ZrEdAppGripService*>;

// Borrowed from the pointer in askToMove, so it holds only while a service is being asked to move
// grips.
const ZrDbEntity* draggedOriginal = nullptr;

// Null: there is no such document.
GripServices* servicesOf(ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    // The manager must know the document before it is cast and its globals are reached.
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    return &static_cast<ZrApDocImpDocument*>(document)->globals()->part<GripServices>();
}

// The last answer counts.
template <class Ask> Status askServices(Ask ask)
{
    // Stays so without a current document, which sends callers to the entity itself. A service
    // that answers eNotApplicable doesn't wipe out an earlier eOk.
    Status answer = Zorv::eNotApplicable;
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<GripServices>().notify([&](ZrEdAppGripService* service) {
            if (const Status own = ask(*service); own != Zorv::eNotApplicable)
                answer = own;
        });
    return answer;
}

// Services may want to know of what the entity is a copy.
template <class Move> Status askToMove(const ZrDbEntity& entity, ZrDbObjectId original, Move move)
{
    return askServices([&](ZrEdAppGripService& service) {
        // An entity that is its own original isn't a copy; the null id then leaves the services
        // with no original.
        const ZrDbObjectPointer<ZrDbEntity> source(entity.objectId() == original ? ZrDbObjectId() : original);
        const ZrDbEntity* const outer = std::exchange(draggedOriginal, source ? &*source : nullptr);
        // Declared after source and so run before it closes: draggedOriginal never points to an
        // entity already let go. Putting back outer rather than null keeps a move within a move
        // right.
        const ZrScopeGuard restore([&] { draggedOriginal = outer; });
        return move(service);
    });
}
} // namespace

ZrEdAppGripService::~ZrEdAppGripService()
{
    // The lists hold bare pointers, so the service must leave each open document before it is
    // gone.
    if (const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj())
        for (ZrApDocImpDocument* document : documents->documents())
            zredRemoveGripService(document, this);
}

Status zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    GripServices* const services = servicesOf(document);
    if (!services || !service)
        return Zorv::eBadArgument;
    // A second registration changes nothing, so the grips aren't renewed for it.
    if (!services->add(service))
        return Zorv::eKeyExists;
    renewGrips();
    return Zorv::eOk;
}

Status zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    GripServices* const services = servicesOf(document);
    if (!services || !service)
        return Zorv::eBadArgument;
    // Removing a service that was never registered still gives eOk, but spares the renewal.
    if (services->remove(service))
        renewGrips();
    return Zorv::eOk;
}

const ZrDbEntity* zredGetOriginalDragEntity()
{
    return draggedOriginal;
}

void getGripPoints(const ZrDbEntity& entity, ZrArray<ZrGePoint3d>& points)
{
    // Needed for the calls alone; only the points go back to the caller.
    ZrArray<int> snapModes, geometryIds;
    const Status answer = askServices([&](ZrEdAppGripService& service) {
        return service.appGetGripPoints(entity, points, snapModes, geometryIds);
    });
    if (answer == Zorv::eNotApplicable)
        entity.getGripPoints(points, snapModes, geometryIds);
}

void moveGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<int>& indices,
                    const ZrGeVector3d& way)
{
    const Status answer = askToMove(entity, original, [&](ZrEdAppGripService& service) {
        return service.appMoveGripPointsAt(entity, indices, way);
    });
    if (answer == Zorv::eNotApplicable)
        entity.moveGripPointsAt(indices, way);
}

void getPartGripPoints(const ZrDbEntity& entity, const ZrDbFullSubentPath& part, ZrArray<ZrGePoint3d>& points)
{
    // The answer is dropped: if no service adds points for the part, the array stays as it came.
    askServices(
        [&](ZrEdAppGripService& service) { return service.getGripPointsAtSubentPath(entity, part, points); });
}

void movePartGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<ZrDbFullSubentPath>& parts,
                        const ZrArray<int>& indices, const ZrGeVector3d& way)
{
    askToMove(entity, original, [&](ZrEdAppGripService& service) {
        return service.moveGripPointsAtSubentPaths(entity, parts, indices, way);
    });
}

void tellGripStatus(ZrDbObjectId id, ZrDb::GripStat status)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    // If the entity can't be opened, neither the services nor the entity hear of the status.
    if (!entity)
        return;
    const Status answer =
        askServices([&](ZrEdAppGripService& service) { return service.appGripStatus(*entity, status); });
    if (answer == Zorv::eNotApplicable)
        entity->gripStatus(status);
}
