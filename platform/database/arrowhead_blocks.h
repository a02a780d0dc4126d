// The arrowheads that dimensions know by reserved names: "_Dot", "_Open30" …
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

// The block of that name, made when the drawing hasn't got it; the underscore may be missing. Null: the name
// isn't reserved for one.
ZrDbObjectId zrdbArrowheadBlock(ZrDbDatabase& drawing, const wchar_t* name);
