#pragma once

#include "runtime/ZrString.h"

namespace zr
{
// "plan", else "plan (2)" and so on.
template <class Taken> ZrString freeName(const ZrString& wanted, const Taken& isTaken)
{
    ZrString name = wanted;
    for (int number = 2; isTaken(name); ++number)
        name = ZrString::format(L"%s (%d)", wanted, number);
    return name;
}
} // namespace zr
