// What objects say about themselves.
#pragma once

#include "runtime/ZrDbObjectId.h"

void lst();    // LIST: the selected ones
void dblist(); // DBLIST: all of the drawing
void listBlockTableRecord(ZrDbObjectId block);

// The arc of a polyline's segment, counter-clockwise; for a straight one all is 0. Angles go together, and
// they and the radius may be null.
void vertexToArc(const double* start, const double* end, double bulge, double* center, double* radius,
                 double* startAngle, double* endAngle);
