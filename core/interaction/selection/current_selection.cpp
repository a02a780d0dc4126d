#include "selection/current_selection.h"

#include "application/ZrDocGlobals.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"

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

namespace
{
// What was picked before the command, for the time after it.
struct KeptPicked {
    bool isWanted = false;
    SSet objects;
    bool isShown = false; // looks selected when it is back
};

KeptPicked* keptPicked()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<KeptPicked>() : nullptr;
}

void restore(KeptPicked& kept)
{
    pickedFirst().replaceAndTell(kept.objects);
    if (std::exchange(kept.isShown, false))
        pickedFirst().show();
}
} // namespace

ErrorStatus zredSetKeepPickfirstSelectionSet(bool keep)
{
    KeptPicked* const kept = keptPicked();
    if (!kept)
        return Zorv::eNoDocument;
    kept->isWanted = keep;
    if (!keep)
        kept->objects.wipe(false);
    return Zorv::eOk;
}

ErrorStatus zredGetKeepPickfirstSelectionSet(bool& keep)
{
    const KeptPicked* const kept = keptPicked();
    if (!kept)
        return Zorv::eNoDocument;
    keep = kept->isWanted;
    return Zorv::eOk;
}

ErrorStatus zredSetHighlightRestoredPickfirstSelectionSet(bool highlight)
{
    KeptPicked* const kept = keptPicked();
    if (!kept)
        return Zorv::eNoDocument;
    kept->isShown = highlight;
    return Zorv::eOk;
}

ErrorStatus zredStorePickfirstSelectionSetIfRequested()
{
    KeptPicked* const kept = keptPicked();
    if (!kept)
        return Zorv::eNoDocument;
    if (kept->isWanted) {
        SSet picked = pickedFirst().objects();
        kept->objects.plus(picked);
        kept->objects.make_unique();
    }
    return Zorv::eOk;
}

ErrorStatus zredRestorePickfirstSelectionSetIfRequested()
{
    KeptPicked* const kept = keptPicked();
    if (!kept)
        return Zorv::eNoDocument;
    if (kept->isWanted) {
        restore(*kept);
        zredSetKeepPickfirstSelectionSet(false);
    }
    return Zorv::eOk;
}

void restoreKeptPicked()
{
    KeptPicked* const kept = keptPicked();
    if (!kept || !kept->isWanted)
        return;
    if (!hasPickedFirst())
        restore(*kept);
    else if (std::exchange(kept->isShown, false))
        pickedFirst().show();
    zredSetKeepPickfirstSelectionSet(false);
}

OldSelectionModes& oldSelectionModes()
{
    static OldSelectionModes modes;
    return modes;
}
