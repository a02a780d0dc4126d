// Pictures of the drawing as it is seen, without grid, icon and cursor: for programs, and COPYLINK.
#pragma once

#include "imaging/image.h"
#include "runtime/ZrPoint.h"

struct PixelRect;

enum class ZrGsBackground { AsItIs, OfModel, OfSheet, OfPlots };

// As large as fits into the size, at most 6400 pixels each way. A viewport is given by its number; 0: all of
// the window, -1: the current one. Empty: there is none, or no size.
Imvel::Image zrgsGetScreenShot(int viewport, const ZrSize<int>& size,
                               ZrGsBackground background = ZrGsBackground::AsItIs);
// Of a piece of a viewport alone, which is given in its own pixels, rows up.
Imvel::Image zrgsGetScreenShotEx(int viewport, const ZrSize<int>& size, const PixelRect& piece);
Imvel::Image zrgsGetScreenShotForLayoutView(); // all of the window, pixel by pixel
ZrSize<int> zrediGetScreenShotSize(const ZrSize<int>& seen, const ZrSize<int>& wanted);

void copyLinkCmd(); // COPYLINK: the window's picture, for other programs
