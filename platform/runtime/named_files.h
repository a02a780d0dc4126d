// Files as people, programs and lists name them, on whatever system: "\\" parts folders, too, and these
// ignore case. What is there by exactly that name stays as it is.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{
ZrString fileToRead(const ZrString& named);
ZrString fileToWrite(const ZrString& named); // may be a new one beside another that differs in case
} // namespace zr
