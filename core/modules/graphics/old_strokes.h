// Drawing and measuring stroke by stroke, as older modules do it.
#pragma once

#include "geometry/edge_records.h"
#include "geometry/points.h"
#include "graphics/words.h"
#include "regeneration/direct_vectors.h"
#include "regeneration/extents.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

void deldr();  // erases the scanner's current object
bool chkcpx(); // parts of an object are waited for

// What of a box's front may be seen while the drawable draws: the corners of one polygon after another, and
// how many each has. eBadArgument: it isn't a regeneration that draws. eNull: nothing.
Zorv::ErrorStatus zrgiGetClipBoundary(ZrGiViewportDraw& draw, const ZrGePoint3d (&box)[2],
                                      ZrArray<int>& counts, ZrArray<ZrGePoint3d>& points);

// Straight into the picture, until the next redraw. False: nothing of it is visible.
bool vclip(StrokeInk ink, glineseg stroke, DrawingMode mode);
// A cross of 16 pixels, until it is drawn there once more. The flag has no effect.
bool drawx(bool unused, const double* place);

void xtinit(xtstruc& extents);                                            // nothing
void xtmerge(ZrGePoint3d& min, ZrGePoint3d& max, const xtstruc& extents); // widens the points

// A single piece with a pattern.
void ltseg(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbStub* linetype, double scale);
