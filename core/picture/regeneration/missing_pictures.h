// Pictures whose files weren't there when a plot drew them: on paper they are empty frames.
#pragma once

#include "runtime/ZrString.h"

void noteMissingPicture(const ZrString& name); // as it is drawn
void forgetMissingPicturesOfPlot();            // before it begins
ZrString missingPicturesOfPlot();              // with commas between them
