/*
 * Attaches, unloads, reloads, detaches and binds references for other modules, mostly by checking
 * arguments and handing the work to lower functions. Three routes lead there: askAndAttach lets
 * the user place the reference, nameAndShow makes the definition and then the reference from given
 * values, and changeByName runs one change on a named reference under a document lock. The
 * attaching functions hand back ids through pointers that may be null. Where the host may be left
 * out, the working database of the host services takes its place.
 */
#include "modules/references/reference_changes.h"

#include <algorithm>
#include <memory>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "blocks/insertion.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "documents/ZrAxDocLock.h"
#include "drawing/new_curves.h"
#include "hostui/command_dialogs.h"
#include "questions/questions.h"
#include "references/message_names.h"
#include "references/private/attach.h"
#include "references/private/reference_log.h"
#include "references/private/reference_work.h"
#include "references/private/step_notice.h"
#include "references/reference_changes.h"
#include "references/reference_command.h"
#include "references/watch_data.h"

using Status = Zorv::ErrorStatus;

namespace
{

// Path and name must both be given here, whereas nameAndShow makes a name up. The scale and angle
// of `place` become presets of the insertion, but its point isn't used, since the user shows it.
Status askAndAttach(AttachKind kind, const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
                    ZrDbObjectId* reference, const XrefPlace& place, bool asksAngle)
{
    if (!path || !*path || !name || !*name || !curDwg)
        return Zorv::eBadArgument;
    const ReferenceWork work;
    ZrDragInsert drop(name);
    drop.scale = place.scale;
    drop.rotation = angleFromBase(place.rotation);
    // The place is asked for in either case; the angle is added as a second flag, and otherwise
    // the preset rotation stands.
    drop.prompts = InsertPrompt::Place | (asksAngle ? InsertPrompt::Angle : 0);
    // A false result comes back as eNullId, and neither `block` nor `reference` has been written
    // by then.
    if (!attachReference(kind, path, &drop))
        return Zorv::eNullId;
    // The reference is opened only to learn its definition. If that fails, `*block` keeps its old
    // value while the result is still eOk, so callers should set it to null beforehand.
    const ZrDbObjectPointer<ZrDbBlockReference> made(drop.reference);
    if (block && made)
        *block = made->blockTableRecord();
    if (reference)
        *reference = drop.reference;
    return Zorv::eOk;
}

} // namespace

void applyXrefDialogChanges(const std::vector<ZrEdXrefDlgHook*>& changes)
{
    // Each hook is called without a check, so the list must not hold null pointers.
    for (ZrEdXrefDlgHook* const change : changes)
        change->applyChanges(nullptr, nullptr);
}

Status zredXrefUserAttach(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
                          ZrDbObjectId* reference, const XrefPlace& place, bool asksAngle)
{
    return askAndAttach(AttachKind::Attachment, path, name, block, reference, place, asksAngle);
}
Status zredXrefUserOverlay(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
                           ZrDbObjectId* reference, const XrefPlace& place, bool asksAngle)
{
    return askAndAttach(AttachKind::Overlay, path, name, block, reference, place, asksAngle);
}

Status zrediXrefTraceOverlay(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
                             ZrDbObjectId* reference, const XrefPlace& place, ZrDbDatabase* host)
{
    return zredXrefOverlay(path, name, block, reference, place, true, host);
}

namespace
{
// Where a new reference to the block is seen, in the model of its drawing.
Status show(ZrDbObjectId block, const XrefPlace& place, ZrDbObjectId& reference)
{
    auto shown = std::make_unique<ZrDbBlockReference>(place.point, block);
    shown->setBlockScale(place.scale);
    shown->setRotation(place.rotation);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(block.database()->modelSpaceId(), ZrDb::kForWrite);
    // Until appending succeeds, the unique_ptr owns the entity and deletes it on the early return.
    // If the model can't be opened, the status of opening it is passed on.
    const Status status = model ? model->appendZrDbEntity(shown.get()) : model.openStatus();
    if (status != Zorv::eOk)
        return status;
    reference = shown->objectId();
    // The database owns the entity once it is appended, so the pointer is released and the entity
    // closed, not deleted. The id is read before that, while the pointer may still be used.
    return shown.release()->close();
}

// Makes the definition first and then a reference to it. If only the second step fails, the
// definition stays in the drawing and `block` holds its id, while the error is returned.
Status nameAndShow(ZrDbDatabase* drawing, const wchar_t* path, const wchar_t* name, bool unloaded,
                   ZrDbObjectId& block, ZrDbObjectId& reference, const XrefPlace& place)
{
    ZrString ownName = name ? name : L"";
    // The order of these tests matters: a name is derived from the path only when path and drawing
    // are there and no name was given. A null name and an empty one are treated alike.
    if (!path || !*path || !drawing ||
        (ownName.empty() && zredXrefCreateBlockname(path, ownName) != Zorv::eOk))
        return Zorv::eBadArgument;
    const Status status = zrdbNameXref(block, drawing, path, ownName, false, unloaded);
    return status == Zorv::eOk ? show(block, place, reference) : status;
}
} // namespace

