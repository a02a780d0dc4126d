// How many drawings a drawing refers to, and in what state they are: for those who count how the program is
// used.
#pragma once

namespace Quenlark::Zorvexa::Core::Xrefs
{
struct XrefsStats {
    int notFound = 0, unreferenced = 0, unresolved = 0, unloaded = 0, total = 0;
    int withoutPath = 0, relativePath = 0, fullPath = 0;
};

// Of the current drawing
XrefsStats getDwgXrefsStats();
XrefsStats getImageXrefsStats();
XrefsStats getUnderlayXrefsStats();
void countPathType(const wchar_t* path, int& without, int& relative, int& full);

void recordReferences(); // after a drawing was opened
} // namespace Quenlark::Zorvexa::Core::Xrefs
