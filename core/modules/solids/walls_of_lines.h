// Walls out of wide polylines, as CONVTOSOLID makes them.
#pragma once

#include "runtime/status.h"

class ZrDb3dSolid;
class ZrDbCurve;

// As wide as the line, and as high as it is thick. The solid is the caller's, in no drawing yet.
// eBadArgument: it isn't as wide everywhere, has no thickness, or the wall would cross itself.
Zorv::ErrorStatus zredImpMakePolysolidFromPolyline(const ZrDbCurve* line, ZrDb3dSolid*& solid);
