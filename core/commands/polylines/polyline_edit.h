// PEDIT: changes polylines as a whole, one or many, or single vertices.
#pragma once

#include "database/ZrDbObject.h"

void peditCmd();
void convertPolylinesCmd(); // CONVERTPOLY

// The other form takes its place. False: it is no such polyline, or must stay what it is.
bool makeHeavy(ZrDbObjectId polyline);
bool makeLight(ZrDbObjectId polyline);
void makeAllLight(ZrDbDatabase& drawing); // that has just been read; those that a curve is fitted to stay

// The vertices of a polyline in a plane without a fitted curve, one after another. False: cancelled.
bool editVertices(ZrDbObjectId polyline);
bool keepsForm(ZrDbObjectId polyline); // as the border of a viewport; the user is told

// Meshes: smooth or not, open or closed each way; of one alone also its vertices.
void editMeshes(const ZrDbObjectIdArray& meshes);
