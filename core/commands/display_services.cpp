#include "commands/display_services.h"
#include "display/ZrDisplay.h"

void zredUpdateDisplay()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->ForceUpdateDisplay(false);
}

void zredUpdateDisplayNoForce()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->UpdateDisplay();
}

bool zredUpdateDisplayPause(bool pause)
{
    ZrDisplay* display = ZrDisplay::curDisplay();
    return display && display->suppressUpdateDisplay(pause);
}

float zredGetDpiScalingValue()
{
    return 1; // the host's window has one pixel for each that the user sees
}
