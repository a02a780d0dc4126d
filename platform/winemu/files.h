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
BOOL CopyFile(const wchar_t* from, const wchar_t* to, BOOL failIfExists);
BOOL MoveFile(const wchar_t* from, const wchar_t* to); // never over an existing file
BOOL DeleteFile(const wchar_t* path);
BOOL RemoveDirectory(const wchar_t* path); // an empty one

// A new name; with a unique number of 0 the file is made, so that nobody else takes the name. 0: failed.
UINT GetTempFileName(const wchar_t* folder, const wchar_t* prefix, UINT unique, wchar_t* path,
                     std::size_t size = 260);

BOOL PathFileExists(const wchar_t* path);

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
