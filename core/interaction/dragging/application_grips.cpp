/*
 * Finds and moves the grips of entities, giving the registered services of the current document
 * the first say. Queries go through askServices; when no service takes an entity, its own methods
 * answer. Moves pass through askToMove as well, which makes the original of a dragged copy known
 * to the service for the length of the call. For parts of an entity ZrDbPartGripsPE is tried next,
 * and then part grips are matched with entity grips by position. Registration names its document,
 * while the queries use the current one.
 */
#include "dragging/application_grips.h"

#include "application/ZrDocGlobals.h"
#include "base/listeners.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbPartGripsPE.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "selected/document_selections.h"

using Status = Zorv::ErrorStatus;

namespace
{
using GripServices = ListenerList<ZrEdAppGripService*>;

// Set only while a service moves a copy, and valid only then: it points to an object that
// askToMove holds open.
const ZrDbEntity* draggedOriginal = nullptr;

// Null: there is no such document.
GripServices* servicesOf(ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    return &static_cast<ZrApDocImpDocument*>(document)->globals()->part<GripServices>();
}

// The last answer counts.
template <class Ask> Status askServices(Ask ask)
{
    // Services are all asked, even after one has answered: eOk, eNotApplicable, eBadArgument gives
    // eBadArgument. Without a current document eNotApplicable stays, and callers fall back on the
    // entity.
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
        // An entity that is the original itself gets a null id, so nothing is opened and no
        // original is reported.
        const ZrDbObjectPointer<ZrDbEntity> source(entity.objectId() == original ? ZrDbObjectId() : original);
        const ZrDbEntity* const outer = std::exchange(draggedOriginal, source ? &*source : nullptr);
        // Declared after source, so it runs before the original is closed; it also restores the
        // outer value when moves nest or a service throws.
        const ZrScopeGuard restore([&] { draggedOriginal = outer; });
        return move(service);
    });
}
} // namespace

ZrEdAppGripService::~ZrEdAppGripService()
{
    if (const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj())
        for (ZrApDocImpDocument* document : documents->documents())
            zredRemoveGripService(document, this);
}

Status zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    GripServices* const services = servicesOf(document);
    if (!services || !service)
        return Zorv::eBadArgument;
    if (!services->add(service))
        return Zorv::eKeyExists;
    pickedLookDifferent.tell();
    return Zorv::eOk;
}

Status zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    GripServices* const services = servicesOf(document);
    if (!services || !service)
        return Zorv::eBadArgument;
    // Removing an unknown service also gives eOk, which lets the destructor go through all
    // documents; listeners hear only of real changes.
    if (services->remove(service))
        pickedLookDifferent.tell();
    return Zorv::eOk;
}

const ZrDbEntity* zredGetOriginalDragEntity()
{
    return draggedOriginal;
}

bool getGripData(const ZrDbEntity& entity, const GripLook& look, std::vector<ZrDbGripData>& grips)
{
    const Status answer = askServices(
        [&](ZrEdAppGripService& service) { return service.appGetGripPoints(entity, grips, look); });
    // An error from a service counts as an answer: the result is false and the entity isn't asked.
    return (answer == Zorv::eNotApplicable ? entity.getGripPoints(grips, look) : answer) == Zorv::eOk;
}

void moveGripData(ZrDbEntity& entity, ZrDbObjectId original,
                  const std::vector<std::shared_ptr<void>>& appData, const ZrGeVector3d& way)
{
    const Status answer = askToMove(entity, original, [&](ZrEdAppGripService& service) {
        return service.appMoveGripPointsAt(entity, appData, way);
    });
    if (answer == Zorv::eNotApplicable)
        entity.moveGripPointsAt(appData, way);
}

ZrArray<ZrEdGripGlyph>& givenGlyphs()
{
    static ZrArray<ZrEdGripGlyph> given;
    return given;
}

ZrArray<ZrEdGripGlyph> getGripPoints(const ZrDbEntity& entity, ZrArray<ZrGePoint3d>& points)
{
    // Glyphs come by way of this shared list, so leftovers from elsewhere are dropped before
    // asking and the list is emptied on return.
    givenGlyphs().clear();
    ZrArray<int> snapModes, geometryIds;
    const Status answer = askServices([&](ZrEdAppGripService& service) {
        return service.appGetGripPoints(entity, points, snapModes, geometryIds);
    });
    if (answer == Zorv::eNotApplicable)
        entity.getGripPoints(points, snapModes, geometryIds);
    return std::exchange(givenGlyphs(), {});
}

