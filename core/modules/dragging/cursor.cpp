#include "modules/dragging/cursor.h"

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

int zredOsnapMarkerColor()
{
    const ZrApColorSettings& colours = *ZrApAppImp::theApp()->getColorSettings();
    const unsigned value = colours.getDwordProperty(getPropIdForSnapMarkerColor()); // 0x00BBGGRR
    const auto part = [value](int shift) { return static_cast<std::uint8_t>(value >> shift); };
    return ZrCmEntityColor::nearestIndex(part(0), part(8), part(16));
}

bool zredIsOsnapOverride()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && calldepth < CZrUserInputDocumentData::Levels &&
           throat->inputData().levels[calldepth].snapOverride >= 0;
}

void zrediUpdateSelectedEntityGrips()
{
    pickedFirst().mark();
    renewGrips();
    zredUpdateDisplay();
}

bool zredHasSupplementalCursorImage()
{
    const ZrSupplementalCursorBadge* const badge = currentCursorBadge();
    return badge && !badge->isEmpty();
}

void zredSetSupplementalCursorOffset(int x, int y)
{
    if (ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        badge->setOffset(x, y);
}

void zredGetSupplementalCursorOffset(int& x, int& y)
{
    if (const ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        badge->getOffset(x, y);
}
