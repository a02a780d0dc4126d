/*
 * Attaches drawings as references or overlays, in two ways. The command form finds or asks for the
 * file, gets a block for it, lets the insert command place it and then stores the path; the form
 * for programs takes everything as arguments, asks nothing and builds the reference itself. Both
 * tell listeners of their start, which these may refuse, and of how it ended. Both also put the
 * new reference on the layer that XREFLAYER names, and detach a block that stays without any
 * reference.
 */
#include "references/private/attach.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "blocks/insertion.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbEventImp.h"
#include "documents/DocumentActivity.h"
#include "files/open_questions.h"
#include "hostui/command_dialogs.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "properties/layer_names.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/message_names.h"
#include "references/private/activities.h"
#include "references/private/change_paths.h"
#include "references/private/reference_log.h"
#include "references/reference_command.h"
#include "runtime/file_names.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

// The default host is looked up at each call, so it is the drawing that is current then.
Zorv::ErrorStatus tell(AttachKind kind, int activity, ZrDbDatabase* host = curDwg)
{
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    return kind == AttachKind::Overlay ? events.sendXrefSubcommandOverlayItem(host, activity, nullptr)
                                       : events.sendXrefSubcommandAttachItem(host, activity, nullptr);
}

ZrString fileOf(const wchar_t* path)
{
    // Relative paths are searched from the folder of the current drawing. The callers take an
    // empty result as not found.
    return zrdbFindXrefFile(path, zr::folderOf(curDwg->getFilename()), curDwg);
}

struct Wanted {
    ZrString file, block; // no block: it is named after the file
};

// Names without an ending get that of drawings, and so do those that have another one.
ZrString asTyped(const ZrString& file)
{
    // The size of the literal counts its closing zero, so this is 4.
    constexpr std::size_t added = std::size(L".dwg") - 1;
    // True only if another dot comes before the ending. In "plan.dxf.dwg" the first dot is at 4
    // and the ending at 8; in "plan.dwg" both are at 4, and the name is left alone.
    const bool isEnded = file.ends_with(L".dwg") && file.find(L'.') != file.size() - added;
    const ZrString plain = isEnded ? ZrString(file.substr(0, file.size() - added)) : file;
    const ZrString found = fileOf(file);
    // The shorter name is taken if only it leads to a file, or if the search for the long one has
    // itself ended at the short one. So "plan.dxf.dwg" becomes "plan.dxf" when that is what lies
    // there.
    const bool isPlain = found.empty() ? !fileOf(plain).empty() : found.ends_with(plain);
    return isPlain ? plain : file;
}

// "FILE", or "BLOCK=FILE"; "BLOCK=~" opens the dialog.
Wanted askFile()
{
    // Lives as long as the program and is offered at the next question.
    static ZrString last;
    const ZrString title = rcCoreMsg(Message::AttachTitle);
    Wanted wanted;
    const int answer = askFileName(title, last, L"dwg;dxf", FileRequest::ForOpening,
                                   rcCoreMsg(Message::AskFileToAttach), nullptr, wanted.file);
    // An empty file name tells attachReference that there is nothing to attach.
    if (answer != FileRequest::Given)
        return {};
    // The search finds "NAME=folder/b.dwg" as b.dwg beside the drawing.
    if (const std::size_t equals = wanted.file.find(L'=');
        equals < wanted.file.find(L'/') && !fileOf(wanted.file).ends_with(wanted.file)) {
        // In "north=site.dwg" the part before the sign is the block. A sign after a slash, as in
        // "jobs/a=b.dwg", belongs to the file name, and so does one in a file that was found under
        // the whole text. The block has to be cut out first, since the next line overwrites the
        // text.
        wanted.block = ZrString(wanted.file.substr(0, equals)).trim();
        wanted.file = ZrString(wanted.file.substr(equals + 1)).trim();
        // By now the "~" carries the ending of drawings.
        if (wanted.file == L"~.dwg") {
            ZrArray<ZrString> chosen;
            askFileNamesInDialog(title, last, L"dwg;dxf", FileRequest::ForOpening | FileRequest::DialogWanted,
                                 chosen);
            // The dialog may return several files, but only the first is used.
            wanted.file = chosen.isEmpty() ? ZrString() : chosen[0];
        }
    }
    wanted.file = knownToDrawing(asTyped(wanted.file));
    const ZrString file = fileOf(wanted.file);
    // The search may come up with a file of the same name from another place. It isn't attached in
    // place of the one that was asked for.
    if (zrdbIsStandIn(file, wanted.file, zr::folderOf(curDwg->getFilename()))) {
        say(Message::PathNotFound, wanted.file);
        return {};
    }
    // Only a file that was found is offered again; the other one is still passed on to be
    // attached.
    if (!file.empty())
        last = wanted.file;
    return wanted;
}

