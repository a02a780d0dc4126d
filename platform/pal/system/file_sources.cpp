#include "pal/FileSystem.h"
#include "pal/system/places.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>

namespace zr
{
namespace
{
// The system writes blanks and their like in names as octal numbers.
std::string withoutEscapes(const std::string& text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 3 < text.size()) {
            plain += static_cast<char>(std::stoi(text.substr(i + 1, 3), nullptr, 8));
            i += 3;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

bool lies(const std::string& path, const std::string& folder)
{
    return path.starts_with(folder) &&
           (folder.back() == '/' || path.size() == folder.size() || path[folder.size()] == '/');
}
} // namespace

Mount mountOf(const wchar_t* path)
{
    const std::string real = toUtf8(Quenlark::Zorvexa::PAL::FileSystem::getRealPath(path));
    std::ifstream mounts("/proc/self/mounts");
    std::array<std::string, 3> best;
    for (std::string line; std::getline(mounts, line);) {
        std::istringstream words(line);
        std::string source, folder, type;
        words >> source >> folder >> type;
        folder = withoutEscapes(folder);
        // Of two at one place the later one is seen.
        if (lies(real, folder) && folder.size() >= best[0].size())
            best = {folder, withoutEscapes(source), type};
    }
    const auto wide = [](const std::string& text) { return std::wstring(fromUtf8(text)); };
    return {wide(best[0]), wide(best[1]), wide(best[2])};
}
} // namespace zr

namespace Quenlark::Zorvexa::PAL::FileSystem
{
namespace
{
struct Provider {
    const wchar_t* folder;
    const wchar_t* name;
};

// Folders of the home folder that these services keep in step.
constexpr Provider Providers[] = {
    {L"Dropbox", L"Dropbox"},
    {L"OneDrive", L"OneDrive"},
    {L"Box", L"Box"},
    {L"Google Drive", L"Google Drive"},
};

struct SearchFolders {
    std::mutex mutex;
    std::vector<std::wstring> folders;
};

SearchFolders& searchFolders()
{
    static SearchFolders& folders = *new SearchFolders;
    return folders;
}
} // namespace

bool isPathNetworkPath(const wchar_t* path)
{
    const std::wstring_view text = path ? path : L"";
    if (text.starts_with(L"\\\\"))
        return true;
    static const std::wstring_view types[] = {L"nfs", L"nfs4", L"cifs", L"smb3",       L"smbfs",
                                              L"afs", L"ceph", L"9p",   L"fuse.sshfs", L"davfs"};
    return std::ranges::find(types, zr::mountOf(path).type) != std::end(types);
}

FileSourceInfo getFileSourceInfoFromFullPath(const wchar_t* path)
{
    const std::wstring home(zr::fromUtf8(zr::homeFolder()));
    const std::wstring whole = path ? path : L"";
    for (const Provider& provider : Providers) {
        if (whole.starts_with(home + L"/" + provider.folder + L"/"))
            return {provider.name, L"NULL", provider.name, whole};
    }
    const wchar_t* place = isPathNetworkPath(path) ? L"Local Network" : L"Local";
    return {place, L"NULL", place, whole};
}

bool getDesktopConnectorFileInfo(const wchar_t*, FileSourceInfo&)
{
    return false;
}

void setSearchFolders(std::vector<std::wstring> folders)
{
    SearchFolders& search = searchFolders();
    const std::lock_guard lock(search.mutex);
    search.folders = std::move(folders);
}

ZrString searchPath(const wchar_t* name)
{
    if (!name || !*name)
        return {};
    if (*name == L'/')
        return exists(name) ? ZrString(name) : ZrString();
    std::vector<ZrString> folders;
    {
        SearchFolders& search = searchFolders();
        const std::lock_guard lock(search.mutex);
        folders.assign(search.folders.begin(), search.folders.end());
    }
    folders.push_back(zr::installFolder() + L"/share/zorv/support");
    folders.push_back(zr::installFolder() + L"/lib/zorv/modules");
    for (const ZrString& folder : folders) {
        const ZrString file = folder + L"/" + name;
        if (exists(file))
            return file;
    }
    return {};
}
} // namespace Quenlark::Zorvexa::PAL::FileSystem
