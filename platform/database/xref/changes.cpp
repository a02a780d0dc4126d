// What users do with references: attach, reload, unload and detach them.
#include "database/base/changes.h"
#include "database/blocks/block_contents.h"
#include "database/external_references.h"
#include "database/file/source.h"
#include "database/host/editor_calls.h"
#include "database/symbol_tables.h"
#include "database/text/style_fonts.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpDatabase.h"
#include "pal/FileSystem.h"
#include "runtime/file_names.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

// The dependent records are found by the name of the block, so they go while the block still has
// it. Those that can't be purged stay under names of their own.
void eraseBlock(ZrDbDatabase& host, ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
    if (!block)
        return;
    zr::eraseDependentRecords(host, block->getName());
    block->erase();
}

// A drawing may have been named from the folder that the program runs in.
ZrString inFull(const ZrString& file)
{
    // With the current folder "/work", "plans/a" becomes "/work/plans/a", while "/plans/a" stays
    // as it is.
    return file.starts_with(L"/") ? file : FileSystem::concatPathToBasePath(file, FileSystem::current_path());
}

// False: no other drawing that is shown here refers to it too.
bool leaveToOthers(ZrDbDatabase& host, ZrDbObjectId id)
{
    // Looks through the loaded drawings of the other references for a block that is redirected to
    // this one. The first that is found takes over: the block becomes nested, with the path by
    // which that drawing names it.
    for (const ZrDbObjectId each : zr::referenceBlocks(host)) {
        const zr::ReferencedDrawing& other = zr::referenceOf(each);
        if (each == id || !other.drawing)
            continue;
        for (ZrDbStub* const named : zr::referenceBlocks(*other.drawing)) {
            // The conversion changes the id in place, so it works on a copy and leaves the stub
            // for reading its path.
            ZrDbObjectId here = named;
            const auto* const theirs = ZrDbBlockTableRecord::cast(named->objectInMemory()); // not ours
            if (!theirs || !here.convertToRedirectedId() || here != id)
                continue;
            ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
            block->setIsNestedReference(true);
            block->setIsFromOverlayReference(false);
            block->setPathName(theirs->pathName());
            // Closed first, because choosing the look opens the block again to ask whether it is
            // nested.
            block.close();
            // The new path is relative to the drawing that names it, so the folder has to change
            // along with it.
            host.imp()->references().of(id).folder = zr::folderOf(other.file);
            zr::lookAsAfterLoading(id);
            return true;
        }
    }
    return false;
}

using Blocks = std::set<ZrDbObjectId>;

// With all that it leads to.
void reach(ZrDbObjectId block, Blocks& reached)
{
    // A block that is in the set already ends the way, so drawings that refer to each other in a
    // circle don't recurse for ever.
    if (!reached.insert(block).second)
        return;
    for (const ZrDbObjectId inner : zr::innerReferences(block))
        reach(inner, reached);
}

// The block itself is taken out at the end, even if a circle leads back to it. Callers gather this
// before they load or erase, as the inner references may be different afterwards.
Blocks reachedThrough(ZrDbObjectId block)
{
    Blocks reached;
    reach(block, reached);
    reached.erase(block);
    return reached;
}

// What no drawing names any more. While one is missing or unloaded, nobody knows all that it refers to: only
// what another one has left goes then, the rest waits with all that the user has made of its layers.
void eraseUnreached(ZrDbDatabase& host, const Blocks& left = {})
{
    // The search begins at the blocks that the host names itself, and what it doesn't reach is no
    // longer named. If A named B and A is detached, B is in "left" and goes even while an attached
    // C is missing. Without "left", nothing is erased in that case.
    Blocks reached;
    const ZrDbObjectIdArray all = zr::referenceBlocks(host);
    for (const ZrDbObjectId id : all)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); !block->isNestedReference())
            reach(id, reached);
    // Asks just the blocks that were reached: an unreached one without a drawing doesn't hold the
    // others back.
    const bool isComplete =
        std::ranges::all_of(reached, [](ZrDbObjectId id) { return zr::referenceOf(id).drawing != nullptr; });
    for (const ZrDbObjectId id : all)
        if (!reached.contains(id) && (isComplete || left.contains(id)))
            eraseBlock(host, id);
}

} // namespace

