/*
 * Finds and reads the files of blocks, makes blocks of them in the current drawing and tells which
 * block shows which. readBlockFile resolves a name with findBlockFile and hands over the drawing;
 * defineBlock inserts it and brings the file's other blocks along. The searches through nested
 * references keep a set of blocks already entered, so they end even where blocks show themselves
 * in a circle.
 */
#include "blocks/private/block_file.h"

#include <algorithm>
#include <array>
#include <functional>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "blocks/insertion.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/recorded_step.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbIdMapping.h"
#include "files/exchange_files.h"
#include "files/open_questions.h"
#include "input/refusals.h"
#include "input/symbol_request.h"
#include "settings/search_path.h"
#include "winemu/messages.h"

namespace
{
// Holds a path only while defineBlock inserts. Code that runs during the insertion can read it
// through zredGetInsertInputSourceFilePath; at other times it is empty.
ZrString inputSourceFile;

ZrDbObjectId blockOf(const ZrDbBlockReference& reference)
{
    // Goes by the original record and not by the one the reference points to, so that all
    // references to a dynamic block compare as the same block.
    return ZrDbBlockRepresentation::originalBlockTableRecord(reference.blockTableRecord());
}

// Stops at the first entity for which `visit` is true; a block without entities gives false.
template <class Visit> bool anyEntity(ZrDbObjectId block, const Visit& visit)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
        if (visit(ZrDbObjectId(walk.currentStub())))
            return true;
    return false;
}

// A damaged drawing may have blocks that show themselves: each is entered once.
bool shows(ZrDbObjectId entity, ZrDbObjectId block, std::set<ZrDbObjectId>& entered)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(entity);
    if (!reference)
        return false;
    // With A holding a reference to B, the search for B from a reference to A compares A, enters
    // it and finds B inside. A block met for the second time gives false, as its first visit
    // covers its contents.
    const ZrDbObjectId shown = blockOf(*reference);
    return shown == block || (entered.insert(shown).second && anyEntity(shown, [&](ZrDbObjectId each) {
                                  return shows(each, block, entered);
                              }));
}

// A copy of what lies behind an address. Empty: there is nobody who fetches it, or nothing there. Who does
// may show windows of his own; afterwards the user goes on where he was.
ZrString fetch(const ZrString& address)
{
    // Remembered before the fetch, since windows shown by it may take the focus.
    const HWND window = GetFocus();
    wchar_t path[1025];
    const auto status = zrdbHostApplicationServices()->getRemoteFile(address, path, std::size(path), false);
    SetForegroundWindow(window);
    return status == Zorv::eOk ? path : L"";
}

} // namespace

ZrString withDrawingEnding(const ZrString& name)
{
    const CZrUiPathname typed(name);
    // "plan.v2" seems to have an ending, but not a drawing's: it becomes "plan.v2.dwg" if that
    // file is found exactly so, and otherwise stays as it is. "plan" stays too, for findBlockFile
    // tries dwg by itself.
    const ZrString whole = name + L".dwg";
    const bool isWhole =
        typed.GetExtension().empty() ||
        std::ranges::any_of(std::array{L"dwg", L"dxf", L"dwt", L"dws"},
                            [&](const wchar_t* each) { return typed.VerifyExtension(each); });
    return !isWhole && MainSearchPath::FindOnly(MainSearchPath::kExactName, whole, nullptr, nullptr, 0)
               ? whole
               : name;
}

ZrString findBlockFile(const ZrString& name)
{
    // For an address the result is the path of the fetched copy. Empty means in both cases that
    // there is no file.
    if (zrdbHostApplicationServices()->isURL(name))
        return fetch(name);
    ZrString path;
    MainSearchPath::FindOnly(MainSearchPath::kAlternateExtension, withDrawingEnding(name), L"dwg", &path, 0);
    return path;
}

ZrDbObjectId blockNamed(const wchar_t* name)
{
    // Callers take a null id as "no such block".
    ZrDbObjectId id;
    ZrDbSymbolUtilities::getBlockId(id, name, curDwg);
    return id;
}

bool isOddlyNamedBlock(const ZrString& name)
{
    // Names with a star in front (anonymous blocks and layouts) or with "|" (blocks of references)
    // are refused for new blocks as well, but they aren't meant here.
    return !name.starts_with(L"*") && name.find(L'|') == ZrString::npos && !mayBeNewName(name) &&
           !blockNamed(name).isNull();
}

bool comesFromReference(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    // True for the reference's own block and for those that came with it, such as "PLAN|DOOR".
    return record && (record->isFromExternalReference() || record->isDependent());
}

bool showsBlock(ZrDbObjectId entity, ZrDbObjectId block)
{
    std::set<ZrDbObjectId> entered;
    return shows(entity, block, entered);
}

bool holdsBlock(ZrDbObjectId holder, ZrDbObjectId block)
{
    // Each entity is searched with a fresh set, so a nested block may be walked more than once,
    // but every walk ends. The holder itself isn't compared with `block`, just what it shows.
    return anyEntity(holder, [=](ZrDbObjectId each) { return showsBlock(each, block); });
}

