// In scripts a blank ends an answer, but names hold some, too.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

// With what stands behind it on its line, as far as `isName` knows the longer name. What was in quotes, or
// doesn't come from a script, stays as it is.
ZrString withRestOfName(const ZrString& answer, const std::function<bool(const ZrString& name)>& isName);

// What a script's line holds behind a name that it has just given; empty where that was in quotes.
ZrString restBehindName(const ZrString& name);