// The source is merely asked whether it has references at all. In the target, those that are still
// unresolved get loaded and the others stay as they are.
void zr::bringReferences(const ZrDbDatabase& from, ZrDbDatabase& to)
{
    if (!referenceBlocks(from).isEmpty())
        zrdbResolveCurrentXRefs(&to, true);
}

// Marks a block that is shown nowhere and whose file can't be found from the folder of this
// drawing. zrdbResolveCurrentXRefs() passes over nested blocks, so such a path isn't tried from
// the wrong folder.
void zr::markNestedReferences(ZrDbDatabase& drawing)
{
    for (const ZrDbObjectId id : referenceBlocks(drawing)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
        ZrDbObjectIdArray shown;
        if (!block || block->getBlockReferenceIds(shown) != Zorv::eOk || !shown.isEmpty())
            continue;
        const ZrString folder = folderOf(drawing.getFilename()),
                       file = zrdbFindXrefFile(block->pathName(), folder, &drawing);
        if (file.empty() || zrdbIsStandIn(file, block->pathName(), folder))
            block->setIsNestedReference(true); // its way begins elsewhere
    }
}

// Nested references keep their paths, as these are relative to the folder of another drawing. A
// reference or image whose file isn't found keeps its path too.
void zrdbNameReferencesInFull(ZrDbDatabase* drawing)
{
    for (const ZrDbObjectId id : zr::referenceBlocks(*drawing)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
        const ZrString file =
            block && !block->isNestedReference()
                ? zrdbFindXrefFile(block->pathName(), zr::folderOf(drawing->getFilename()), drawing)
                : ZrString();
        if (file.empty())
            continue;
        // Has to come before the new path is set, since it is given the old one.
        zr::tellIfMoved(*drawing, block->pathName(), id);
        block->setPathName(inFull(file));
    }
    drawing->imp()->stubs().forEach([=](ZrDbStub& stub) {
        const ZrDbObjectId id(&stub);
        // The class is asked of the id, so that other objects needn't be opened for writing.
        if (stub.isErased() || !id.objectClass()->isDerivedFrom(ZrDbImageDefinition::desc()))
            return;
        const ZrDbObjectPointer<ZrDbImageDefinition> definition(id, ZrDb::kForWrite);
        const ZrString file = definition ? definition->getActiveFileName() : ZrString();
        if (file.empty())
            return;
        // As above, the old name is needed before it is replaced.
        zr::tellIfMoved(*drawing, definition->getSourceFileName(), id);
        definition->setUnderlayItem(inFull(file), inFull(file), definition->getItemName());
    });
}

// Both naming steps work out the folder of the drawing, so the source path is emptied after them.
void zrdbNameFilesInFull(ZrDbDatabase* drawing)
{
    zrdbNameReferencesInFull(drawing);
    zr::nameFontsInFull(*drawing, zr::folderOf(drawing->getFilename()));
    drawing->imp()->source().path = ZrString();
}

// A drawing may be seen in others, so all references are drawn anew.
void zrdbRegenXrefs(ZrDbDatabase* host)
{
    // The loaded drawings and the host are marked as changed first, and then the display is told
    // of the block references that show them.
    std::set<const ZrDbStub*> blocks;
    for (const ZrDbObjectId id : zr::referenceBlocks(*host)) {
        blocks.insert(id);
        if (const auto& drawing = zr::referenceOf(id).drawing)
            drawing->imp()->entityChanged();
    }
    host->imp()->entityChanged();
    for (const ZrDbObjectId id : zr::referencesTo(blocks, false))
        zr::tellDisplay(id);
}

// Adds the blocks that show one of the given ones, directly or through others, then returns the
// references to all of them. The blocks have to belong to one host, which is taken from the first.
// An empty set has no host and skips the loop.
ZrDbObjectIdArray zrdbReferencesShowing(std::set<const ZrDbStub*> blocks)
{
    const ZrDbDatabase* const host = blocks.empty() ? nullptr : (*blocks.begin())->database()->database();
    const ZrDbObjectIdArray all = host ? zr::referenceBlocks(*host) : ZrDbObjectIdArray();
    // Repeats until a round adds nothing. If A shows B and B shows C, {C} gains B and then A,
    // whichever order the host lists them in, and one more round finds no change.
    for (std::size_t known = 0; known != blocks.size();) {
        known = blocks.size();
        for (const ZrDbObjectId id : all)
            if (std::ranges::any_of(zr::innerReferences(id),
                                    [&](ZrDbStub* inner) { return blocks.contains(inner); }))
                blocks.insert(id);
    }
    return zr::referencesTo(std::move(blocks), false);
}

