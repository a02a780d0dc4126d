/*
 * Turns what the user types at the insert prompt into a block of the drawing or a file to be taken
 * in pieces. askBlock reads the text, readWish splits it into name and file, and define brings a
 * file in as a block when the wish demands it or the drawing has no such block. Before a
 * definition is replaced, wouldShowItself follows the references in the file and in the drawing,
 * as a block that contains itself could never be drawn to an end. The same question for a single
 * entity is open to other code as showsBlock.
 */
#include "blocks/private/block_choice.h"

#include <set>

#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/CZrStdSupport.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "files/exchange_files.h"
#include "hostui/file_requests.h"
#include "input/prompts.h"
#include "properties/property_values.h"
#include "regeneration/regenerate.h"
#include "runtime/CQnUiPathname.h"
#include "settings/search_path.h"
#include "variables/system_variables.h"

namespace
{
ZrDbObjectId blockOf(const ZrString& name, const ZrDbDatabase* drawing)
{
    // The status is not looked at: a name that is not found leaves the id null, and callers test
    // for that.
    ZrDbObjectId id;
    ZrDbSymbolUtilities::getBlockId(id, name, drawing);
    return id;
}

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
    const ZrDbObjectId shown = reference->blockTableRecord();
    // The block is entered in the set before its contents are visited, so a ring such as A, B, A
    // ends at the second A.
    return shown == block || (entered.insert(shown).second && anyEntity(shown, [&](ZrDbObjectId each) {
                                  return shows(each, block, entered);
                              }));
}

// For "door=oak.dwg" the name is door and the file oak.dwg; for "*door" both are door and inPieces
// is set.
struct Wish {
    ZrString name, file;
    bool inPieces = false;
    bool isDefinition = false; // "NAME=…": the file counts, whatever stands in the drawing
};

bool isFileName(const ZrString& name)
{
    CQnUiPathname path;
    // The extension is tested as well because a text can pass as a symbol name and still name a
    // drawing file.
    return !zrdbIsValidSymbolName(name, false) ||
           (path.Parse(name) == 0 && (path.VerifyExtension(L"dwg") || path.VerifyExtension(L"dxf")));
}

ZrString nameOfFile(const ZrString& file)
{
    const std::size_t separator = file.find_last_of(L"/\\");
    // The folder goes first, so that a dot in it is not taken for the extension: "v1.2/chair"
    // gives "chair". Only the last dot counts, so "a.b.dwg" gives "a.b"; without a dot the whole
    // name stays.
    const ZrString name = separator == ZrString::npos ? file : file.substr(separator + 1);
    return name.substr(0, name.rfind(L'.'));
}

std::optional<Wish> readWish(ZrString typed, bool mayBeInPieces)
{
    Wish wish;
    if (typed.starts_with(L"*")) {
        if (!mayBeInPieces) {
            aprint(rcCoreMsg(Message::NotInPieces));
            return {};
        }
        wish.inPieces = true;
        typed = typed.substr(1);
    }
    const std::size_t sign = typed.find(L'=');
    wish.isDefinition = sign != ZrString::npos;
    // A definition makes a block and pieces make none, so "*door=oak" is refused.
    if (wish.isDefinition && wish.inPieces) {
        aprint(rcCoreMsg(Message::PiecesAreNoBlock));
        return {};
    }
    // Without a sign the position is npos, and substr returns the whole text.
    wish.name = typed.substr(0, sign);
    wish.file = wish.isDefinition ? typed.substr(sign + 1) : typed;
    // "door=" means the file of the same name, so that the definition is read anew.
    if (wish.file.empty())
        wish.file = wish.name;
    if (isDialogRequest(wish.file)) {
        CLastDirUsed& folder = GetDocGlobals()->part<CLastDirUsed>();
        ZrString types = L"dwg;dxf";
        ZrApAppImp::theApp()->stdSupportManager()->appendStdExtensionToList(types);
        if (dlfnloop(rcCoreMsg(Message::ChooseBlockFile), folder.GetDir(), types,
                     FileRequest::ForOpening | FileRequest::DialogWanted | FileRequest::DefaultIsFolder,
                     rcCoreMsg(Message::AskBlockFile), nullptr, wish.file) != FileRequest::Given)
            return {};
        folder.SetDirOf(wish.file);
        if (!wish.isDefinition)
            wish.name = nameOfFile(wish.file);
        // A file picked in the dialog replaces a block of that name, just as "NAME=file" does,
        // unless pieces are wanted.
        wish.isDefinition = !wish.inPieces;
    } else if (!wish.isDefinition && isFileName(wish.name))
        wish.name = nameOfFile(wish.file);
    // Tested only now, as the name may have come from a path or the dialog.
    if (!zrdbIsValidSymbolName(wish.name, false)) {
        aprintf(rcCoreMsg(Message::BlockNameInvalid), wish.name);
        return {};
    }
    return wish;
}

