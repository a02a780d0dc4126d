// Hatches of drawn outlines: the area inside, or a band along the outline. How the band lies is told by
// ZrHatchDrawJig, what fills it by the settings of new hatches.
#pragma once

#include <memory>

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

inline constexpr auto bandSplits = static_cast<Zorv::ErrorStatus>(157);

class ZrDbCircle;
class ZrDbCurve;
class ZrDbEntity;
class ZrDbHatch;
class ZrDbPolyline;

// A hatch that is handed in gets new loops and settings; else there is a new one, in no drawing, the
// caller's. eNotApplicable: the outline bounds nothing. bandSplits: the band would be in pieces.
Zorv::ErrorStatus zrediMakeHatchWithCircle(const ZrDbCircle* circle, ZrDbHatch*& hatch);
Zorv::ErrorStatus zrediMakeHatchWithPolylineAndOrOffsets(const ZrDbPolyline* outline, bool isBand,
                                                         double first, double second, ZrDbHatch*& hatch);
Zorv::ErrorStatus zrediMakeHatchWithRectangle(const ZrDbPolyline* rectangle, ZrDbHatch*& hatch);
Zorv::ErrorStatus zrediMakeHatchWithCircle(const ZrDbCircle* circle, ZrDbObjectId& hatch); // in the drawing

ZrDbObjectId addHatch(std::unique_ptr<ZrDbHatch> hatch); // to where the user works; null: it can't be

// A copy: a path that comes back to its start is a ring.
std::unique_ptr<ZrDbPolyline> closedIfItEndsAtItsStart(const ZrDbPolyline& path);

// At a distance from the curve, outside of a counter-clockwise one; at 0 a copy.
Zorv::ErrorStatus makeOffsetCircle(const ZrDbCircle& circle, double offset,
                                   std::unique_ptr<ZrDbCircle>& made);
Zorv::ErrorStatus makeOffsetPolyline(const ZrDbPolyline& polyline, double offset,
                                     std::unique_ptr<ZrDbPolyline>& made);
Zorv::ErrorStatus makeOffsetCurve(const ZrDbCurve& curve, double offset, std::unique_ptr<ZrDbCurve>& made);
// Round the band along an open path, up to that vertex.
Zorv::ErrorStatus makeOffsetPolylineBoundaryLoop(const ZrDbPolyline& path, double first, double second,
                                                 unsigned lastIndex, std::unique_ptr<ZrDbEntity>& loop);
Zorv::ErrorStatus zrdbiIsPolylineCounterClockwise(const ZrDbPolyline& polyline, bool& isSo);