// The fingerprint comes first. Without one, the creation date serves: day 2451545 and 3600000
// milliseconds give "2451545 3600000". The result is empty if the date is unset too or the source
// is marked as having something unnumbered, so callers have to expect an empty origin.
ZrString zrdbOriginOfFile(const ZrDbDatabase& file)
{
    const ZrString name = file.getFingerprintGuid();
    const ZrDbDate begun = file.tdcreate(); // all that older files tell
    return !name.empty() || begun == ZrDbDate() || file.imp()->source().hasUnnumbered
               ? name
               : ZrString::format(L"%d %d", begun.julianDay(), begun.milliseconds());
}

// Loads the references that the host names itself, apart from unloaded ones. A reference that
// fails to load doesn't change the result, which is eOk for any host.
Zorv::ErrorStatus zrdbResolveCurrentXRefs(ZrDbDatabase* host, bool onlyNew)
{
    if (!host)
        return Zorv::eNoDatabase;
    // One loader for the whole loop: it remembers what it was asked for, so a reference that came
    // along with an earlier one isn't loaded twice.
    zr::ReferenceLoader loader(*host);
    for (const ZrDbObjectId id : zr::referenceBlocks(*host)) {
        ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        const bool isWanted = !block->isNestedReference() && !block->isUnloaded() &&
                              !(onlyNew && block->xrefStatus() != ZrDb::kXrfUnresolved);
        // Closed before load(), so that the loader doesn't meet a pointer that is still open on
        // this block.
        block.close();
        if (isWanted && !loader.wasAskedFor(id))
            loader.load(id);
    }
    if (!onlyNew)
        eraseUnreached(*host);
    return Zorv::eOk;
}

// Adds a block that names the drawing without loading it. On failure the id may not be relied on,
// as callers go by the status.
Zorv::ErrorStatus zrdbNameXref(ZrDbObjectId& block, ZrDbDatabase* drawing, const wchar_t* path,
                               const wchar_t* name, bool overlay, bool unloaded)
{
    block = {};
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing->tableId(SymbolKind::Block), ZrDb::kForWrite);
    if (!blocks)
        return blocks.openStatus();
    auto made = std::make_unique<ZrDbBlockTableRecord>();
    Zorv::ErrorStatus status = made->setName(name);
    made->setPathName(path);
    made->setIsFromOverlayReference(overlay);
    made->setIsUnloaded(unloaded);
    if (status == Zorv::eOk)
        status = blocks->add(block, made.get());
    // The table has taken the record over once add() succeeds, so it is released and closed. Until
    // then the unique_ptr deletes it on failure.
    return status == Zorv::eOk ? made.release()->close() : status;
}

// The named block has to be in the very drawing that is loaded for the reference; otherwise the
// answer is eWrongKind.
Zorv::ErrorStatus zrdbLoadWithin(ZrDbObjectId reference, ZrDbObjectId named)
{
    if (zr::referenceOf(reference).drawing.get() != named.database())
        return Zorv::eWrongKind;
    zr::ReferenceLoader(*reference.database()).follow(reference, named);
    zrdbRegenXrefs(reference.database());
    return Zorv::eOk;
}

// Finds the file and compares it with the host before any block is made, so these failures leave
// nothing behind. The block keeps the path as it was given, not the file that was found.
Zorv::ErrorStatus zrdbAttachXref(ZrDbObjectId& block, ZrDbDatabase* host, const wchar_t* path,
                                 const wchar_t* name, bool overlay)
{
    block = {};
    if (!host)
        return Zorv::eNoDatabase;
    const ZrString file = zrdbFindXrefFile(path, zr::folderOf(host->getFilename()), host);
    if (file.empty())
        return Zorv::eNotFound;
    // A host that was never saved has no file name to compare with.
    if (!host->getFilename().empty() && FileSystem::equivalent(file, host->getFilename()))
        return Zorv::eCircularReference;
    if (const Zorv::ErrorStatus status = zrdbNameXref(block, host, path, name, overlay); status != Zorv::eOk)
        return status;
    const Zorv::ErrorStatus status =
        zr::ReferenceLoader(*host, zr::ReferenceLoader::Reason::Attach).load(block);
    if (status != Zorv::eOk) {
        // Gathered before the block is erased, since its inner references are the way to them.
        const Blocks left = reachedThrough(block);
        eraseBlock(*host, block);
        if (status == Zorv::eCircularReference) // what it refers to had come already
            eraseUnreached(*host, left);
        // The block has been erased, so the caller mustn't get its id.
        block = {};
    }
    return status;
}

