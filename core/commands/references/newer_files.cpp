/*
 * Keeps what depends on references in step with files that have changed. followNewerFiles compares
 * the shown files with the drawing's own save and lets the followers of newer ones follow.
 * followAfterUndo hands a reloaded block to the one UndoneFollowers object, which collects what
 * undo touches and acts once changes have rested. Both end in letFollowersFollow, which hides the
 * work from undo and from the drawing's modified state. readChangedReferences is separate and
 * simply reloads what the polling data show as modified.
 */
#include "references/newer_files.h"

#include <algorithm>
#include <optional>
#include <set>
#include <utility>

#include "database/base/changes.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbObjectReactor.h"
#include "notices/following.h"
#include "references/reference_changes.h"
#include "references/watch_data.h"
#include "undo/ZrDocUndoController.h"

// Nobody undoes that, and nobody needs to save it.
static void letFollowersFollow(const ZrDbObjectIdArray& references, ZrDocUndoController& history)
{
    if (references.isEmpty())
        return;
    // Both states are read before they are overridden and put back at the end. letFollow has to
    // run in between, or the followers' changes would count as the user's own.
    const int changed = history.dbMod();
    const bool isUndoing = history.undoOrRedoInProgress(); // until its command has ended
    history.setForcedOff();
    history.setUndoOrRedoInProgress(false);
    for (const ZrDbObjectId id : references)
        zr::tellFollowers(id);
    letFollow();
    history.setUndoOrRedoInProgress(isUndoing);
    history.clearForcedOff();
    history.setDbMod(changed);
}

static std::optional<ZrDbDate> changeOf(const wchar_t* file)
{
    ZrDbDate changed;
    std::uint64_t size = 0;
    // The size is only there because the call wants it. A file that can't be checked gives no date
    // instead of a wrong one.
    const bool isThere = ZrEdXrefPollingData::checkTimeStampAndSize(file, changed, size) == Zorv::eOk;
    return isThere ? std::optional(changed) : std::nullopt;
}

static std::optional<ZrDbDate> changeOfShown(const ZrDbDatabase& drawing)
{
    return changeOf(zrdbOriginalXrefFullPathFor(&drawing));
}

static bool hasChangedSince(const ZrDbDatabase& shown, const ZrDbDate& saved)
{
    // A file without a date counts as unchanged, and so does one with exactly the date of the
    // save.
    const std::optional<ZrDbDate> changed = changeOfShown(shown);
    return changed && *changed > saved;
}

// Drawings of earlier versions don't say what they have shown, but have a date.
static bool isNewer(const ZrDbDatabase& shown, ZrDbStub* block, const ZrDbDate& saved)
{
    // Either sign is enough. The date alone would miss a file that was replaced by an older copy.
    return hasChangedSince(shown, saved) || zrdbShowsOtherSave(block, &shown);
}

void followNewerFiles(const ZrDbDatabase& drawing, ZrDocUndoController& history)
{
    // A drawing without a file of its own has no date to compare with, so nothing follows.
    const std::optional<ZrDbDate> saved = changeOf(drawing.getFilename());
    if (!saved)
        return;
    std::set<const ZrDbStub*> newer;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    // A block table that didn't open ends the loop before its first round.
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        const ZrDbDatabase* const shown =
            block && block->isFromExternalReference() ? block->xrefDatabase() : nullptr;
        // References that aren't loaded have no database and are passed over.
        if (ZrDbStub* const stub = blocks->idAt(i); shown && isNewer(*shown, stub, *saved))
            newer.insert(stub);
    }
    letFollowersFollow(zrdbReferencesShowing(std::move(newer)), history);
}

namespace
{

// Picks the ids of one drawing out of a set.
auto isOf(const ZrDbDatabase* drawing)
{
    return [=](ZrDbObjectId id) { return id.database() == drawing; };
}

// Remembers reloaded blocks and the objects that undo has changed since, for all watched drawings
// together. watch registers with a drawing, the reactor calls fill m_undone, and followAgain
// empties it.
class UndoneFollowers : public ZrDbDatabaseReactor
{
public:
    void watch(ZrDbObjectId reloaded)
    {
        // Has to be tested before the insertion below. A second block of the same drawing finds
        // the first one here, so the reactor is added once per drawing.
        if (std::ranges::none_of(m_reloaded, isOf(reloaded.database())))
            reloaded.database()->addReactor(this);
        m_reloaded.insert(reloaded);
    }

    void objectModified(const ZrDbDatabase*, const ZrDbObject* object) override { add(*object); }
    // The flag is ignored, because undo may erase an object as well as bring it back, and both
    // count as a change.
    void objectErased(const ZrDbDatabase*, const ZrDbObject* object, bool) override { add(*object); }
    void goodbye(const ZrDbDatabase* drawing) override
    {
        // The ids of a closing drawing would point to nothing. If they stayed, a later drawing at
        // the same address would also pass for one that is watched already.
        std::erase_if(m_reloaded, isOf(drawing));
        std::erase_if(m_undone, isOf(drawing));
    }

    void followAgain()
    {
        // Emptied before anything follows, so that the next rest starts with new changes only.
        // Without an undo controller they are dropped.
        const std::set<ZrDbObjectId> undone = std::exchange(m_undone, {});
        ZrDocUndoController* const history = undone.empty() ? nullptr : curDocUndoController();
        ZrDbObjectIdArray around;
        for (const ZrDbObjectId block : history ? m_reloaded : std::set<ZrDbObjectId>())
            for (const ZrDbObjectId id : zrdbReferencesShowing({static_cast<ZrDbStub*>(block)}))
                if (const ZrDbObjectPointer<ZrDbObject> reference(id);
                    reference && std::ranges::any_of(reference->reactors(), [&](ZrDbObjectId follower) {
                        return isAmong(undone, follower);
                    }))
                    around.append(id);
        if (history)
            letFollowersFollow(around, *history);
    }

private:
    void add(const ZrDbObject& object)
    {
        // Ordinary edits are ignored; only changes made while undo or redo walks through its steps
        // are kept.
        if (isUndoWalking())
            m_undone.insert(object.objectId());
    }

    // What ties a dimension belongs to it.
    static bool isAmong(const std::set<ZrDbObjectId>& undone, ZrDbObjectId follower)
    {
        // Climbs from the follower through its owners. If undo changed a dimension, an object two
        // levels below it is found in the third round; an owner of null ends the search.
        for (ZrDbStub* each = follower; each; each = each->owner)
            if (undone.contains(each))
                return true;
        return false;
    }

    std::set<ZrDbObjectId> m_reloaded, m_undone;
};

UndoneFollowers& undoneFollowers()
{
    // Made at the first call, so it doesn't matter in which order the static objects of the
    // program start.
    static UndoneFollowers one;
    return one;
}

[[maybe_unused]] const bool followsAgain = changesHaveRested.follow([] { undoneFollowers().followAgain(); });

} // namespace

void followAfterUndo(ZrDbObjectId reloaded)
{
    undoneFollowers().watch(reloaded);
}

void readChangedReferences(ZrDbDatabase& drawing)
{
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    const auto* const polled = data ? data->getPollingDatabaseData(&drawing) : nullptr;
    ZrDbObjectIdArray changed;
    // The ids are gathered first and reloaded in one call, after the walk through the records has
    // ended. Each record is a copy, so the check leaves the polling data alone.
    if (polled)
        for (ZrEdXrefPollingData record : polled->records)
            if (isXrefModified(record, false))
                changed.append(record.blockId);
    if (!changed.isEmpty())
        changeReferences(ReferenceChange::Reload, changed, &drawing);
}
