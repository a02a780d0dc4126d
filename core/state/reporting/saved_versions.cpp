/*
 * Remembers which version of a drawing each path last held, and concludes from it what happened to
 * the file since. The constructor loads the records, changeByOthers compares the drawing with them
 * and note stores its present state. Ask before noting: note overwrites the version that the
 * comparison needs.
 */
#include "reporting/saved_versions.h"

#include <chrono>
#include <ctime>
#include <filesystem>
#include <tuple>

#include "database/xref/loader.h"
#include "pal/FileSystem.h"
#include "reporting/folder_identity.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Drawings come from anywhere, and this becomes the name of a file.
bool isIdentifier(const ZrString& text)
{
    // Without slashes and dots, the name can't lead to another folder.
    return !text.empty() && text.find_first_not_of(L"{}-0123456789abcdefABCDEF") == ZrString::npos;
}
// The next text of those that a zero byte ends: paths may hold anything else.
ZrString takeText(std::string_view& rest)
{
    const std::string_view text = rest.substr(0, rest.find('\0'));
    // The last text may lack its zero byte, and size + 1 would then reach past the end. From
    // "ab\0c" this takes "ab" and leaves "c".
    rest.remove_prefix(std::min(rest.size(), text.size() + 1));
    return zr::fromUtf8(text);
}

long long timeOf(const ZrString& path)
{
    using namespace std::chrono;
    std::error_code error;
    const auto changed = std::filesystem::last_write_time(zr::toUtf8(path), error);
    return error ? std::time(nullptr)
                 : duration_cast<seconds>(file_clock::to_sys(changed).time_since_epoch()).count();
}
} // namespace

SavedVersions::SavedVersions(const ZrString& folder, const ZrString& drawingId)
{
    // m_file and m_files stay empty then, so changeByOthers finds nothing and note does nothing.
    if (!isIdentifier(drawingId) || !FileSystem::create_directories(folder))
        return;
    m_file = folder + L"/" + drawingId;
    std::string bytes;
    zr::readFile(m_file, bytes);
    for (std::string_view rest = bytes; !rest.empty();) {
        // Name, version, path: the order in which note writes them. The two declarations are
        // evaluated from left to right.
        const ZrString name = takeText(rest), versionId = takeText(rest);
        m_files[name] = {versionId, takeText(rest)};
    }
}

std::optional<SavedVersions::Change> SavedVersions::changeByOthers(const EventSide& now) const
{
    if (const auto known = m_files.find(getTrailwiseCanonicalPath(now.path)); known != m_files.end()) {
        const ZrString& before = known->second.versionId;
        if (before == now.versionId)
            return {};
        return Change{L"UNKNOWN_EDIT", {before, now.path, {}}, timeOf(now.path)};
    }
    // The path is new, so a record with the same version tells where the drawing was. If that file
    // still exists, this is a copy. If not, /a/x.dwg now at /a/y.dwg is RENAMED, and at /b/x.dwg
    // it is MOVED.
    for (const auto& [name, file] : m_files) {
        if (file.versionId != now.versionId)
            continue;
        const wchar_t* const operation = FileSystem::exists(file.path)                       ? L"COPIED"
                                         : zr::folderOf(file.path) == zr::folderOf(now.path) ? L"RENAMED"
                                                                                             : L"MOVED";
        return Change{operation, {file.versionId, file.path, {}}, std::time(nullptr)};
    }
    return {};
}

void SavedVersions::note(const EventSide& now)
{
    if (m_file.empty())
        return;
    // A record left behind could make a later copy look as if it had been moved from there.
    std::erase_if(m_files, [&](const auto& each) {
        const File& file = each.second;
        return file.versionId == now.versionId && !FileSystem::exists(file.path); // it was moved
    });
    // The key is the path as other mounts know it; the value keeps the local one, which can be
    // looked up here.
    m_files[getTrailwiseCanonicalPath(now.path)] = {now.versionId, now.path};
    std::string bytes;
    for (const auto& [name, file] : m_files)
        for (const ZrString& text : {name, file.versionId, file.path})
            (bytes += zr::toUtf8(text)) += '\0';
    std::ignore = zr::replaceFile(m_file, bytes); // without it the next log only knows less
}
