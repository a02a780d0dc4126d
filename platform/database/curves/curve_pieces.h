// Pieces of curves, and light polylines from any chain of lines and arcs.
#pragma once

#include "geometry/tolerance.h"

class ZrDbCurve;
class ZrDbPolyline;
class ZrGeCurve3d;
struct ZrGeVector3d;

namespace zr
{

// Null when the curve isn't flat, or has other pieces. The normal counts where it stands upright on the
// curve.
ZrDbPolyline* polylineFrom(const ZrGeCurve3d& curve, const ZrGeVector3d* normal, const ZrGeTol& tol);
// For pieces of the source, and what runs beside it: each place is as wide as what it lies beside.
void takeWidths(ZrDbPolyline& made, const ZrDbPolyline& source);

// Of a polyline, whose parameters count its vertices: from one of them where a place lies there but for
// rounding. A sliver that is left would tell where the polyline goes on. What is closed may go on over its
// start.
void beginAndEndAtVertices(const ZrDbCurve& polyline, double& from, double& to);

} // namespace zr
