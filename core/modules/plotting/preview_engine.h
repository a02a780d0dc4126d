// Shows programs' plots as they would come out.
#pragma once

#include "plotting/ZrPlPlotEngine.h"

namespace ZrPlPlotFactory
{
// Like that of createPublishEngine, but each document goes into a new file in the user's temporary folder,
// which his desktop opens after the plot. It stays there.
Zorv::ErrorStatus createPreviewEngine(ZrPlPlotEngine*& engine);
} // namespace ZrPlPlotFactory
