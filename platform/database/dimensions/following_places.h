// What lies beside the points that a dimension measures: its line, its arc and its text.
#pragma once

#include <functional>

#include "database/ZrDbDimAssoc.h"

namespace zr
{

// They follow when `measure` has moved these points, which it answers: a line keeps its distance, an arc its
// angle, and a placed text goes with the middle of the line. Also at the other scales of the dimension.
void measureWithPlaces(ZrDbDimension& dimension, ZrDbDimAssoc::Line line,
                       const std::function<bool()>& measure);
// Somebody moves some of its points, and the others stay. An arc goes on telling of the same angle.
void movePoints(ZrDbDimension& dimension, const std::function<void()>& move);

} // namespace zr
