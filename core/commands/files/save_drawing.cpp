/*
 * Saves drawings so that the old file is replaced only by a complete new one. DrawingSave handles
 * the current drawing: it chooses a target, locks and checks it, tells listeners, writes a file
 * beside it, swaps the two, and only then settles name, lock and change flags. Its steps share
 * m_type, m_target and m_status, and since m_type may turn into a save under another name on the
 * way, their order matters. SaveDrawingCommands starts it for users, saveHook and saveOwnFile for
 * callers that name the file; other drawings go through saveAside, and addresses through
 * saveRemotely.
 */
#include "files/save_drawing.h"
#include "files/module_pictures.h"

#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/current_database.h"
#include "documents/DocumentActivity.h"
#include "documents/drawing_input.h"
#include "documents/field_updates.h"
#include "documents/input_file.h"
#include "documents/lock_owner.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/exchange_files.h"
#include "files/large_objects.h"
#include "files/message_names.h"
#include "files/open_questions.h"
#include "files/save_path.h"
#include "files/save_record.h"
#include "files/thumbnail.h"
#include "files/write_drawing.h"
#include "hostui/file_requests.h"
#include "layouts/kept_pictures.h"
#include "layouts/plot_command.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "pal/crash.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "references/save_paths.h"
#include "reporting/crash_handler.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "settings/internet_files.h"
#include "settings/program_folders.h"
#include "throat/application_services.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/lisp_requests.h"
#include "ui/QnHostMessageBox.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
using FileSystem::getRealPath;

namespace
{

// It isn't saved.
void refuse(const ZrString& why)
{
    if (mayShowFileDialog(0))
        alert(why);
    else
        tellFailure(L"\n" + why + L"\n");
}

template <class... Parts> void tell(unsigned message, const Parts&... parts)
{
    // The message number is logged even when the user sees only the text. The parts fill the
    // message's placeholders, so they must match them in number, order and type.
    zredLogNonFatalCoreErrorHelper(static_cast<int>(message));
    refuse(ZrString::format(rcCoreMsg(message).c_str(), parts...));
}

// When it was saved last: no change that would have to be saved.
void noteTimeOfSave(ZrDbDatabase& drawing)
{
    const ZrDbImpDatabase::Quiet quiet(drawing.imp());
    drawing.setTdupdate(ZrDbDate(ZrDbDate::kLocalNow));
    drawing.setTduupdate(ZrDbDate(ZrDbDate::kUniversalNow));
}

// Modules hear of a save, and whether the program ends with it.
void tellModules(CCmdThroat* throat, int caller)
{
    static bool ends = false;
    // Once a save has come from Quit, this stays set for the rest of the process: a Quit followed
    // by an ordinary save sends End both times.
    ends |= caller == SaveCaller::Quit;
    if (throat)
        throat->bag()->olrequest(ends ? ListRequest::End : ListRequest::Save, true);
}

// One save of the current drawing. Whatever fails leaves the old file, the drawing's name and its lock as
// they were.
class DrawingSave
{
public:
    DrawingSave(SaveCmdType type, int caller)
        : m_type(type), m_caller(caller), m_document(*ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()),
          m_drawing(*m_document.database()), m_wasNamed(m_document.isNamed()),
          m_oldFormat(m_document.formatForSave())
    {
        m_target.format = m_oldFormat;
    }

    bool run()
    {
        // The order counts: offerOtherPlace may change m_type, which choosePath reads, and the
        // question about protection needs the format that choosePath settles.
        offerOtherPlace();
        return choosePath() && SaveCpp::mayLoseProtection(&m_drawing, m_target.format) && save();
    }

