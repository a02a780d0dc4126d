// What becomes of the viewports when a drawing comes or the window changes.
#pragma once

#include "base/forward.h"

enum ZrDwgInitType : int;

void setupCurrentViewport(ZrDwgInitType type);          // after the drawing was made or read
void dsscale(bool redrawPaper, bool recordView = true); // after the window has changed its size

void RemoveAnonymousGraphics(int viewportNumber); // 0: of all viewports
void remove_drawing_graphics(short viewportNumber);
