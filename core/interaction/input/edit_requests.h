// What the commands that move and change objects ask.
#pragma once

#include "base/codes.h"
#include "database/coordinates.h"
#include "geometry/points.h"

inline constexpr unsigned kPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;
inline constexpr unsigned kOptions = InputControl::AllowNull | InputControl::MatchKeywords;

int askPoint(unsigned message, ZrGePoint3d& point, unsigned control = 0, const wchar_t* keywords = nullptr);
