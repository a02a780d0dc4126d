// Drawings begin with sizes in inches, the first values of their variables; these are the ones for
// millimetres. Texts, dimensions, tables and notes that are made without a size have them.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbHeader;

namespace zr
{

// Each variable that still has its usual size for the other measurement, and that `mayChange`.
void useSizes(ZrDbHeader& header, bool isMetric,
              const std::function<bool(const ZrString& variable)>& mayChange = {});
// The drawing's variables and present styles. A style with which something is drawn stays.
void useSizes(ZrDbDatabase& drawing, bool isMetric);

double heightOfNewTexts(const ZrDbDatabase& drawing); // of its style, or as the last one

} // namespace zr
