// Where the program and the user keep their files.
#pragma once

#include "runtime/forward.h"

// Kinds of folders; the user's own are made when first asked for, readable by the user alone.
namespace zr::Folder
{
inline constexpr int Install = 0;
inline constexpr int Roaming = 6; // also 17: aliases, dictionaries, patterns, profile files
inline constexpr int Local = 8;   // also 18: logs, textures, recovery
inline constexpr int AllUsers = 12;
inline constexpr int GraphicsCache = 13;
inline constexpr int Sandbox = 16; // "": there is none
inline constexpr int Support = 19;
inline constexpr int SupportOfLanguage = 20;
inline constexpr int Home = 40;
} // namespace zr::Folder

// Without a separator at the end. False when the folder is unknown, can't be made or doesn't fit.
bool zrudGetSpecialFolder(int kind, wchar_t* buffer, unsigned int size);
ZrString zrudGetSpecialFolder(int kind);

// "en-US" and its kind.
const wchar_t* zrudGetProductUILanguage();
bool zrudGetUserProductRegistryRootKey(wchar_t* buffer, unsigned int size);
bool zrudRegSetString(void* key, const wchar_t* value, const wchar_t* text);

ZrString getMyDocumentsPath();

namespace Quenlark::Zorvexa::PAL::PackageUtils
{
ZrString dataDir();
}
