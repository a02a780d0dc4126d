#include "references/private/attach.h"

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/messages.h"
#include "blocks/insertion.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbEventImp.h"
#include "hostui/file_requests.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "properties/layer_names.h"
#include "references/message_names.h"
#include "references/private/change_paths.h"
#include "references/private/reference_log.h"
#include "references/reference_command.h"
#include "regeneration/ZrScandr.h"
#include "variables/system_variables.h"

namespace
{

// What programs hear, and may refuse, while something is attached.
namespace Activity
{
constexpr int Starts = 0, Ended = 4, Failed = 5, Aborted = 6;
}

Zorv::ErrorStatus tell(AttachKind kind, int activity, ZrDbDatabase* host = curDwg)
{
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    return kind == AttachKind::Overlay ? events.sendXrefSubcommandOverlayItem(host, activity, nullptr)
                                       : events.sendXrefSubcommandAttachItem(host, activity, nullptr);
}

ZrString askFile()
{
    static ZrString last;
    ZrString file;
    const int answer = dlfnloop(rcCoreMsg(Message::AttachTitle), last, L"dwg", FileRequest::ForOpening,
                                rcCoreMsg(Message::AskFileToAttach), nullptr, file);
    if (answer != FileRequest::Given)
        return {};
    return last = file;
}

// The block that shows the file; one that does so already is used again. Null: the user knows why.
ZrDbObjectId blockFor(AttachKind kind, const ZrString& file, ZrString name)
{
    if (name.empty() && zredXrefCreateBlockname(file, name) != Zorv::eOk) {
        aprintf(rcCoreMsg(Message::NoBlockNameInPath), file);
        return {};
    }
    ZrDbObjectId block;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg->tableId(SymbolKind::Block));
        if (blocks && blocks->getAt(name, block) == Zorv::eOk) {
            const ZrDbObjectPointer<ZrDbBlockTableRecord> known(block);
            if (known && known->isFromExternalReference()) {
                aprintf(rcCoreMsg(Message::ReferenceIsThere), name);
                return block;
            }
            xlg_msg(rcCoreMsg(Message::BlockNameTaken), name);
            return {};
        }
    }
    const Zorv::ErrorStatus status = zrdbAttachXref(block, curDwg, file, name, kind == AttachKind::Overlay);
    if (status != Zorv::eOk)
        xlg_msg(rcCoreMsg(Message::ReferenceNotAttached), file, zorvErrorStatusText(status));
    return block;
}

// False: the user doesn't want it after all.
bool place(ZrDbObjectId block, ZrDragInsert* drop)
{
    const ZrString name = ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getName();
    const ZrDbStub* const before = eidlast();
    insrt(drop ? kDragInsertCommand : kInsertCommand, name, drop);
    ZrDbStub* const made = eidlast();
    if (made == before)
        return false;
    zrdbSetXRefDefaultLayer(made);
    return true;
}

} // namespace

bool attachReference(AttachKind kind, const wchar_t* given, ZrDragInsert* drop)
{
    if (tell(kind, Activity::Starts) != Zorv::eOk) {
        tell(kind, Activity::Aborted);
        return false;
    }
    const ReferenceLog log(kind == AttachKind::Overlay ? LoggedStep::Overlay : LoggedStep::Attach);
    const ZrString file = given ? ZrString(given) : askFile();
    const ZrDbObjectId block =
        file.empty() ? ZrDbObjectId() : blockFor(kind, file, drop ? drop->name : ZrString());
    ZrDbObjectIdArray shown;
    if (!block.isNull() && place(block, drop)) {
        storePathAsWanted(block);
        tell(kind, Activity::Ended);
        return true;
    }
    if (!block.isNull()) {
        ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getBlockReferenceIds(shown);
        if (shown.isEmpty())
            zrdbDetachXref(block);
    }
    tell(kind, Activity::Failed);
    tell(kind, Activity::Aborted);
    return false;
}

static ZrGeMatrix3d userToWorld(const ZrDbDatabase& drawing)
{
    const bool isOnSheet = drawing.currentSpaceId() != drawing.modelSpaceId();
    const ZrGePoint3d origin = isOnSheet ? drawing.pucsorg() : drawing.ucsorg(), zero;
    const ZrGeVector3d x = (isOnSheet ? drawing.pucsxdir() : drawing.ucsxdir()) - zero,
                       y = (isOnSheet ? drawing.pucsydir() : drawing.ucsydir()) - zero;
    return ZrGeMatrix3d().setCoordSystem(origin, x, y, x.crossProduct(y));
}

Zorv::ErrorStatus attachReference(AttachKind kind, const wchar_t* file, const wchar_t* name,
                                  ZrDbDatabase& host, const XrefPlace& place, ZrDbObjectId& block,
                                  ZrDbObjectId& reference)
{
    Zorv::ErrorStatus status = tell(kind, Activity::Starts, &host);
    if (status == Zorv::eOk) {
        status = zrdbAttachXref(block, &host, file, name, kind == AttachKind::Overlay);
        if (status == Zorv::eOk) {
            auto shown = std::make_unique<ZrDbBlockReference>(place.point, block);
            shown->setBlockScale(place.scale);
            shown->setRotation(place.rotation);
            shown->transformBy(userToWorld(host));
            status = zrdbPostToDb(shown.get(), &host, true, &reference);
            if (status == Zorv::eOk)
                shown.release();
            else
                zrdbDetachXref(block);
        }
        if (status == Zorv::eOk && &host == curDwg)
            zrdbSetXRefDefaultLayer(reference);
        tell(kind, status == Zorv::eOk ? Activity::Ended : Activity::Failed, &host);
    }
    if (status != Zorv::eOk) {
        block = reference = {};
        tell(kind, Activity::Aborted, &host);
    }
    return status;
}

bool XAttachCmd(const wchar_t* file)
{
    if (!file || !*file || !curDwg)
        return false;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::AttachOptions));
    input.prompt(rcCoreMsg(Message::AskAttachOption));
    const int option = input.GetKeyword();
    if (option != UDStatus::Null && option < 1)
        return true; // nothing was wanted, so nothing failed
    return attachReference(option == 2 ? AttachKind::Overlay : AttachKind::Attachment, file);
}

// A layer that the drawing hasn't got is made.
Zorv::ErrorStatus zrdbSetXRefDefaultLayer(const ZrDbObjectId& reference)
{
    ZrString name = getSysVarString(L"XREFLAYER");
    if (name.empty() || name == L".")
        name = getSysVarString(L"CLAYER");
    ZrDbObjectId layer = layerNamed(name);
    if (layer.isNull())
        layer = makeLayer(name);
    const ZrDbObjectPointer<ZrDbEntity> entity(reference, ZrDb::kForWrite);
    return entity ? entity->setLayer(layer) : entity.openStatus();
}

Zorv::ErrorStatus zredXrefCreateBlockname(const wchar_t* file, ZrString& name)
{
    name = file;
    name = name.substr(name.find_last_of(L"/\\") + 1);
    if (const std::size_t dot = name.rfind(L'.'); dot != ZrString::npos)
        name = name.substr(0, dot);
    for (std::size_t i = 0; i < name.size(); ++i)
        if (!zrdbIsValidSymbolName(name.substr(i, 1), false))
            name.setAt(i, L'_');
    return zrdbIsValidSymbolName(name, false) ? Zorv::eOk : Zorv::eBadName;
}
