// How picked objects stand out on the current screen, for applications. What is out of range changes nothing;
// without a screen all is 0.
#pragma once

#include "gi/codes.h"

void zrgsSetHighlightColor(unsigned short colour); // a colour number; 0 and 256: the usual one
unsigned short zrgsGetHighlightColor();
void zrgsSetHighlightLinePattern(int pattern); // 0 to 16, see Vrel
int zrgsGetHighlightLinePattern();
void zrgsSetHighlightLineWeight(unsigned short pixels);
unsigned short zrgsGetHighlightLineWeight();
void zrgsSetHighlightStyle(ZrGiHighlightStyle style);
ZrGiHighlightStyle zrgsGetHighlightStyle();

// All of them at once; 0. A pattern that isn't there becomes that of dots.
int getHighlightProperties(int& colour, int& pattern, int& pixels, ZrGiHighlightStyle& style);
int setHighlightProperties(int colour, int pattern, int pixels, ZrGiHighlightStyle style);
