// What of dimensions and multileaders one can measure from and draw on to: their lines, not their texts and
// arrowheads.
#pragma once

#include <memory>
#include <vector>

class ZrDbCurve;
class ZrDbEntity;

namespace zr
{

bool isSnappedByLines(const ZrDbEntity& entity); // it is one of these
// As an object snap of this mode takes them: where it looks for ends, they begin at what is measured and end
// where the arrowheads point.
std::vector<std::unique_ptr<ZrDbCurve>> snappedLines(const ZrDbEntity& entity, int mode);

} // namespace zr
