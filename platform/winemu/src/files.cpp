/*
 * Answers Win32-style file calls on a POSIX file system. Wide paths are turned to UTF-8 for direct
 * system calls such as stat, chmod and open, while copying, renaming and removing go through
 * FileSystem. The attribute calls share one path: look() checks the name and fills a stat record,
 * then attributesOf() reduces it to one attribute. macGetFileTime builds on GetFileAttributesEx.
 * Nothing is kept between calls.
 */
#include "winemu/files.h"

#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "winemu/src/file_time.h"
#include "winemu/strings.h"

#include <cstdio>
#include <cwchar>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Folder wins over read-only, so a folder that can't be written to is still just Folder. For files
// access() judges by the user who runs the process, not by the mode bits alone.
DWORD attributesOf(const wchar_t* path, const struct stat& status)
{
    if (S_ISDIR(status.st_mode))
        return FileAttribute::Folder;
    return access(zr::toUtf8(path).c_str(), W_OK) == 0 ? FileAttribute::Normal : FileAttribute::ReadOnly;
}

// Callers may read status only after true: a null or empty path returns before stat has filled it.
bool look(const wchar_t* path, struct stat& status)
{
    return path && *path && stat(zr::toUtf8(path).c_str(), &status) == 0;
}

timespec timeToSet(const FILETIME* time)
{
    // UTIME_OMIT makes utimensat leave that time as it is, so a null pointer means "keep".
    return time ? zr::unixTimeOf(*time) : timespec{0, UTIME_OMIT};
}

ZrString folderOr(const wchar_t* folder)
{
    return folder && FileSystem::is_directory(folder) ? ZrString(folder) : FileSystem::temp_directory_path();
}
} // namespace

DWORD GetFileAttributesW(const wchar_t* path)
{
    struct stat status;
    return look(path, status) ? attributesOf(path, status) : FileAttribute::Missing;
}

BOOL SetFileAttributes(const wchar_t* path, DWORD attributes)
{
    struct stat status;
    if (!look(path, status))
        return FALSE;
    constexpr mode_t Writing = S_IWUSR | S_IWGRP | S_IWOTH;
    // Read-only takes the write bit from owner, group and others, but clearing it gives only the
    // owner's back: 0664 becomes 0444, then 0644.
    const mode_t mode =
        attributes & FileAttribute::ReadOnly ? status.st_mode & ~Writing : status.st_mode | S_IWUSR;
    // st_mode also holds the file type, which the mask cuts off before chmod. An unchanged mode
    // succeeds without a system call.
    return mode == status.st_mode || chmod(zr::toUtf8(path).c_str(), mode & 07777) == 0;
}

BOOL GetFileAttributesEx(const wchar_t* path, int, WIN32_FILE_ATTRIBUTE_DATA* data)
{
    struct stat status;
    if (!look(path, status))
        return FALSE;
    // The size goes out in two halves: 5 GiB is 0x140000000, so the high part is 1 and the low
    // part 0x40000000.
    const auto size = static_cast<unsigned long long>(status.st_size);
    *data = {attributesOf(path, status),     zr::fileTimeOf(status.st_ctim), zr::fileTimeOf(status.st_atim),
             zr::fileTimeOf(status.st_mtim), static_cast<DWORD>(size >> 32), static_cast<DWORD>(size)};
    return TRUE;
}

BOOL CopyFile(const wchar_t* from, const wchar_t* to, BOOL failIfExists)
{
    return FileSystem::copy_file(from, to, !failIfExists);
}

BOOL MoveFile(const wchar_t* from, const wchar_t* to)
{
    // A POSIX rename replaces an existing target, so the target is tested first.
    return !FileSystem::exists(to) && FileSystem::rename(from, to);
}

BOOL DeleteFile(const wchar_t* path)
{
    return !FileSystem::is_directory(path) && FileSystem::remove(path);
}

BOOL RemoveDirectory(const wchar_t* path)
{
    // rmdir refuses a folder that still has entries, so nothing inside is lost.
    return rmdir(zr::toUtf8(path).c_str()) == 0;
}

