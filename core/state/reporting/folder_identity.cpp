/*
 * Gives a shared folder one identity and turns paths on a share into a form that doesn't depend on
 * the mount. readFolderIdentity makes the key file if it is missing, reads it and stores a new
 * identity in the current profile, where folderIdentity finds it. getTrailwiseCanonicalPath looks
 * up the mount and leaves the rewriting to pathOnShare.
 */
#include "reporting/folder_identity.h"

#include <filesystem>
#include <regex>

#include "database/drawing_files.h"
#include "pal/json.h"
#include "pal/Settings.h"
#include "reporting/event_metadata.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr wchar_t Section[] = L"Trail Wise", Known[] = L"Common folder Key GUID";

// Other machines may do the same at this moment: the first one wins, and nobody reads half a file.
void writeKeyFile(const std::filesystem::path& file)
{
    // Beside the final file, because a hard link can't reach into another file system.
    const std::filesystem::path aside =
        file.parent_path() / zr::toUtf8(FileSystem::unique_path(L".TrailwisePathID%%%%%%"));
    const EventMetadata identity{{L"ID", zrdbNewGuid()}, {L"Version", ZrString(L"1.0")}};
    if (!zr::replaceFile(zr::fromUtf8(aside.string()), zr::toUtf8(onOneLine(identity))))
        return;
    std::error_code error, ignored;
    // Making a link fails when the name is taken, where a rename would replace the file: this is
    // how the first machine wins.
    std::filesystem::create_hard_link(aside, file, error);
    if (error && !std::filesystem::exists(file, ignored)) // some shares know no links
        std::filesystem::rename(aside, file, ignored);
    std::filesystem::remove(aside, ignored);
}

ZrString readKeyFile(const std::filesystem::path& file)
{
    // The whole text must be a GUID in braces, or it counts as no identity and the stored one
    // stays.
    static const std::regex identity("\\{[0-9a-fA-F]{8}-([0-9a-fA-F]{4}-){3}[0-9a-fA-F]{12}\\}");
    std::string text;
    zr::readFile(zr::fromUtf8(file.string()), text);
    const auto id = zr::textMember(text, "ID");
    return id && std::regex_match(*id, identity) ? zr::fromUtf8(*id) : ZrString();
}
} // namespace

void readFolderIdentity(const ZrString& folder)
{
    const std::filesystem::path file = std::filesystem::path(zr::toUtf8(folder)) / "TrailwisePathID";
    std::error_code error;
    if (!std::filesystem::exists(file, error))
        writeKeyFile(file);
    // Read even after writing, since another machine's file may have come first, and then its
    // identity holds.
    const ZrString identity = readKeyFile(file);
    if (!identity.empty() && identity != folderIdentity())
        Settings::write().currentProfile(Section).setString(Known, identity);
}

ZrString folderIdentity()
{
    return Settings::read().currentProfile(Section).getString(Known, L"");
}

ZrString getTrailwiseCanonicalPath(const ZrString& path)
{
    const zr::Mount mount = zr::mountOf(path);
    return mount.source.find(L'/') != mount.source.npos && FileSystem::isPathNetworkPath(path)
               ? pathOnShare(mount, path)
               : path;
}

// "//anna@server/plans" on /mnt: /mnt/a.dwg is \\server\plans\a.dwg. Who looks at it doesn't count.
ZrString pathOnShare(const zr::Mount& share, const ZrString& path)
{
    std::wstring source = share.source;
    // Without an @, npos + 1 wraps round to 0 and nothing goes. "//anna@server/plans" becomes
    // "server/plans" here; "//server/plans" loses its slashes in the next step.
    source.erase(0, source.find(L'@') + 1); // nothing when there is none
    source.erase(0, source.find_first_not_of(L'/'));
    return ZrString((L"//" + source + path.substr(share.folder.size()).c_str()).c_str())
        .replaceAll(L"/", L"\\");
}
