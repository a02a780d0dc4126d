/*
 * Edits the drawing's dictionary of annotation scales as a whole. An edit notes the scales that
 * must survive, takes entries out without erasing the objects, and puts scales back in the wanted
 * order through Refill, which gives them new keys. Only then are the objects erased that did not
 * return to the list. Saving, updating and resetting share this path; the last function asks the
 * user and then resets.
 */
#include "properties/scale_list.h"

#include <memory>

#include "application/host_hooks.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/ZrApDocument.h"
#include "documents/ZrAxDocLock.h"
#include "pal/Settings.h"
#include "pal/View.h"
#include "requests/prompts.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "viewports/listed_scales.h"

using Status = Zorv::ErrorStatus;

namespace
{

ZrDbDatabase* drawingOr(ZrDbDatabase* given)
{
    return given ? given : zrdbHostApplicationServices()->workingDatabase();
}

void add(ZrDbObjectIdArray& ids, ZrDbObjectId id)
{
    if (!id.isNull() && !ids.contains(id))
        ids.append(id);
}

// Puts scales into the list one after the other, under keys that sort like them.
class Refill
{
public:
    explicit Refill(ZrDbDictionary& scales) : m_scales(scales) {}

    bool store(ZrDbObjectId kept)
    {
        const ZrDbObjectPointer<ZrDbScale> scale(kept, ZrDb::kForWrite);
        // True also when the list has it already: it then keeps its key. False only when it can't
        // be opened.
        if (!scale || m_scales.has(kept))
            return scale;
        m_hasUnit |= scale->isUnitScale();
        return store(*scale);
    }
    bool storeNew(const ZrScaleEntry& entry, bool isUnit = false)
    {
        // Becomes the unit scale only if no scale put back before it is one, so kept scales must
        // go in first.
        auto scale = std::make_unique<ZrDbScale>(entry.name, entry.paperUnits, entry.drawingUnits,
                                                 isUnit && !m_hasUnit);
        // Once stored, the object belongs to the drawing and has only to be closed; if storing
        // fails, the pointer here deletes it.
        return store(*scale) && scale.release()->close() == Zorv::eOk;
    }

private:
    static ZrString keyAt(int place)
    {
        constexpr int last = 260; // beyond that the list finds keys itself
        // Ten keys to a letter: place 0 gives A0, 25 gives C5 and 259 gives Z9, so that sorting by
        // key keeps the order of storing.
        return place > last ? ZrString(L"*") : ZrString::format(L"%c%d", L'A' + place / 10, place % 10);
    }
    bool store(ZrDbScale& scale)
    {
        while (m_scales.has(keyAt(m_next))) // whoever holds that key would be erased
            ++m_next;
        ZrDbObjectId id;
        const bool isStored = m_scales.setAt(keyAt(m_next), &scale, id) == Zorv::eOk;
        // Moves on only after success, so a failure leaves no gap.
        m_next += isStored;
        return isStored;
    }

    ZrDbDictionary& m_scales;
    int m_next = 0;
    bool m_hasUnit = false;
};

bool isTemporary(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbScale> scale(id);
    return scale && scale->isTemporaryScale();
}

ZrDbObjectIdArray scalesToKeep(const ZrDbDatabase* drawing)
{
    ZrDbObjectIdArray kept = zrdbGetReferencedScales(drawing);
    for (const ZrDbObjectId id : zrdbScaleIds(drawing))
        if (isTemporary(id))
            add(kept, id);
    return kept;
}

// Takes it out of those to keep. Null: none has that name.
ZrDbObjectId takeScaleWithName(const ZrString& name, ZrDbObjectIdArray& kept)
{
    // Goes over a copy, as the array itself loses the id. What no name asks for stays in it for
    // the caller.
    for (const ZrDbObjectId id : ZrDbObjectIdArray(kept))
        if (const ZrDbObjectPointer<ZrDbScale> scale(id); scale && scale->scaleName().equalsNoCase(name)) {
            kept.removeFirst(id);
            return id;
        }
    return {};
}

void change(ZrDbObjectId id, const ZrScaleEntry& entry)
{
    const ZrDbObjectPointer<ZrDbScale> scale(id, ZrDb::kForWrite);
    if (!scale)
        return;
    // Only what differs is written. Capitals make no difference, so a name that changes in them
    // alone stays.
    if (!scale->scaleName().equalsNoCase(entry.name))
        scale->setScaleName(entry.name);
    if (scale->paperUnits() != entry.paperUnits)
        scale->setPaperUnits(entry.paperUnits);
    if (scale->drawingUnits() != entry.drawingUnits)
        scale->setDrawingUnits(entry.drawingUnits);
}

// Builds the list anew. `names` are those by which kept scales are found; null: they stay as they are.
void rebuild(const ZrScaleEntry* names, const ZrScaleEntry* list, int count, ZrDbDatabase* drawing)
{
    // Settled while the list is still full; the next call empties it without erasing, so that kept
    // scales can be put back.
    ZrDbObjectIdArray kept = scalesToKeep(drawing), removed;
    zredResetAndEraseScaleList(true, true, false, removed, drawing);
    const ZrDbObjectPointer<ZrDbDictionary> scales(drawing->scaleListDictionaryId(), ZrDb::kForWrite);
    if (!scales)
        return;
    Refill refill(*scales);
    for (int i = 0; i < count; ++i) {
        // If a used scale was "1:50" in `names` and the same place in `list` says "1:40", it is
        // found as 1:50, changed and stored at that place, and the objects that refer to it
        // follow. A scale that isn't kept is made anew.
        const ZrDbObjectId id = takeScaleWithName((names ? names : list)[i].name, kept);
        if (id.isNull()) {
            refill.storeNew(list[i]);
            continue;
        }
        if (names)
            change(id, list[i]);
        refill.store(id);
    }
    // Kept scales that the list doesn't mention go to its end instead of being lost.
    for (const ZrDbObjectId id : kept)
        refill.store(id);
    zredEraseOrphanedScales(scales, removed);
}

// The drawing's own scale of that name gives way when it means something else. True: it is the same.
bool hasSuchScale(const ZrDbObjectContextCollection& scales, const ZrScaleEntry& entry,
                  const ZrDbDatabase* drawing)
{
    const std::unique_ptr<ZrDbObjectContext> context(scales.getContext(entry.name));
    auto* const scale = ZrDbAnnotationScale::cast(context.get());
    if (!scale)
        return false;
    double paper = 0, units = 0;
    scale->getPaperUnits(paper);
    scale->getDrawingUnits(units);
    // The two numbers are compared one by one and not as a ratio: 1 to 2 and 2 to 4 are different
    // scales.
    if (paper == entry.paperUnits && units == entry.drawingUnits)
        return true;
    ZrString free;
    // Finds an unused name for the old scale, which leaves this one to the default that the caller
    // then adds.
    if (ZrDbScale::nameExists(entry.name, free, drawing))
        scale->setName(free);
    return false;
}

void addDefaults(ZrDbDictionary& scales, Refill& refill, int measurement, const ZrDbDatabase* drawing)
{
    ZrScaleEntry* list = nullptr;
    int count = 0, unit = -1;
    // `unit` is the place of the unit scale in the list. The list is handed over here and given
    // back at the end of the function.
    if (!zrdbGetDefaultScaleList(list, count, unit, measurement, false, drawing))
        return;
    scales.downgradeOpen(); // the drawing looks into its list meanwhile
    const ZrDbObjectContextCollection& present =
        *drawing->objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
    for (int i = 0; i < count; ++i) {
        if (hasSuchScale(present, list[i], drawing))
            continue;
        scales.upgradeOpen();
        refill.storeNew(list[i], i == unit);
        scales.downgradeOpen();
    }
    zredFreeScaleList(list, count);
}

} // namespace

