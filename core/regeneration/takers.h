// Puts single primitives into the segment that is open, with the look of the object that is being drawn.
#pragma once

#include "graphics/words.h"
#include "runtime/forward.h"

class ZrViewport;
struct TextInfo;

void rfvtakeVec(const spoint& vector, ZrViewport& viewport);
void rfvtakeFill(const int* xy, int count, ZrViewport& viewport); // logical coordinates
// The arguments of Vrel::AddEllipse.
void rfvtakeArc(int cx, int cy, int rx, int ry, double start, double end, double rotation, bool filled,
                ZrViewport& viewport);
void rfvtakeText(const TextInfo& text, ZrViewport& viewport);
bool isTakenByDisplay(); // else somebody collects the strokes of what is drawn
