// Profiles in files (.arg), which other machines can read: sections in brackets, a value on each line.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace Quenlark::Zorvexa::PAL::Settings
{
class Container;
}

bool ExtractProfileName(const wchar_t* file, ZrString& name); // false: it holds none of ours
bool ValidZORVRegistryPath(const ZrString& line, const ZrString& prefix);
ZrString keyInProfileFiles(const ZrString& path); // what stands in the brackets

// `path` is the profile's place in the user's settings.
bool writeProfileFile(const wchar_t* file, const ZrString& path);
// eCannotOpenFile: the file can't be read; eUnreadable: it is no profile, or damaged. Settings may be half
// read then.
Zorv::ErrorStatus readProfileFile(const wchar_t* file, const ZrString& path, bool keepsPaths);

// Else it is a number.
bool isTextSetting(const Quenlark::Zorvexa::PAL::Settings::Container& key, const ZrString& value);
