// What is dragged over viewports that fill faces: it has faces there, too.
#pragma once

#include <functional>

#include "graphics/words.h"

class ZrDbExtents;
class ZrViewport;

bool fillsFaces(const ZrViewport& viewport);

// `draw` draws within that box (world). Its faces are filled as the viewport does it, and its lines lie
// before them. False: it has no faces there, and nothing was drawn.
bool drawShaded(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box,
                const std::function<void()>& draw);
void drawFaces(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box,
               const std::function<void()>& draw); // without the lines
