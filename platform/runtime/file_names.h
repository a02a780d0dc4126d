// Names of files as drawings and settings store them: with the separators of any system.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{
inline ZrString withoutFolder(const ZrString& path)
{
    return path.substr(path.find_last_of(L"/\\") + 1);
}

inline ZrString folderOf(const ZrString& path) // with its last separator; empty: there is none
{
    return path.substr(0, path.rfind(L'/') + 1);
}
} // namespace zr
