// The sections that describe the drawing as a whole.
#pragma once

#include "database/file/object_filer.h"
#include "database/file/sections.h"

class ZrRxObject;

namespace zr
{

// Above that only files with made-up handles go.
inline constexpr std::uint64_t highestHandle = std::uint64_t{1} << 62;

// Classes: objects name theirs by its number in the drawing.
void writeClasses(const ZrDbImpDatabase& database, ZrDbDwgFiler& filer);
void readClasses(ZrDbImpDatabase& database, ZrDbDwgFiler& filer); // into a drawing without any
bool isEntityClass(const ZrDbImpDatabase& database, std::uint32_t number);

// Variables, the next handle, and the objects that the drawing must find.
void writeHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer);
void readHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer); // what it names must have its stub

} // namespace zr
