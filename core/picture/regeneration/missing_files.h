// What a plot would have shown of files that weren't there when it drew: on paper pictures are empty frames,
// nothing is left of references, and texts have other letters.
#pragma once

#include "runtime/ZrString.h"

enum class MissingFile { Picture, Reference, Font, Shapes, PlotStyle };

void noteMissingFile(MissingFile kind, const ZrString& name); // as it is drawn
void forgetMissingFilesOfPlot();                              // before it begins
ZrString missingFilesOfPlot(MissingFile kind);                // with commas between them
