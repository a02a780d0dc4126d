// What is switched on, and how large the screen and the drawing are.
#pragma once

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

int isSnapModeOn();
int isGridModeOn();
int isOrthoModeOn();
int isPolarModeOn(); // it wins over ortho, which goes off
int isATrackModeOn();
int isOsnapModeOn();
int is3DOsnapModeOn();
int isPickfirstOn();

int isPaperSpaceOn();
int isPerspectiveOn();
int InATransparentCommand();
int isDrawingDirty();
int getCoordinatesMode(); // COORDS

int getCurrentViewportId(); // 0: none
double getScreenXExtentSize();
double getScreenXDotSize(); // of a pixel
double getScreenYDotSize();
double getScreenXExtentMin();
double getScreenXExtentMax();
double getScreenYExtentMin();
double getScreenYExtentMax();
bool GetDwgExtentBox(double* xmin, double* xmax, double* ymin, double* ymax); // of all that is drawn
ZrViewport* getCurrentWindow();
bool IsAnyVportVisible();

void SwitchToPaperSpace();
void RestoreToModelSpace();

int InTileMode();

// What the current viewport shows, in display units. Only while there is one.
double getScreenYExtentSize();
ZrViewport* getNextVisibleViewport(); // null: no other

// As the user switches them, with a line that says so; without any chosen mode the choice opens instead.
void toggleOsnapMode();
void toggle3DOsnapMode();

// The plane of isometric drawing, whether or not that is on: 0 left, 1 top, 2 right. Else eBadArgument.
int zredSetIsoDraftState(int plane);

int getPolarMode();
double getPolarAng();

bool zrediInNonTilemodeMSpace();                           // inside a window of a layout
bool is3dKernelSwitch(ZrDbObjectId from, ZrDbObjectId to); // the view has to be made anew
bool zredIs3DOrbitEnabled();

bool has2dViewport(); // some visible viewport shows plain lines
bool has3dViewport(); // some visible viewport shows surfaces
