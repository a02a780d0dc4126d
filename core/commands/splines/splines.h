// SPLINE draws smooth curves through points, or along a frame of control points; SPLINEDIT changes them.
#pragma once

#include "runtime/ZrDbObjectId.h"

void splineCmd();
void splineditCmd();
void helixCmd(); // draws a spline
void ccCVADD();
void ccCVREMOVE();
void ccCVREBUILD();
void ccCVREBUILDNODIALOG(); // without questions
void ccCVSHOW();
void ccCVHIDE();
void cc3DEDITBAR();

// Asks how precise it shall be. Null: the user has thought better of it.
ZrDbObjectId makePolyline(ZrDbObjectId spline);
