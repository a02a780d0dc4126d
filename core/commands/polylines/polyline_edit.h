// PEDIT: changes polylines as a whole, one or many, or single vertices.
#pragma once

#include "database/ZrDbObject.h"

void peditCmd();

// The vertices of a polyline in a plane without a fitted curve, one after another. False: cancelled.
bool editVertices(ZrDbObjectId polyline);

// Meshes: smooth or not, open or closed each way; of one alone also its vertices.
void editMeshes(const ZrDbObjectIdArray& meshes);
