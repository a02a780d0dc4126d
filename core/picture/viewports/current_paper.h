// The sheet of the layout that is shown: paper with a shadow, the room around it, and the lines within which
// the device can print.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "viewports/view_scale.h"

class ZrDisplay;
class ZrViewport;

// Draws it anew where it doesn't look as it should: the view, the page setup or a preference has changed.
// Called before each picture.
void showPaper(ZrDisplay& display);
void removePaper(ZrDisplay& display, ZrViewport& sheet);

ZrDbObjectId shownLayout();     // null in the model tab
void prepareCurrentPaper();     // a layout that never had a sheet gets one; its limits take the other's place
void setLimitsToCurrentPaper(); // of paper space; unless the user wants to see no paper
DisplayRect printableArea();    // in units of the drawing; empty without a sheet

// Small pictures of the drawing show no grid, and of the sheet neither margins nor shadow.
class TidyBackgroundScope
{
public:
    TidyBackgroundScope();
    ~TidyBackgroundScope();
    TidyBackgroundScope(const TidyBackgroundScope&) = delete;
    TidyBackgroundScope& operator=(const TidyBackgroundScope&) = delete;
};
bool isBackgroundTidy(); // while one of them lives
