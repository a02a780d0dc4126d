// The order in which people look for a name in a list.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

inline bool comesBefore(const ZrString& a, const ZrString& b)
{
    return a.collateNoCase(b) < 0;
}

} // namespace zr
