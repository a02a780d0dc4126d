// Names that people type for what is there already.
#pragma once

#include <functional>
#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

using IsThere = std::function<bool(const ZrString& name)>;

// What people type for things that are there, as a pattern for wcmatch; commas part several. Where a thing of
// that very name is there, it alone is meant. "Pos #1" never means Pos 31: only * ? [ ~ and ` make a pattern.
ZrString meantNames(const ZrString& typed, const IsThere& isThere);
// The same for patterns that programs and stored filters hold. There # stands for a digit, @ for a letter and
// . for another sign, unless a thing has that very name.
ZrString meantPatterns(const ZrString& written, const IsThere& isThere);
// For both: whether this table or dictionary has something of that name.
IsThere namedIn(ZrDbObjectId things);

// Whether things of one kind, such as layers, sheets or groups, are there by all of these names.
bool areOfOneKind(const ZrDbDatabase& drawing, const std::vector<ZrString>& names);
