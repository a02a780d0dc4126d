// How long the edges of polylines are: as they lie in the drawing, or as linetypes are laid along them, which
// on a sheet may mean as they are seen. A bulge of 0 is a straight edge.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/status.h"

// Flat ones ignore heights.
double vertexEdgeLength(const ZrGePoint3d& from, const ZrGePoint3d& to, double bulge, bool isFlat);
double dispedglen(const ZrGePoint3d& from, const ZrGePoint3d& to, double bulge); // model coordinates

// Of an arc round the model's origin, in its plane, as the current viewport shows it.
double earclen(double radius, double start, double end, bool clockwise = false);

// -1: it is no polyline, has no edge, or, for linetypes, its width changes along an edge.
double polylength(const ZrDbEntity& polyline, bool forLinetype);
double lw_polylength(bool forLinetype, const ZrDbPolyline& polyline);

// The edge from a vertex of an old polyline to the next one; that one stays open if it is asked for.
Zorv::ErrorStatus thisToNextVertexEdge(const ZrDbVertex* vertex, ZrDbVertex** next, ZrGePoint3d& start,
                                       ZrGePoint3d& end, double& bulge);
// The same as an object of its own, in no drawing; the caller's. Null: there is none.
ZrDbCurve* getLineOrArcFromVertex(ZrDbObjectId vertex);

// The arc of a polyline's segment, counter-clockwise; for a straight one all is 0. Angles go together, and
// they and the radius may be null.
void vertexToArc(const double* start, const double* end, double bulge, double* center, double* radius,
                 double* startAngle, double* endAngle);
