// What the commands that move and change objects ask.
#pragma once

#include "requests/request_bits.h"

inline constexpr unsigned kPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;
inline constexpr unsigned kOptions = InputControl::AllowNull | InputControl::MatchKeywords;
