// What happens on the display to all objects of the drawing at once.
#pragma once

#include <vector>

#include "graphics/words.h"
#include "runtime/ZrDbObjectId.h"

void SegmentChangeLayers(const LayerChanges& changes, DrawingMode mode);
void SegmentChangeLayers(const LayerChanges& changes, DrawingMode mode,
                         int viewport);               // frozen or thawed there
void drawLayersAnew(const std::vector<bool>& layers); // soon: what lies on these, by number
// Likewise references: where one lies on a frozen layer, its parts on other layers aren't seen either.
void drawFrozenBlocksAnew(const std::vector<bool>& layers);
// Likewise hatches with texts on layers that are shown or hidden now: they leave room only for those that are
// seen.
void drawHatchesRoundTextsAnew(const std::vector<bool>& layers);
void drawHatchesRoundReferencesAnew(); // likewise with texts in drawings that were loaded or unloaded
// Likewise what is drawn paler than its layers: it has colours of its own.
void drawPaleAnew(const std::vector<bool>& layers);
// Likewise what has parts on several layers: lineweights "by block" may come from another than their own.
void drawMixedAnew(const std::vector<bool>& layers);
void SegmentRemoveLayer(int layer, DrawingMode mode);
void SegmentRemoveLayer(int layer, DrawingMode mode, int viewport); // by window number

void SegmentRemove(int viewport);        // all graphics there; 0: in all viewports
void SegmentCloseViewport(int viewport); // it no longer shows anything