    // Where a program says, in that version.
    Zorv::ErrorStatus saveTo(const CZrUiPathname& path, ZrApDocument::SaveFormat format, bool evenIfLocked)
    {
        const CZrUiPathname* const own = m_document.GetDocumentName();
        // The same file needs a drawing that already had a name and a path that matches it. This
        // decides below whether the drawing stays where it is or takes the new path as its name.
        m_target = {path, format, m_wasNamed && own && path.PathMatch(*own), addressOf(path)};
        m_evenIfLocked = evenIfLocked;
        m_asks = false;
        m_type = m_target.sameFile ? kQuickSave : kSaveAs;
        // Set beforehand for the refusals in save() that only return false, such as a locked or
        // read-only file. Later steps overwrite it with their own status.
        m_status = Zorv::eNoAccess;
        const int changes = getSysVarInt(L"DBMOD");
        if (save())
            return Zorv::eOk;
        setDbMod(changes); // what was prepared for the file doesn't count
        return m_status;
    }

private:
    bool save()
    {
        const zr::MemoryForSaving memory;
        const ZrPerformanceCounter timed(L"SaveDrawingCommands");
        const ZrString path = m_target.path.GetFullPath();
        // Looked up before anything is written, because afterwards a file exists there again and
        // tellMissingFile couldn't tell.
        m_isFileGone = m_target.sameFile && !FileSystem::exists(path);
        // Nobody else may come between the old file and the new one.
        const KeepDrawingLock lock(path, m_target.sameFile ? inputFileOf(m_document) : nullptr);
        if (lock.status() != Zorv::eOk && !m_evenIfLocked) {
            tell(Message::FileIsInUse, path, whoHas(path));
            return false;
        }
        if (!mayReplace(path))
            return false;
        if (writesOnlySelected())
            return writeSelected(path);
        const ZrScopeGuard paths(takesName() ? registerUpdateXRefRelativePathReactor : nullptr,
                                 unregisterUpdateXRefRelativePathReactor);
        if (!begin(path))
            return false;
        // Copied, not kept as a pointer, since write() already gives the document its new name. A
        // drawing without a name goes back to its prefix.
        const CZrUiPathname* const named = m_document.GetDocumentName();
        const CZrUiPathname oldName = named ? *named : m_document.GetDocumentPrefix();
        if (!write(path)) {
            keepOldName(oldName);
            zredSendAbortSave(&m_drawing, m_status, L"Failed to write to file");
            return false;
        }
        // Here the local file has already been replaced, and send() has told listeners of the
        // failure itself. What remains is to give the name back and, for the drawing's own file,
        // to open the new file in place of the old handle.
        if (!send(path)) {
            keepOldName(oldName);
            if (m_target.sameFile)
                holdFile(path); // which is a new one
            return false;
        }
        complete(path);
        return true;
    }

    // That is no copy of the drawing, which stays changed.
    bool writeSelected(const ZrString& path)
    {
        // dxfout writes straight to the path here, without a second file beside it. So the
        // drawing's own file is first set aside, and if that fails nothing is written.
        const bool isKept = !m_target.sameFile || SaveCpp::KeepOldFile(m_drawing, path);
        const Zorv::ErrorStatus status = isKept ? dxfout(path, L"") : Zorv::eNotSaved;
        if (status != Zorv::eOk)
            refuse(SaveCpp::whyNotWritten(status, path));
        else if (m_target.sameFile)
            SaveCpp::goOnInReplacedFile(m_document, path, true);
        return status == Zorv::eOk;
    }
    bool writesOnlySelected() const
    {
        // A quick save writes the whole drawing, whatever the exchange settings say about selected
        // objects.
        return m_type != kQuickSave && SaveCpp::isDxfFormat(m_target.format, m_type) &&
               m_document.globals()->part<ExchangeSettings>().onlySelected;
    }

    // Of a file that stands here for one behind an address; else empty.
    static ZrString addressOf(const CZrUiPathname& path)
    {
        ZrString address;
        return CProxyInet::GetProxyInet()->IsRemoteFile(path.GetFullPath(), address) ? address : ZrString();
    }

    // Once for each drawing that came from the net, where the service can save elsewhere too.
    void offerOtherPlace()
    {
        ZrDocGlobals& globals = *m_document.globals();
        if (!m_wasNamed || m_type == kAutoSave || m_document.isReadOnly() || globals.savedToAssociatedUrl())
            return;
        const ZrString address = addressOf(*m_document.GetDocumentName());
        if (address.empty())
            return;
        // Set even where the service has no such choice, so the next save goes straight on. When
        // send() fails it is cleared again, and the offer can come back.
        globals.setSavedToAssociatedUrl(true);
        if (CProxyInet::GetProxyInet()->SupportSaveAs(address))
            m_type = kSaveAs;
    }

