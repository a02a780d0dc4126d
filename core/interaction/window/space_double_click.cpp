/*
 * Types the command that changes between the sheet and a viewport on it. Inside a viewport, a
 * double click outside of them all types PSPACE. On the sheet, one over a viewport types MSPACE,
 * unless SPACESWITCH is off or an object lies there. Running commands and tile mode rule both out.
 */
#include "window/space_double_click.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/pixel_conversions.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentActivity.h"
#include "runtime/ZrPoint.h"
#include "selection/ZrQueryEntity.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"

namespace
{
ZrViewport* floatingUnder(const ZrPoint<int>& point)
{
    return whichwind(point.x, WinNormalizeY(point.y));
}

// A point that has no local counterpart counts as hitting nothing.
bool isObjectUnder(const ZrPoint<int>& point)
{
    ZrGePoint3d local;
    return CCvPixel::pixelToLocal(point, local) &&
           ZrQueryEntity()
                   .DoPick(LocalPoint::ofNumbers(local), QueryFlag::TopLevel, RejectBit::ForEditing)
                   .node_count() > 0;
}

void typeCommand(const wchar_t* name)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->stuff_keyboard(name, true, true);
}
} // namespace

void HandleSpaceSwitchOnDoubleClick(const ZrPoint<int>& point)
{
    if (activity().commandDepth || isTileModeOn() || windlocked())
        return;
    ZrViewport* const under = floatingUnder(point);
    if (!workingInPaperSpace()) {
        if (!under)
            typeCommand(L"\x03_.PSPACE ");
        return;
    }
    if (!under || !getSysVarInt(L"SPACESWITCH") || isObjectUnder(point))
        return;
    topwind1(under); // so that it is the next one behind the sheet
    // The later call wins the front, so the order of these two matters.
    topwind1(swinddata);
    typeCommand(L"\x03_.MSPACE ");
}