bool isEmptyBlock(ZrDbObjectId block)
{
    return !anyEntity(block, [](ZrDbObjectId) { return true; });
}

bool wouldShowItself(const ZrString& name, ZrDbObjectId block, const ZrDbDatabase& file)
{
    std::set<ZrDbObjectId> entered;
    const std::function<bool(ZrDbObjectId)> leadsBack = [&](ZrDbObjectId entity) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(entity);
        if (!reference || !entered.insert(blockOf(*reference)).second)
            return false;
        // Blocks meet by name on insertion, and the drawing's own wins. To define A from a file
        // that shows B: if the drawing has a B, it matters whether that one holds A; if not, the
        // file's B is walked. A null `block` is new, so nothing in the drawing can hold it.
        const ZrString shown = ZrDbSymbolUtilities::getSymbolName(blockOf(*reference));
        const ZrDbObjectId known = blockNamed(shown);
        return shown.equalsNoCase(name) || (known.isNull() ? anyEntity(blockOf(*reference), leadsBack)
                                                           : !block.isNull() && holdsBlock(known, block));
    };
    return anyEntity(file.modelSpaceId(), leadsBack);
}

std::unique_ptr<ZrDbDatabase> readBlockFile(const ZrString& name)
{
    const ZrString path = findBlockFile(name);
    if (path.empty()) {
        // Chooses the message: where a block has this name, just the file is missing.
        const bool isBlock = !blockNamed(name).isNull(); // behind "=" a file is wanted
        refuseAnswer(isBlock ? Message::NoSuchBlockFile : Message::NoSuchBlock, name);
        return nullptr;
    }
    Zorv::ErrorStatus why = Zorv::eOk;
    std::unique_ptr<ZrDbDatabase> drawing = readDrawing(path, &why);
    if (why == Zorv::eOk) {
        EdInit::tellIfUnsaved(path);
        return drawing;
    }
    say(Message::CannotReadBlockFile, path);
    // A file held by somebody else or closed to this user is told apart from one that can't be
    // read as a drawing.
    const bool isKept = why == Zorv::eNoAccess || why == Zorv::eFileInUse;
    say(isKept ? Message::BlockFileIsKept : Message::BlockFileIsNoDrawing);
    return nullptr;
}

bool readAndConvertOldVersions(ZrDbDatabase*& drawing, const wchar_t* name)
{
    const ZrString path = findBlockFile(name);
    // The caller owns the drawing from here on and must delete it. It is null when the result is
    // false.
    drawing = path.empty() ? nullptr : readDrawing(path).release();
    return drawing;
}

// A library may hold nothing but blocks: those that it doesn't show come along, too, where there are none. In
// other files they are left over, and nobody misses theirs where the drawing has its own.
// `made`: the name that the file itself has got.
static Zorv::ErrorStatus bringOtherBlocks(ZrDbDatabase& file, const ZrString& made = {})
{
    ZrDbObjectIdArray others;
    const bool isLibrary = isEmptyBlock(file.modelSpaceId());
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(file.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectId id = blocks->idAt(i);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        // What the model space shows has already come with the insertion, and the file's own name
        // is taken by the new block. Layouts, anonymous blocks and those of references stay
        // behind.
        if (block && !block->isLayout() && !block->isAnonymous() && !comesFromReference(id) &&
            !block->getName().equalsNoCase(made) && !holdsBlock(file.modelSpaceId(), id) &&
            (isLibrary || blockNamed(block->getName()).isNull()))
            others.append(id);
    }
    ZrDbIdMapping map;
    // With nothing to copy the status is a success, so references are brought even then. kDrcKeep
    // leaves the drawing's blocks as they are where names meet.
    const Zorv::ErrorStatus status =
        others.isEmpty()
            ? Zorv::eOk
            : file.wblockCloneObjects(others, curDwg->tableId(SymbolKind::Block), map, ZrDb::kDrcKeep);
    if (status == Zorv::eOk)
        zr::bringReferences(file, *curDwg);
    return status;
}

bool defineBlock(ZrDbObjectId& block, const ZrString& name, ZrDbDatabase& file)
{
    // Only the way to the end reaches keep(); a failed insertion returns without it.
    RecordedStep step;
    inputSourceFile = file.getFilename();
    Zorv::ErrorStatus status = curDwg->insert(block, name, &file);
    if (status == Zorv::eOk)
        status = bringOtherBlocks(file, name);
    // Cleared before the status is looked at, so that a failure leaves no path behind either.
    inputSourceFile.clear();
    ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
    if (status != Zorv::eOk || !record)
        return false;
    record->setBlockInsertUnits(file.insunits());
    // Closed here because the calls below get the id and work on the block themselves.
    record.close();
    // The block follows the paper if it did so after the insertion or if the file's model space
    // does.
    makeAnnotative(block, file.annotativedwg(), followsPaper(block) || followsPaper(file.modelSpaceId()));
    ZrDbBlockRepresentation::refresh(block);
    step.keep();
    return true;
}

ZrString zredGetInsertInputSourceFilePath()
{
    return inputSourceFile;
}
