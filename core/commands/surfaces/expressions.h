// Numbers of surfaces that follow the parameters of the drawing.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

struct Measure {
    double value = 0; // as it is now
    ZrString expression;
};
bool surfacesFollow();               // then commands offer expressions
std::optional<Measure> askMeasure(); // above 0. Null: Enter, or cancelled.
