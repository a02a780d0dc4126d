/*
 * Asks for a file name in a dialog and keeps the answer in the request. getFileNameGUI leads:
 * getDirAndFileNames splits the default into folder and name, getFinalDefDir settles on a folder
 * that stands, and select hands the request to the host services. For opening, a name that fails
 * validation brings the dialog back. runFileDialog works at a lower level: it fills the parameters
 * of the host's dialog, shows it and copies the answers out.
 */
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/open_file.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "hostui/private/CZrGetFileName.h"
#include "requests/DrawingView.h"
#include "runtime/file_names.h"
#include "settings/program_folders.h"
#include "settings/search_path.h"

using namespace FileRequest;

namespace
{

// The list becomes a pattern, so nothing else may stand in it.
bool legalpat(const ZrString& extensions)
{
    // "dwg;dxf" and "*" pass, while "*.dwg" fails because of its dot.
    return extensions.find_first_of(L"/\\.") == ZrString::npos;
}

// The first folder that stands. Where the wanted one doesn't, the name that was to lie in it goes too.
bool getFinalDefDir(ZrString& name, ZrString& folder)
{
    for (const ZrString& candidate :
         {folder.empty() ? ZrString(L".") : folder, ZrString(L"."), cGetExecutionPrefixStr()}) {
        CZrUiPathname path;
        if (path.Parse(candidate) == 0 && path.Find().Kind() == PathKind::Folder) {
            // An empty folder means that none was asked for, so the name stays. If "/gone" was
            // wanted and "." is taken instead, the name is cleared.
            if (!folder.empty() && candidate != folder)
                name.clear();
            path.TrimSlash();
            folder = path.GetFullPath();
            return true;
        }
    }
    return false;
}

} // namespace

bool CZrGetFileName::defaultIsFolder() const
{
    // A separator at the end marks a folder even without the flag.
    return !defaultName.empty() &&
           (flags & DefaultIsFolder || defaultName.ends_with(L"/") || defaultName.ends_with(L"\\"));
}

void CZrGetFileName::getDirAndFileNames(ZrString& folder, ZrString& name) const
{
    if (defaultName.empty())
        return;
    if (defaultIsFolder()) {
        folder = defaultName;
        return;
    }
    const std::size_t separator = defaultName.find_last_of(L"/\\");
    CZrUiPathname path;
    // Where the whole path is itself a folder, its last part must not be split off as a file name.
    if (separator != ZrString::npos && path.Parse(defaultName) == 0 && path.Kind() == PathKind::Folder) {
        folder = defaultName;
        return;
    }
    // "plans/house.dwg" gives the name "house.dwg" and the folder "plans/", with its separator.
    name = separator == ZrString::npos ? defaultName : ZrString(defaultName.substr(separator + 1));
    if (separator != ZrString::npos) {
        folder = defaultName.substr(0, separator + 1);
        return;
    }
    ZrString found;
    // A bare name that isn't for saving is looked up on the search path, so that the dialog starts
    // where the file lies. For saving, the folder stays empty and getFileNameGUI chooses it.
    if (!(flags & ForSaving) && MainSearchPath::FindExactName(name, found, 0))
        folder = zr::folderOf(found);
}

int CZrGetFileName::getFileNameGUI()
{
    // takeSuppression stands first because it can use up one suppressed request. When it says yes,
    // the other checks are skipped.
    if (takeSuppression() || !mayShowFileDialog(flags) ||
        !ZrApHostDialogFileSelect::instance()->isAvailable()) {
        // The message needs DialogWanted without ForProgram; otherwise the request goes to the
        // command line in silence.
        if ((flags & (DialogWanted | ForProgram)) == DialogWanted)
            say(Message::NoFileDialog);
        return AskOnCommandLine;
    }
    if (extensions.empty())
        extensions = L"*";
    if (!legalpat(extensions)) {
        constexpr std::size_t longestShown = 40;
        const bool cut = extensions.size() > longestShown;
        // Keeps the alert short: of a list with 45 characters, the first 40 are shown and "..."
        // follows.
        alert(ZrString::format(rcCoreMsg(Message::BadFileTypes).c_str(), extensions.substr(0, longestShown),
                               cut ? L"..." : L""));
        return giveUp();
    }
    for (;;) {
        ZrString folder, name;
        getDirAndFileNames(folder, name);
        if (folder.empty() && IsCurrentDwgNamed()) // what belongs to a drawing mostly lies beside it
            folder = zr::folderOf(curDwg->getFilename());
        if (!getFinalDefDir(name, folder)) {
            alert(ZrString::format(rcCoreMsg(Message::NoSuchFolder).c_str(), folder));
            return giveUp();
        }
        const ZrString caption =
            !title.empty() ? title
                           : rcCoreMsg(flags & ForSaving ? Message::SaveFileTitle : Message::OpenFileTitle);
        if (!select(caption, folder, name))
            return giveUp();
        const bool opens = (flags & (ForSaving | ForOpening)) == ForOpening;
        // Names for saving return at once. A name for opening must pass ValidateFilename, which
        // answers 0 for success; otherwise the folder and name are worked out again from the
        // default.
        if (!opens || ValidateFilename(OpenFile::Quiet, nullptr, result, extensions, nullptr) == 0)
            return Given;
    }
}

