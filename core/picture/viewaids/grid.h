// The grid of lines or dots under the drawing.
#pragma once

#include <vector>

#include "geometry/points.h"

class ZrApDocument;
class ZrDisplay;
class ZrGiDrawable;
class ZrViewport;

// Draws the grids of all viewports anew that don't look as they should: the view, the user's plane or a
// setting has changed. Called before each picture.
void showGrids(ZrDisplay& display);
std::vector<const ZrGiDrawable*> shownGrids(const ZrApDocument& document); // of its viewports; hosts ask them

// GRIDUNIT; where it is 0 the spacing of the snap, and without one a tenth of the limits.
ZrGeVector2d gridSpacing(const ZrViewport& viewport);

// Of the face that the user's system lies on for the running command: how far it reaches. One a document.
struct GridOnFace {
    double reach = 0;
};
