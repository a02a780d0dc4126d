// The selections that each document keeps from one command to the next.
#pragma once

#include "selection/SSet.h"

struct DocumentSelections {
    SSet previous; // by the last command: "Previous"
    SSet erased;   // by the last command that erased: OOPS brings it back
    SSet picked;   // while no command runs
    SSet kept;     // those, until a command has ended that mustn't lose them
};

// Null without a document.
DocumentSelections* documentSelections();
