#include "selection/current_selection.h"

#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "selection/document_selections.h"

using Zorv::ErrorStatus;

ErrorStatus zredGetPickfirstSelectionSet(ZrDbObjectIdArray& ids, ZrArray<ZrDbFullSubentPath>& paths)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections)
        return Zorv::eNoDocument;
    for (const ent_id& entry : selections->picked)
        if (entry.hasParts())
            extractFullSubentPath(entry, paths);
        else
            ids.append(entry.entity);
    return Zorv::eOk;
}

ErrorStatus zredSetKeepPickfirstSelectionSet(bool keep)
{
    ZrRegenGlobals* const globals = GetRegenGlobals();
    if (!globals)
        return Zorv::eNoDocument;
    globals->setKeepPickfirstSelectionSet(keep);
    return Zorv::eOk;
}

ErrorStatus zredGetKeepPickfirstSelectionSet(bool& keep)
{
    const ZrRegenGlobals* const globals = GetRegenGlobals();
    if (!globals)
        return Zorv::eNoDocument;
    keep = globals->keepPickfirstSelectionSet();
    return Zorv::eOk;
}

ErrorStatus zredStorePickfirstSelectionSetIfRequested()
{
    bool keep = false;
    const ErrorStatus status = zredGetKeepPickfirstSelectionSet(keep);
    if (keep)
        GetRegenGlobals()->storePickfirstSelectionSet();
    return status;
}

ErrorStatus zredRestorePickfirstSelectionSetIfRequested()
{
    bool keep = false;
    const ErrorStatus status = zredGetKeepPickfirstSelectionSet(keep);
    if (keep) {
        GetRegenGlobals()->restorePickfirstSelectionSet(true);
        zredSetKeepPickfirstSelectionSet(false);
    }
    return status;
}

ErrorStatus zredGetCurrentSelectionSet(ZrDbObjectIdArray& ids)
{
    if (const DocumentSelections* selections = documentSelections())
        ids = selections->previous.ids();
    return Zorv::eOk;
}

bool zredIdIsInCurrentSelectionSet(ZrDbObjectId id)
{
    const DocumentSelections* const selections = documentSelections();
    return selections && selections->previous.find(id) >= 0;
}

ErrorStatus zredGetFullSubentPathsForCurrentSelection(ZrDbObjectId id, ZrArray<ZrDbFullSubentPath>& paths)
{
    paths.clear();
    const DocumentSelections* const selections = documentSelections();
    const int place = selections ? selections->previous.find(id) : -1;
    if (place < 0)
        return Zorv::eKeyNotFound;
    const ent_id& entry = selections->previous.at(place);
    if (!entry.hasParts())
        return noPartSelected;
    for (const subent_id& part : *entry.parts)
        paths.append(ZrDbFullSubentPath(id, part.id));
    return Zorv::eOk;
}

int zredMakeSelectionSet(int flags, int rejectMask, ZrArray<ZrDbFullSubentPath>& paths,
                         const ZrEntitySelectorPrompts& prompts)
{
    SSet set;
    const int count = ZrEntitySelector().MakeSelectionSet(set, flags, rejectMask, prompts);
    for (const ent_id& entry : set)
        extractFullSubentPath(entry, paths);
    return count;
}

static int leavesByDefault = 0, r13FenceMode = 0;

int zredSetLeavesByDefaultMode(int on)
{
    return std::exchange(leavesByDefault, on);
}
int zredGetLeavesByDefaultMode()
{
    return leavesByDefault;
}
int zredSetR13FenceMode(int on)
{
    return std::exchange(r13FenceMode, on);
}
int zredGetR13FenceMode()
{
    return r13FenceMode;
}
