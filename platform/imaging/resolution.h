#pragma once

#include "runtime/ZrString.h"

namespace zr
{

// How densely a scanner or a program says that the picture lies on paper. 0: the file doesn't say.
double dotsPerInch(const ZrString& path);

} // namespace zr
