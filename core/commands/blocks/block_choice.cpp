/*
 * Turns the text typed for an insertion into a block of the drawing or into a drawing read from a
 * file. readWish splits the text into name, file and flags. findBlock then looks the name up,
 * reads the file where one is needed, makes its checks and at last defines the block. The checks
 * come before the definition, so a refusal leaves the drawing's block as it was. An empty result
 * ends the asking in askBlock, while a choice marked isUnsuitable makes it ask again.
 */
#include "blocks/private/block_choice.h"

#include "application/alerts.h"
#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/CZrStdSupport.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_dialogs.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "blocks/private/block_file.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbGeoData.h"
#include "documents/DocumentActivity.h"
#include "hostui/command_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "references/missing_files.h"
#include "requests/keyword_text.h"
#include "runtime/CQnUiPathname.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"

namespace
{
// "DOOR=door2" gives the name DOOR, the file door2 and isDefinition. Plain "DOOR" gives DOOR for
// both name and file, so findBlock can fall back on a file where the drawing has no such block.
struct Wish {
    ZrString name, file;
    bool inPieces = false;
    bool isDefinition = false; // "NAME=…": the file counts, whatever stands in the drawing
    bool isOnlyFile = false;   // "*FILE.dwg": no block takes part
};

bool isFileName(const ZrString& name)
{
    // What mayBeNewName refuses counts as a file whatever its ending. Other texts need the ending
    // of a drawing, as in "door.dwg", and the ending is looked at only when Parse returned 0.
    CQnUiPathname path;
    return !mayBeNewName(name) ||
           (path.Parse(name) == 0 && (path.VerifyExtension(L"dwg") || path.VerifyExtension(L"dxf"))) ||
           CZrStdSupport::hasStdExtension(name);
}

// False: a file with this name can't become a block. Where dialogs are allowed the user may find another one.
bool hasValidName(ZrString& name)
{
    if (mayBeNewName(name))
        return true;
    // The name is replaced by what the dialog holds even when the user cancels, so callers must
    // drop it on false. An accepted name is tested once more, as the dialog's answer alone doesn't
    // make it valid.
    ZrApHostDialogGetValidBlockName& dialog = *ZrApHostDialogGetValidBlockName::instance();
    ZrApGetValidBlockNameDialogParams params;
    params.setBlockName(name);
    if (!dialog.isAvailable() || !mayShowFileDialog(0)) {
        sayLine(Message::BlockNameInvalid, name);
        return false;
    }
    dialog.showDialog(&params);
    name = params.blockName();
    return params.returnCode() == ZrApHostDialogParams::kAccepted && mayBeNewName(name);
}

std::optional<Wish> readWish(ZrString typed, InsertCommandEnumType kind)
{
    Wish wish;
    // The star goes first, because the searches for a block, a file and "=" below must see the
    // bare name.
    if (typed.starts_with(L"*")) {
        if (kind == kMinsertCommand) {
            say(Message::NotInPieces);
            return {};
        }
        wish.inPieces = true;
        typed = typed.substr(1);
    }
    // A block that already stands under a name now refused for new ones is taken literally, before
    // an "=" in it could be read as a divider. A file found under the whole text goes first.
    if (isOddlyNamedBlock(typed) && findBlockFile(typed).empty()) {
        wish.name = wish.file = typed;
        return wish;
    }
    // In "a/b=c" the slash (1) stands before the sign (3), so the text is one path. In "b=a/c" the
    // sign (1) comes first and divides. Without a slash, find gives npos and the first test fails;
    // then only a file found under the whole text takes the sign away.
    std::size_t sign = typed.find(L'=');
    if (sign > typed.find(L'/') || (sign != ZrString::npos && !findBlockFile(typed).empty())) // of a file
        sign = ZrString::npos;
    wish.isDefinition = sign != ZrString::npos;
    if (wish.isDefinition && wish.inPieces && kind != kDragInsertCommand) {
        say(Message::PiecesAreNoBlock);
        return {};
    }
    // With sign at npos, substr takes the whole text as the name.
    wish.name = typed.substr(0, sign).trim();
    wish.file = wish.isDefinition ? typed.substr(sign + 1).trim() : wish.name;
    // Nothing behind the sign, as in "DOOR=", means a file named like the block.
    wish.file = withDrawingEnding(wish.file.empty() ? wish.name : wish.file);
    // The request is looked for in the file part, so a name typed before "=" survives the choice
    // of a file.
    if (isDialogRequest(wish.file)) {
        CLastDirUsed& folder = GetDocGlobals()->part<CLastDirUsed>();
        ZrString types = L"dwg;dxf;dwt;dws";
        ZrApAppImp::theApp()->stdSupportManager()->appendStdExtensionToList(types);
        if (askFileName(rcCoreMsg(Message::ChooseBlockFile), folder.GetDir(), types,
                        FileRequest::ForOpening | FileRequest::DialogWanted | FileRequest::DefaultIsFolder,
                        rcCoreMsg(Message::AskBlockFile), nullptr, wish.file) != FileRequest::Given)
            return {};
        folder.SetDirOf(wish.file);
        if (!wish.isDefinition)
            wish.name = ZrDbSymbolUtilities::getSymbolNameFromPathName(wish.file);
        // A chosen file counts as a definition, so a block of that name is not used silently:
        // findBlock asks before it replaces it. In pieces, the file is used alone and no block is
        // looked up.
        wish.isDefinition = !wish.inPieces;
        wish.isOnlyFile = wish.inPieces;
    } else if (!wish.isDefinition && isFileName(wish.name)) {
        // "door.dwg" gets the name door but keeps its file. Without a star findBlock still prefers
        // a block door that is already there.
        wish.name = ZrDbSymbolUtilities::getSymbolNameFromPathName(wish.file);
        wish.isOnlyFile = wish.inPieces;
    }
    // Tested last, since the name may have come from a path only now. A wish in pieces skips the
    // test.
    if (!wish.inPieces && !hasValidName(wish.name))
        return {};
    return wish;
}

bool mayRedefine(const ZrString& name, ZrDbObjectId block)
{
    // With EXPERT at 2 or more the question is left out; at 0 or 1 only a Yes lets the block be
    // replaced. The two refusals before it hold at any setting.
    constexpr int asksNothing = 2;
    if (comesFromReference(block)) {
        say(Message::CantReplaceReference, name);
        return false;
    }
    if (!GetDocGlobals()->currentLongTransaction().isNull()) {
        say(Message::NotWhileEditedInPlace);
        return false;
    }
    return getSysVarInt(L"EXPERT") >= asksNothing ||
           askYesNo({Message::RedefineBlock, name}, false).is(L"Yes");
}

bool isReference(ZrDbObjectId block) // to another drawing
{
    // A block that can't be opened counts as no reference, so askBlock may ask this for a choice
    // that has a file and no block.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && record->isFromExternalReference();
}

bool suits(bool isAnnotative, InsertCommandAnnoBlockType wanted)
{
    // Any wish but kAnyBlock and kAnnotativeBlock takes only what isn't annotative.
    return wanted == kAnyBlock || isAnnotative == (wanted == kAnnotativeBlock);
}

// What shows the block in the block editor can't come into it. The editor itself doesn't offer its block.
bool mayEnterBlockEditor(const BlockChoice& choice)
{
    const ZrString name = zredGetBlockEditBlockName();
    const ZrDbObjectId edited = name.empty() ? ZrDbObjectId() : blockNamed(name);
    if (edited.isNull())
        return true;
    // Refused without a message, unlike the case below.
    if (choice.block == edited)
        return false;
    // A file's blocks have ids of their own database, so it is compared by names; a block of this
    // drawing is compared by id.
    const bool holdsIt =
        choice.file ? wouldShowItself(name, edited, *choice.file) : holdsBlock(choice.block, edited);
    if (holdsIt)
        say(Message::BlockShowsItself);
    return !holdsIt;
}

// Null: refused or failed.
ZrDbObjectId define(const Wish& wish, ZrDbObjectId before, ZrDbDatabase& file)
{
    // `before` is the block to be replaced, null for a new one. Both refusals stand ahead of
    // defineBlock, so the old contents are still whole when they return.
    if (!before.isNull() && wouldShowItself(wish.name, before, file)) {
        say(Message::BlockShowsItself);
        return {};
    }
    // A file with nothing in its model space would wipe out a block that shows something. An old
    // block that is itself empty may be replaced by it.
    if (!before.isNull() && !isEmptyBlock(before) && isEmptyBlock(file.modelSpaceId())) {
        say(Message::FileShowsNothing, wish.file, wish.name);
        return {};
    }
    const LongChange all;
    ZrDbObjectId block;
    if (!defineBlock(block, wish.name, file)) {
        // Where the user stopped the work, the file isn't blamed.
        if (!zr::isStopped())
            say(Message::CannotReadBlockFile, wish.file);
        return {};
    }
    if (!before.isNull()) {
        if (muttering())
            say(Message::BlockRedefined, wish.name);
        tellOfKeptTexts(block);
        tellOfOtherSizes(block);
    }
    return block;
}

std::optional<PlaceOnEarth> placeOnEarth(const ZrDbDatabase& file)
{
    PlaceOnEarth place;
    ZrGeVector3d offset;
    if (zrdbGetGeoDataTransform(curDwg, &file, offset, place.rotation, place.scale) != Zorv::eOk)
        return {};
    // Read from right to left: the file's base point is scaled, turned about z, then moved. With
    // base (1,0,0), scale 2, a quarter turn and offset (10,0,0) it goes to (2,0,0), (0,2,0) and
    // (10,2,0).
    place.base = ZrGeMatrix3d::translation(offset) * ZrGeMatrix3d::rotation(place.rotation, {0, 0, 1}) *
                 ZrGeMatrix3d::scaling(place.scale) * file.insbase();
    return place;
}

ZrDbDatabase* drawingShownBy(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record ? record->xrefDatabase() : nullptr;
}

bool mayBeTakenApart(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    // A block that can't be opened counts as one that may be taken apart, so findBlock asks
    // nothing about it.
    return !record || record->explodable();
}

} // namespace

