// Sizes that a command keeps from one result to the next.
#pragma once

#include "drawing/new_curves.h"

// The question shows the size, and Enter keeps it. False: cancelled.
bool askSizeAnew(unsigned question, double& size, Signed mayBeNegative = Signed::No);
// The user may type an expression of parameters, too: what it comes to now is taken.
bool askMeasuredSize(unsigned question, double& size);
