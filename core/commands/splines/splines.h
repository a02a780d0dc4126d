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

// Asks once how precise they shall be. Empty: the user has thought better of it.
ZrDbObjectIdArray makePolylines(const ZrDbObjectIdArray& splines);
