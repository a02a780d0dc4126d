// In scripts a blank ends an answer, but names hold some, too: no file is touched that has but the begin of
// the name that was meant.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

// With what stands behind it on its line, as far as `isName` knows the longer name. What was in quotes, or
// doesn't come from a script, stays as it is.
ZrString withRestOfName(const ZrString& answer, const std::function<bool(const ZrString& name)>& isName);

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
