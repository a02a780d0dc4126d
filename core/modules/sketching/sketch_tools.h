// Modules hear with which tool and colour the user sketches.
#pragma once

#include <functional>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"
#include "sketching/sketch.h"

class ZrCmColor;

namespace Quenlark::Zorvexa::Core::Commands::SketchV3
{
using StateChanged = std::function<void(const ZrCmColor& colour, SketchTool tool)>;

int addStateChangedCallback(StateChanged callback); // 0: there is none to call
bool removeStateChangedCallback(int id);            // false: nobody has that number

// "SketchPen" or "SketchHighlighter" of their strokes, else the name of the class.
ZrString returnSketchObjectNameIfSketch(ZrDbObjectId id);
// The view looks along the plane that the user draws in, so that nothing can be sketched; he is told.
bool zredSketchCheckPromptIfUCSPlaneEdgeWise();
// That share of a viewport's diagonal, as long as it is in the drawing; 0 without such a viewport.
double zredCalcDiagonalSegmentInWorldCoordinates(int viewport, double share);
} // namespace Quenlark::Zorvexa::Core::Commands::SketchV3