    // To where the file really belongs. On failure it is forgotten, and the drawing stays changed.
    bool send(const ZrString& path)
    {
        constexpr int sends = 4;
        // Automatic saves stay on this machine, and a file without an address is already where it
        // belongs.
        if (m_target.address.empty() || m_type == kAutoSave)
            return true;
        ZrString file = path;
        const int answer = CProxyInet::GetProxyInet()->TransferFile(m_target.address, file, sends, true);
        // The file may have been sent and the drawing still count as changed. That is a success
        // too, but forgetChanges then sets DBMOD to 1 instead of 0.
        m_staysChanged = answer == CProxyInetImp::kSentButChanged;
        if (answer == CProxyInetImp::kSent || m_staysChanged)
            return true;
        ZrDocGlobals& globals = *m_document.globals();
        // Without the address and the mark, the drawing no longer counts as saved to that place.
        // The status is for saveTo, whose caller gets it back.
        globals.setSavedToAssociatedUrl(false);
        globals.setAssociatedUrl(L"");
        m_status = Zorv::eWriteFailed;
        zredSendAbortSave(&m_drawing, Zorv::eOk, L"Failed to save file to remote site");
        m_document.updateTitle();
        QnHostMessageBox::simple()->show(
            ZrString::format(rcCoreMsg(Message::NotSent).c_str(), m_target.address),
            MessageBoxStyle::Warning);
        return false;
    }

    // False for automatic saves and for saveTo, where a program waits and not a user.
    bool asks() const { return m_asks && m_type != kAutoSave; }
    // A first save gives an unnamed drawing its name whatever the command. A named one moves only
    // with kSaveAs: kSave to another path leaves the name alone and makes a copy.
    bool takesName() const { return m_type == kSaveAs || (!m_wasNamed && m_type != kAutoSave); }

    // Who is told that it can't be saved here is asked where else, if he is there.
    bool needsOtherName() const
    {
        // Needs a document with a name, which choosePath checks before it calls this.
        const CZrUiPathname folder(m_document.GetDocumentName()->GetParent().GetFullPath());
        const bool isGone = !folder.Exists();
        const FileHoldsMore& more = m_document.globals()->part<FileHoldsMore>();
        // Checked first, because writing over such a file would destroy what the drawing in memory
        // doesn't contain. holdFile clears this note once the drawing has a new file.
        if (!more.objects.empty() || more.isDamaged) {
            const ZrString name = m_document.GetDocumentName()->GetFilename();
            more.objects.empty() ? tell(Message::FileIsDamaged, name)
                                 : tell(Message::FileHoldsMore, name, more.objects);
            return true;
        }
        if (!asks() || !(isGone || m_document.isReadOnly()))
            return false;
        isGone ? tell(Message::FolderIsMissing, folder.GetFullPath()) : tell(Message::IsReadOnly);
        return true;
    }

    bool choosePath()
    {
        if (m_type == kAutoSave) {
            // An automatic save is always a drawing, even when the document itself is kept as an
            // exchange file or a template.
            m_target.format = ZrApDocument::kDrawing;
            return SaveCpp::GenerateAutosavePath(m_target.path);
        }
        // After this a quick save may have become kSaveAs, so the next test has to read m_type
        // again.
        if (m_type == kQuickSave && m_wasNamed && needsOtherName())
            m_type = kSaveAs;
        if (m_type == kQuickSave && m_wasNamed) {
            m_target.path = *m_document.GetDocumentName();
            m_target.address = addressOf(m_target.path);
            m_target.sameFile = true;
            if (m_target.path.VerifyExtension(SaveCpp::extensionOf(m_target.format)))
                return true;
            m_type = kSaveAs; // the format needs another name
        }
        return SaveCpp::SolicitSavePath(m_type, nullptr, m_target);
    }