// Whether a block that refers to some drawing shows this one. Where nobody can tell, its name decides.
bool isOfFile(const ZrDbBlockTableRecord& block, const ZrString& file)
{
    // The path of the loaded drawing comes first, and the stored one is searched for only if that
    // is empty.
    ZrString theirs = zrdbOriginalXrefFullPathFor(block.xrefDatabase());
    if (theirs.empty())
        theirs = fileOf(block.pathName());
    const ZrString ours = fileOf(file);
    // Compares the files and not their spelling, so two paths to one file count as the same.
    return theirs.empty() || ours.empty() || FileSystem::equivalent(theirs, ours);
}

// It was known from another drawing that refers to it; now it is the user's as well, and stays without that.
void takeOver(ZrDbObjectId id, AttachKind kind, const ZrString& file)
{
    ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
    if (!block)
        return;
    // Also sets the kind anew, so a block that came in as an attachment can become an overlay, and
    // the other way round.
    block->setIsNestedReference(false);
    block->setIsFromOverlayReference(kind == AttachKind::Overlay);
    block->setPathName(file);
    // lookAsAfterLoading gets only the id, so the block mustn't still be open for writing here.
    block.close();
    zr::lookAsAfterLoading(id);
}

// Empty: the user gives up, or nobody can be asked.
ZrString askOtherName(const ZrString& taken)
{
    xlg_msg(rcCoreMsg(Message::BlockNameTaken), taken);
    // A script can't answer this question, and its next line would be taken for a name.
    if (activity().scriptAnswers) {
        noteMistake();
        return {};
    }
    if (ZrApHostDialogGetValidXRefBlockName::instance()->isAvailable() && mayShowFileDialog(0)) {
        ZrApGetValidBlockNameDialogParams question;
        question.setBlockName(taken);
        return askInDialog<ZrApHostDialogGetValidXRefBlockName>(question) ? question.blockName() : ZrString();
    }
    // Asks until the name is valid. Giving up or an empty line ends it with an empty name.
    for (;;) {
        ZrString name;
        if (askNameInLine(Message::AskOtherBlockName, name).isCancelled() || name.trim().empty())
            return {};
        if (zrdbIsValidSymbolName(name, false))
            return name;
        say(Message::NoBlockNameInPath, name);
    }
}

