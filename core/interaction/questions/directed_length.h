// A length and the direction in which it leads. Beside the pointer both are shown, and can be typed.
#pragma once

#include "questions/questions.h"

// The direction is null where only a length was typed, and the mouse rests.
Answer askDirectedLength(const Question& question, double& length, LocalVector& direction,
                         const DistanceWishes& wishes);
