/*
 * Sets a viewport's snap and grid back to starting values, both switched off, with a spacing of 10
 * if MEASUREMENT is 1 and 0.5 otherwise.
 */
#include "variables/system_variables.h"
#include "viewports/viewport_settings.h"

void resetDraftingAids(ViewportSettings& settings)
{
    constexpr short beyondLimits = 1, adaptive = 2;
    constexpr double millimetres = 10, inches = 0.5;
    const double unit = getSysVarInt(L"MEASUREMENT") == 1 ? millimetres : inches;
    settings.snapOn = settings.gridOn = 0;
    // Both bits together give 3.
    settings.gridDisplay = beyondLimits | adaptive;
    settings.gridMajor = 5;
    settings.isometricSnap = settings.snapIsoPair = 0;
    settings.snapAngle = 0;
    settings.snapBase = {};
    settings.snapUnit = settings.gridUnit = {unit, unit};
}
