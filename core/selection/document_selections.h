// The selections that each document keeps from one command to the next.
#pragma once

#include "selection/SSet.h"

struct DocumentSelections {
    SSet previous; // by the last command: "Previous"
    SSet erased;   // by the last command that erased: OOPS brings it back
    SSet picked;   // while no command runs
};

// Null without a document.
DocumentSelections* documentSelections();
