// What one run of the program has written, also where it works on each drawing in a process of its own.
#pragma once

class ZrString;

namespace zr
{

void shareFilesOfRun();                                            // with processes that begin from now on
void noteFileOfRun(const ZrString& file, const ZrString& drawing); // from now on it is of this one
// The one for which it was written, if that is another one. Empty: it wasn't, or not in this run.
ZrString otherDrawingOfFile(const ZrString& file, const ZrString& drawing);

} // namespace zr
