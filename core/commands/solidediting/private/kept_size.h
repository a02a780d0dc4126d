// Sizes that a command keeps from one result to the next.
#pragma once

#include "surfaces/expressions.h"

// The question shows the size, and Enter keeps it. Where it offers that, the user may type an expression of
// parameters, too: what it comes to now is taken. False: cancelled.
bool askSizeAnew(unsigned question, double& size, Sign sign = Sign::Positive);
bool askSizeAnew(unsigned question, Measure& size); // with the expression; none: a number was typed
