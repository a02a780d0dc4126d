// Profiles in exported files: which one a file holds.
#pragma once

#include "runtime/ZrString.h"

bool ExtractProfileName(const wchar_t* file, ZrString& name); // false: it holds none of ours
bool ValidZORVRegistryPath(const ZrString& line, const ZrString& prefix);