Status zredXrefAttach(const wchar_t* path, const wchar_t* name, bool unloaded, ZrDbObjectId* block,
                      ZrDbObjectId* reference, const XrefPlace& place)
{
    ZrDbObjectId made, shown;
    const Status status = nameAndShow(zrdbHostApplicationServices()->workingDatabase(), path, name, unloaded,
                                      made, shown, place);
    // Both ids are written even after a failure, so that the caller sees how far it got: a block
    // without a reference means that the definition was made but could not be shown.
    if (block)
        *block = made;
    if (reference)
        *reference = shown;
    // The layer is set last, because it needs the finished reference. Its status becomes the
    // result, so an error here can come with a reference that is already in the model.
    return status == Zorv::eOk ? zrdbSetXRefDefaultLayer(shown) : status;
}

Status zredXrefAttach(ZrDbObjectId within, const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
                      ZrDbObjectId* reference, const XrefPlace& place)
{
    ZrDbObjectPointer<ZrDbBlockTableRecord> outer(within);
    // A block that can't be opened, or has no database of its own because it isn't loaded, gives
    // null, and nameAndShow turns that into eBadArgument.
    ZrDbDatabase* const drawing = outer ? outer->xrefDatabase() : nullptr;
    // Closed before the work starts, so that this record isn't still held open when zrdbLoadWithin
    // gets its id. The database pointer is kept beyond that.
    outer.close();
    ZrDbObjectId made, shown;
    const Status status = nameAndShow(drawing, path, name, false, made, shown, place);
    if (block)
        *block = made;
    if (reference)
        *reference = shown;
    return status == Zorv::eOk ? zrdbLoadWithin(within, made) : status;
}

Status zredXrefForceReload(const ZrDbObjectIdArray& blocks, bool quiet, ZrDbDatabase* host)
{
    return zredXrefReload(blocks, quiet, host); // which reads the files each time
}

Status zredXrefResolve(ZrDbDatabase* host, bool quiet)
{
    const Silence silence(quiet);
    // Looked up only for a host that isn't null. A drawing that is the database of its own
    // document is refused below; one that a program has read by itself passes.
    const ZrApDocument* const document = host ? zrDocManagerPtr()->document(host) : nullptr;
    if (!host || (document && document->database() == host))
        return Zorv::eBadArgument; // open drawings do that themselves
    return zrdbResolveCurrentXRefs(host, true);
}

void zredXrefDrgpreset(const wchar_t* name, const wchar_t* file, const ZrGePoint3d* point,
                       const ZrGeScale3d* scale, double rotation, unsigned prompts)
{
    xref_drgpreset(name, file, point, scale, rotation, prompts);
}

bool XAttachCmd(const wchar_t* file)
{
    if (!file || !*file || !curDwg)
        return false;
    const Answer option = askWord(Message::AskAttachOption, {.byDefault = L"Attach"});
    if (!option.isOption())
        return true; // nothing was wanted, so nothing failed
    // Only Overlay is told apart; any other option, the default included, attaches. No preset
    // insertion is passed, unlike in askAndAttach.
    return attachReference(option.is(L"Overlay") ? AttachKind::Overlay : AttachKind::Attachment, file);
}

Zorv::ErrorStatus RemoveXrefIconFromStatusBar(ZrDocGlobals&)
{
    return Zorv::eOk;
}

namespace
{
// The common way of unloading, detaching, reloading and binding by name. The lock is taken before
// anything changes and, being declared first, is let go last, after the change and the silence
// have ended.
Zorv::ErrorStatus changeByName(ReferenceChange change, const wchar_t* name, bool quiet, ZrDbDatabase* host)
{
    host = host ? host : zrdbHostApplicationServices()->workingDatabase();
    if (!name || !*name || !host)
        return Zorv::eBadArgument;
    const ZrAxDocLock lock(host, L"XrefApi");
    // Whatever the reason that the lock failed, callers get eLocked.
    if (lock.lockStatus() != Zorv::eOk)
        return Zorv::eLocked;
    const Silence silence(quiet);
    ZorvXrefChange asked(change);
    asked.names.append(name);
    asked.applyChanges(host);
    // The outcome of the change is read from the object after applyChanges, not from a return
    // value.
    return asked.status;
}
} // namespace

