// Drawings in meters lie on paper in millimeters, those in feet on paper in inches: what they call 5:1 or
// 1:40 is 1:200 or 1:480 there.
#pragma once

#include "database/annotation_scales.h"

double unitsOfPaper(bool isMetric); // of the drawing in a millimeter, or an inch; 1: it has no unit
// Buildings in centimeters and sites in feet are drawn as small as that; smaller ones were meant for the
// paper. So was a round scale that is an odd one there, where only one of both is metric.
bool isMeantForPaper(double ratio, bool isPaperMetric);
// What the user is told of it. Empty: both are the same. `typed` is how the command wants a ratio.
ZrString scaleOnPaper(double ratio, bool isPaperMetric, ZrString (*typed)(double) = nameOfRatio);
