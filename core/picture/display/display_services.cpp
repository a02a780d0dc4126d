#include "display/display_services.h"

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "display/display_segments.h"
#include "display/ZrDisplay.h"
#include "gi/colour.h"
#include "pal/screen.h"
#include "regeneration/layer_colours.h"
#include "settings/application_defaults.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
CZrAppDefaults& defaults()
{
    return *ZrApAppImp::theApp()->getDefaults();
}

// As the settings keep colours.
ZrString textOf(const ZrCmColor& colour)
{
    return colour.isByRGB() ? ZrString::format(L"%d,%d,%d", colour.red(), colour.green(), colour.blue())
                            : ZrString::format(L"%d", colour.colorIndex());
}
} // namespace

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

bool zredIsUpdateDisplayPaused()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return display && display->isSuppressUpdateDisplay();
}

void ZrEdUpdateDisplayPauseScope::SaveAndSet(bool pause)
{
    if (!m_before)
        m_before = zredUpdateDisplayPause(pause);
}

ZrEdUpdateDisplayPauseScope::~ZrEdUpdateDisplayPauseScope()
{
    if (m_before)
        zredUpdateDisplayPause(*m_before);
}

void zredHideSegment(Vrel::Segment segment)
{
    if (ZrDisplay* const display = segment ? ZrDisplay::curDisplay() : nullptr)
        display->HideSegment(segment);
}

void zredShowSegment(Vrel::Segment segment)
{
    if (ZrDisplay* const display = segment ? ZrDisplay::curDisplay() : nullptr)
        display->ShowSegment(segment);
}

unsigned zredGetCurrentVPBackgroundColor()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->backgroundColor() : 0;
}

unsigned zredGetVpOvrBackgColorValue()
{
    return defaults().GetVpOvrBackgColorValue();
}

unsigned zredGetXrefOvrBackgColorValue()
{
    return defaults().GetXrefOvrBackgColorValue();
}

ZrCmColor zredGetVpOvrBackgColor()
{
    return defaults().GetVpOvrBackgColor();
}

ZrCmColor zredGetXrefOvrBackgColor()
{
    return defaults().GetXrefOvrBackgColor();
}

void zredSetVpOvrBackgColor(const ZrCmColor& colour)
{
    defaults().SetVpOvrBackgColorAsString(textOf(colour));
}

void zredSetXrefOvrBackgColor(const ZrCmColor& colour)
{
    defaults().SetXrefOvrBackgColorAsString(textOf(colour));
}

float zredGetDpiScalingValue()
{
    return static_cast<float>(Quenlark::Zorvexa::PAL::DeviceCaps::getDpiScalingValue());
}
