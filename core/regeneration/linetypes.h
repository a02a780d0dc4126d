// Lines with a pattern. So far every line is drawn whole.
#pragma once

#include "base/old_globals.h"
#include "runtime/ZrDbObjectId.h"

class ZrGePoint3d;

// A piece with a pattern of its own; model coordinates.
void ltseg(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbStub* linetype, double scale);

// One pattern that goes on over several pieces; their length together is told before.
void ltinit(double length, ZrDbStub* linetype, double scale, bool closed);
void ltdrw(const ZrGePoint3d& from, const ZrGePoint3d& to);
