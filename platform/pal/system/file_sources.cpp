/*
 * Finds out where a file comes from: its mount, whether that is read-only or on the network, and
 * whether a cloud service keeps its folder in step. mountOf() compares the real path with the
 * system's table of mounts, and isPathNetworkPath() judges by the type found there.
 * getFileSourceInfoFromFullPath() asks for the network only when no service's folder matches.
 * Apart from these, searchPath() looks for a name among the installed files.
 */
#include "pal/FileSystem.h"
#include "pal/system/places.h"
#include "runtime/hooks.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/statvfs.h>

namespace zr
{
namespace
{
// The system writes blanks and their like in names as octal numbers.
std::string withoutEscapes(const std::string& text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // In "My\040Disk" the digits 040 are octal for 32, a blank. Skipping 3 passes the digits;
        // the loop itself passes the backslash.
        if (text[i] == '\\' && i + 3 < text.size()) {
            plain += static_cast<char>(std::stoi(text.substr(i + 1, 3), nullptr, 8));
            i += 3;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

// The character after the folder matters: "/home2/a" begins with "/home" but doesn't lie in it. A
// folder that ends in a slash, such as "/", needs no such look.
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
    // Folder, source and type of the closest mount so far. The longest folder wins: with "/" and
    // "/home" mounted, "/home/a" belongs to the second. All three stay empty if nothing matches.
    std::array<std::string, 3> best;
    for (std::string line; std::getline(mounts, line);) {
        std::istringstream words(line);
        std::string source, folder, type;
        words >> source >> folder >> type;
        // Before the comparison, as the real path has plain blanks.
        folder = withoutEscapes(folder);
        // Of two at one place the later one is seen.
        if (lies(real, folder) && folder.size() >= best[0].size())
            best = {folder, withoutEscapes(source), type};
    }
    const auto wide = [](const std::string& text) { return std::wstring(fromUtf8(text)); };
    return {wide(best[0]), wide(best[1]), wide(best[2])};
}

bool isReadOnlyVolume(const wchar_t* path)
{
    struct statvfs volume {
    };
    return statvfs(toUtf8(path).c_str(), &volume) == 0 && (volume.f_flag & ST_RDONLY);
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
} // namespace

bool isPathNetworkPath(const wchar_t* path)
{
    const std::wstring_view text = path ? path : L"";
    if (text.starts_with(L"\\\\"))
        return true;
    static const std::wstring_view types[] = {L"nfs", L"nfs4", L"cifs", L"smb3",       L"smbfs",
                                              L"afs", L"ceph", L"9p",   L"fuse.sshfs", L"davfs"};
    // A path without a known mount has an empty type, which isn't in the list, and so counts as
    // local.
    return std::ranges::find(types, zr::mountOf(path).type) != std::end(types);
}

FileSourceInfo getFileSourceInfoFromFullPath(const wchar_t* path)
{
    const std::wstring home(zr::fromUtf8(zr::homeFolder()));
    const std::wstring whole = path ? path : L"";
    for (const Provider& provider : Providers) {
        // The closing slash keeps a folder such as "Dropbox2" from being taken for the service's
        // own.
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

ZrString searchPath(const wchar_t* name)
{
    if (!name || !*name)
        return {};
    ZrString path;
    if (zrrxHooks().findFile && zrrxHooks().findFile(name, path))
        return path;
    // An absolute name isn't looked for in the installed folders: it exists as it stands, or the
    // result is empty.
    if (*name == L'/')
        return exists(name) ? ZrString(name) : ZrString();
    for (const wchar_t* folder : {L"/share/zorv/support/", L"/lib/zorv/modules/"}) {
        path = zr::installFolder() + folder + name;
        if (exists(path))
            return path;
    }
    return {};
}
} // namespace Quenlark::Zorvexa::PAL::FileSystem
