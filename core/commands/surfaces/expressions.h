// Numbers of surfaces that follow the parameters of the drawing.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

struct Measure {
    double value = 0; // as it is now
    ZrString expression;
};
enum class Sign { Positive, Any };
bool surfacesFollow(); // then commands offer expressions
// Above 0, unless any sign will do. Null: Enter, or cancelled.
std::optional<Measure> askMeasure(Sign sign = Sign::Positive);
