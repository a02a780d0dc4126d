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
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/block_file.h"
#include "blocks/private/followed_patterns.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/clone/differences.h"
#include "database/clone/scaled_styles.h"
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
#include "runtime/free_name.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"

namespace
{
struct Wish {
    ZrString name, file;
    bool inPieces = false;
    bool isDefinition = false; // "NAME=…": the file counts, whatever stands in the drawing
    bool isOnlyFile = false;   // "*FILE.dwg": no block takes part
    bool isFile = false;       // "FILE.dwg": it counts, too, but what stands in the drawing stays as it is
};

bool isFileName(const ZrString& name)
{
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
    if (typed.starts_with(L"*")) {
        if (kind == kMinsertCommand) {
            say(Message::NotInPieces);
            return {};
        }
        wish.inPieces = true;
        typed = typed.substr(1);
    }
    if (isOddlyNamedBlock(typed) && findBlockFile(typed).empty()) {
        wish.name = wish.file = typed;
        return wish;
    }
    std::size_t sign = typed.find(L'=');
    if (sign > typed.find(L'/') || (sign != ZrString::npos && !findBlockFile(typed).empty())) // of a file
        sign = ZrString::npos;
    wish.isDefinition = sign != ZrString::npos;
    if (wish.isDefinition && wish.inPieces && kind != kDragInsertCommand) {
        say(Message::PiecesAreNoBlock);
        return {};
    }
    wish.name = typed.substr(0, sign).trim();
    wish.file = wish.isDefinition ? typed.substr(sign + 1).trim() : wish.name;
    wish.file = withDrawingEnding(wish.file.empty() ? wish.name : wish.file);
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
        wish.isDefinition = !wish.inPieces;
        wish.isOnlyFile = wish.inPieces;
    } else if (!wish.isDefinition && isFileName(wish.name)) {
        wish.name = ZrDbSymbolUtilities::getSymbolNameFromPathName(wish.file);
        wish.isOnlyFile = wish.inPieces;
        wish.isFile = !wish.inPieces;
    }
    if (!wish.inPieces && !hasValidName(wish.name))
        return {};
    return wish;
}

bool mayRedefine(const ZrString& name, ZrDbObjectId block)
{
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
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && record->isFromExternalReference();
}

bool suits(bool isAnnotative, InsertCommandAnnoBlockType wanted)
{
    return wanted == kAnyBlock || isAnnotative == (wanted == kAnnotativeBlock);
}

// What shows the block in the block editor can't come into it. The editor itself doesn't offer its block.
bool mayEnterBlockEditor(const BlockChoice& choice)
{
    const ZrString name = zredGetBlockEditBlockName();
    const ZrDbObjectId edited = name.empty() ? ZrDbObjectId() : blockNamed(name);
    if (edited.isNull())
        return true;
    if (choice.block == edited)
        return false;
    const bool holdsIt =
        choice.file ? wouldShowItself(name, edited, *choice.file) : holdsBlock(choice.block, edited);
    if (holdsIt)
        say(Message::BlockShowsItself);
    return !holdsIt;
}

// Null: refused or failed.
ZrDbObjectId define(const Wish& wish, ZrDbObjectId before, ZrDbDatabase& file)
{
    if (wouldShowItself(wish.name, before, file)) {
        say(Message::BlockShowsItself);
        return {};
    }
    const bool isNamedAlike =
        wish.name.equalsNoCase(ZrDbSymbolUtilities::getSymbolNameFromPathName(wish.file));
    const bool isAnother = wish.isDefinition && (before.isNull() ? !isNamedAlike : !isEmptyBlock(before));
    if (isAnother && isEmptyBlock(file.modelSpaceId())) {
        say(Message::FileLacksBlock, wish.file, wish.name);
        return {};
    }
    const LongChange all;
    const ProposedTexts texts = proposedTexts(before);
    const FormerOutline outline(before);
    ZrDbObjectId block;
    double growth = 1;
    if (!defineBlock(block, growth, wish.name, file)) {
        if (!zr::isStopped())
            say(Message::CannotReadBlockFile, wish.file);
        return {};
    }
    if (!before.isNull()) {
        if (muttering())
            say(Message::BlockRedefined, wish.name);
        followTexts(block, texts, growth);
        tellOfOtherSizes(block);
        outline.handOverTo(block);
    }
    return block;
}

std::optional<PlaceOnEarth> placeOnEarth(const ZrDbDatabase& file)
{
    PlaceOnEarth place;
    ZrGeVector3d offset;
    if (zrdbGetGeoDataTransform(curDwg, &file, offset, place.rotation, place.scale) != Zorv::eOk)
        return {};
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
    return !record || record->explodable();
}

