/*
 * Asks for objects, erases them and brings the last erased ones back on request. The objects move
 * between two sets that belong to the document: a selection waits in previous, erase_do_it takes
 * it through a local set into erased, and oopsCmd takes it from there into previous again. Objects
 * that lose only some of their parts leave this round, as those parts can't come back. A callback
 * kept with the document belongs to the latest erasure: a command has to hand it over after
 * erase_do_it, which clears it at the start.
 */
#include "selection/erase.h"

#include <optional>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "regeneration/append.h"
#include "regeneration/highlight.h"
#include "reporting/command_telemetry.h"
#include "selected/document_selections.h"
#include "selection/message_names.h"
#include "selection/table_cells.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrSelectionPreview.h"
#include "throat/LongChange.h"

void oeidsel()
{
    if (DocumentSelections* selections = documentSelections())
        selections->previous.wipe(false);
}

namespace
{
// What is about to go turns pale.
class ErasePreview : public ZrCommandSelectionPreview
{
    void startPreview() override
    {
        ZrSelectionPreviewOptions options;
        options.setPreviewStyle({ZrEdDragStyle::Deleted, ZrEdDragStyle::Hidden});
        options.setSuspendRolloverHighlighting(false);
        options.setEnableDragNotifications(false);
        // What a click would take stands out already, and is pale by that.
        options.setClientUpdateMode(selectionType() == LNSEL_PICK);
        setPreviewOptions(options);
    }
    void endPreview() override {}
    bool processSelection(const zds_name&) override { return true; }
};
} // namespace

bool erase_select(bool usePreview)
{
    ErasePreview preview;
    // Stays empty without a preview. Once filled it lasts until the function returns, so through
    // the whole prompt.
    std::optional<PaleObjects> selected;
    if (usePreview && preview.isPreviewingEnabled())
        selected.emplace(PaleObjects::Selected);
    return ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing | SelectionFlag::MayFindNothing,
                                                 RejectBit::ForEditing, {},
                                                 usePreview ? &preview : nullptr) > 0;
}

// False: the object doesn't give them up, and is what it was before.
static bool eraseParts(const ent_id& entry)
{
    ZrArray<ZrDbFullSubentPath> paths;
    for (const subent_id& part : *entry.parts)
        paths.append(ZrDbFullSubentPath(entry.entity, part.id));
    highlightEntry(entry, false); // while the numbers of its parts are still theirs
    ZrDbTransactionManager& transactions = *GetDocGlobals()->document()->transactionManager();
    // A transaction of its own for each object, so that a refusal takes back this one only and
    // leaves what was erased before it.
    transactions.startTransaction();
    ZrDbObject* object = nullptr;
    transactions.getObject(object, entry.entity, ZrDb::kForWrite);
    ZrDbEntity* const entity = ZrDbEntity::cast(object);
    // An object that doesn't open as an entity counts as a refusal, just like one whose
    // deleteSubentPaths fails.
    const bool areGone = entity && entity->deleteSubentPaths(paths) == Zorv::eOk;
    areGone ? transactions.endTransaction() : transactions.abortTransaction();
    return areGone;
}

namespace
{
struct OnReturn {
    std::function<void()> then; // may be none
};
} // namespace

void whenBroughtBack(std::function<void()> then)
{
    // There is one place for this: a later call replaces the callback before it, and null takes it
    // away.
    GetDocGlobals()->part<OnReturn>().then = std::move(then);
}

void erase_do_it()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return;
    whenBroughtBack(nullptr);
    const LongChange all;
    SSet erased = std::move(selections->previous); // listeners may select anew
    int refusals = 0;
    bool isAnyErased = false;
    for (SSet::Walk entry = erased.begin(); entry != erased.end(); ++entry) {
        if (zr::isStopped())
            return;
        if (entry->hasParts()) {
            const bool areGone = eraseParts(*entry);
            isAnyErased |= areGone;
            refusals += !areGone;
            // OOPS can't bring parts back, and the next ones may have their numbers.
            erased.del_ind(entry.place(), false);
        } else if (const ZrDbObjectPointer<ZrDbEntity> entity(entry->entity, ZrDb::kForWrite); entity) {
            entity->erase();
            isAnyErased = true;
        }
    }
    // Only whole objects are left in the set. What the erasure before had put here is now out of
    // reach for OOPS.
    selections->erased = std::move(erased);
    if (refusals > 0)
        sayOfRest(isAnyErased, refusals == 1 ? Message::PartsStay : Message::PartsStayMany, refusals);
}

bool erase_entity(bool usePreview)
{
    const bool isAny = erase_select(usePreview);
    if (isAny)
        erase_do_it();
    return isAny;
}

void eraseCmd()
{
    // Selected table cells are emptied instead: the objects stay, and the user isn't asked for
    // any.
    if (emptySelectedCells())
        return;
    using Event = ZrTelemetryCommandEvent;
    if (!erase_entity(true) || !isTelemetryWanted())
        return;
    ZrTelemetryCmdHelper telemetry(Event::Edit, L"Erase");
    // Objects that lost only parts aren't among these.
    telemetry.set_objects(documentSelections()->erased.ids());
    telemetry.SendEvent(Event::Success, Event::ObjectCount | Event::ObjectType);
}

bool isOfErasedBlock(ZrDbObjectId erased)
{
    // With true an erased object opens as well, which is needed here since oopsCmd asks about
    // references that are erased themselves.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(erased, ZrDb::kForRead, true);
    return reference && reference->blockTableRecord().isErased();
}

// What undo has brought back already is passed over.
void oopsCmd()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return;
    SSet erased = std::move(selections->erased);
    if (erased.is_empty())
        return say(Message::NothingIsErased);
    bool staysErased = false;
    for (const ent_id& entry : erased)
        if (entry.entity.isErased()) {
            const bool hasNoBlock = isOfErasedBlock(entry.entity);
            staysErased |= hasNoBlock;
            if (!hasNoBlock)
                entdel(entry.entity);
        }
    // Emptied before it runs, so it runs once, even if some objects stay erased and OOPS is given
    // again. By now the objects that can return are back.
    if (const auto then = std::exchange(GetDocGlobals()->part<OnReturn>().then, nullptr))
        then();
    // Undo may bring the block back, and then OOPS the reference.
    (staysErased ? selections->erased : selections->previous) = std::move(erased);
}
