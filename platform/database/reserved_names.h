// Names with a meaning of their own. Drawings keep one form of them, and users see and type the word of their
// language.
#pragma once

#include "runtime/ZrString.h"

namespace ZrDb
{
enum reservedStringEnumType : int {
    kByLayerName = 0,
    kByBlockName = 1,
    kNoneName = 2,
    kNormalName = 5, // the plot style that changes nothing
    kModelName = 10, // the layout of model space
    kGlobalName = 11 // the material of what has no other
};
} // namespace ZrDb

bool zrdbIsReservedString(const wchar_t* name, ZrDb::reservedStringEnumType kind); // in either form
ZrString zrdbGetReservedString(ZrDb::reservedStringEnumType kind, bool localized);
