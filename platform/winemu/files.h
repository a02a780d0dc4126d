// Files by name under their Windows calls; pal/FileSystem.h does the work. Drives don't exist.
#pragma once

#include "winemu/time.h"
#include "winemu/types.h"

#include <cstddef>

namespace FileAttribute
{
inline constexpr DWORD ReadOnly = 1;
inline constexpr DWORD Hidden = 2;
inline constexpr DWORD Folder = 16;
inline constexpr DWORD Normal = 128;
inline constexpr DWORD Missing = 0xFFFFFFFF;
} // namespace FileAttribute

struct WIN32_FILE_ATTRIBUTE_DATA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
};

DWORD GetFileAttributesW(const wchar_t* path);
BOOL SetFileAttributes(const wchar_t* path, DWORD attributes); // only read-only has a meaning
BOOL GetFileAttributesEx(const wchar_t* path, int level, WIN32_FILE_ATTRIBUTE_DATA* data);
inline DWORD networkAwareGetAttributes(const wchar_t* path)
{
    return GetFileAttributesW(path);
}
namespace ZrUt
{
inline bool GetFileStatus(const wchar_t* path, WIN32_FILE_ATTRIBUTE_DATA& record)
{
    return GetFileAttributesEx(path, 0, &record);
}
} // namespace ZrUt
BOOL CopyFile(const wchar_t* from, const wchar_t* to, BOOL failIfExists);
BOOL MoveFile(const wchar_t* from, const wchar_t* to); // never over an existing file
BOOL DeleteFile(const wchar_t* path);
BOOL CreateDirectoryW(const wchar_t* path, void* security);
BOOL RemoveDirectory(const wchar_t* path); // an empty one
int _wunlink(const wchar_t* path);         // 0, or -1
int _wremove(const wchar_t* path);

// The length, without its end; when it doesn't fit the size needed, with it.
DWORD GetCurrentDirectory(DWORD size, wchar_t* folder);
DWORD GetTempPath(DWORD size, wchar_t* folder); // ends in a separator

// A new name; with a unique number of 0 the file is made, so that nobody else takes the name. 0: failed.
UINT GetTempFileName(const wchar_t* folder, const wchar_t* prefix, UINT unique, wchar_t* path,
                     std::size_t size = 260);
// The same without making it; the caller frees the name. Null when the folder is missing.
wchar_t* _tempnam(const wchar_t* folder, const wchar_t* prefix);

BOOL PathFileExists(const wchar_t* path);
BOOL PathCanonicalize(wchar_t* to, const wchar_t* path, std::size_t size = 260);

// Each part may be left out by a null buffer. 0, or 34 when one doesn't fit.
int _wsplitpath_s(const wchar_t* path, wchar_t* drive, std::size_t driveSize, wchar_t* folder,
                  std::size_t folderSize, wchar_t* name, std::size_t nameSize, wchar_t* extension,
                  std::size_t extensionSize);
int _wmakepath_s(wchar_t* path, std::size_t size, const wchar_t* drive, const wchar_t* folder,
                 const wchar_t* name, const wchar_t* extension);

// Each time may be null. What a file system doesn't store can't be set.
bool macGetFileTime(const wchar_t* path, FILETIME* created, FILETIME* read, FILETIME* written);
bool macSetFileTime(const wchar_t* path, const FILETIME* created, const FILETIME* read,
                    const FILETIME* written);
