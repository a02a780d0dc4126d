// Plain text that comes from outside, as paragraphs of the current drawing.
#pragma once

#include <memory>

#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbMText;

// In the place of the paragraphs that the user has picked, if these are all; else in the upper left corner of
// the view. Selected, it is what the user has picked then. False: the user doesn't want so long a text.
bool PasteText(const ZrString& text, bool selects);
bool PasteText(const ZrString& text, const ZrGePoint3d& world,
               bool selects); // the place of its upper left corner

void CalcPasteTextSize(const ZrString& text, double& width, double& height);

// In no drawing yet, and the caller's. Longer ones than a drawing may hold are cut; null: the user was asked,
// and said no.
std::unique_ptr<ZrDbMText> PasteTextCreateEntity(const ZrString& text, const ZrGePoint3d& world, bool asks);
