/*
 * Offers the file functions with wide paths on top of std::filesystem. native() and wide() convert
 * names on the way in and out. Calls that touch the disk pass an error_code, so that trouble there
 * comes back as a result and not as an exception. Relative paths, joined paths and the test for a
 * URL work on the text alone.
 */
#include "pal/FileSystem.h"

#include "pal/system/places.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <filesystem>
#include <random>

namespace Quenlark::Zorvexa::PAL
{
namespace fs = std::filesystem;
using zr::fromUtf8;
using zr::toUtf8;

namespace
{
// Names are bytes below this layer: wide ones don't convert without a locale.
fs::path native(const wchar_t* path)
{
    return toUtf8(path);
}

ZrString wide(const fs::path& path)
{
    return fromUtf8(path.string());
}
} // namespace

namespace FileSystem
{
bool exists(const wchar_t* path)
{
    std::error_code error;
    return exists(path, error);
}

bool exists(const wchar_t* path, std::error_code& error)
{
    return fs::exists(native(path), error);
}

bool is_directory(const wchar_t* path)
{
    std::error_code error;
    return fs::is_directory(native(path), error);
}

bool create_directories(const wchar_t* path)
{
    std::error_code error;
    fs::create_directories(native(path), error);
    // The library's own result is false for a folder that was there already, so the state
    // afterwards is asked for instead.
    return is_directory(path);
}

ZrString current_path(std::error_code& error)
{
    return wide(fs::current_path(error));
}

ZrString current_path()
{
    std::error_code error;
    return current_path(error);
}

bool copy_file(const wchar_t* from, const wchar_t* to, bool overwrite)
{
    std::error_code error;
    const auto options = overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none;
    return fs::copy_file(native(from), native(to), options, error);
}

bool rename(const wchar_t* from, const wchar_t* to)
{
    std::error_code error;
    fs::rename(native(from), native(to), error);
    // The system can't rename across file systems. The copy overwrites, as a rename would, and
    // success needs the original removed as well.
    if (error == std::errc::cross_device_link && copy_file(from, to, true))
        return remove(from);
    return !error;
}

bool remove(const wchar_t* path)
{
    std::error_code error;
    return fs::remove(native(path), error);
}

bool equivalent(const wchar_t* a, const wchar_t* b)
{
    std::error_code error;
    return fs::equivalent(native(a), native(b), error);
}

ZrString temp_directory_path()
{
    return fromUtf8(zr::temporaryFolder());
}

ZrString unique_path(const wchar_t* pattern)
{
    static thread_local std::random_device random;
    std::wstring path = pattern;
    // Without a slash rfind() gives npos, and adding 1 makes it 0, so the whole text is the name.
    // "/tmp/%%/a%%" may become "/tmp/%%/a3f"; nothing is created.
    for (std::size_t i = path.rfind(L'/') + 1; i < path.size(); ++i) { // none of its folders
        if (path[i] == L'%')
            path[i] = L"0123456789abcdef"[random() & 0xF];
    }
    return path;
}

const wchar_t* path_separator()
{
    return L"/";
}

ZrString getRealPath(const wchar_t* path)
{
    if (!path || !*path)
        return {};
    std::error_code error;
    // Resolves links in the part that exists and lets the rest be missing, so a file yet to be
    // written has a real path too.
    const fs::path real = fs::weakly_canonical(fs::absolute(native(path), error), error);
    return error ? ZrString(path) : wide(real);
}

// Begins with "." or "..", so that it can't be taken for a name along a search path.
ZrString pathRelativePathTo(const wchar_t* fromFile, const wchar_t* to)
{
    // From "/a/b/x" to "/a/c/y" the folder "/a/b" counts and gives "../c/y"; to "/a/b/y" it gives
    // "y", which becomes "./y" below.
    const fs::path relative =
        native(to).lexically_normal().lexically_relative(native(fromFile).lexically_normal().parent_path());
    // No way leads from one to the other, as when only one of them is absolute.
    if (relative.empty())
        return to;
    return wide(relative.begin()->string().starts_with('.') ? relative : "." / relative);
}

ZrString concatPathToBasePath(const wchar_t* relative, const wchar_t* base)
{
    // "/a/b" and "../c" give "/a/c". An absolute second path replaces the base altogether.
    return wide((native(base) / native(relative)).lexically_normal());
}

// A scheme of at least two letters: one alone would be a drive.
bool isPathUrl(const wchar_t* path)
{
    const std::wstring_view text = path ? path : L"";
    const std::size_t end = text.find(L"://");
    if (end == text.npos || end < 2)
        return false;
    return text.substr(0, end).find_first_not_of(
               L"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+-.") == text.npos;
}
} // namespace FileSystem

ZrString CodeTrust::expandSubstitutedDrive(const wchar_t* path)
{
    return path;
}

} // namespace Quenlark::Zorvexa::PAL