// Applications may choose in the user's place.
bool CZrGetFileName::select(const ZrString& caption, const ZrString& folder, const ZrString& name)
{
    ZrDbFileSelection selection;
    if (const DrawingView* const window = currentWindow())
        selection.ownerWindow = window->windowHandle();
    selection.flags = flags;
    selection.title = caption;
    selection.folder = folder;
    selection.initialName = name;
    selection.fileTypes = extensions;
    selection.descriptions = descriptions;
    selection.dialogName = dialogName;
    selection.extraData = extraData;
    selection.fileTypeIndex = fileTypeIndex;
    selection.isReadOnly = readOnly;
    // Nothing is copied back on failure, so the index, the read-only choice and the caller's list
    // keep their values.
    if (zrdbHostApplicationServices()->selectFile(selection) != Zorv::eOk)
        return false;
    result = selection.fileName;
    fileTypeIndex = selection.fileTypeIndex;
    readOnly = selection.isReadOnly;
    if (selectedFiles)
        *selectedFiles = selection.files;
    return true;
}

int CZrGetFileName::giveUp()
{
    // The old name is replaced by a single character of code 3, so a caller who looks at the text
    // can't take it for an answer.
    constexpr wchar_t cancelled = 3;
    result = ZrString(1, cancelled);
    return Cancelled;
}

int runFileDialog(int flags, const ZrString& caption, const ZrString& folder, const ZrString& initialName,
                  const ZrString& extensions, ZrString& result, int* fileTypeIndex, bool* readOnly,
                  const wchar_t* descriptions, ZrArray<ZrString>* selectedFiles, const wchar_t* dialogName,
                  const wchar_t* defaults, ZrApFileSelectExtraData* extraData)
{
    ZrApFileSelectDialogParams request;
    request.setFlags(static_cast<unsigned>(flags));
    request.setDialogCaption(caption);
    request.setDialogName(dialogName);
    request.setFilePath(folder);
    request.setInitialFileName(initialName);
    // Without a pointer from the caller the index is -1.
    request.setFileTypeIndex(fileTypeIndex ? *fileTypeIndex : -1);
    request.setTreatFilesReadOnly(readOnly && *readOnly);
    request.setExtraData(extraData);
    request.setFileTypes(
        ZrApFileSelectDialogParams::convertTypeTagStrings(extensions, descriptions, defaults));
    // A dialog that fails to run counts as cancelled. Neither here nor after a return code other
    // than kAccepted are the caller's variables touched.
    if (ZrApHostDialogFileSelect::instance()->showDialog(&request) != 0)
        return ZrApHostDialogParams::kCancelled;
    if (request.returnCode() != ZrApHostDialogParams::kAccepted)
        return request.returnCode();

    if (readOnly)
        *readOnly = request.treatFilesReadOnly();
    if (fileTypeIndex)
        *fileTypeIndex = request.fileTypeIndex();
    result = request.filePath();
    if (selectedFiles)
        *selectedFiles = request.selectedFiles();
    // Starts at 1: of three chosen files, the second and third go to the document manager here,
    // and the first is left to the caller.
    if (flags & SeveralFiles)
        for (int i = 1; i < request.selectedFiles().length(); ++i)
            ZrApDocImpManager::zrDocMgrObj()->addDropOpenFile(request.selectedFiles()[i],
                                                              request.treatFilesReadOnly(), true);
    return request.returnCode();
}