Status moveGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<int>& indices,
                      const ZrGeVector3d& way)
{
    const Status answer = askToMove(entity, original, [&](ZrEdAppGripService& service) {
        return service.appMoveGripPointsAt(entity, indices, way);
    });
    return answer == Zorv::eNotApplicable ? entity.moveGripPointsAt(indices, way) : answer;
}

// The entity's numbers of them, in the part's own order.
static ZrArray<int> ownGripsOfPart(const ZrDbEntity& entity, const ZrDbFullSubentPath& path,
                                   const ZrArray<ZrGePoint3d>& ofEntity)
{
    ZrArray<ZrGePoint3d> ofPart;
    ZrArray<int> snapModes, geometryIds, numbers;
    if (const std::unique_ptr<ZrDbEntity> part(entity.subentPtr(path)); part)
        part->getGripPoints(ofPart, snapModes, geometryIds);
    // A grip without a counterpart is left out, and coinciding entity grips yield the first.
    // Entity grips (0,0), (5,0), (5,3) and part grips (5,3), (5,0) give 2, 1.
    for (const ZrGePoint3d& point : ofPart)
        for (int number = 0; number < ofEntity.length(); ++number)
            if (ofEntity[number].isEqualTo(point)) {
                numbers.append(number);
                break;
            }
    return numbers;
}

static ZrArray<ZrGePoint3d> ownGrips(const ZrDbEntity& entity)
{
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> snapModes, geometryIds;
    entity.getGripPoints(points, snapModes, geometryIds);
    return points;
}

void getPartGripPoints(const ZrDbEntity& entity, const ZrDbFullSubentPath& part, ZrArray<ZrGePoint3d>& points)
{
    const Status answer = askServices(
        [&](ZrEdAppGripService& service) { return service.getGripPointsAtSubentPath(entity, part, points); });
    const ZrDbPartGripsPE* const known = ZrDbPartGripsPE::of(entity);
    if (answer != Zorv::eNotApplicable || (known && known->getGripPoints(entity, part.subentId(), points)))
        return;
    // Points appended in this order match the indices that movePartGripPoints looks up, since both
    // use ownGripsOfPart.
    const ZrArray<ZrGePoint3d> all = ownGrips(entity);
    for (const int number : ownGripsOfPart(entity, part, all))
        points.append(all[number]);
}

Status movePartGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<ZrDbFullSubentPath>& parts,
                          const ZrArray<int>& indices, const ZrGeVector3d& way)
{
    const Status answer = askToMove(entity, original, [&](ZrEdAppGripService& service) {
        return service.moveGripPointsAtSubentPaths(entity, parts, indices, way);
    });
    if (answer != Zorv::eNotApplicable)
        return answer;
    const ZrDbPartGripsPE* const known = ZrDbPartGripsPE::of(entity);
    const ZrArray<ZrGePoint3d> all = ownGrips(entity);
    ZrArray<int> numbers; // neighbours share the grip between them
    Status refusal = Zorv::eOk;
    // parts and indices run in parallel, so indices needs an entry for each part.
    for (int i = 0; i < parts.length(); ++i) {
        const Status status = known ? known->moveGripPointAt(entity, parts[i].subentId(), indices[i], way)
                                    : Status(Zorv::eNotHandled);
        if (status != Zorv::eNotHandled) {
            // The first failure is kept and the loop goes on: eOk, eBadArgument, eKeyExists
            // returns eBadArgument.
            refusal = refusal == Zorv::eOk ? status : refusal;
            continue;
        }
        const ZrArray<int> own = ownGripsOfPart(entity, parts[i], all);
        // Two edges with entity grips 0, 1 and 1, 2 dragged at their common corner both give 1; it
        // is added once, or it could move twice. An index past the matched grips is skipped.
        if (indices[i] < own.length() && !numbers.contains(own[indices[i]]))
            numbers.append(own[indices[i]]);
    }
    entity.moveGripPointsAt(numbers, way);
    return refusal;
}

void tellGripStatus(ZrDbObjectId id, ZrDb::GripStat status)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    if (!entity)
        return;
    const Status answer =
        askServices([&](ZrEdAppGripService& service) { return service.appGripStatus(*entity, status); });
    // The entity hears of the status only when no service has taken it.
    if (answer == Zorv::eNotApplicable)
        entity->gripStatus(status);
}