bool isMadeOf(ZrDbObjectId block, const ZrDbDatabase& file)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && !comesFromReference(block) && record->origin().isEqualTo(file.insbase()) &&
           zr::showsTheSame(block, file.modelSpaceId());
}

// Files of several folders may have one name, and blocks change: the drawing's block of that name is taken if
// it shows what the file holds. Else the file gets a block beside it; so it does where it shows a block of
// its own name. False: the file can't be read.
bool distinguish(Wish& wish, BlockChoice& choice)
{
    const ZrString path = findBlockFile(wish.file);
    if (path.empty()) {
        if (!choice.block.isNull())
            sayShortfall(Message::BlockFileIsGone, wish.file, wish.name);
        return true;
    }
    choice.file = readBlockFile(path);
    if (!choice.file)
        return false;
    choice.name = zr::freeName(wish.name, [&](const ZrString& name) {
        const ZrDbObjectId block = blockNamed(name);
        return block.isNull() ? wouldShowItself(name, block, *choice.file) : !isMadeOf(block, *choice.file);
    });
    if (choice.name != wish.name)
        sayLoss(blockNamed(wish.name).isNull() ? Message::FileHoldsItsName : Message::BlockOfOtherFile,
                wish.name, choice.name);
    wish.name = choice.name;
    choice.block = blockNamed(wish.name);
    choice.isOfFile = choice.block.isNull();
    if (choice.isOfFile)
        return true;
    const zr::ToldTogether told;
    ZrDbIdMapping inPlace;
    inPlace.assign({choice.file->modelSpaceId(), choice.block, false, false});
    zr::tellDiffering(zr::differencesOf(inPlace, {}, inPlace).names);
    const bool isDone = bringNewBlocks(*choice.file);
    choice.file.reset();
    return isDone;
}
} // namespace

std::optional<BlockChoice> findBlock(const ZrString& typed, InsertCommandEnumType kind,
                                     InsertCommandAnnoBlockType wanted)
{
    std::optional<Wish> wish = readWish(typed, kind);
    if (!wish)
        return {};
    BlockChoice choice;
    choice.name = wish->name;
    choice.block = wish->isOnlyFile ? ZrDbObjectId() : blockNamed(wish->name);
    choice.inPieces = wish->inPieces;
    if (wish->isDefinition && !choice.block.isNull() && !mayRedefine(wish->name, choice.block))
        return {};
    const bool isWholeFile =
        wish->isFile || (choice.block.isNull() && !wish->isDefinition && !wish->inPieces);
    if (isWholeFile && !distinguish(*wish, choice)) {
        choice.isUnsuitable = true;
        return choice;
    }
    if (!choice.file && (wish->isDefinition || choice.block.isNull())) {
        choice.file = readBlockFile(wish->file);
        choice.isOfFile = true;
        if (choice.file && wish->isDefinition)
            choice.file = namedInLibrary(std::move(choice.file), wish->name);
        if (!choice.file) {
            choice.isUnsuitable = true;
            return choice;
        }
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
    if (choice.file && (wish->isDefinition || !wish->inPieces)) {
        choice.onEarth = placeOnEarth(*choice.file);
        const ZrDbObjectIdArray stylesBefore = zr::stylesWithSizes(*curDwg);
        choice.block = define(*wish, choice.block, *choice.file);
        for (const ZrDbObjectId style : zr::stylesWithSizes(*curDwg))
            if (!stylesBefore.contains(style))
                choice.styles.append(style);
        choice.file.reset();
    } else if (!choice.file && wish->inPieces && !mayBeTakenApart(choice.block)) {
        if (!askYesNo(Message::AskAsAWhole, false).is(L"Yes"))
            return {};
        choice.inPieces = false;
    }
    if (choice.block.isNull() && !choice.file)
        return {};
    if (const ZrDbDatabase* const shown = drawingShownBy(choice.block); shown)
        choice.onEarth = placeOnEarth(*shown);
    return choice;
}

std::optional<BlockChoice> askBlock(InsertCommandEnumType kind, InsertCommandAnnoBlockType wanted)
{
    const ZrString last = getSysVarString(L"INSNAME");
    const auto usual = last.empty() ? std::nullopt : std::optional(last);
    for (ZrString typed;
         askText(Message::AskInsertName, typed, {.byDefault = usual, .kind = TextKind::Name}).isGiven();) {
        if (asksForList(typed)) {
            zredListBlocks(curDwg, false);
            return {};
        }
        std::optional<BlockChoice> choice = findBlock(typed, kind, wanted);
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
