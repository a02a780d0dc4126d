// Relative paths of references start at the folder of their drawing. They are made anew when the drawing gets
// its first folder, and, if the user wants that, when it is saved to another one.
#pragma once

#include <utility>
#include <vector>

#include "database/text/style_fonts.h"
#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

// References that were attached before there was a folder. Each counts until its drawing is saved.
ZrDbObjectIdArray& zredGetDelayResolveXRefRelativePaths();
void zredMarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
void zredUnmarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
bool zredIsMarkedForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
void registerXRefDelayedPathResolveReactor(); // as long as the program runs
void unregisterXRefDelayedPathResolveReactor();

void registerUpdateXRefRelativePathReactor(); // as long as SAVEAS runs
void unregisterUpdateXRefRelativePathReactor();

// Whether the current drawing, or a part of it, shows the file, also within another reference. Written there
// it would show itself, and what the file held would be gone.
bool showsFile(const ZrDbDatabase& written, const ZrString& file);

// As long as it lives, the relative paths of a drawing that is written aside start at the folder of that
// file: of the current drawing itself, which keeps its own, or of a part of it.
class PathsOfCopy
{
public:
    PathsOfCopy(ZrDbDatabase& written, const wchar_t* file);
    ~PathsOfCopy();
    PathsOfCopy(const PathsOfCopy&) = delete;
    PathsOfCopy& operator=(const PathsOfCopy&) = delete;

private:
    ZrDbDatabase& m_written;
    std::vector<std::pair<ZrDbObjectId, ZrString>> m_former;
    zr::FormerFonts m_formerFonts;
};