    bool mayReplace(const ZrString& path) const
    {
        // Being read-only matters only for the drawing's own file, as the drawing may well be
        // saved elsewhere. Write protection is tested on whatever file is to be replaced.
        if ((m_target.sameFile && m_document.isReadOnly()) || isWriteProtected(path)) {
            tell(Message::IsReadOnly);
            return false;
        }
        if (m_target.sameFile && !fileIsAsRead(&m_drawing, path)) {
            tell(Message::ChangedByOthers, path);
            return false;
        }
        if (isNewerThanKeptWork(path)) {
            tell(Message::SavedAfterKeptWork, path);
            return false;
        }
        return true;
    }

    bool isNewerThanKeptWork(const ZrString& path) const
    {
        const auto kept = m_document.globals()->part<KeptWork>().time;
        std::error_code isMissing;
        const auto saved = std::filesystem::last_write_time(zr::toUtf8(path), isMissing);
        // Applies only to the document's own file name. With work kept at 10:00, a file written at
        // 10:20 is refused and one from 9:50 may be replaced. A missing file or no kept work gives
        // false. holdFile empties KeptWork, so after a successful save this no longer applies.
        return kept && !isMissing && saved > *kept &&
               m_target.path.PathMatch(CZrUiPathname(m_document.fileName()));
    }

    bool begin(const ZrString& path)
    {
        // An automatic save touches neither the times nor the view nor the recorded file name, as
        // it isn't a save in the user's eyes.
        if (m_type == kAutoSave) {
            if (muttering())
                say(Message::AutomaticSaveTo, path);
        } else {
            noteTimeOfSave(m_drawing);
            SaveCpp::keepView(m_drawing);
            tellNewFormat();
            tellMissingFile(path);
            m_document.globals()->setSaveFileName(path);
        }
        m_record.begin(m_drawing);
        takePicturesOfModules(m_drawing);
        // Listeners can refuse here, while nothing has been written yet. Modules are told only
        // after they have agreed.
        m_status = ZrEditorImp::zrEditorObj()->sendBeginSave(&m_drawing, path);
        if (m_status == Zorv::eOk)
            tellModules(m_document.GetCmdThroat(), m_caller);
        return m_status == Zorv::eOk;
    }

    // Who opened an older drawing should know that its old program won't read it any more.
    void tellNewFormat() const
    {
        // Without an open handle on the own file there is no old version to compare with, and
        // nothing is said.
        const ZrDwgFileHandle* const file = m_target.sameFile ? inputFileOf(m_document) : nullptr;
        int version = 0, maintenance = 0;
        if (file && m_target.format == ZrApDocument::kDrawing && file->getVersion(version, maintenance) &&
            version != zrdbCurrentDwgVersion)
            say(Message::FormatWillChange, rcCoreMsg(Message::Drawing2018Format));
    }

    // A colleague may have renamed it, and work on there.
    void tellMissingFile(const ZrString& path) const
    {
        if (m_isFileGone)
            say(Message::FileWasGone, path);
    }

    void keepOldName(const CZrUiPathname& oldName)
    {
        // Only in this case did write() change the name. Fields are updated once more, since they
        // already show the name that didn't come about.
        if (!takesName())
            return;
        m_document.SetDocumentName(oldName);
        tellPlaceInFields();
    }

    // Title blocks name the file. It stays where it is when steps from before are taken back.
    void tellPlaceInFields()
    {
        m_drawing.disableUndoRecording(true);
        const ZrScopeGuard recordsAgain([this] { m_drawing.disableUndoRecording(false); });
        updateFields(&m_drawing, FieldContext::Save);
    }

