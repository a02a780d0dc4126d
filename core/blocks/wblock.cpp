// -WBLOCK: objects, a block, or the whole drawing into a new file.
#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDwgFileHandle.h"
#include "drawing/new_curves.h"
#include "files/save_path.h"
#include "files/write_drawing.h"
#include "hostui/file_requests.h"
#include "properties/property_values.h"
#include "selection/erase.h"
#include "transform/ZrEidSelHandler.h"

namespace
{
using Drawing = std::unique_ptr<ZrDbDatabase>;

// An old file stays until the new one is whole.
Zorv::ErrorStatus writeTo(ZrDbDatabase& drawing, const CZrUiPathname& path)
{
    const ZrString target = path.GetFullPath();
    const KeepDrawingLock lock(target);
    if (lock.status() != Zorv::eOk)
        return lock.status();
    return path.VerifyExtension(L"dxf") ? SaveCpp::writeExchangeFile(drawing, target)
                                        : SaveCpp::writeDrawingFile(drawing, target, zrdbCurrentDwgVersion);
}

// What the user selects; gone from this drawing once it is in the other one.
Drawing takeObjects(bool& erases)
{
    ZrGePoint3d base;
    const int status = askPoint(rcCoreMsg(Message::AskBlockBase), base);
    if ((status != UDStatus::Value && status != UDStatus::Null) ||
        ZrEidSelHandler().MakeEntitySelection() < 1)
        return nullptr;
    ZrDbObjectIdArray objects;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        objects.append(each.entity);
    ZrDbDatabase* made = nullptr;
    erases = curDwg->wblock(made, objects, inWorld(base)) == Zorv::eOk;
    return Drawing(made);
}

Drawing takeBlock(const ZrString& name)
{
    ZrDbObjectId block;
    ZrDbDatabase* made = nullptr;
    if (ZrDbSymbolUtilities::getBlockId(block, name, curDwg) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::NoSuchBlock), name);
    else
        curDwg->wblock(made, block);
    return Drawing(made);
}
} // namespace

void cchWBLOCK()
{
    ZrString file, name;
    static CLastDirUsed folder;
    if (!curDwg || dlfnloop(rcCoreMsg(Message::WriteBlockTitle), folder.GetDir(), L"dwg;dxf",
                            FileRequest::ForSaving | FileRequest::DefaultIsFolder,
                            rcCoreMsg(Message::AskFileToWrite), nullptr, file) != FileRequest::Given)
        return;
    folder.SetDirOf(file);
    CZrUiPathname path;
    if (path.Parse(file) != 0 || SaveCpp::FileInUse(path.GetFullPath()) ||
        !askText(Message::AskWhatToWrite, name, {}))
        return;
    bool erases = false;
    Drawing drawing;
    if (name.empty()) {
        drawing = takeObjects(erases);
    } else if (name == L"*") {
        ZrDbDatabase* whole = nullptr;
        curDwg->wblock(whole);
        drawing.reset(whole);
    } else {
        const ZrString fileName = path.GetFilename();
        drawing = takeBlock(name == L"=" ? fileName.substr(0, fileName.rfind(L'.')) : name);
    }
    if (!drawing)
        return;
    if (writeTo(*drawing, path) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::CannotWriteBlock), path.GetFullPath());
    else if (erases)
        erase_do_it(); // OOPS brings them back
}

void ccWBLOCK()
{
    cchWBLOCK();
}
