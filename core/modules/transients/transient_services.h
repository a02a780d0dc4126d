// What modules show over the drawing for a while.
#pragma once

#include "database/ZrDbObject.h"
#include "transients/x_markers.h"
#include "transients/ZrTmTransient.h"

bool redrawTransient(ZrTmTransient* transient, bool updateDisplay, int viewport); // below 0: in all

// Tools of all objects but these are out of sight while a view changes, and come back.
void zredDisplaySelectionForChangingView(const ZrDbObjectIdArray& entities, bool enable);

bool AddChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent);
bool UpdateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent);

// From where the current viewport keeps its picture to its pixels; `point` keeps its z.
void CvtLgToPx(int x, int y, ZrGePoint3d& point);

void OPMxmark(double x, double y, double z, XmarkId** marker); // as property palettes mark a point
void OPMxemark(XmarkId** marker);

// Above the objects, in the current viewport besides those that are named. False: there is none, or no
// drawing.
bool addTransient(ZrGiDrawable* drawable, ZrArray<int>& viewports);
bool eraseTransient(ZrGiDrawable* drawable, const ZrArray<int>& viewports);
void updateTransient(ZrGiDrawable* drawable, const ZrArray<int>& viewports);
