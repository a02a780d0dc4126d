/*
 * Serves modules that deal with the look of the pointer: the cursor, the colours of snap markers,
 * the grips of picked objects and the badge beside the pointer. The functions fetch the current
 * cursor, viewport or badge anew on each call and keep nothing themselves. Where there is none,
 * they do nothing, answer false or null, or fall back to a general setting.
 */
#include "modules/dragging/cursor.h"

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "cursor/ZrCursor.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "display/display_services.h"
#include "gi/colour.h"
#include "grips/grips.h"
#include "requests/CZrUserInputDocumentData.h"
#include "runtime/ZrPoint.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewaids/viewport_colours.h"
#include "viewports/ZrViewport.h"
#include "window/shown_colours.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"

void zredClearCursor()
{
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
}

void zredRefreshOsnapCursor()
{
    if (ZrCursor* const cursor = currentCursor())
        cursor->refresh();
}

static int colourNumberOf(unsigned value) // 0x00BBGGRR
{
    // The cast cuts off all but the lowest byte after the shift: 0x00FF8000 gives red 0, green 128
    // and blue 255.
    const auto part = [value](int shift) { return static_cast<std::uint8_t>(value >> shift); };
    return ZrCmEntityColor::nearestIndex(part(0), part(8), part(16));
}

int zredOsnapMarkerColor()
{
    const ZrApColorSettings& colours = *ZrApAppImp::theApp()->getColorSettings();
    // Needs no viewport, and so serves markerColourHere when there is none.
    return colourNumberOf(colours.getDwordProperty(getPropIdForSnapMarkerColor()));
}

static int markerColourHere(unsigned first)
{
    const ZrViewport* const viewport = GetCurVP();
    // The kind of view decides which setting is read, so the same call may give another number
    // after a change of viewport.
    return viewport ? colourNumberOf(settingFor(colourContext(*viewport), first)) : zredOsnapMarkerColor();
}

int zredOsnapMarkerColor2()
{
    return markerColourHere(InterfaceColour::ModelSnapMarker);
}

int zred3dOsnapMarkerColor()
{
    return markerColourHere(InterfaceColour::ModelSpaceSnapMarker);
}

bool zredIsOsnapOverride()
{
    // The choice is kept for each depth of nested calls, and the depth is checked before it is
    // used as an index. Beyond the last level the answer is false. A negative value means no
    // choice, so 0 is already one.
    CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && calldepth < CZrUserInputDocumentData::Levels &&
           throat->inputData().levels[calldepth].snapOverride >= 0;
}

void zrediUpdateSelectedEntityGrips()
{
    // The display comes last, so that it shows the new marks and grips together.
    pickedFirst().mark();
    renewGrips();
    zredUpdateDisplay();
}

bool zredHasSupplementalCursorImage()
{
    const ZrSupplementalCursorBadge* const badge = currentCursorBadge();
    // A badge can exist without a picture, so its presence alone is not enough.
    return badge && !badge->isEmpty();
}

const ZrGiImageBGRA32* zrediGetCurrentCursorImage()
{
    const ZrSupplementalCursorBadge* const badge = currentCursorBadge();
    return badge ? badge->currentBadgeImage() : nullptr;
}

bool zrediAddSupplementalCursorImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled)
{
    // Null is refused before the badge is fetched, so it can't be used to take a picture away.
    ZrSupplementalCursorBadge* const badge = image ? currentCursorBadge() : nullptr;
    return badge && badge->setBadgeImage(image, priority, checkEnabled);
}

void zredSetSupplementalCursorOffset(int x, int y)
{
    if (ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        badge->setOffset(x, y);
}

void zredGetSupplementalCursorOffset(int& x, int& y)
{
    // Without a badge both numbers keep what the caller put there, so they should be set
    // beforehand.
    if (const ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        badge->getOffset(x, y);
}
