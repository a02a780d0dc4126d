// Names that people type for what is there already.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

// "Pos #1" is also a pattern, which Pos 31 fits. Where a thing of that name is there, it alone is meant.
// Answers the pattern for wcmatch; commas part several.
ZrString meantNames(const ZrString& typed, const std::function<bool(const ZrString& name)>& isThere);
