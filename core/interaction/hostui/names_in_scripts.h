// In scripts a blank ends an answer, but names hold some, too: no file is touched that has but the begin of
// the name that was meant.
#pragma once

#include "runtime/ZrString.h"

struct AskedFile {
    ZrString extensions;      // between semicolons
    ZrString offered;         // by the question
    bool isWritten = false;   // else it is there
    bool endsCommand = false; // no other answer follows
};

// False: what follows may belong to the name or not, and the script hears it.
bool completeFileName(ZrString& name, const AskedFile& file);

// The same for a new name of any kind: a number behind it may belong to it where the name begins the line.
bool isWholeName(const ZrString& name);
// The same for things that are there, where no number follows: without "Plan 2" nothing happens to "Plan".
bool isWholeKnownName(const ZrString& names);
// The same where no answer follows but whether something is replaced: a command's name may belong to it, too.
bool isWholeLastName(const ZrString& name);