    bool write(const ZrString& path)
    {
        if (takesName()) // title blocks show it, in the file too
            m_document.SetDocumentName(path);
        if (m_type != kAutoSave)
            tellPlaceInFields();
        // One name a drawing, so that saves which are killed leave one file at most.
        const ZrString newFile = getRealPath(path) + L"-new";
        ZrDb::ZrDbDwgVersion version{};
        ZrDb::MaintenanceReleaseVersion maintenance{};
        ZrApDocument::getDwgVersionFromSaveFormat(m_target.format, version, maintenance);
        if (SaveCpp::isDxfFormat(m_target.format, m_type)) {
            // dxfout gets only a path, so the version reaches it through the document's settings.
            m_document.globals()->part<ExchangeSettings>().version = version;
            FileSystem::remove(newFile); // a link of that name would lead elsewhere
            m_status = dxfout(newFile, L"");
        } else {
            if (m_type != kAutoSave) {
                zredCaptureThumbnailsForSave(&m_drawing);
                keepThumbnail(&m_drawing);
            }
            // Lives until the end of this block, so that it covers the second attempt at writing
            // as well. It stays empty unless the save is a copy.
            std::optional<PathsOfCopy> paths;
            if (isCopy())
                paths.emplace(m_drawing, path);
            m_status = zrdbWriteCurDwg(newFile, version);
            constexpr int firstWithLargeObjects = 29;
            // A drawing too large for the wanted version is written in the current one, if the
            // user agrees. A request for version 27 can be raised this way; one for 29 or later
            // keeps its error, as does a save that may not ask.
            if (m_status == Zorv::eObjectTooLarge && asks() && !AbortWhenExceedSizeLimit(&m_drawing) &&
                version < firstWithLargeObjects)
                m_status = zrdbWriteCurDwg(newFile, zrdbCurrentDwgVersion);
        }
        if (m_status != Zorv::eOk) {
            zredLogNonFatalCoreErrorHelper(Message::CannotWrite);
            refuse(SaveCpp::whyNotWritten(m_status, path));
            return false;
        }
        // Done before the file gets its final name, so that under that name it has the rights of
        // the original and the notes about it from the start.
        if (m_type == kAutoSave) {
            zr::takeRightsOf(m_document.fileName(), newFile);
            noteOriginal(m_document.fileName(), newFile);
            noteContentsOfOriginal(newFile, zrdbContentsAsRead(&m_drawing));
        }
        // Automatic saves replace each other.
        if (m_type == kAutoSave ? zr::putInPlace(newFile, path)
                                : SaveCpp::CycleFileNames(m_drawing, newFile, path))
            return true;
        // The new file is complete and is left where it is. The message names both paths, so that
        // the user can find the work.
        m_status = Zorv::eNotSaved;
        const unsigned message =
            m_target.path.Exists() ? Message::KeptBesideOldFile : Message::KeptUnderOtherName;
        tell(message, path, newFile);
        return false;
    }

    void complete(const ZrString& path)
    {
        // takeName lets go of the old file and sets the new name, then holdFile opens the file
        // under it. A copy does neither, and the drawing stays with its own file.
        if (takesName())
            takeName(path);
        if (takesName() || m_target.sameFile)
            holdFile(path);
        if (m_type != kAutoSave && !leavesCopy())
            forgetChanges();
        // The default is stored as kNoFormat and not as its own value. A kSave may be a mere copy,
        // so its format doesn't become the drawing's.
        if (m_type != kSave && m_type != kAutoSave)
            m_document.setFormatForSave(m_target.format ==
                                                ZrApDocImpManager::zrDocMgrObj()->defaultFormatForSave()
                                            ? ZrApDocument::kNoFormat
                                            : m_target.format);
        m_document.pushDbmod(); // what listeners do now is part of the save
        ZrEditorImp::zrEditorObj()->sendSaveComplete(&m_drawing, path);
        m_document.popDbmod();
        if (asks())
            NearingSizeLimit(&m_drawing);
        // Written after the listeners have finished, while m_record.begin ran before they were
        // first told.
        m_record.write(m_drawing, m_type, m_target.format);
        if (m_type == kSave || m_type == kSaveAs)
            tellExchange();
    }

    void tellExchange() const
    {
        if (SaveCpp::isDxfFormat(m_target.format, m_type))
            tellIfHardlyRead(m_drawing);
    }

    // The drawing stays where it is.
    bool isCopy() const { return !takesName() && !m_target.sameFile && m_type != kAutoSave; }
    // The drawing's own file still lacks what was changed. Scripts know what they have saved, and where.
    bool leavesCopy() const { return isCopy() && !isScripted(); }

