// What objects write with the codes of paragraphs (paragraph_codes.h): texts, notes of leaders, cells, and
// what stands in place of a dimension's value.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

class ZrDbObject;
class ZrRxClass;

namespace zr
{

bool canWriteContents(const ZrRxClass& kind);
std::vector<ZrString> contentsOf(const ZrDbObject& object);
void setContents(ZrDbObject& object, const std::vector<ZrString>& contents); // as many, in the same row

} // namespace zr
