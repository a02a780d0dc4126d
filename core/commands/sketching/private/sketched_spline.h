#pragma once

#include <memory>

#include "sketching/private/strokes.h"

class ZrDbSpline;

// Through as few points of the stroke as keep it within the tolerance all along. Null: too few points.
std::unique_ptr<ZrDbSpline> splineAlong(const Stroke& stroke, double tolerance);
