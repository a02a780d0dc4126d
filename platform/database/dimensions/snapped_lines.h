// What of a dimension one can measure from and draw on to: its lines, not its texts and arrowheads.
#pragma once

#include <memory>
#include <vector>

class ZrDbCurve;
class ZrDbDimension;

namespace zr
{

// As an object snap of this mode takes them: where it looks for ends, they begin at what is measured and end
// where the arrowheads point.
std::vector<std::unique_ptr<ZrDbCurve>> snappedLines(const ZrDbDimension& dimension, int mode);

} // namespace zr
