// What is picked while no command runs, and which of it may be changed.
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "pal/View.h"
#include "panels/providers.h"
#include "runtime/ZrRxMember.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "ui/QnHostTaskDialog.h"

Zorv::ErrorStatus ZrDataItemSelectionHost::getPickfirstSelectionSet(ZrDbObjectIdArray& ids,
                                                                    ZrArray<ZrDbFullSubentPath>& paths) const
{
    return zredGetPickfirstSelectionSet(ids, paths);
}

bool ZrDataItemSelectionHost::isInPickfirstMode() const
{
    return hasPickedFirst();
}

// Looks for a member named ClassName and doesn't use the runtime class directly, so two objects of
// one class can give different names. The result is empty if there is no such property or it can't
// be read as a string.
ZrString ZrDataItemSelectionHost::getClassName(const ZrRxObject* object)
{
    const auto* const property =
        ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(object, L"ClassName"));
    ZrRxValue value;
    const ZrString* const name =
        property && property->getValue(object, value) == Zorv::eOk ? value.get<ZrString>() : nullptr;
    return name ? *name : ZrString();
}

static bool isOnLockedLayer(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    return layer && layer->isLocked();
}

using Removed = ZrDataItemSelectionHost::Removed;

// Sorts the entries into those of another class and those on locked layers, and takes only the
// latter out of the set. An object to which both apply counts as of another class and stays. A
// null class turns that test off.
static Removed removeLocked(SSet& set, const ZrRxClass* wanted, const ZrString& className)
{
    Removed removed;
    // Counted before anything is taken out, and including entries that can't be opened.
    removed.total = set.count();
    for (const ent_id& entry : set) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        if (!entity)
            continue;
        if (wanted &&
            (entity->isA() != wanted || ZrDataItemSelectionHost::getClassName(&*entity) != className))
            removed.ofOtherClass.append(entry.entity);
        else if (isOnLockedLayer(*entity))
            removed.locked.append(entry.entity);
    }
    // Done after the loop, because deleting from the set while iterating over it would disturb the
    // iteration.
    for (const ZrDbObjectId each : removed.locked)
        set.del(ent_id(each), false);
    return removed;
}

bool ZrDataItemSelectionHost::removeNonEditableObjects(const zds_name& set, Removed& removed,
                                                       const ZrRxClass* wanted,
                                                       const ZrString& className) const
{
    SSet* const objects = findSelectionSet(&set);
    if (objects)
        removed = removeLocked(*objects, wanted, className);
    // Tells whether the set was found, not whether anything was taken out. If it wasn't, removed
    // is left untouched.
    return objects;
}

Removed ZrDataItemSelectionHost::removeNonEditableObjects(bool showDialog, const ZrRxClass* wanted,
                                                          const ZrString& className) const
{
    if (!documentSelections())
        return {};
    // Works on a copy. With five picked and two of them locked, the live selection becomes the
    // other three. If there is also one of another class, it stays at five and only the result
    // reports what was found.
    SSet picked = documentSelections()->picked;
    const Removed removed = removeLocked(picked, wanted, className);
    const int count = removed.locked.length();
    if (count && removed.ofOtherClass.isEmpty())
        pickedFirst().replaceAndTell(picked);
    const ZrString number = ZrString::format(L"%d", count);
    const QnHostTaskDialogKeyValue value{L"NumberOfObjectsOnLockedLayer", number};
    QnHostTaskDialog dialog;
    if (count && showDialog &&
        dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Properties.ObjectsOnLockedLayers",
                            &value, 1))
        dialog.showDialog({});
    return removed;
}
