// Names that people type for what is there already.
#pragma once

#include <functional>
#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

// "Pos #1" is also a pattern, which Pos 31 fits. Where a thing of that name is there, it alone is meant.
// Answers the pattern for wcmatch; commas part several.
ZrString meantNames(const ZrString& typed, const std::function<bool(const ZrString& name)>& isThere);

// Whether things of one kind, such as layers, sheets or groups, are there by all of these names.
bool areOfOneKind(const ZrDbDatabase& drawing, const std::vector<ZrString>& names);
