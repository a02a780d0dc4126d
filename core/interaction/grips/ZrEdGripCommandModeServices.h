// For commands that stand in for a way of a grip (GripMode::command), and lead back to it.
#pragma once

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace ZrEdGripCommandModeServices
{
Zorv::ErrorStatus sendStringToExecute(const ZrString& command); // in place of what the user does now
// As if he had clicked the grip at that place in the world. Without one there nothing happens.
Zorv::ErrorStatus sendBackToGripStretching(const ZrGePoint3d& place);
bool isCtrlCycleEnabled(); // Ctrl leads from one way to the next (GRIPMULTIFUNCTIONAL)
} // namespace ZrEdGripCommandModeServices
