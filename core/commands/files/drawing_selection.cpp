// The file that a document's drawing comes from: chosen, found, opened, and what the user hears when it can't
// be.
#include "application/alerts.h"
#include "application/CZrUiPathname.h"
#include "application/open_file.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/lock_owner.h"
#include "documents/message_names.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/exchange_files.h"
#include "files/open_questions.h"
#include "files/private/drawing_opener.h"
#include "files/save_path.h"
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "notices/editor_notices.h"
#include "pal/FileSystem.h"
#include "reporting/crash_handler.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "ui/QnHostMessageBox.h"

#include <algorithm>
#include <filesystem>

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// After these openInput tries again for reading only, and if access is denied then too, with a
// copy.
bool isHeldByOthers(Zorv::ErrorStatus status)
{
    return status == Zorv::eFileLocked || status == Zorv::eFileInUse || status == Zorv::eNoAccess;
}

bool isOfAnotherKind(Zorv::ErrorStatus status)
{
    return status == Zorv::eForeignFormat || status == Zorv::eNewerFormat;
}

// Where the user has to look.
unsigned placeOf(const ZrString& missing)
{
    // The mount folders are tested first, so "/media/stick/plan.dwg" sends the user to the medium
    // without asking whether the path is a network one.
    const auto lies = [&](const wchar_t* folder) { return missing.starts_with(folder); };
    if (lies(L"/media/") || lies(L"/run/media/"))
        return Message::LookAtMedium;
    return FileSystem::isPathNetworkPath(missing) ? Message::LookAtNetwork : Message::LookAtName;
}

// A name for what becomes of a copy, beside the original.
ZrString nameForCopy(const CZrUiPathname& original)
{
    // "plan.dwg" gives "plan Copy " with a new GUID and ".dwg"; a name without a dot is taken
    // whole, as rfind's npos then cuts nothing off. The loop ends at a name that no file has.
    const ZrString name = original.GetFilename(), stem = name.substr(0, name.rfind(L'.'));
    for (;;) {
        CZrUiPathname path(original.GetParent().GetFullPath());
        path.AppendComponent(ZrString::format(L"%s Copy %s.dwg", stem, zrdbNewGuid()));
        if (!path.Exists())
            return path.GetFullPath();
    }
}

// "_recover" has to match the stem that recoveryName builds when a crash saves, or isRescued no
// longer knows those files.
constexpr const wchar_t *backups = L"bak", *rescued = L"_recover";

// Saved while the program crashed, which locks it.
bool isRescued(const CZrUiPathname& path)
{
    using std::filesystem::perms;
    std::error_code none;
    // When the file can't be looked at, status reports unknown rights, which contain owner_write,
    // and the answer is no. A file "plan_recover.dwg" that its owner may write to is likewise an
    // ordinary drawing.
    const perms rights = std::filesystem::status(zr::toUtf8(path.GetFullPath()), none).permissions();
    return path.GetFilename().find(rescued) != ZrString::npos && (rights & perms::owner_write) == perms::none;
}

// They stay as they are, whoever opens them.
bool isKeptCopy(const CZrUiPathname& path)
{
    return isRescued(path) || path.VerifyExtension(backups) ||
           path.VerifyExtension(zredGetAutoSaveFileExtension());
}

// The drawing that a copy stands for.
ZrString nameOfOriginal(CZrUiPathname copy)
{
    // What was recorded for the copy counts first, as long as that file is there; the rest works
    // from the name.
    const ZrString original = originalOf(copy.GetFullPath());
    if (FileSystem::exists(original))
        return original;
    // "plan.bak" loses its ending and gets ".dwg"; "plan_recover003.dwg" becomes the same again
    // and is then cut at "_recover", which gives "plan.dwg". With neither file there, a recorded
    // name is still preferred to the derived one.
    copy.RemoveExtensionAlways();
    // "plan.dxf.bak" stands beside plan.dwg.
    if (!copy.VerifyExtension(L"dxf") && !copy.VerifyExtension(L"dwt"))
        copy.AddExtensionAlways(L"dwg");
    const ZrString path = copy.GetFullPath();
    const auto end = path.rfind(rescued);
    const ZrString beside = end == ZrString::npos ? path : path.substr(0, end) + L".dwg";
    return original.empty() || FileSystem::exists(beside) ? beside : original; // their folder was renamed
}