Zorv::ErrorStatus zredXrefUnload(const wchar_t* name, bool quiet, ZrDbDatabase* host)
{
    return changeByName(ReferenceChange::Unload, name, quiet, host);
}

Zorv::ErrorStatus zredXrefDetach(const wchar_t* name, bool quiet, ZrDbDatabase* host)
{
    return changeByName(ReferenceChange::Detach, name, quiet, host);
}

Zorv::ErrorStatus zredXrefReload(const ZrDbObjectIdArray& blocks, bool quiet, ZrDbDatabase* host)
{
    const Silence silence(quiet);
    host = host ? host : zrdbHostApplicationServices()->workingDatabase();
    // All blocks are checked before the first is reloaded, so one wrong id, or one from another
    // database than the host, leaves the whole list as it was. Each block is closed again at the
    // end of its round. An empty list passes and gives eOk.
    for (const ZrDbObjectId id : blocks)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            !block || !block->isFromExternalReference() || id.database() != host)
            return Zorv::eWrongKind; // none is read again
    return blocks.isEmpty() ? Zorv::eOk : changeReferences(ReferenceChange::Reload, blocks, host);
}

Zorv::ErrorStatus zredXrefReload(const wchar_t* name, bool quiet, ZrDbDatabase* host)
{
    return changeByName(ReferenceChange::Reload, name, quiet, host);
}

Zorv::ErrorStatus zredXrefBind(const wchar_t* name, bool mergesNames, bool quiet, unsigned flags,
                               ZrDbDatabase* host)
{
    host = host ? host : zrdbHostApplicationServices()->workingDatabase();
    ZrDbObjectId id;
    // Catches a reference that is there but not loaded. A name that isn't found, or an ordinary
    // block, is left to changeByName, which also refuses a null name.
    if (name && host && ZrDbSymbolUtilities::getBlockId(id, name, host) == Zorv::eOk)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            block && block->isFromExternalReference() && !block->xrefDatabase())
            return Zorv::eBadArgument;
    // Asked before binding, while the block is still a reference. Only the lowest bit of the flags
    // counts: 3 & 1 is 1 and asks, 2 & 1 is 0 and doesn't.
    const bool isTold = flags & BindFlag::TellsUnknown && !id.isNull() && showsUnknown(id);
    const Status status =
        changeByName(mergesNames ? ReferenceChange::BindAndMerge : ReferenceChange::Bind, name, quiet, host);
    // eProxiesSkipped replaces only a success; an error of the binding itself is returned
    // unchanged.
    return status == Zorv::eOk && isTold ? Zorv::eProxiesSkipped : status;
}

Zorv::ErrorStatus zredXrefBind(const wchar_t* name, bool mergesNames, bool quiet, ZrDbDatabase* host)
{
    return zredXrefBind(name, mergesNames, quiet, 0U, host);
}

Zorv::ErrorStatus updateFieldObjectsContents(const ZrDbObjectIdArray& from, const ZrDbObjectIdArray& to)
{
    constexpr const wchar_t* key = L"TEXT";
    if (from.length() != to.length())
        return Zorv::eBadArgument;
    const ZrRxClass* const kinds[] = {ZrDbDimension::desc(), ZrDbLeader::desc(), ZrDbMLeader::desc(),
                                      ZrDbFcf::desc()};
    // Pairs go by position: from[2] gives its field to to[2]. A pair that doesn't fit is passed
    // over without a word, so eOk doesn't mean that every target has a new field.
    for (int i = 0; i < from.length(); ++i) {
        const ZrDbObjectPointer<ZrDbObject> source(from[i]);
        const ZrDbObjectPointer<ZrDbObject> target(to[i], ZrDb::kForWrite);
        ZrDbField* field = nullptr;
        // The null tests come first, since the others use both objects. isA demands the very same
        // class on both sides, while isKindOf also lets classes derived from the four kinds
        // through.
        if (!source || !target || source->isA() != target->isA() ||
            std::ranges::none_of(kinds, [&](const ZrRxClass* each) { return source->isKindOf(each); }) ||
            ZrDbField::getField(source.object(), key, field) != Zorv::eOk)
            continue;
        ZrDbField::setField(target.object(), key, *field);
        // getField hands the field over open, so it has to be closed here, after setField has used
        // it.
        field->close();
    }
    return Zorv::eOk;
}