std::unique_ptr<ZrDbDatabase> readFile(const ZrString& name)
{
    CQnUiPathname given;
    // The extension typed decides the format; a name without one is looked up as dwg.
    const bool isExchange = given.Parse(name) == 0 && given.VerifyExtension(L"dxf");
    ZrString path;
    if (!MainSearchPath::FindOnly(MainSearchPath::kAlternateExtension, name, isExchange ? L"dxf" : L"dwg",
                                  &path, 0)) {
        aprintf(rcCoreMsg(Message::NoSuchBlock), nameOfFile(name));
        return nullptr;
    }
    if (isExchange) {
        ZrDbDatabase* drawing = nullptr;
        return std::unique_ptr<ZrDbDatabase>(readDxfFile(path, drawing) ? drawing : nullptr);
    }
    auto drawing = std::make_unique<ZrDbDatabase>(false, true);
    if (drawing->readDwgFile(path) == Zorv::eOk && drawing->closeInput(true) == Zorv::eOk)
        return drawing;
    aprintf(rcCoreMsg(Message::CannotReadBlockFile), path);
    return nullptr;
}

// Blocks that the drawing has already stay as they are: one of them may show the new one.
bool wouldShowItself(const ZrString& name, ZrDbObjectId block, const ZrDbDatabase& file)
{
    std::set<ZrDbObjectId> entered;
    // A std::function, because the lambda calls itself for nested blocks.
    const std::function<bool(ZrDbObjectId)> leadsBack = [&](ZrDbObjectId entity) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(entity);
        if (!reference || !entered.insert(reference->blockTableRecord()).second)
            return false;
        const ZrString shown = ZrDbSymbolUtilities::getSymbolName(reference->blockTableRecord());
        const ZrDbObjectId known = blockOf(shown, curDwg);
        // A block that the drawing lacks will come from the file, so its contents there are
        // followed. One that it has keeps the drawing's definition, so the search goes on there.
        // Example: the file for door shows frame, and the drawing's frame shows door; after the
        // insertion door would contain itself.
        return shown.equalsNoCase(name) ||
               (known.isNull() ? anyEntity(reference->blockTableRecord(), leadsBack)
                               : !block.isNull() && anyEntity(known, [&](ZrDbObjectId each) {
                                     return showsBlock(each, block);
                                 }));
    };
    return anyEntity(file.modelSpaceId(), leadsBack);
}

// Null: refused or failed.
ZrDbObjectId define(const Wish& wish, ZrDbObjectId before)
{
    constexpr int asksNothing = 2;
    // EXPERT 0 or 1 asks before an existing block is replaced; from 2 on the question is skipped.
    if (!before.isNull() && getSysVarInt(L"EXPERT", 0) < asksNothing &&
        !yorn(ZrString::format(rcCoreMsg(Message::RedefineBlock), wish.name), 0))
        return {};
    std::unique_ptr<ZrDbDatabase> file = readFile(wish.file);
    if (!file)
        return {};
    // Must come before the insertion, while the drawing's blocks are still unchanged.
    if (wouldShowItself(wish.name, before, *file)) {
        aprint(rcCoreMsg(Message::BlockShowsItself));
        return {};
    }
    ZrDbObjectId block;
    if (curDwg->insert(block, wish.name, file.get()) != Zorv::eOk) {
        aprintf(rcCoreMsg(Message::CannotReadBlockFile), wish.file);
        return {};
    }
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite); record) {
        // The file's units are kept with the block, since the file itself is gone when this
        // function returns; a later insertion scales by them.
        record->setBlockInsertUnits(file->insunits());
        if (!before.isNull())
            record->queueBlkRefsForRegen();
    }
    return block;
}
} // namespace

bool showsBlock(ZrDbObjectId entity, ZrDbObjectId block)
{
    // A fresh set for every question, as blocks entered for an earlier one would be passed over.
    std::set<ZrDbObjectId> entered;
    return shows(entity, block, entered);
}

std::optional<BlockChoice> askBlock(bool mayBeInPieces)
{
    ZrString typed;
    if (!curDwg || !askText(Message::AskInsertName, typed, getSysVarString(L"INSNAME")) || typed.empty())
        return {};
    if (typed == L"?" || typed == L"_?") {
        zredListBlocks(curDwg);
        return {};
    }
    const std::optional<Wish> wish = readWish(typed, mayBeInPieces);
    if (!wish)
        return {};
    BlockChoice choice{wish->name, blockOf(wish->name, curDwg), wish->inPieces, nullptr};
    // "NAME=file" is always defined anew, and a plain name only when the drawing lacks it. For
    // pieces no definition is made: an existing block is used, otherwise the file stays open in
    // choice.file.
    if (wish->isDefinition || (choice.block.isNull() && !wish->inPieces))
        choice.block = define(*wish, choice.block);
    else if (choice.block.isNull())
        choice.file = readFile(wish->file);
    // From here on at least one of block and file is set, and the caller relies on that.
    if (choice.block.isNull() && !choice.file)
        return {};
    return choice;
}

void zredListBlocks(const ZrDbDatabase* drawing)
{
    ZrString pattern;
    if (!askText(Message::AskBlocksToList, pattern, L"*"))
        return;
    aprint(rcCoreMsg(Message::ListedBlocks));
    int users = 0, unnamed = 0;
    // The iterator gets "*" and the user's pattern is applied below, so unnamed blocks are counted
    // whatever the pattern is.
    for (SymUtil::Iterator each(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(each.getRecordId());
        if (!record || record->isLayout())
            continue;
        if (record->isAnonymous())
            ++unnamed;
        else if (wcmatch(record->getName(), pattern, true)) {
            aprintf(L"  \"%s\"\n", record->getName());
            ++users;
        }
    }
    aprintf(rcCoreMsg(Message::CountedBlocks), users, unnamed);
}