// What a crash has kept of an exchange file is a drawing, and knows neither its release nor what only the
// file holds.
int releaseOfOriginal(const ZrString& file, ZrDocGlobals& globals)
{
    // Read for its release and report alone; the database goes away at the end. If the original
    // can't be read, the current release takes its place.
    std::unique_ptr<ZrDbDatabase> original;
    ZrDbExchangeReport report;
    if (zrdbReadExchangeFile(original, file, &report) != Zorv::eOk)
        return zrdbCurrentDwgVersion;
    globals.part<ExchangeSettings>().isBinary = report.isBinary;
    globals.part<FileHoldsMore>() = {leftOutOf(report), report.place >= 0};
    return original->originalFileVersion();
}

// Another than the one that opens it, which may have its name already.
ZrApDocImpDocument* documentThatChanges(const ZrString& path, const ZrApDocImpDocument* opening)
{
    // openInput looks here before it asks about reading only: a file that this program itself
    // holds is answered with its document.
    for (ZrApDocImpDocument* const each : ZrApDocImpManager::zrDocMgrObj()->documents())
        if (each != opening && each->isNamed() && !each->isReadOnly() &&
            FileSystem::equivalent(each->fileName(), path))
            return each;
    return nullptr;
}

// All kinds of drawings together, then each by itself.
struct OfferedDrawings {
    // The two texts are lists of equal length, with ';' between extensions and '|' between
    // descriptions. The first entry carries the name for all kinds, the others of the first group
    // have an empty description, and then each extension comes once more with its own. For dwg and
    // dwt, with X as that name, the first group reads "dwg;dwt" and "X|".
    OfferedDrawings()
    {
        for (const ZrString& extension : splitTypes(drawingExtensions(), L';'))
            add(extension, extensions.empty() ? rcCoreMsg(Message::AllDrawings) : ZrString());
        for (const ZrString& extension : splitTypes(openableExtensions(), L';'))
            add(extension, ZrApFileSelectDialogParams::convertTypeTagStrings(extension, nullptr, nullptr)[0]
                               .description);
    }

    ZrString extensions, descriptions;

private:
    void add(const ZrString& extension, const ZrString& description)
    {
        if (!extensions.empty()) {
            extensions += L';';
            descriptions += L'|';
        }
        extensions += extension;
        descriptions += description;
    }
};
} // namespace

ZrString openableExtensions()
{
    return ZrString::format(L"%s;%s;%s", drawingExtensions(), backups, zredGetAutoSaveFileExtension());
}

int gFileDlgExtChoice = FileChoice::AllDrawings;

void ZrDwgOpen::SelectDwgSession(bool, const wchar_t* fileName, ZrDwgInitType& type)
{
    if (type == kDwgInitOpen) {
        type = selectFile(fileName);
        return;
    }
    // quickNew counts when a quick template is there; otherwise NEW asks as usual. At start-up,
    // without dialogs or with a named template nobody is asked.
    const bool isQuick = m->quickNew && !quickTemplate().empty();
    const bool asks = type == kDwgInitNew && m->interactive && !isQuick && !m->templateWasNamed;
    if (asks && !askTemplate()) {
        type = kDwgInitCancelled;
        return;
    }
    if (!asks && !m->templateWasNamed)
        m->templateName = usualTemplate();
    // Closes the input drawing of the document and names it, so it has to stand before
    // openTemplate.
    NewEmptyDrawing();
    // A template that was taken without the user's choice, or at start-up, isn't offered by the
    // next NEW.
    openTemplate(asks || (m->templateWasNamed && type == kDwgInitNew));
    type = kDwgInitNew;
}