    void takeName(const ZrString& path)
    {
        // The former file is released before the name changes, as the handle belongs to the old
        // name.
        setInputFileOf(m_document, nullptr);
        m_document.SetDocumentName(path);
        // An empty address cuts the tie to a former place on the net.
        m_document.globals()->setAssociatedUrl(m_target.address);
        m_document.setNamed(true);
        m_document.setReadOnly(false);
        if (m_target.format != ZrApDocument::kTemplate) // drawings lie elsewhere
            ZrDwgOpen::SetLastDwgDir(m_target.path.GetParent().GetFullPath());
        ZrDwgOpen::SetLastDwgName(m_target.path.GetFilename());
        ZrApRecentDocument::add(path, false);
    }

    // The lock passes from the old file's handle to the new one's.
    void holdFile(const ZrString& path)
    {
        setInputFileOf(m_document, nullptr);
        Zorv::ErrorStatus status = Zorv::eOk;
        const int mode = fileModeOf(path) | ZrDwgFileHandle::kForWrite |
                         (m_evenIfLocked ? ZrDwgFileHandle::kIgnoreLock : 0);
        std::shared_ptr<ZrDwgFileHandle> handle = ZrDwgFileHandle::open(path, mode, status);
        // If the file can't be opened again the save still counts, but the drawing becomes
        // read-only, and its next quick save asks for another name in needsOtherName.
        m_document.setReadOnly(!handle);
        setInputFileOf(m_document, std::move(handle));
        zrdbUpdateSaveData(&m_drawing, path);
        // The file has just been written from this drawing, so warnings about its former contents
        // no longer hold.
        m_document.globals()->part<FileHoldsMore>() = {};
        // The exchange empties the list as it is read, so no copy is settled twice.
        for (const ZrString& copy : std::exchange(m_document.globals()->part<KeptWork>(), {}).copies)
            noteWorkIsSettled(copy);
        m_document.updateTitle();
        m_document.onSaveDrawing(path);
    }

    void forgetChanges()
    {
        // Only an exchange file can lack objects. For other formats the note from the last one is
        // ignored, as it would be out of date.
        const bool lacksObjects = SaveCpp::isDxfFormat(m_target.format, m_type) &&
                                  m_document.globals()->part<LastExchangeFile>().lacksObjects;
        m_document.globals()->part<LastSavedFormat>() = {m_target.format, lacksObjects};
        // The bool becomes the whole value of DBMOD: 0 clears every flag, and 1 keeps the drawing
        // changed after a send that asks for it.
        setDbMod(m_staysChanged);
        ZrApDocImpDocument::UpdateDocumentModifiedFlag();
        // The automatic save has been overtaken by the real one. Its name is cleared along with
        // it, so that nobody looks for a file that is gone.
        if (const ZrString automatic = m_document.temporaryFile(); !automatic.empty()) {
            CZrUiPathname(automatic).Remove();
            m_document.setTemporaryFile(L"");
        }
    }