// What the drawing referred to before is compared with what is reached afterwards, so references
// that its new state no longer names can go. If loading fails, nothing is erased or redrawn.
Zorv::ErrorStatus zrdbReloadXref(ZrDbObjectId id)
{
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        if (!block || !block->isFromExternalReference())
            return block ? Zorv::eWrongKind : block.openStatus();
    }
    const Blocks before = reachedThrough(id);
    const Zorv::ErrorStatus status = zr::ReferenceLoader(*id.database()).load(id);
    if (status != Zorv::eOk)
        return status;
    eraseUnreached(*id.database(), before);
    zrdbRegenXrefs(id.database());
    // Followers are told for references that show the drawing through others too, not just for
    // direct ones.
    for (const ZrDbObjectId each : zrdbReferencesShowing({static_cast<ZrDbStub*>(id)}))
        zr::tellFollowers(each);
    return status;
}

// An unloaded reference is left as it is and counts as success, without drawing anything anew. The
// block is closed at the end of the inner scope, before the redrawing.
Zorv::ErrorStatus zrdbUnloadXref(ZrDbObjectId id)
{
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
        if (!block || !block->isFromExternalReference())
            return block ? Zorv::eWrongKind : block.openStatus();
        if (block->isUnloaded())
            return Zorv::eOk;
        if (const Zorv::ErrorStatus status = block->setIsUnloaded(true); status != Zorv::eOk)
            return status;
    }
    zrdbRegenXrefs(id.database());
    return Zorv::eOk;
}

// Erases the block references first, then the block, unless another loaded drawing still refers to
// it. Then the block lives on as a nested one, and whatever it leads to stays reached.
Zorv::ErrorStatus zrdbDetachXref(ZrDbObjectId id)
{
    ZrDbObjectIdArray references;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        if (!block || !block->isFromExternalReference())
            return block ? Zorv::eWrongKind : block.openStatus();
        if (block->isNestedReference())
            return Zorv::eNotApplicable; // another drawing names it
        // The ids are collected here and erased after the block is closed, as erasing them changes
        // what the block knows of its references.
        block->getBlockReferenceIds(references);
    }
    for (const ZrDbObjectId each : references) {
        ZrDbEntity* reference = nullptr;
        // References on locked layers go as well. One that can't be opened is passed over and
        // doesn't stop the detaching.
        if (zrdbForceOpenObjectOnLockedLayer(reference, each) != Zorv::eOk)
            continue;
        reference->erase();
        reference->close();
    }
    ZrDbDatabase& host = *id.database();
    // Has to come before the block goes, or its inner references couldn't be followed.
    const Blocks left = reachedThrough(id);
    if (!leaveToOthers(host, id))
        eraseBlock(host, id);
    eraseUnreached(host, left);
    return Zorv::eOk;
}

// An id that isn't a block reference gives a null pointer, then a null block, and so false.
bool zrdbIsAttachedDrawing(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    return block && block->isFromExternalReference();
}

// Collects the references whose file wasn't found. Without a host the list is emptied and the
// answer is false.
bool zrdbComparableXref(const ZrDbDatabase* host, ZrDbObjectIdArray& blocks)
{
    blocks.clear();
    if (host)
        for (const ZrDbObjectId id : zr::referenceBlocks(*host))
            if (ZrDbObjectPointer<ZrDbBlockTableRecord>(id)->xrefStatus() == ZrDb::kXrfFileNotFound)
                blocks.append(id);
    return !blocks.isEmpty();
}

ZrString zrdbOriginalXrefFullPathFor(const ZrDbDatabase* referenced)
{
    return referenced ? referenced->getFilename() : ZrString();
}
