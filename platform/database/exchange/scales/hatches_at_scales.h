// Of a hatch other programs keep for each annotation scale the lines of its pattern, and behind them its
// outlines. Here the pattern grows from its origin.
#pragma once

#include <optional>
#include <vector>

#include "database/exchange/scales/scale_records.h"
#include "geometry/points.h"

class ZrDbHatch;

namespace zr
{

// From where it grows, which their files don't say. None: these records mean something else.
std::optional<ZrGePoint2d> originOfPatterns(const ZrDbHatch& hatch,
                                            const std::vector<std::unique_ptr<ScaleRecord>>& records);

bool suitsHatch(const ZrDbXrecord& record, const ZrDbEntity& hatch); // to be written with what that has now
void rewriteHatch(FieldWriter& f, resbuf* record, const SeenAtScale& seen);

} // namespace zr
