// Two plans may each name a "furniture.dwg" beside them. Which plans named a reference is kept with it:
// while these are missing or unloaded, the other one's furniture must not take its layers.
#include <algorithm>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/external_references.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/xref/loader.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbXrecord.h"
#include "runtime/file_names.h"

namespace
{

// note writes under this key and noted looks for it, so drawings saved with it depend on its
// spelling.
constexpr wchar_t recordKey[] = L"ZORV_NAMED_BY";
constexpr int blockCode = 330;

bool isReference(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block && block->isFromExternalReference();
}

// Items with another code leave the id null, and a null id is no reference. Namers that have been
// erased or are no longer references drop out the same way, so the next note writes a list without
// them.
ZrDbObjectIdArray noted(const ZrDbBlockTableRecord& inner)
{
    const ZrDbObjectPointer<ZrDbXrecord> record(zrdbAttached(&inner, recordKey));
    const ValueList list(record ? record->rbChain() : nullptr);
    ZrDbObjectIdArray namers;
    for (const resbuf* item = list.get(); item; item = item->next) {
        ZrDbObjectId namer;
        if (item->restype == blockCode)
            zrdbGetObjectId(namer, item->value.nameValue);
        if (isReference(namer))
            namers.append(namer);
    }
    return namers;
}

void note(ZrDbObjectId inner, const ZrDbObjectIdArray& namers)
{
    ValueListBuilder list;
    for (const ZrDbObjectId namer : namers)
        zrdbGetZdsName(list.add(blockCode).nameValue, namer);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(inner, ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbXrecord> known(
        block ? zrdbAttached(block.object(), recordKey) : ZrDbObjectId(), ZrDb::kForWrite);
    // Filled before it is attached, and attached only if the block has no record yet. Once
    // attached it no longer belongs to made, so it is released and closed; in the other cases made
    // frees it.
    auto made = std::make_unique<ZrDbXrecord>();
    (known ? known.object() : made.get())->setFromRbChain(list.take().get());
    if (block && !known && zrdbAttach(block.object(), recordKey, made.get()) == Zorv::eOk)
        made.release()->close();
}

ZrDbObjectIdArray noted(ZrDbObjectId inner)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(inner);
    return block ? noted(*block) : ZrDbObjectIdArray();
}

// As long as the namer's drawing isn't wholly known, its note can't be disproved and counts. After
// that, only what the drawing really shows does.
bool mayName(ZrDbObjectId namer, ZrDbObjectId inner)
{
    return !zr::referenceOf(namer).isWholeKnown || zr::innerReferences(namer).contains(inner);
}

} // namespace

ZrDbObjectIdArray zr::namersOf(const ZrDbBlockTableRecord& inner)
{
    ZrDbObjectIdArray namers;
    for (const ZrDbObjectId namer : noted(inner))
        if (mayName(namer, inner.objectId()))
            namers.append(namer);
    return namers;
}

// The first namer that still counts decides. With A and B noted and B asking, the file is A's
// while A may name it; once A is known not to, B comes next and the answer is false.
bool zr::isFileOfOther(const ZrDbBlockTableRecord& inner, ZrDbObjectId outer)
{
    for (const ZrDbObjectId namer : noted(inner))
        if (namer == outer || mayName(namer, inner.objectId()))
            return namer != outer;
    return false;
}

// Those that outer is noted for come first, and both groups keep their order: C, D, E with only D
// noted becomes D, C, E.
ZrDbObjectIdArray zr::referencesFromNamedBy(ZrDbObjectId outer)
{
    ZrDbObjectIdArray all = referenceBlocks(*outer.database());
    std::stable_partition(all.begin(), all.end(), [=](ZrDbObjectId id) { return noted(id).contains(outer); });
    return all;
}

void zr::keepNamer(ZrDbObjectId inner, ZrDbObjectId outer)
{
    ZrDbObjectIdArray namers = noted(inner);
    if (namers.contains(outer))
        return;
    // Added at the end, as isFileOfOther and folderNaming give the earliest namer precedence.
    namers.append(outer);
    note(inner, namers);
}

// Else it would take their layers, once the others that name them are missing.
void zr::forgetNamer(ZrDbObjectId outer)
{
    // This relies on the drawing of outer being loaded: without one the list is empty, and outer
    // is taken off every note.
    const ZrDbObjectIdArray named = innerReferences(outer);
    for (const ZrDbObjectId each : referenceBlocks(*outer.database()))
        if (ZrDbObjectIdArray namers = noted(each); !named.contains(each) && namers.removeFirst(outer))
            note(each, namers);
}

// Files may have changed places since these were noted, so that each names the other.
static ZrString folderNaming(const ZrDbBlockTableRecord& reference, std::set<ZrDbObjectId> seen)
{
    if (!reference.isNestedReference())
        return zr::folderOfDrawing(reference);
    if (const ZrString& known = zr::referenceOf(reference.objectId()).folder; !known.empty())
        return known;
    const ZrDbObjectIdArray namers = zr::namersOf(reference);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> namer(namers.isEmpty() ? ZrDbObjectId() : namers.first());
    // A namer met before ends the search with an empty folder, where the recursion would otherwise
    // go round for ever.
    if (!namer || !seen.insert(namer->objectId()).second)
        return {};
    // If the namer lies in "/plans" as "parts/b.dwg", the folder is "/plans/parts". When its file
    // is missing, the place where it should lie gives the same answer.
    const ZrString folder = folderNaming(*namer, seen),
                   file = zrdbFindXrefFile(namer->pathName(), folder, reference.database());
    return zr::folderOf(file.empty() ? zr::placeIn(folder, namer->pathName()) : file);
}

ZrString zr::folderNaming(const ZrDbBlockTableRecord& reference)
{
    return ::folderNaming(reference, {});
}
