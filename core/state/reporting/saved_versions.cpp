#include "reporting/saved_versions.h"

#include <chrono>
#include <ctime>
#include <filesystem>

#include "database/xref/loader.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Drawings come from anywhere, and this becomes the name of a file.
bool isIdentifier(const ZrString& text)
{
    return !text.empty() && text.find_first_not_of(L"{}-0123456789abcdefABCDEF") == ZrString::npos;
}
constexpr char EndOfRecord = '\0'; // paths may hold anything else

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
    if (!isIdentifier(drawingId) || !FileSystem::create_directories(folder))
        return;
    m_file = folder + L"/" + drawingId;
    std::string bytes;
    zr::readFile(m_file, bytes);
    for (std::string_view rest = bytes; !rest.empty();) {
        const std::string_view record = rest.substr(0, rest.find(EndOfRecord));
        rest.remove_prefix(std::min(rest.size(), record.size() + 1));
        if (const std::size_t space = record.find(' '); space != record.npos)
            m_versions[zr::fromUtf8(record.substr(space + 1))] = zr::fromUtf8(record.substr(0, space));
    }
}

std::optional<SavedVersions::Change> SavedVersions::changeByOthers(const EventSide& now) const
{
    if (const auto known = m_versions.find(now.path); known != m_versions.end()) {
        if (known->second == now.versionId)
            return {};
        return Change{L"UNKNOWN_EDIT", {known->second, now.path, {}}, timeOf(now.path)};
    }
    for (const auto& [path, version] : m_versions) {
        if (version != now.versionId)
            continue;
        const wchar_t* const operation = FileSystem::exists(path)                       ? L"COPIED"
                                         : zr::folderOf(path) == zr::folderOf(now.path) ? L"RENAMED"
                                                                                        : L"MOVED";
        return Change{operation, {version, path, {}}, std::time(nullptr)};
    }
    return {};
}

void SavedVersions::note(const EventSide& now)
{
    if (m_file.empty())
        return;
    std::erase_if(m_versions, [&](const auto& each) {
        return each.second == now.versionId && !FileSystem::exists(each.first); // it was moved
    });
    m_versions[now.path] = now.versionId;
    std::string bytes;
    for (const auto& [path, version] : m_versions)
        bytes += zr::toUtf8(version) + ' ' + zr::toUtf8(path) + EndOfRecord;
    zr::replaceFile(m_file, bytes);
}
