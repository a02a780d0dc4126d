#include "modules/prompts/ZrEdPromptFile.h"

#include "hostui/file_requests.h"

namespace
{

// Besides FileRequest.
constexpr int noSearch = 0x100, noTransfer = 0x200, noUrls = 0x400, noDerivedName = 0x800,
              saveOptions = 0x8000;

std::vector<ZrString> split(const ZrString& text, wchar_t separator)
{
    std::vector<ZrString> pieces;
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find(separator, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}

// One description for each extension; the further ones of a kind have none.
struct FileTypes {
    explicit FileTypes(const ZrString& filter)
    {
        const std::vector<ZrString> pieces = split(filter, L'|');
        if (pieces.size() % 2)
            return;
        for (std::size_t i = 0; i < pieces.size(); i += 2) {
            const std::vector<ZrString> patterns = split(pieces[i + 1], L';');
            for (const ZrString& pattern : patterns) // "*.dwg"
                extensions += (extensions.empty() ? L"" : L";") + pattern.substr(2);
            if (pieces[i].empty())
                continue;
            descriptions += (descriptions.empty() ? L"" : L"|") + pieces[i];
            descriptions += ZrString(patterns.size() - 1, L'|');
        }
    }
    ZrString extensions, descriptions;
};

} // namespace

ZrString ZrEdPromptFile::dialogName() const
{
    ZrString name = m_name;
    for (const wchar_t character : m_name.empty() ? dialogCaption() : ZrString())
        name += character == L' ' ? L'_' : character;
    return name;
}

bool ZrEdPromptFile::preferCommandLine() const
{
    return has(FileRequest::OnCommandLine);
}
void ZrEdPromptFile::setPreferCommandLine(bool prefers)
{
    set(FileRequest::OnCommandLine, prefers);
}
bool ZrEdPromptFile::allowUrls() const
{
    return !has(noUrls);
}
void ZrEdPromptFile::setAllowUrls(bool allows)
{
    set(noUrls, !allows);
}

void ZrEdPromptFile::getFileName(ZrEdPromptFileNameResult& result)
{
    const FileTypes types(m_filter);
    const int flags = m_flags | (m_initialName.empty() ? FileRequest::DefaultIsFolder : 0);
    bool readOnly = m_showsReadOnly;
    ZrString file;
    const int answer =
        askFileName(dialogCaption().c_str(), (m_folder + m_initialName).c_str(), types.extensions.c_str(),
                    flags, m_message.c_str(), nullptr, file, nullptr, &readOnly, &m_filterIndex,
                    types.descriptions.c_str(), dialogName().c_str());
    const bool isGiven = answer == FileRequest::Given || answer == FileRequest::Default;
    result.initResult(isGiven ? Zorv::eNormal : Zorv::eCancel, file);
    result.setReadOnly(readOnly);
}

// Opening

ZrEdPromptOpenFile::ZrEdPromptOpenFile() : ZrEdPromptFile(noSearch) {}

bool ZrEdPromptOpenFile::searchPath() const
{
    return !has(noSearch);
}
bool ZrEdPromptOpenFile::transferRemoteFiles() const
{
    return !has(noTransfer);
}
void ZrEdPromptOpenFile::setSearchPath(bool searches)
{
    set(noSearch, !searches);
}
void ZrEdPromptOpenFile::setTransferRemoteFiles(bool transfers)
{
    set(noTransfer, !transfers);
}

// Saving

ZrEdPromptSaveFile::ZrEdPromptSaveFile() : ZrEdPromptFile(FileRequest::ForSaving) {}

bool ZrEdPromptSaveFile::deriveInitialFilenameFromDrawingName() const
{
    return !has(noDerivedName);
}
bool ZrEdPromptSaveFile::displaySaveOptionsMenuItem() const
{
    return has(saveOptions);
}
bool ZrEdPromptSaveFile::forceOverwriteWarningForScriptsAndLisp() const
{
    return has(FileRequest::AsksPrograms);
}
void ZrEdPromptSaveFile::setDeriveInitialFilenameFromDrawingName(bool derives)
{
    set(noDerivedName, !derives);
}
void ZrEdPromptSaveFile::setDisplaySaveOptionsMenuItem(bool displays)
{
    set(saveOptions, displays);
}
void ZrEdPromptSaveFile::setForceOverwriteWarningForScriptsAndLisp(bool forces)
{
    set(FileRequest::AsksPrograms, forces);
}
