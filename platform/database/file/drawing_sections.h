// The sections that describe the drawing as a whole.
#pragma once

#include "database/file/object_filer.h"
#include "database/file/sections.h"

class ZrRxObject;

namespace zr
{

// Above that only files with made-up handles go.
inline constexpr std::uint64_t highestHandle = std::uint64_t{1} << 62;

// Classes: objects name theirs by its number in the drawing. One whose objects don't all have the same fields
// is there several times, first with the least.
std::vector<FieldVersions> chooseForms(ZrDbImpDatabase& database); // of the next file's classes, by number
void writeClasses(const ZrDbImpDatabase& database, const std::vector<FieldVersions>& forms,
                  ZrDbDwgFiler& filer);
void readClasses(ZrDbImpDatabase& database, ZrDbDwgFiler& filer); // into a drawing without any
// Of a drawing that has been read: the next file has their objects in another form.
std::vector<bool> rewrittenClasses(const ZrDbImpDatabase& database);
bool isEntityClass(const ZrDbImpDatabase& database, std::uint32_t number);

// Variables, the next handle, and the objects that the drawing must find.
void writeHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer);
void readHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer); // what it names must have its stub

} // namespace zr
