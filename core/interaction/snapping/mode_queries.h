// What hosts ask about the way users draft: each answers for the current drawing, 0 or 1, and 0 where there
// is none.
#pragma once

#include "base/forward.h"

int isSnapModeOn();
int isGridModeOn();
int isOrthoModeOn();
int isPolarModeOn(); // it wins over ortho, which goes off
int isATrackModeOn();
int isOsnapModeOn();
int is3DOsnapModeOn();
int isPickfirstOn();

int isPaperSpaceOn();
int InTileMode();
int InPaperSpaceWindow();
int isPerspectiveOn();
int InATransparentCommand();
int isDrawingDirty();
int getCoordinatesMode(); // COORDS

// What the current viewport shows, in display units. Only while there is one.
int getCurrentViewportId(); // 0: none
double getScreenXExtentSize();
double getScreenYExtentSize();
double getScreenXDotSize(); // of a pixel
double getScreenYDotSize();
double getScreenXExtentMin();
double getScreenXExtentMax();
double getScreenYExtentMin();
double getScreenYExtentMax();
bool GetDwgExtentBox(double* xmin, double* xmax, double* ymin, double* ymax); // of all that is drawn
ZrViewport* getCurrentWindow();
ZrViewport* getNextVisibleViewport(); // null: no other
bool IsAnyVportVisible();

void SwitchToPaperSpace();
void RestoreToModelSpace();

// As the user switches them, with a line that says so; without any chosen mode the choice opens instead.
void toggleOsnapMode();
void toggle3DOsnapMode();
