/*
 * Writes drawings and exchange files, and puts finished files in the place of old ones. An
 * exchange file is written under a "-new" name and takes its real name only when it is whole;
 * CycleFileNames() does the same for a drawing's new file, once the old one has its backup. Steps
 * that other programs can block for a moment are tried again. The name of who saves and the
 * measured extents are set under a Quiet guard, and whyNotWritten() turns a failed status into
 * words.
 */
#include "files/write_drawing.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>
#include <utility>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_units.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/partial_opening.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/drawing_input.h"
#include "documents/input_file.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "files/save_formats.h"
#include "files/thumbnail.h"
#include "pal/FileSystem.h"
#include "regeneration/extents.h"
#include "runtime/utf8.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "window/view_extents.h"

Zorv::ErrorStatus zrdbWriteCurDwg(const wchar_t* path, int version)
{
    return curDwg ? SaveCpp::writeDrawingFile(*curDwg, path, version) : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredWriteDwg(const wchar_t* path, bool makesThumbnail, int version)
{
    if (makesThumbnail && curDwg)
        keepThumbnail(curDwg);
    return zrdbWriteCurDwg(path, version);
}

void SaveCpp::keepView(ZrDbDatabase& drawing)
{
    if (&drawing != curDwg)
        return;
    const ZrDbImpDatabase::Quiet quiet(drawing.imp());
    storeViewports();
}

// Who looks at the file later sees whose save it is. That is no change of the drawing.
static void noteWhoSaves(ZrDbDatabase& drawing)
{
    const ZrDbImpDatabase::Quiet quiet(drawing.imp());
    drawing.imp()->header().setLastSavedBy(getSysVarString(L"LOGINNAME"));
}

Zorv::ErrorStatus SaveCpp::writeDrawingFile(ZrDbDatabase& drawing, const ZrString& path, int version)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const std::unique_ptr<DwgFileInt> file = DwgFileInt::openForWrite(path, version, status);
    if (status == Zorv::eOk) {
        zrdbiSetSaveAppInfo(&drawing, ProductXmlStr());
        noteWhoSaves(drawing);
        status = zrdbSaveAsDwg(&drawing, *file);
    }
    // Only a drawing that went out whole is closed here, and the status of close() is the result,
    // so a failure in that last step is reported too.
    return status == Zorv::eOk ? file->close() : status;
}

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

// Programs that copy or scan files hold them for a moment.
template <class Work> bool withPatience(const Work& work)
{
    // At most four tries, with 1.4 seconds of pauses between them (200 + 400 + 800 ms); the last
    // try decides. The work must bear being started again after it failed halfway.
    for (const int pause : {200, 400, 800}) {
        if (work())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(pause));
    }
    return work();
}

// A second name for the old file costs nothing; where there are none, a copy.
std::error_code linkOrCopy(const std::string& from, const std::string& to)
{
    std::error_code error;
    // create_hard_link fails if the name is taken, so a leftover has to go first. A link shares
    // its contents with the original: it serves as a backup only while the new file takes over the
    // name instead of being written into the old one.
    std::filesystem::remove(to, error); // of a save that was killed
    std::filesystem::create_hard_link(from, to, error);
    if (error)
        std::filesystem::copy_file(from, to, error);
    return error;
}

bool keepBackup(const ZrDbDatabase& drawing, const ZrString& path, const ZrString& backup)
{
    // The copy grows under a name of its own and is renamed over the former backup only when
    // complete, so a failure on the way leaves that backup standing.
    const ZrString original = FileSystem::getRealPath(path), copy = backup + L"-new";
    const std::string to = zr::toUtf8(copy);
    std::error_code error;
    switch (zrdbProtectCopy(&drawing, original, copy)) {
    case Zorv::eOk: zr::takeRightsOf(original, copy); break;
    case Zorv::eNotApplicable: error = linkOrCopy(zr::toUtf8(original), to); break;
    default: return false;
    }
    if (!error)
        std::filesystem::rename(to, zr::toUtf8(backup), error);
    if (error) {
        // A second error code, since the removal would overwrite the one that the result is read
        // from.
        std::error_code ignored;
        std::filesystem::remove(to, ignored);
    }
    return !error;
}

} // namespace

ZrString SaveCpp::backupOf(const ZrString& path)
{
    CZrUiPathname backup(path);
    const auto hasDrawing = [&](const wchar_t* extension) {
        CZrUiPathname drawing(path);
        drawing.ReplaceExtensionAlways(extension);
        return drawing.Exists();
    };
    // Both spellings are tried because some file systems tell them apart. So "plan.dxf" becomes
    // "plan.dxf.bak" beside a "plan.dwg", but "plan.bak" where it stands alone.
    if (!backup.VerifyExtension(L"dwg") && (hasDrawing(L"dwg") || hasDrawing(L"DWG")))
        return path + L".bak";
    backup.ReplaceExtensionAlways(L"bak");
    return backup.GetFullPath();
}

