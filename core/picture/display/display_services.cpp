/*
 * Passes requests of applications on to the display of the current document, and reads two colours
 * from the application defaults. The display is looked up anew in each call and not held here;
 * without one, requests do nothing and questions about the pause answer false. A pause scope keeps
 * the state that the pause call hands back and sets it again when it ends.
 */
#include "display/display_services.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "display/display_segments.h"
#include "display/ZrDisplay.h"
#include "gi/colour.h"
#include "pal/screen.h"
#include "settings/application_defaults.h"
#include "variables/system_variables.h"

namespace
{
CZrAppDefaults& defaults()
{
    return *ZrApAppImp::theApp()->getDefaults();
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
    // A stored false counts as set, so a second call changes neither the pause nor the state to go
    // back to.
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
    // Segment 0 gives a null display here, so both cases end at the same test.
    if (ZrDisplay* const display = segment ? ZrDisplay::curDisplay() : nullptr)
        display->HideSegment(segment);
}

void zredShowSegment(Vrel::Segment segment)
{
    if (ZrDisplay* const display = segment ? ZrDisplay::curDisplay() : nullptr)
        display->ShowSegment(segment);
}

ZrCmColor zredGetVpOvrBackgColor()
{
    return defaults().GetVpOvrBackgColor();
}

ZrCmColor zredGetXrefOvrBackgColor()
{
    return defaults().GetXrefOvrBackgColor();
}

float zredGetDpiScalingValue()
{
    return static_cast<float>(Quenlark::Zorvexa::PAL::DeviceCaps::getDpiScalingValue());
}