// The block that shows the file; one that does so already is used again. Null: the user knows why.
ZrDbObjectId blockFor(AttachKind kind, const ZrString& file, ZrString name)
{
    // A given name is used as it is; only a missing one is made from the file.
    if (name.empty() && zredXrefCreateBlockname(file, name) != Zorv::eOk) {
        say(Message::NoBlockNameInPath, file);
        return {};
    }
    ZrDbObjectId block;
    // Each new name is looked up again, so another taken one leads to another question. The loop
    // ends at a free name, at a block that shows this file, or when the user gives up.
    while (ZrDbSymbolUtilities::getBlockId(block, name, curDwg) == Zorv::eOk) {
        ZrDbObjectPointer<ZrDbBlockTableRecord> known(block);
        if (known->isFromExternalReference() && isOfFile(*known, file)) {
            const bool isNested = known->isNestedReference();
            // takeOver opens the same block for writing, so it is closed here after its state has
            // been read.
            known.close();
            if (isNested)
                takeOver(block, kind, file);
            else
                say(Message::ReferenceIsThere, name);
            return block;
        }
        // Closed before the question, so that the block isn't held open while the user thinks.
        known.close();
        name = askOtherName(name);
        if (name.empty())
            return {};
    }
    const Zorv::ErrorStatus status = zrdbAttachXref(block, curDwg, file, name, kind == AttachKind::Overlay);
    if (status != Zorv::eOk)
        xlg_msg(Message::ReferenceNotAttached, file, zorvErrorStatusText(status));
    else if (const ZrDbObjectPointer<ZrDbBlockTableRecord> made(block); made && made->xrefDatabase())
        EdInit::tellIfUnsaved(zrdbOriginalXrefFullPathFor(made->xrefDatabase()));
    return block;
}

ZrDbObjectIdArray referencesTo(ZrDbObjectId block)
{
    // A block that can't be opened gives an empty list, as one without references does.
    ZrDbObjectIdArray ids;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> open(block); open)
        open->getBlockReferenceIds(ids);
    return ids;
}

// False: the user doesn't want it after all.
bool place(ZrDbObjectId block, ZrDragInsert* drop)
{
    const ZrString name = ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getName();
    // The insert command returns nothing that is used here, so its result is found by comparison.
    // With A before and A and B after, B is new and gets its layer; if the user cancels, nothing
    // is new and the answer is false.
    const ZrDbObjectIdArray before = referencesTo(block);
    insrt(drop ? kDragInsertCommand : kInsertCommand, name, drop);
    bool isAny = false;
    for (const ZrDbObjectId each : referencesTo(block))
        if (!before.contains(each)) {
            zrdbSetXRefDefaultLayer(each);
            isAny = true;
        }
    return isAny;
}

} // namespace

bool breaksCircle(const ZrString& inner, const ZrString& file)
{
    // Without anyone to answer, or while nothing may be shown, the circle is broken without a
    // question.
    return !EdInit::somebodyAnswers() || !muttering() ||
           askYesNo({Message::AskToBreakCircle, zr::withoutFolder(file), inner}, true).is(L"Yes");
}

bool attachReference(AttachKind kind, const wchar_t* given, ZrDragInsert* drop)
{
    // The start was refused, so no log is begun and only the abort is told.
    if (tell(kind, Activity::Starts) != Zorv::eOk) {
        tell(kind, Activity::Aborted);
        return false;
    }
    const ReferenceLog log(kind == AttachKind::Overlay ? LoggedStep::Overlay : LoggedStep::Attach);
    // A dropped file brings its block name along; for a given file without a drop the name is left
    // empty, and blockFor makes one.
    const Wanted wanted = given ? Wanted{given, drop ? drop->name : ZrString()} : askFile();
    const ZrDbObjectId block =
        wanted.file.empty() ? ZrDbObjectId() : blockFor(kind, wanted.file, wanted.block);
    if (!block.isNull() && place(block, drop)) {
        storePathAsWanted(block);
        tell(kind, Activity::Ended);
        return true;
    }
    // A block that was attached just for this goes again. One that is still placed elsewhere in
    // the drawing has references and stays.
    if (!block.isNull() && referencesTo(block).isEmpty())
        zrdbDetachXref(block);
    // Listeners hear of both, first the failure and then the abort.
    tell(kind, Activity::Failed);
    tell(kind, Activity::Aborted);
    return false;
}