bool SaveCpp::KeepOldFile(const ZrDbDatabase& drawing, const wchar_t* file)
{
    const CZrUiPathname old(file);
    // No old file, or ISAVEBAK at 0, is a success: nothing had to be kept.
    if (!old.Exists() || getSysVarInt(L"ISAVEBAK") == 0)
        return true;
    const ZrString path = old.GetFullPath(), backup = backupOf(path);
    return withPatience([&] { return keepBackup(drawing, path, backup); });
}

bool SaveCpp::CycleFileNames(const ZrDbDatabase& drawing, const wchar_t* newFile, const wchar_t* target)
{
    // The backup comes first; if it fails, the target isn't touched and the new file stays under
    // its own name.
    return KeepOldFile(drawing, target) && withPatience([&] { return zr::putInPlace(newFile, target); });
}

void SaveCpp::goOnInReplacedFile(ZrApDocImpDocument& document, const ZrString& file, bool isPart)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    zrdbFileWasReplaced(document.database());
    setInputFileOf(document, nullptr); // the lock passes to the new file's handle
    setInputFileOf(document,
                   ZrDwgFileHandle::open(file, fileModeOf(file) | ZrDwgFileHandle::kForWrite, status));
    if (isPart)
        setDbMod(DbMod::Entities);
}

ZrString SaveCpp::whyNotWritten(Zorv::ErrorStatus status, const ZrString& path)
{
    const CQnUiPathname folder = CZrUiPathname(FileSystem::getRealPath(path)).GetParent();
    if (folder.Kind() != PathKind::Folder)
        return ZrString::format(rcCoreMsg(Message::FolderIsMissing), folder.GetFullPath()).trim();
    switch (status) {
    case Zorv::eDiskFull: return rcCoreMsg(Message::DiskIsFull);
    case Zorv::eNoAccess:
        return isWriteProtected(path)
                   ? ZrString::format(rcCoreMsg(Message::FileIsReadOnly), path)
                   : ZrString::format(rcCoreMsg(Message::NoAccessToFolder), folder.GetFullPath());
    case Zorv::eObjectTooLarge: return rcCoreMsg(Message::ObjectTooLargeForFormat);
    case Zorv::eNotSecured: return rcCoreMsg(Message::CannotProtect);
    default: return rcCoreMsg(Message::CannotWrite);
    }
}

// Other programs look at the file as it tells them to, and machines choose their plate by it. What was erased
// or taken back may have been larger.
static void measureAnew(const ZrDbDatabase& drawing)
{
    if (&drawing != curDwg)
        return;
    const ZrDbImpDatabase::Quiet quiet(drawing.imp());
    const zr::WholeDrawing whole(*drawing.imp());
    // An extents box with min.x above max.x holds no point; only such a box is worked out again,
    // separately for each of the two values of paper.
    for (const bool paper : {false, true})
        if (const xtstruc known = presentExtents(paper); known.min.x > known.max.x)
            set_extents_fast(paper);
}

Zorv::ErrorStatus SaveCpp::writeExchangeFile(ZrDbDatabase& drawing, const ZrString& path,
                                             const ZrDbExchangeOptions& options)
{
    // Asked before anything is written: taking over a name can succeed even where the old file
    // itself is read-only.
    if (isWriteProtected(path))
        return Zorv::eNoAccess;
    const ZrString newFile = FileSystem::getRealPath(path) + L"-new";
    if (options.hasPreview)
        keepThumbnail(&drawing);
    measureAnew(drawing);
    ZrDbExchangeReport report;
    Zorv::ErrorStatus status = zrdbWriteExchangeFile(&drawing, newFile, options, &report);
    if (status == Zorv::eOk && !withPatience([&] { return zr::putInPlace(newFile, path); }))
        status = Zorv::eNoAccess;
    // Noted whatever the status is; objects left out and objects kept by their edges only both
    // count as lacking.
    GetDocGlobals()->part<LastExchangeFile>().lacksObjects = !report.leftOut.empty() || report.edgesOnly > 0;
    if (status == Zorv::eOk)
        tellLeftOut(report, Message::ExchangeNotWritten);
    if (status == Zorv::eOk && report.changed > 0)
        sayLoss(Message::ExchangeHasOtherForms, report.changed);
    if (status == Zorv::eOk && zrdbSecurityParams(&drawing).flags & ZrDbSecurityParams::Password)
        say(Message::ExchangeIsReadable);
    // Also reached when the file was whole but could not take over its name, so that its "-new"
    // file doesn't stay there.
    if (status != Zorv::eOk)
        FileSystem::remove(newFile);
    return status;
}
