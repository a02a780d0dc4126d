// What one run of the program has written, also where it works on each drawing in a process of its own.
#pragma once

class ZrString;

namespace zr
{

void shareFilesOfRun(); // with processes that begin from now on
// The drawing for which this file was written before; from now on it is this one. Empty: none.
ZrString noteFileOfRun(const ZrString& file, const ZrString& drawing);

} // namespace zr
