// Hatches, dimensions, leaders, surfaces and constrained objects follow others once these have come to rest:
// a command may move both. Whoever ends changes or reads them sees to it first. So nobody finds them half
// done, and U takes back a change with all that has followed it.
#pragma once

#include <initializer_list>

#include "base/Notice.h"

struct RestOfChanges {
    const wchar_t* command; // that has ended, or "LISP"
    bool isLast;            // else a program goes on, which may close again what it has opened
};

bool isOneOf(const wchar_t* command, std::initializer_list<const wchar_t*> names); // in capitals or not

// Sooner: references are told what has changed in their blocks, and viewports on sheets what they show.
extern Notice<> blocksRest;
extern Notice<const RestOfChanges&> changesRest; // once for all that has changed
extern Notice<> changesHaveRested;               // after a command, also one that undoes others

bool runsInsideAnother(); // the command has interrupted one whose objects are still on their way

void letFollow(const wchar_t* command); // that has ended
void letFollow();                       // what was changed without one: before a command, and at a step's end
void letFollowAtEndOfProgram();
bool areChangesAtRest();   // nobody works on them, nor has anything open
void letFollowersFollow(); // before a program reads one of them; constraints wait until it is done
