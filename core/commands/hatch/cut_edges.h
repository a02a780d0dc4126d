// Pieces that were cut off the edges of a hatch.
#pragma once

#include <vector>

#include "hatch/followed_areas.h"

class ZrDbCurve;

std::vector<ZrGePoint3d> placesAlong(const ZrDbCurve& curve, int count);
bool isOn(const ZrDbCurve& curve, const ZrGePoint3d& place, double width);
// In the plane, whatever the curve's height.
bool isSeenOn(const ZrDbCurve& curve, const ZrGeMatrix3d& toPlane, ZrGePoint2d place, double width);

bool liesAlong(const ZrDbCurve& piece, const ZrDbCurve& whole, double width);

// A place in the plane where an edge was, and how much of it that stands for.
struct CutOff {
    ZrGePoint2d place;
    double length;
};

std::vector<CutOff> piecesCutOff(const ZrDbImpHatch::Part& before, const ChangedBoundary& changed,
                                 const ZrGeMatrix3d& toPlane);
// Of those where nothing else bounds the area now.
double lengthOfGaps(const std::vector<CutOff>& pieces, const std::vector<ZrDbHatchLoop>& now, double width);
