// Other programs keep the annotation scale of a view in its dictionary, as a record that names it.
#pragma once

#include "runtime/ZrString.h"

class ZrDbViewport;
class ZrDbXrecord;
struct resbuf;

namespace zr
{

ZrString keyOfOthersScale(const ZrDbViewport& view);          // empty: it has no such record
bool takeOthersScale(ZrDbViewport& view);                     // false: there is none, or not in the drawing
void putScaleOfView(const ZrDbXrecord& record, resbuf* list); // as it is now, if the record is such a one

} // namespace zr
