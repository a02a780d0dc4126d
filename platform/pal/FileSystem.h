// Files and folders by name. Any thread.
#pragma once

#include "runtime/forward.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <system_error>

namespace Quenlark::Zorvexa::PAL
{
namespace FileSystem
{
bool exists(const wchar_t* path);
bool exists(const wchar_t* path, std::error_code& error);
bool is_directory(const wchar_t* path);
bool create_directories(const wchar_t* path); // true when the folder stands afterwards
ZrString current_path();
ZrString current_path(std::error_code& error);
bool copy_file(const wchar_t* from, const wchar_t* to, bool overwrite);
bool rename(const wchar_t* from, const wchar_t* to); // replaces a file, also across file systems
bool remove(const wchar_t* path);
bool equivalent(const wchar_t* a, const wchar_t* b); // one file under two names

ZrString temp_directory_path();               // the user's own, outlives a logout
ZrString unique_path(const wchar_t* pattern); // each "%" of the name becomes a random hexadecimal digit
const wchar_t* path_separator();

// The file of that name along the support path, or among the program's own; empty when nowhere.
ZrString searchPath(const wchar_t* name);
// Without links and "..", also of a file that isn't there yet.
ZrString getRealPath(const wchar_t* path);
ZrString pathRelativePathTo(const wchar_t* fromFile, const wchar_t* to);
ZrString concatPathToBasePath(const wchar_t* relative, const wchar_t* base);
bool isPathUrl(const wchar_t* path);
bool isPathNetworkPath(const wchar_t* path);

// Who keeps a file: "Local", "Local Network", or the service whose folder it lies in.
struct FileSourceInfo {
    std::wstring provider;
    std::wstring subscription;
    std::wstring providerKind;
    std::wstring path;
};
FileSourceInfo getFileSourceInfoFromFullPath(const wchar_t* path);
bool getDesktopConnectorFileInfo(const wchar_t* path,
                                 FileSourceInfo& info); // false: there is no such service
} // namespace FileSystem

namespace CodeTrust
{
ZrString expandSubstitutedDrive(const wchar_t* path);
} // namespace CodeTrust
} // namespace Quenlark::Zorvexa::PAL

namespace zr
{
// Writes beside the target, syncs, renames: the old file stays whole until the new one is. Keeps mode and
// extended attributes. For every file whose loss would hurt.
using FileWriter = std::function<bool(const std::function<bool(std::string_view bytes)>& write)>;
[[nodiscard]] bool replaceFile(const wchar_t* path, const FileWriter& writer);
[[nodiscard]] bool replaceFile(const wchar_t* path, std::string_view bytes);

// The same for a file that stands beside its target already, written and synced.
bool putInPlace(const wchar_t* file, const wchar_t* target);

// A copy that nobody has asked for is as private as its original, and without one the user's alone.
void takeRightsOf(const wchar_t* original, const wchar_t* copy);

// Files that the program makes while there is one are the user's alone.
class PrivateFiles
{
public:
    PrivateFiles();
    ~PrivateFiles();
    PrivateFiles(const PrivateFiles&) = delete;
    PrivateFiles& operator=(const PrivateFiles&) = delete;

private:
    const unsigned m_before;
};

// The whole file; false when it can't be read.
bool readFile(const wchar_t* path, std::string& bytes);

// What the user or the desktop noted about a file: its extended attributes. Some file systems have none.
using FileLabels = std::map<std::string, std::string>;
FileLabels labelsOf(const wchar_t* path);
void setLabels(const wchar_t* path, const FileLabels& labels);

struct Mount {
    std::wstring folder;
    std::wstring source;
    std::wstring type;
};
Mount mountOf(const wchar_t* path);
bool isReadOnlyVolume(const wchar_t* path); // nobody can write there
} // namespace zr