static ZrGeMatrix3d userToWorld(const ZrDbDatabase& drawing)
{
    // A sheet has its own user coordinate system, apart from that of the model.
    const bool isOnSheet = drawing.currentSpaceId() != drawing.modelSpaceId();
    const ZrGePoint3d origin = isOnSheet ? drawing.pucsorg() : drawing.ucsorg(), zero;
    // The directions are stored as points, and taking away the zero point makes vectors of them.
    // With x = (0,1,0) and y = (-1,0,0) the cross product gives z = (0,0,1), and the point (2,0,0)
    // lands 2 along the world's y from the origin.
    const ZrGeVector3d x = (isOnSheet ? drawing.pucsxdir() : drawing.ucsxdir()) - zero,
                       y = (isOnSheet ? drawing.pucsydir() : drawing.ucsydir()) - zero;
    return ZrGeMatrix3d().setCoordSystem(origin, x, y, x.crossProduct(y));
}

Zorv::ErrorStatus attachReference(AttachKind kind, const wchar_t* file, const wchar_t* name,
                                  ZrDbDatabase& host, const XrefPlace& place, ZrDbObjectId& block,
                                  ZrDbObjectId& reference)
{
    // The host is named at each call here, since it needn't be the current drawing.
    Zorv::ErrorStatus status = tell(kind, Activity::Starts, &host);
    if (status == Zorv::eOk) {
        status = zrdbAttachXref(block, &host, file, name, kind == AttachKind::Overlay);
        if (status == Zorv::eOk) {
            auto shown = std::make_unique<ZrDbBlockReference>(place.point, block);
            shown->setBlockScale(place.scale);
            shown->setRotation(place.rotation);
            // The place is given in user coordinates, so the finished reference is carried over
            // into those of the world before it is added.
            status = shown->transformBy(userToWorld(host));
            if (status == Zorv::eOk)
                status = zrdbPostToDb(shown.get(), &host, true, &reference);
            // Once added, the reference belongs to the drawing, and the pointer must let go of it.
            // After a failure the pointer still owns and deletes it, and the attached block is
            // taken back.
            if (status == Zorv::eOk)
                shown.release();
            else
                zrdbDetachXref(block);
        }
        // Only now has the reference a drawing in which its layer can be found. A failure here
        // doesn't undo the attachment.
        if (status == Zorv::eOk)
            zrdbSetXRefDefaultLayer(reference);
        tell(kind, status == Zorv::eOk ? Activity::Ended : Activity::Failed, &host);
    }
    if (status != Zorv::eOk) {
        // The caller never gets ids of something that was taken back. If the start was refused,
        // the abort is all that listeners hear.
        block = reference = {};
        tell(kind, Activity::Aborted, &host);
    }
    return status;
}

// A layer that the drawing hasn't got is made.
Zorv::ErrorStatus zrdbSetXRefDefaultLayer(const ZrDbObjectId& reference)
{
    // The layer is looked up in the reference's own drawing, so one that hasn't been added to any
    // can't have its layer set.
    ZrDbDatabase* const drawing = reference.database();
    if (!drawing)
        return Zorv::eNoDatabase;
    const ZrString name = getSysVarString(L"XREFLAYER");
    // An empty value and "." both mean the current layer.
    const bool isCurrent = name.empty() || name == L".";
    ZrDbObjectId layer = isCurrent ? drawing->clayer() : layerNamed(name, drawing);
    if (layer.isNull())
        layer = makeLayer(name, drawing);
    const ZrDbObjectPointer<ZrDbEntity> entity(reference, ZrDb::kForWrite);
    return entity ? entity->setLayer(layer) : entity.openStatus();
}

Zorv::ErrorStatus zredXrefCreateBlockname(const wchar_t* file, ZrString& name)
{
    // "jobs/site.dwg" gives "site". The name is set even if it turns out to be invalid, so callers
    // have to look at the status.
    name = ZrDbSymbolUtilities::getSymbolNameFromPathName(file);
    return zrdbIsValidSymbolName(name, false) ? Zorv::eOk : Zorv::eBadName;
}