bool ZrDwgOpen::askDrawing(ZrString& name)
{
    const OpeningAsks asks(*m->document);
    constexpr int opensExistingFile = 0x1102;
    const CZrUiPathname folder(GetLastDwgDir());
    // Put back before the dialog opens, so even a cancelled request uses up the choice.
    const bool onlyExchange =
        std::exchange(gFileDlgExtChoice, FileChoice::AllDrawings) == FileChoice::OnlyExchange;
    const OfferedDrawings offered;
    ZrApOpenDrawingExtraData wishes;
    if (askFileName(rcCoreMsg(m->recover ? Message::RecoverTitle : Message::OpenTitle), folder.GetFullPath(),
                    onlyExchange ? ZrString(L"dxf") : offered.extensions, opensExistingFile,
                    rcCoreMsg(Message::AskDrawing), m->recover ? nullptr : &wishes, name, nullptr,
                    &m->readOnly, nullptr,
                    onlyExchange ? nullptr : offered.descriptions.c_str()) != FileRequest::Given)
        return false;
    if (wishes.asksView)
        m->initialView = rcCoreMsg(Message::DialogRequest);
    if (wishes.opensPart)
        m->document->setPartialOpenFromCommandLine(true);
    return true;
}

// Finds the file, opens it, reads it if it is an exchange file, and looks for unsaved work on it.
// The document's name and format for saving come after that, so a refusal or cancel before leaves
// both as they were.
ZrDwgInitType ZrDwgOpen::selectFile(const wchar_t* fileName)
{
    ZrString chosen = fileName;
    if (chosen.empty() && !askDrawing(chosen))
        return kDwgInitCancelled;
    CZrUiPathname path;
    if (ValidateFilename(OpenFile::Quiet, nullptr, chosen, openableExtensions(), &path) != 0)
        return refuse(kDwgBadName, Message::BadDrawingName, chosen);
    path.Find();
    // Tried when the path found nothing: a search with another extension, then, if the full path
    // ends in ".dwg", the name without these 4 characters. A missing "/work/notes.dwg" thus leads
    // to "/work/notes" if that exists.
    if (ZrString found; !path.Exists() && MainSearchPath::FindAlternateExtension(chosen, L"dwg", found, 0))
        path.Parse(found, false);
    if (const ZrString full = path.GetFullPath(); !path.Exists() && full.ends_with(L".dwg"))
        if (const ZrString typed = full.substr(0, full.size() - 4);
            Quenlark::Zorvexa::PAL::FileSystem::exists(typed))
            path.Parse(typed, false); // which is no drawing, and is called by its name then
    if (!path.Exists())
        return refuse(kDwgNotFound, Message::DrawingNotFound, path.GetFullPath(),
                      rcCoreMsg(placeOf(path.GetFullPath())));

    // From here path is the file that was asked for and file the name that the document will get;
    // openInput may change the latter, and a copy gets the name of its original.
    ZrString file = path.GetFullPath();
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    bool isExchangeFile = fileModeOf(file) & ZrDwgFileHandle::kExchange;
    bool isCopy = isKeptCopy(path);
    // Keeps the copy itself from being written to; the document made from it becomes writable
    // again below.
    m->readOnly |= isCopy;
    if (const ZrDwgInitType type = openInput(file); !hasDrawing(type))
        return type;
    if (isExchangeFile)
        if (const ZrDwgInitType type = readExchangeFile(path.GetFullPath()); !hasDrawing(type))
            return type;
    // Noted now, as taking a kept copy drops the database that knows it.
    int exchangeVersion = isExchangeFile ? input.exchanged->originalFileVersion() : 0;
    // Works on a copy of path, since the drawing remains the one that is named, and listed as
    // recent, even when its kept copy is read.
    if (CZrUiPathname kept(path); !isCopy && !m->readOnly && prefersKeptCopy(kept)) {
        // What is read now is a drawing, so the last line must give kDwgInitOpen, though saving
        // still uses the exchange format.
        input.exchanged.reset();
        if (const ZrDwgInitType type = openUnsavedWork(kept.GetFullPath()); !hasDrawing(type))
            return type;
    }
    if (isCopy) { // saving asks whether it shall replace the drawing
        file = nameOfOriginal(path);
        m->named = m->readOnly = false;
        if (!path.VerifyExtension(backups)) {
            noteUnsavedWork(path.GetFullPath());
            std::vector<ZrString> copies = EdInit::keptCopies(file);
            // Drops the copies in front of the opened one and keeps it with those behind: of A, B,
            // C with B opened, B and C stay. If it isn't in the list, find gives the end and
            // nothing stays.
            copies.erase(copies.begin(),
                         std::ranges::find(copies, path.GetFullPath())); // he may want newer ones
            m->document->globals()->part<KeptWork>().copies = std::move(copies);
        }
        // The crash save of "plan.dxf" is a drawing, so the kind of the original decides how it is
        // saved again.
        if (!isExchangeFile && fileModeOf(file) & ZrDwgFileHandle::kExchange) {
            isExchangeFile = true;
            exchangeVersion = releaseOfOriginal(file, *m->document->globals());
        }
    }
    if (estname(file) != 0)
        return kDwgInitFailed;
    // Templates and exchange files are saved as such again.
    m->document->setFormatForSave(isExchangeFile ? SaveCpp::exchangeFormatOf(exchangeVersion)
                                  : CZrUiPathname(file).VerifyExtension(L"dwt") ? ZrApDocument::kTemplate
                                                                                : ZrApDocument::kNoFormat);
    // openInput may have left kDwgCannotOpen or kDwgNeedsRecovery on the way to a drawing that did
    // open.
    m->validation = kDwgValid;
    zredSendBeginDwgOpen(m->document->fileName());
    ZrApRecentDocument::add(path.GetFullPath(), false);
    return input.exchanged ? kDwgInitDxfIn : kDwgInitOpen;
}

