// What a plot would have shown of files that weren't there when it drew: on paper pictures are empty frames,
// and nothing is left of references.
#pragma once

#include "runtime/ZrString.h"

enum class MissingFile { Picture, Reference };

void noteMissingFile(MissingFile kind, const ZrString& name); // as it is drawn
void forgetMissingFilesOfPlot();                              // before it begins
ZrString missingFilesOfPlot(MissingFile kind);                // with commas between them