    SaveCmdType m_type;
    const int m_caller;
    // The order of declaration matters: the members after this one are initialised from it, and
    // C++ initialises them in this order and not in that of the constructor's list.
    ZrApDocImpDocument& m_document;
    ZrDbDatabase& m_drawing;
    // Noted once at the start, since takeName sets the document to named halfway through.
    // takesName has to give the same answer before and after.
    const bool m_wasNamed;
    const ZrApDocument::SaveFormat m_oldFormat;
    SaveCpp::SaveTarget m_target;
    Zorv::ErrorStatus m_status = Zorv::eOk;
    SaveRecord m_record;
    bool m_staysChanged = false; // for whom the file was sent, it isn't saved yet
    bool m_evenIfLocked = false;
    bool m_isFileGone = false;
    bool m_asks = true; // somebody who can answer wants the save
};

ZrApDocument::SaveFormat drawingFormatOf(int version)
{
    // The first drawing format whose version matches wins. If there is none, saveHook gets
    // kNoFormat and refuses the request.
    for (const SaveFormatInfo& format : SaveCpp::supportedFormats(false)) {
        ZrDb::ZrDbDwgVersion known{};
        ZrDb::MaintenanceReleaseVersion maintenance{};
        if (format.kind == SaveKind::Drawing &&
            ZrApDocument::getDwgVersionFromSaveFormat(format.code, known, maintenance) == Zorv::eOk &&
            known == version)
            return format.code;
    }
    return ZrApDocument::kNoFormat;
}

// Whoever starts programs can have one save of theirs in another format.
ZrApDocument::SaveFormat takeFormatOverride(ZrApDocument::SaveFormat format)
{
    constexpr auto name = L"SAVEHOOK_SAVEFORMAT_OVERRIDE";
    auto environment = Quenlark::Zorvexa::PAL::Settings::envVars();
    const ZrString value = environment.getString(name, L"");
    if (value.empty())
        return format;
    // Overwritten as soon as it is read, so that it holds for one save. A value that isn't a
    // drawing format leaves the caller's format in force.
    environment.setString(name, L"-1");
    const auto wanted = static_cast<int>(std::wcstol(value.c_str(), nullptr, 10));
    return SaveCpp::isDwgFormat(wanted) ? static_cast<ZrApDocument::SaveFormat>(wanted) : format;
}

// A drawing that no document shows.
Zorv::ErrorStatus saveAside(ZrDbDatabase& drawing, const ZrString& path, int version, bool evenIfLocked)
{
    const KeepDrawingLock lock(path);
    if (lock.status() != Zorv::eOk && !evenIfLocked)
        return lock.status();
    if (isWriteProtected(path)) {
        tell(Message::IsReadOnly);
        return Zorv::eNoAccess;
    }
    // Checked while the lock is held. This and the refusals above come before the dates are
    // touched, so the drawing is left as it was.
    if (!fileIsAsRead(&drawing, path))
        return Zorv::eNoAccess;
    noteTimeOfSave(drawing);
    takePicturesOfModules(drawing);
    ZrEditorImp& editor = *ZrEditorImp::zrEditorObj();
    Zorv::ErrorStatus status = editor.sendBeginSave(&drawing, path);
    if (status != Zorv::eOk)
        return status;
    const ZrString newFile = getRealPath(path) + L"-new";
    status = SaveCpp::writeDrawingFile(drawing, newFile, version);
    // Unlike DrawingSave, this removes a new file that couldn't be put in place, and the caller
    // learns of it from the status.
    if (status == Zorv::eOk && !SaveCpp::CycleFileNames(drawing, newFile, path)) {
        CZrUiPathname(newFile).Remove();
        status = Zorv::eNotSaved;
    }
    if (status != Zorv::eOk) {
        zredSendAbortSave(&drawing, status, L"Failed to write to file");
        return status;
    }
    zrdbUpdateSaveData(&drawing, path);
    editor.sendSaveComplete(&drawing, path);
    return Zorv::eOk;
}

// Behind an address lies a copy: the drawing keeps its name, and stays changed until its own file is written.
Zorv::ErrorStatus saveRemotely(ZrDbDatabase& drawing, const wchar_t* address, int version)
{
    noteTimeOfSave(drawing);
    takePicturesOfModules(drawing);
    ZrEditorImp& editor = *ZrEditorImp::zrEditorObj();
    Zorv::ErrorStatus status = editor.sendBeginSave(&drawing, address);
    if (status != Zorv::eOk)
        return status;
    // Written to a local file first, and transferred only if that worked. The local file is
    // removed either way, before listeners hear how it ended.
    const ZrString local = getDWGTempFileName(cGetTempFilesLocationStr(), L"remote");
    status = SaveCpp::writeDrawingFile(drawing, local, version);
    if (status == Zorv::eOk)
        status = zrdbHostApplicationServices()->putRemoteFile(address, local);
    CZrUiPathname(local).Remove();
    if (status == Zorv::eOk)
        editor.sendSaveComplete(&drawing, address);
    else
        zredSendAbortSave(&drawing, status, L"Failed to transfer the saved DWG to remote URL");
    return status;
}

// Before a path: the file is written although somebody else has it.
constexpr std::wstring_view ignoresLock = L"KQX hack to ignore file lock of__";

} // namespace

