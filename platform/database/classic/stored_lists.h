// Lists of typed values as objects keep them.
#pragma once

#include <vector>

#include "database/ZrDbDwgFiler.h"
#include "runtime/resbuf.h"

namespace zr
{

// Names in the list are ids of objects. Their group codes say who owns whom, and who only refers to it.
void writeList(ZrDbDwgFiler& filer, const resbuf* list);
resbuf* readList(ZrDbDwgFiler& filer); // the caller's; null when it is empty or can't be read
std::vector<unsigned char> packedList(const resbuf* list); // as extended data are kept

} // namespace zr
