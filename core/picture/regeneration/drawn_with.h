// Variables that objects are drawn with. Whoever changes one, the user or U, a program or another drawing:
// the objects are drawn anew before anybody looks. One that does so needs a row in drawn_with.cpp alone.
#pragma once

#include "viewports/regen_marks.h"

class ZrViewport;

DrawnWith drawnWithNow(const ZrViewport& viewport);
bool wouldLookOtherwise(const DrawnWith& drawn, const DrawnWith& now);
