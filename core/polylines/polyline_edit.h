// PEDIT: changes polylines as a whole, one or many, or single vertices.
#pragma once

#include "runtime/ZrDbObjectId.h"

void peditCmd();
void convertPolylinesCmd(); // CONVERTPOLY

// The vertices of a light polyline, one after another. False: cancelled.
bool editVertices(ZrDbObjectId polyline);

// A mesh: smooth or not, open or closed each way, and its vertices.
void editMesh(ZrDbObjectId mesh);
