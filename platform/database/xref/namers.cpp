// Two plans may each name a "furniture.dwg" beside them. Which of them named a reference is kept with it:
// while that plan is missing or unloaded, the other one's furniture must not take its layers.
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/xref/loader.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbXrecord.h"
#include "runtime/file_names.h"

namespace
{

constexpr wchar_t recordKey[] = L"ZORV_NAMED_BY";
constexpr int blockCode = 330;

void note(ZrDbObjectId inner, ZrDbObjectId namer)
{
    zds_name name;
    zrdbGetZdsName(name, namer);
    resbuf* const list = zrutBuildList(blockCode, &name, 0);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(inner, ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbXrecord> known(
        block ? zrdbAttached(block.object(), recordKey) : ZrDbObjectId(), ZrDb::kForWrite);
    auto made = std::make_unique<ZrDbXrecord>();
    (known ? known.object() : made.get())->setFromRbChain(list);
    if (block && !known && zrdbAttach(block.object(), recordKey, made.get()) == Zorv::eOk)
        made.release()->close();
    zrutRelRb(list);
}

} // namespace

ZrDbObjectId zr::namerOf(const ZrDbBlockTableRecord& inner)
{
    const ZrDbObjectPointer<ZrDbXrecord> record(zrdbAttached(&inner, recordKey));
    resbuf* const list = record ? record->rbChain() : nullptr;
    ZrDbObjectId namer;
    if (list && list->restype == blockCode)
        zrdbGetObjectId(namer, list->value.nameValue);
    zrutRelRb(list);
    const bool namesNow = !namer.isErased() &&
                          (!referenceOf(namer).drawing || innerReferences(namer).contains(inner.objectId()));
    return namesNow ? namer : ZrDbObjectId();
}

// Several may name it: the first one stays as long as it does.
void zr::keepNamer(ZrDbObjectId inner, ZrDbObjectId outer)
{
    ZrDbObjectPointer<ZrDbBlockTableRecord> known(inner);
    const bool isUnnamed = known && namerOf(*known).isNull();
    known.close();
    if (isUnnamed)
        note(inner, outer);
}

// Files may have changed places since these were noted, so that each names the other.
static ZrString folderNaming(const ZrDbBlockTableRecord& reference, std::set<ZrDbObjectId> seen)
{
    if (!reference.isNestedReference())
        return zr::folderOfDrawing(reference);
    if (const ZrString& known = zr::referenceOf(reference.objectId()).folder; !known.empty())
        return known;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> namer(zr::namerOf(reference));
    if (!namer || !seen.insert(namer->objectId()).second)
        return {};
    const ZrString folder = folderNaming(*namer, seen),
                   file = zrdbFindXrefFile(namer->pathName(), folder, reference.database());
    return zr::folderOf(file.empty() ? zr::placeIn(folder, namer->pathName()) : file);
}

ZrString zr::folderNaming(const ZrDbBlockTableRecord& reference)
{
    return ::folderNaming(reference, {});
}
