// Where values of variables live. Each place knows its variables by name.
#pragma once

#include "variables/asymb.h"

struct UndoPlace {
    void* start = nullptr; // null: there is nothing to record now
    int width = 0;         // in bytes; 0: a ZrString
};

struct ValuePlace {
    bool (*has)(const asymb& variable);
    bool (*read)(const asymb& variable, SysvarValue& value); // false: there is no document, say
    bool (*write)(const asymb& variable, const SysvarValue& value);
    // What undo writes back to; null when the place records its changes itself.
    UndoPlace (*undoPlace)(const asymb& variable);
    bool tellsListeners;
};

// For values that a higher floor keeps. True, so that a constant can register.
bool addValuePlace(const ValuePlace& place);
const ValuePlace* placeOf(const asymb& variable); // null: the variable has no value yet

extern const ValuePlace handlerPlace;    // whatever the variable's handler does
extern const ValuePlace reportedPlace;   // found out at each read, and never set
extern const ValuePlace documentPlace;   // ZrDocGlobals
extern const ValuePlace headerPlace;     // saved with the drawing
extern const ValuePlace programPlace;    // what the database layer knows of the program
extern const ValuePlace preferencePlace; // the user's profile
extern const ValuePlace ownPlace;        // beside the table

// The user's profile follows what undo has put there.
void keepInProfile(const void* place);

// What is usual differs from country to country. Who has set it finds his choice wherever he starts, also
// where it was the usual one.
void keepThoughUsual(const asymb& variable);