// Writing

void zredSaveScaleList(const ZrScaleEntry* list, int count, ZrDbDatabase* given)
{
    if (ZrDbDatabase* const drawing = drawingOr(given))
        rebuild(nullptr, list, count, drawing);
}

void zredUpdateScaleList(const ZrScaleEntry* before, const ZrScaleEntry* after, int count,
                         ZrDbDatabase* given)
{
    ZrDbDatabase* const drawing = drawingOr(given);
    if (!drawing)
        return;
    rebuild(before, after, count, drawing);
    zrdbShowAnnotationsAt(drawing, drawing->cannoscaleId()); // it may mean another size now
}

void zredResetScaleList(bool removeAll, bool removeOnly, ZrDbDatabase* drawing)
{
    ZrDbObjectIdArray removed;
    zredResetAndEraseScaleList(removeAll, removeOnly, true, removed, drawing);
}

void zredResetAndEraseScaleList(bool removeAll, bool removeOnly, bool eraseRemoved,
                                ZrDbObjectIdArray& removed, ZrDbDatabase* drawing)
{
    zredResetAndEraseScaleList(removeAll, removeOnly, eraseRemoved, getSysVarInt(L"MEASUREMENT"), removed,
                               drawing);
}

void zredResetAndEraseScaleList(bool removeAll, bool removeOnly, bool eraseRemoved, int measurement,
                                ZrDbObjectIdArray& removed, ZrDbDatabase* given)
{
    ZrDbDatabase* const drawing = drawingOr(given);
    if (!drawing)
        return;
    const ZrDbObjectIdArray kept = removeOnly ? ZrDbObjectIdArray() : scalesToKeep(drawing);
    const std::vector<ZrDbObjectId> present = zrdbScaleIds(drawing);
    const ZrDbObjectPointer<ZrDbDictionary> scales(drawing->scaleListDictionaryId(), ZrDb::kForWrite);
    if (!scales)
        return;
    // Taken out of the dictionary but still alive. Without `removeAll` the old entries stay, and
    // only what is missing is added.
    if (removeAll)
        for (const ZrDbObjectId id : present) {
            scales->remove(id);
            removed.append(id);
        }
    if (!removeOnly) {
        Refill refill(*scales);
        for (const ZrDbObjectId id : kept)
            refill.store(id);
        addDefaults(*scales, refill, measurement, drawing);
    }
    // Otherwise the caller must do it with `removed`, as rebuild() does after refilling.
    if (eraseRemoved)
        zredEraseOrphanedScales(scales, removed);
}

void zredEraseOrphanedScales(const ZrDbDictionary* scales, ZrDbObjectIdArray& ids)
{
    for (const ZrDbObjectId id : ids)
        if (!scales->has(id))
            if (const ZrDbObjectPointer<ZrDbScale> scale(id, ZrDb::kForWrite); scale)
                scale->erase();
}

void zredCleanScaleList(int threshold, ZrApDocument* document)
{
    ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    // With a threshold of 100, a list of 100 scales leads to the question and one of 99 doesn't.
    if (zredNoDialogMode() || !drawing || document->lockMode(false) != ZrAp::kNotLocked ||
        static_cast<int>(zrdbScaleIds(drawing).size()) < threshold)
        return;
    constexpr int yes = 6;
    QnHostTaskDialog question;
    if (!question.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ScaleList.LargeScaleAlert") ||
        question.showDialog({}) != yes)
        return;
    const ZrAxDocLock lock(drawing);
    // The reset writes to the drawing, so it runs only if the lock was obtained.
    if (lock.lockStatus() == Zorv::eOk)
        zredResetScaleList(true, false, drawing);
}
