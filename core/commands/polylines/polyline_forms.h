// Polylines have two forms: light ones hold all their vertices, those of old drawings have an object for
// each. Both commands leave those alone that a curve is fitted to.
#pragma once

#include "database/ZrDbObject.h"

void convertPolylinesCmd(); // CONVERTPOLY: to either form
void convertCmd();          // CONVERT: old polylines and old hatches become what new ones are

bool isPolyline(const ZrDbEntity* entity); // of either form, or in space

// The other form takes its place. False: it is no such polyline, or must stay what it is.
bool makeHeavy(ZrDbObjectId polyline);
bool makeLight(ZrDbObjectId polyline);
int makeAllLight(ZrDbDatabase& drawing); // how many

bool keepsForm(ZrDbObjectId polyline); // as the border of a viewport; the user is told