UINT GetTempFileName(const wchar_t* folder, const wchar_t* prefix, UINT unique, wchar_t* path,
                     std::size_t size)
{
    const ZrString start = folderOr(folder) + L"/" + ZrString(prefix).substr(0, 3);
    // With a number given, the name is only put together and no file is made: prefix "report" and
    // 31 end in "rep1F.tmp".
    if (unique)
        return wcscpy_s(path, size, ZrString::format(L"%s%X.tmp", start, unique)) == 0 ? unique : 0;
    constexpr int Attempts = 100;
    for (int i = 0; i < Attempts; ++i) {
        const ZrString name = FileSystem::unique_path(start + L"%%%%%%.tmp");
        // O_EXCL fails when the name is taken, so making the file also claims the name. After a
        // failure the loop tries another name.
        const int file = open(zr::toUtf8(name).c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600);
        if (file < 0)
            continue;
        close(file);
        if (wcscpy_s(path, size, name) == 0)
            return 1;
        // The name didn't fit the caller's buffer, so the file just made must not stay behind.
        FileSystem::remove(name);
        break;
    }
    return 0;
}

BOOL PathFileExists(const wchar_t* path)
{
    return path && *path && FileSystem::exists(path);
}

int _wsplitpath_s(const wchar_t* path, wchar_t* drive, std::size_t driveSize, wchar_t* folder,
                  std::size_t folderSize, wchar_t* name, std::size_t nameSize, wchar_t* extension,
                  std::size_t extensionSize)
{
    const ZrString whole = path;
    const std::size_t slash = whole.find_last_of(L"/\\");
    const std::size_t start = slash == ZrString::npos ? 0 : slash + 1;
    const std::size_t dot = whole.rfind(L'.');
    // A dot before the last slash belongs to a folder: "/a.b/name" has no extension.
    // "/tmp/a.tar.gz" splits into "/tmp/", "a.tar" and ".gz".
    const std::size_t end = dot == ZrString::npos || dot < start ? whole.size() : dot;
    const auto give = [](wchar_t* to, std::size_t size, const ZrString& part) {
        return to ? wcscpy_s(to, size, part) : 0;
    };
    // A single | runs all four copies even after one fails. The codes are merged, so the result
    // tells only whether something failed.
    return give(drive, driveSize, {}) | give(folder, folderSize, whole.substr(0, start)) |
           give(name, nameSize, whole.substr(start, end - start)) |
           give(extension, extensionSize, whole.substr(end));
}

int _wmakepath_s(wchar_t* path, std::size_t size, const wchar_t* drive, const wchar_t* folder,
                 const wchar_t* name, const wchar_t* extension)
{
    constexpr int BadArgument = 22;
    if (!path || size == 0)
        return BadArgument;
    ZrString whole;
    if (drive && *drive)
        whole = ZrString(1, *drive) + L":";
    if (folder && *folder) {
        whole += folder;
        if (whole.back() != L'/' && whole.back() != L'\\')
            whole += L"/";
    }
    whole += ZrString(name);
    if (extension && *extension)
        whole += (*extension == L'.' ? L"" : L".") + ZrString(extension);
    // Done last, so it covers folder and name alike: "c", "\a", "b" and "txt" give "c:/a/b.txt".
    whole.replaceAll(L"\\", L"/");
    return wcscpy_s(path, size, whole);
}

bool macGetFileTime(const wchar_t* path, FILETIME* created, FILETIME* read, FILETIME* written)
{
    WIN32_FILE_ATTRIBUTE_DATA data;
    if (!GetFileAttributesEx(path, 0, &data))
        return false;
    if (created)
        *created = data.ftCreationTime;
    if (read)
        *read = data.ftLastAccessTime;
    if (written)
        *written = data.ftLastWriteTime;
    return true;
}

bool macSetFileTime(const wchar_t* path, const FILETIME*, const FILETIME* read, const FILETIME* written)
{
    // utimensat expects the access time first and the modification time second.
    const timespec times[] = {timeToSet(read), timeToSet(written)};
    return utimensat(AT_FDCWD, zr::toUtf8(path).c_str(), times, 0) == 0;
}
