#include "settings/log_files.h"

#include "documents/ZrApDocImpDocument.h"
#include "pal/FileSystem.h"
#include "runtime/CQnUiPathname.h"
#include "settings/preference_block.h"
#include "settings/program_folders.h"

CommandHistoryHooks commandHistoryHooks;

int LogFile::setAllOn(bool on)
{
    return commandHistoryHooks.setLogsOn(on);
}

void LogFile::ClearAllNames()
{
    commandHistoryHooks.forgetLogNames();
}

ZrString LogFile::ValidateLogFilePath(const wchar_t* folder)
{
    for (const ZrString& candidate :
         {ZrString(folder), cGetCurrentDirPrefixStr(), cGetTempFilesPrefixStr()}) {
        CQnUiPathname path;
        if (!candidate.empty() && path.Parse(candidate) == 0 && path.Find().Kind() == PathKind::Folder &&
            isDirWritable(path.GetFullPath()))
            return path.GetFullPath();
    }
    return {};
}

bool LogFile::SetLogFilePath(const wchar_t* folder, bool& isAnother)
{
    const ZrString accepted = ValidateLogFilePath(folder);
    if (accepted.empty())
        return false;
    isAnother = accepted != folder;
    if (prefs().LogFilePath == accepted)
        return true;
    prefs().LogFilePath = accepted;
    const bool wereOn = prefs().LogFileOpen && CloseAll() > 0;
    ClearAllNames();
    return !wereOn || OpenAll() > 0;
}

bool LogFile::GenerateName(ZrString& name, ZrApDocument* document)
{
    const auto* const drawing = static_cast<const ZrApDocImpDocument*>(document);
    const ZrString folder = ValidateLogFilePath(prefs().LogFilePath);
    if (!drawing || !drawing->fileName() || !*drawing->fileName() || folder.empty())
        return false;
    ZrString suffix = L"_1";
    if (drawing->isReadOnly())
        parseDocInstanceFromTitleBar(document, suffix);

    CQnUiPathname file;
    file.Parse(drawing->fileName());
    file.RemoveExtensionAlways();
    CQnUiPathname log;
    if (log.Parse(folder) != 0 || log.AppendComponent(file.GetFilename() + suffix + L".log") != 0 ||
        log.GetUniqueName(false) != 0)
        return false;
    name = log.GetFullPath();
    return true;
}

void LogFile::parseDocInstanceFromTitleBar(const ZrApDocument* document, ZrString& suffix)
{
    const ZrString title = document->docTitle();
    const auto colon = title.rfind(L':');
    if (colon == ZrString::npos || title.find_last_of(L"/\\", colon) == ZrString::npos)
        return;
    const auto end = title.find(L' ', colon);
    if (end != ZrString::npos)
        suffix = L"_" + title.substr(colon + 1, end - colon - 1);
}