// By a colleague, while the one whose program crashed could only read it, or afterwards.
static bool isSavedSince(const ZrString& drawing, const ZrString& copy)
{
    std::error_code none;
    // Either sign is enough: contents other than those noted for the copy, or a later time of the
    // drawing. Without noted contents the times decide alone; one that can't be read counts as the
    // earliest.
    const std::string before = contentsOfOriginal(copy);
    return (!before.empty() && before != zrdbContentsOf(drawing)) ||
           std::filesystem::last_write_time(zr::toUtf8(copy), none) <
               std::filesystem::last_write_time(zr::toUtf8(drawing), none);
}

// Unsaved work on the drawing, which a crash has left.
bool ZrDwgOpen::prefersKeptCopy(CZrUiPathname& drawing)
{
    const std::vector<ZrString> copies = EdInit::keptCopies(drawing.GetFullPath());
    if (copies.empty())
        return false;
    const ZrString& copy = copies[0];
    ZrString others;
    for (std::size_t i = 1; i < copies.size(); ++i)
        others += (i > 1 ? L", " : L"") + copies[i];
    if (!others.empty())
        others = L"\n" + ZrString::format(rcCoreMsg(Message::OlderCopiesAreKept), others);
    // With nobody to answer, the drawing itself is opened, and the message names the copy that is
    // left aside.
    if (!m->tells || !EdInit::somebodyAnswers() || scriptHost()) {
        alertOrPrompt(ZrString::format(rcCoreMsg(Message::NewerCopyIsKept), copy) + others);
        return false;
    }
    const OpeningAsks answers(*m->document);
    ZrString question = ZrString::format(rcCoreMsg(Message::AskOpenKeptCopy), copy) + others;
    if (isSavedSince(drawing.GetFullPath(), copy))
        question += L"\n" + rcCoreMsg(Message::DrawingIsSavedSince);
    m->document->globals()->part<KeptWork>().copies = copies;
    return QnHostMessageBox::simple()->show(question, MessageBoxStyle::YesNo, L"", UiButton::Yes) ==
               UiButton::Yes &&
           drawing.Parse(copy, false) == 0;
}

