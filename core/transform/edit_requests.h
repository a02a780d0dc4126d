// What the commands that move and change objects ask.
#pragma once

#include "base/codes.h"
#include "geometry/points.h"

// Being inline, both constants have one definition shared by the files that include them.
inline constexpr unsigned kPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;
// Added to kPoint where a request takes Enter or keywords as well.
inline constexpr unsigned kOptions = InputControl::AllowNull | InputControl::MatchKeywords;

int askPoint(unsigned message, ZrGePoint3d& point, unsigned control = 0, const wchar_t* keywords = nullptr);

ZrGePoint3d inWorld(ZrGePoint3d local);
ZrGeVector3d inWorld(ZrGeVector3d local);
ZrGeVector3d inLocal(ZrGeVector3d world);
