// For modules that change the view of the current viewport without ZOOM.
#pragma once

#include "base/forward.h"

struct pview;
class ZrDbViewTableRecord;

// What the drawing covers, in display coordinates. False: nothing is drawn.
bool getextfast(double* xMin, double* yMin, double* xMax, double* yMax);

// The viewport's height and centre for the whole drawing (0) or what is seen, with a margin. The caller
// establishes that view.
void calc_newview(int what);

void extendCurrentView(pview& before);      // until it shows the whole drawing; it never gets closer
void restoreCurrentView(const pview& view); // its height and centre
void setCurrentView(const ZrDbViewTableRecord& record);
void docsregen();
void dashView(); // the command VIEW

// For walks over many objects: a layer is asked once, until the answers are forgotten.
bool get_froze(ZrDbObjectId layer);
void ll_free();

int zredGetAnimationFrameId(); // of the module that shows scenes; 0: it isn't there

void zrInternalZoomFactor(double factor);
void ZrPan(const double* vector); // in the world