void ZrDwgOpen::noteUnsavedWork(const ZrString& copy)
{
    std::error_code none;
    m->isUnsavedWork = true;
    KeptWork& kept = m->document->globals()->part<KeptWork>();
    kept.time = std::filesystem::last_write_time(zr::toUtf8(copy), none);
    kept.file = copy;
}

// It is the drawing with its name all the same, which nobody else changes meanwhile.
ZrDwgInitType ZrDwgOpen::openUnsavedWork(ZrString copy)
{
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    // The handle on the drawing itself is moved out before the copy is opened in its place, and
    // kept in locked so that it outlasts the reading.
    std::shared_ptr<ZrDwgFileHandle> drawing = std::move(input.drawing);
    noteUnsavedWork(copy);
    m->readOnly = true;
    const ZrDwgInitType type = openInput(copy);
    // The copy was opened for reading only; the document is not, as selectFile comes here just for
    // writable drawings.
    m->readOnly = false;
    input.locked = std::move(drawing);
    return type;
}

// Downloads and full disks leave such files.
static bool isEmptyFile(const ZrString& path)
{
    std::error_code none;
    // On an error file_size gives the largest number, not 0, so a missing file isn't called empty.
    return std::filesystem::file_size(zr::toUtf8(path), none) == 0;
}

static ZrString whyNotOpened(const ZrString& path, Zorv::ErrorStatus status)
{
    return isEmptyFile(path) ? rcCoreMsg(Message::FileIsEmpty) : ZrString(zorvErrorStatusText(status));
}

// At once, so that the present drawing stays when it is damaged. Whoever looks at the window reads no lines
// of a drawing that never comes: he is told, and asked, as with other drawings.
ZrDwgInitType ZrDwgOpen::readExchangeFile(const ZrString& path)
{
    ZrDbDatabase* read = nullptr;
    ZrDbExchangeReport report;
    report.takesWhatItCan = m->recover;
    const Zorv::ErrorStatus status = doOpenDxfFile(path, read, report);
    if (status == Zorv::eUnreadable && report.place >= 0 && !m->recover) {
        m->validation = kDwgNeedsRecovery;
        if (m->tells && promptForRecovery(path)) {
            m->recover = true;
            // Comes back at most once: m->recover is true the second time, and the condition above
            // excludes that.
            return readExchangeFile(path);
        }
        // Not a failure, so openDwgFile doesn't start a new drawing instead.
        return kDwgInitCancelled;
    }
    if (status != Zorv::eOk)
        return refuse(kDwgNotCompatible, Message::DrawingNotOpened, path,
                      status == Zorv::eWrongFileType && !isEmptyFile(path)
                          ? rcCoreMsg(Message::IsNoExchangeFile)
                          : whyNotOpened(path, status));
    ZrDocGlobals& globals = *m->document->globals();
    globals.part<ExchangeSettings>().isBinary = report.isBinary;
    const ZrString missing = leftOutOf(report);
    globals.part<FileHoldsMore>() = {missing, report.place >= 0};
    if (!missing.empty() && m->tells &&
        EdInit::somebodyAnswers()) // who looks at the drawing reads no lines below
        alert(ZrString::format(rcCoreMsg(Message::ObjectsAreMissing), CZrUiPathname(path).GetFilename(),
                               missing));
    globals.part<DrawingInput>().exchanged.reset(read);
    return kDwgInitDxfIn;
}

