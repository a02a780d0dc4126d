// The selections that each document keeps from one command to the next.
#pragma once

#include <vector>

#include "base/Notice.h"
#include "selected/SSet.h"

class ZrQueryEntity;

struct DocumentSelections {
    SSet previous;         // by the last command: "Previous"
    SSet erased;           // by the last command that erased: OOPS brings it back
    SSet picked;           // while no command runs
    std::vector<SSet> lit; // by the running command
    struct {
        ZrString file; // that holds them on the clipboard
        ZrDbObjectIdArray objects;
    } cut;                  // last: who pastes them in their drawing has them back
    ZrString lastGroup;     // as it was typed last; empty: the user gave none
    int madeByPrograms = 0; // selections that run now and ask nobody
    SelectorPtr lastPick;   // how the user, or a program, has searched last; null: by no place

    // The search that runs now, and for what.
    int context = 0;                // SelectionContext
    ZrQueryEntity* query = nullptr; // null: none
};

// Null without a document.
DocumentSelections* documentSelections();
void unmarkSelected(); // the command has ended, and what it selected looks as usual again

extern Notice<> pickedLookDifferent; // those that are picked at the prompt were changed, or others are
extern Notice<const ZrDbObjectId&> objectIsLit; // as selected
