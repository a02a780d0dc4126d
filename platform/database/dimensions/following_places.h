// What lies beside the points that a dimension measures: its line, its arc and its text.
#pragma once

#include <functional>

#include "database/ZrDbDimAssoc.h"

class ZrDbDimension;

namespace zr
{

// They follow when `measure` has moved these points, which it answers. Also at the other scales of the
// dimension.
void measureWithPlaces(ZrDbDimension& dimension, ZrDbDimAssoc::Line line,
                       const std::function<bool()>& measure);

// As far on paper from what is measured as they were in `before`: a view shows that in another size, or from
// another side. What lay between its ends still does.
// An aligned length whose ends have changed places lies on the other side of them.
enum class Seen { AsBefore, Mirrored };
void layLineOnPaper(ZrDbDimension& dimension, const ZrDbDimension& before,
                    Seen seen = Seen::AsBefore);                            // or its arc, or a leader
void layTextOnPaper(ZrDbDimension& dimension, const ZrDbDimension& before); // if somebody has placed it

} // namespace zr
