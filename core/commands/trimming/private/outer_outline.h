// One side of an outline that crosses itself is inside here and outside there.
#pragma once

#include <memory>

class ZrDbCurve;

// The same places as a curve that only touches itself, with all that they surround on one side. Null: it
// crosses itself nowhere, or parts of it lie inside.
std::unique_ptr<ZrDbCurve> outerOutlineOf(const ZrDbCurve& curve);
