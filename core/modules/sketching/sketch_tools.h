// Modules hear with which tool and colour the user sketches.
#pragma once

#include <functional>

#include "sketching/sketch.h"

class ZrCmColor;

namespace Quenlark::Zorvexa::Core::Commands::SketchV3
{
using StateChanged = std::function<void(const ZrCmColor& colour, SketchTool tool)>;

int addStateChangedCallback(StateChanged callback); // 0: there is none to call
bool removeStateChangedCallback(int id);            // false: nobody has that number
} // namespace Quenlark::Zorvexa::Core::Commands::SketchV3
