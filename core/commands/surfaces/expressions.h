// Numbers of surfaces that follow the parameters of the drawing.
#pragma once

#include <optional>

#include "drawing/new_curves.h"
#include "runtime/ZrString.h"

struct Measure {
    double value = 0; // as it is now
    ZrString expression;
};
bool surfacesFollow(); // then commands offer expressions
// Above 0, unless it has a sign. Null: Enter, or cancelled.
std::optional<Measure> askMeasure(Signed isSigned = Signed::No);
