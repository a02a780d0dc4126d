// -WBLOCK: objects, a block, or the whole drawing into a new file.
#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "blocks/message_names.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/BlockSource.h"
#include "commands/Command.h"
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

namespace
{
using Drawing = std::unique_ptr<ZrDbDatabase>;

// An old file stays until the new one is whole.
Zorv::ErrorStatus writeTo(ZrDbDatabase& drawing, const CZrUiPathname& path)
{
    // The full path is worked out once, so the lock and the writer refer to the same file.
    const ZrString target = path.GetFullPath();
    // Held as a local until the function returns, so it covers the whole write. Without the lock
    // nothing is written, and its status goes to the caller.
    const KeepDrawingLock lock(target);
    if (lock.status() != Zorv::eOk)
        return lock.status();
    return path.VerifyExtension(L"dxf") ? SaveCpp::writeExchangeFile(drawing, target)
                                        : SaveCpp::writeDrawingFile(drawing, target, zrdbCurrentDwgVersion);
}

// Null when the questions end without an answer, because made is then never set. Otherwise the
// caller owns the new drawing.
Drawing takeObjects(BlockSource& source)
{
    ZrDbDatabase* made = nullptr;
    if (source.ask())
        curDwg->wblock(made, source.objects(), inWorld(source.base()));
    return Drawing(made);
}

// An unknown name is reported here and gives null, so the caller can end without a message of its
// own.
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
// The written file as a block of this drawing. Null: the user keeps another one of that name.
ZrDbObjectId blockOf(const CZrUiPathname& file)
{
    const ZrString path = file.GetFullPath();
    const ZrString name = ZrDbSymbolUtilities::getSymbolNameFromPathName(path);
    // Uses the "NAME=FILE" form: a path whose symbol name is DOOR is passed on as "DOOR=" and that
    // path.
    const std::optional<BlockChoice> choice = findBlock(name + L"=" + path, kInsertCommand);
    return choice ? choice->block : ZrDbObjectId();
}
} // namespace

void cchWBLOCK()
{
    ZrString file, name;
    // Static, so the next run starts in the folder of the file chosen last.
    static CLastDirUsed folder;
    BlockSource source(L"WBLOCKCREATEMODE");
    source.showMode();
    if (!curDwg || dlfnloop(rcCoreMsg(Message::WriteBlockTitle), folder.GetDir(), L"dwg;dxf",
                            FileRequest::ForSaving | FileRequest::DefaultIsFolder,
                            rcCoreMsg(Message::AskFileToWrite), nullptr, file) != FileRequest::Given)
        return;
    folder.SetDirOf(file);
    CZrUiPathname path;
    // The order matters: what to write is asked only once the path is parsed and the file is found
    // not to be in use.
    if (path.Parse(file) != 0 || SaveCpp::FileInUse(path.GetFullPath()) ||
        !askText(Message::AskWhatToWrite, name, {}))
        return;
    Drawing drawing;
    // An empty answer means picked objects, "*" the whole drawing, "=" the block named like the
    // file, and anything else is a block name.
    if (name.empty()) {
        drawing = takeObjects(source);
    } else if (name == L"*") {
        ZrDbDatabase* whole = nullptr;
        curDwg->wblock(whole);
        drawing.reset(whole);
    } else {
        drawing = takeBlock(name == L"=" ? ZrDbSymbolUtilities::getSymbolNameFromPathName(file) : name);
    }
    if (!drawing)
        return;
    // The picked objects are dealt with only after a successful write, since blockOf reads the new
    // file. After a failure applyMode isn't called.
    if (writeTo(*drawing, path) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::CannotWriteBlock), path.GetFullPath());
    else if (name.empty())
        source.applyMode(source.isToBeReplaced() ? blockOf(path) : ZrDbObjectId());
}

void ccWBLOCK()
{
    Command::HybridCommandHelper(cchWBLOCK, L"_ZorvWblockDialog", L"ZrBlock.bundle");
}
