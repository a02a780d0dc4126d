// Splines that commands bend, and other curves that can become some.
#pragma once

#include <memory>

#include "database/local_points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbSpline;

std::unique_ptr<ZrDbSpline>
splineOf(ZrDbObjectId id); // a copy, or what another curve becomes; null: it can't
// The parameter where it is meant: clicks see it there, however far it lies above or below them.
double parameterAt(const ZrDbSpline& spline, const LocalPoint& given);
// Or a surface with control points. Null: the command ends.
ZrDbObjectId askSpline(unsigned question);
// How far something lies beside a spline now. Nothing is said where nobody could measure it.
void tellDistance(unsigned message, double farthest);