// Saves any drawing for a program. The current one goes through DrawingSave, which also looks
// after its document; one that no document shows goes through saveAside, and an address through
// saveRemotely, even for the current drawing.
Zorv::ErrorStatus saveHook(ZrDbDatabase* drawing, const wchar_t* path, int version,
                           const ZrDbSecurityParams* security)
{
    CZrUiPathname target;
    ZrApDocument::SaveFormat format = drawingFormatOf(version);
    if (!drawing || !path || !*path || format == ZrApDocument::kNoFormat)
        return Zorv::eBadArgument;
    const bool evenIfLocked = std::wstring_view(path).starts_with(ignoresLock);
    // Writing despite a lock is refused as long as backups are wanted, so ISAVEBAK must be 0.
    if (evenIfLocked && getSysVarInt(L"ISAVEBAK") != 0)
        return Zorv::eNoAccess;
    // The prefix has to go before the path is tested or parsed, as it is no part of the name.
    if (evenIfLocked)
        path += ignoresLock.size();
    const bool isRemote = zrdbHostApplicationServices()->isURL(path);
    if (!isRemote && target.Parse(path) != 0)
        return Zorv::eBadArgument;
    // The name plan becomes plan.dwg; a name with an extension keeps it.
    if (!isRemote && target.GetExtension().empty())
        target.ReplaceExtensionAlways(L"dwg");
    // Taken only now, so that a call refused above doesn't use up the override.
    format = takeFormatOverride(format);
    if (security)
        zrdbSetSecurityParams(drawing, *security);
    if (drawing == curDwg && !isRemote)
        return DrawingSave(kQuickSave, SaveCaller::Command).saveTo(target, format, evenIfLocked);
    // Worked out again from the format, because the override may have replaced the version that
    // the caller named.
    ZrDb::ZrDbDwgVersion known{};
    ZrDb::MaintenanceReleaseVersion maintenance{};
    ZrApDocument::getDwgVersionFromSaveFormat(format, known, maintenance);
    return isRemote ? saveRemotely(*drawing, path, known)
                    : saveAside(*drawing, target.GetFullPath(), known, evenIfLocked);
}

bool saveOwnFile(int format)
{
    const ZrApDocImpDocument& document = *ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    // The document must have a name, which is used without a test. With a format of its own the
    // file is replaced under that same name, and nobody is asked.
    return DrawingSave(kQuickSave, SaveCaller::Command)
               .saveTo(*document.GetDocumentName(), static_cast<ZrApDocument::SaveFormat>(format), false) ==
           Zorv::eOk;
}

// A module that publishes hears of each save itself. Drawings that are about to close are left alone.
static void publish(int caller)
{
    const auto isThere = [] { return zrrxServiceIsRegistered(L"QnlkPublish"); };
    if (!isThere())
        zrrxLoadModule(L"ZrPublish.zcx", false, true);
    // Asked again, because the module may just have been loaded and then does the work itself.
    // Otherwise only saves by command are published, and none from the block editor.
    if (!isThere() && caller == SaveCaller::Command && !getSysVarInt(L"BLOCKEDITOR"))
        publishSavedDrawing();
}

bool SaveDrawingCommands(SaveCmdType type, int caller)
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    // DrawingSave takes the document and its database by reference, so both are tested before it
    // is made.
    const bool isSaved = document && document->database() && DrawingSave(type, caller).run();
    if (isSaved && type != kAutoSave && getSysVarInt(L"AUTOMATICPUB") == 1)
        publish(caller);
    return isSaved;
}

void saveAs()
{
    // With kSave a drawing that has a name stays with its file and the new one is a copy; with
    // kSaveAs it moves to the new file.
    SaveDrawingCommands(IsHostNameAvailable() ? kSave : kSaveAs, SaveCaller::Command);
}

void plusSaveAs()
{
    ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    ZrApDocument::SaveFormat format = document->formatForSave();
    // The old format is captured before the question can change it. DrawingSave reads the
    // document's format when it is made, so the choice is set there for this one save and then
    // taken back, also after a failure.
    const ZrScopeGuard restore([=, before = format] { document->setFormatForSave(before); });
    if (!SaveCpp::askKindAndFormat(format))
        return;
    document->setFormatForSave(format);
    SaveDrawingCommands(kSaveAs, SaveCaller::Command);
}