// As it can be had: for reading only while somebody else works on it, and what is left of it after damage.
ZrDwgInitType ZrDwgOpen::openInput(ZrString& path)
{
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    m->readOnly |= zr::isReadOnlyVolume(path);
    Zorv::ErrorStatus status = input.open(path, m->readOnly, m->recover);
    if (isHeldByOthers(status)) {
        m->openBefore = documentThatChanges(path, m->document);
        if (m->openBefore)
            return kDwgInitCancelled;
        // Chosen before the second attempt overwrites status: the first one tells whether access
        // is denied or somebody else holds the file.
        const unsigned question =
            status == Zorv::eNoAccess ? Message::AskReadOnly : Message::AskReadOnlyOfOthers;
        m->validation = kDwgCannotOpen;
        status = input.open(path, true, m->recover);
        if (status == Zorv::eNoAccess)
            return openCopy(path);
        // Asked after the file is open for reading, so a yes can be kept; who wanted to read only
        // isn't asked.
        if (status == Zorv::eOk && !m->readOnly && !agreesToReadOnly(path, question)) {
            input.close();
            return kDwgInitCancelled;
        }
        m->readOnly = status == Zorv::eOk;
    }
    if (status == Zorv::eOk && input.drawing->needsRecovery() && !m->recover) {
        m->validation = kDwgNeedsRecovery;
        // Closed while the user thinks, then opened anew, since recovery is chosen when a file is
        // opened.
        input.close();
        if (!m->tells || !promptForRecovery(path))
            return kDwgInitCancelled;
        m->recover = true;
        status = input.open(path, m->readOnly, m->recover);
    }
    if (status == Zorv::eOk)
        return kDwgInitOpen;
    if (status == Zorv::eRecoveryFailed)
        EdInit::tellBackup(path);
    return refuse(isOfAnotherKind(status) ? kDwgNotCompatible : kDwgCannotOpen, Message::DrawingNotOpened,
                  path, whyNotOpened(path, status));
}

bool ZrDwgOpen::agreesToReadOnly(const ZrString& path, unsigned question)
{
    const bool asksUser = m->tells && EdInit::somebodyAnswers() && !scriptHost();
    if (asksUser && !asks(ZrString::format(rcCoreMsg(question), path, whoHas(path))))
        return false;
    if (!asksUser)
        say(question == Message::AskReadOnly ? Message::IsReadOnlyForYou : Message::IsReadOnlyOfOthers, path,
            whoHas(path));
    m->document->SetPartialOpenInDoc(false); // who only looks gets all of it
    m->document->setPartialOpenFromCommandLine(false);
    return true;
}

// A server that keeps a file for one of its clients lets nobody read it at once, but copies it as soon as the
// client has written what it holds.
ZrDwgInitType ZrDwgOpen::openCopy(ZrString& path)
{
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    const CZrUiPathname original(path);
    const ZrString copy = getDWGTempFileName(cGetTempFilesLocationStr(), original.GetFilename());
    // Stands before the copy is made, so that half a copy is removed too when copy_file fails.
    const ZrScopeGuard remove([&] { FileSystem::remove(copy); }); // what is open stays readable
    if (!FileSystem::copy_file(path, copy, true))
        return refuse(kDwgCannotOpen, Message::CannotBeRead, path, whoHas(path));
    if (m->tells && !asks(ZrString::format(rcCoreMsg(Message::AskOpenCopy), path, whoHas(path))))
        return kDwgInitCancelled;
    if (const Zorv::ErrorStatus status = input.open(copy, true, m->recover); status != Zorv::eOk)
        return refuse(kDwgCannotOpen, Message::DrawingNotOpened, path, zorvErrorStatusText(status));
    // The caller names the document after path, so it stands for this new file beside the original
    // and not for the held one, and needn't be read-only.
    path = nameForCopy(original);
    m->readOnly = false;
    return kDwgInitOpen;
}

bool ZrDwgOpen::asks(const wchar_t* question)
{
    const OpeningAsks answers(*m->document);
    return msgalert(1, 1, question);
}

ZrDwgInitType ZrDwgOpen::refuse(ZrDwgValidationStatus why, unsigned message, const wchar_t* name,
                                const wchar_t* reason)
{
    // Set even when nobody is told, because a program learns the reason from validationStatus.
    m->validation = why;
    if (m->tells) { // else the caller does
        noteMistake();
        const OpeningAsks answers(*m->document);
        msgalert(0, 1, ZrString::format(rcCoreMsg(message), name, reason));
    }
    return kDwgInitFailed;
}