std::optional<BlockChoice> findBlock(const ZrString& typed, InsertCommandEnumType kind,
                                     InsertCommandAnnoBlockType wanted)
{
    const std::optional<Wish> wish = readWish(typed, kind);
    if (!wish)
        return {};
    BlockChoice choice;
    choice.name = wish->name;
    // A null block here sends the wish on to its file. For a definition the old id stays in
    // choice.block until define() replaces it, so the checks in between see the block that would
    // be lost.
    choice.block = wish->isOnlyFile ? ZrDbObjectId() : blockNamed(wish->name);
    choice.inPieces = wish->inPieces;
    // Asked before the file is read, so a No costs no reading.
    if (wish->isDefinition && !choice.block.isNull() && !mayRedefine(wish->name, choice.block))
        return {};
    if (wish->isDefinition || choice.block.isNull()) {
        choice.file = readBlockFile(wish->file);
        choice.isOfFile = true;
        if (!choice.file) {
            // Returned as unsuitable and not as empty, so that askBlock lets the user type another
            // name.
            choice.isUnsuitable = true;
            return choice;
        }
    } else if (wish->file != wish->name) {
        // Happens for "door.dwg" when a block door is there: the block is used and the user learns
        // that the file isn't.
        sayLoss(Message::BlockIsThere, wish->name, wish->file);
    }
    if (choice.file)
        tellIfOtherIsBeside(wish->file, choice.file->getFilename());
    if (!suits(choice.file ? choice.file->annotativedwg() : zrdbIsAnnotative(choice.block), wanted)) {
        say(Message::WrongAnnotativity);
        choice.isUnsuitable = true;
        return choice;
    }
    if (!mayEnterBlockEditor(choice))
        return {};
    // A file wished in pieces stays open in the choice for the caller. Otherwise it becomes a
    // block and is closed, so its place on earth must be read before the reset.
    if (choice.file && (wish->isDefinition || !wish->inPieces)) {
        choice.onEarth = placeOnEarth(*choice.file);
        choice.block = define(*wish, choice.block, *choice.file);
        choice.file.reset();
    } else if (!choice.file && wish->inPieces && !mayBeTakenApart(choice.block)) {
        // A block that can't be taken apart may still come in whole, if the user says Yes.
        if (!askYesNo(Message::AskAsAWhole, false).is(L"Yes"))
            return {};
        choice.inPieces = false;
    }
    // Reached with neither when define() refused or failed; it has already said why, unless the
    // user stopped it.
    if (choice.block.isNull() && !choice.file)
        return {};
    // For a block that shows another drawing, the place comes from that drawing.
    if (const ZrDbDatabase* const shown = drawingShownBy(choice.block); shown)
        choice.onEarth = placeOnEarth(*shown);
    return choice;
}

std::optional<BlockChoice> askBlock(InsertCommandEnumType kind, InsertCommandAnnoBlockType wanted)
{
    // INSNAME is offered as the usual answer; when it is empty there is no default.
    const ZrString last = getSysVarString(L"INSNAME");
    const auto usual = last.empty() ? std::nullopt : std::optional(last);
    for (ZrString typed;
         askText(Message::AskInsertName, typed, {.byDefault = usual, .kind = TextKind::Name}).isGiven();) {
        if (asksForList(typed)) {
            zredListBlocks(curDwg, false);
            return {};
        }
        std::optional<BlockChoice> choice = findBlock(typed, kind, wanted);
        // Looked at before isUnsuitable, so a reference ends the asking even where its
        // annotativity was wrong.
        if (choice && isReference(choice->block)) {
            say(Message::AttachReference, choice->name);
            return {};
        }
        if (!choice || !choice->isUnsuitable)
            return choice;
        if (GetDocGlobals()->programInput() == ProgramInput::Supplies) // it has no other answer
            return {};
    }
    return {};
}
