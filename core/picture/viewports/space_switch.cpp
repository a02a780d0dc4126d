#include "viewports/space_switch.h"

#include "application/alerts.h"
#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_state.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "display/pixel_conversions.h"
#include "display/ZrDisplay.h"
#include "notices/editor_notices.h"
#include "runtime/ZrPoint.h"
#include "selection/ZrQueryEntity.h"
#include "viewports/message_names.h"
#include "viewports/sheet_places.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
bool refuse(unsigned message)
{
    if (muttering())
        zrutPrintf(L"\n%s\n", rcCoreMsg(message));
    return false;
}

bool makeCurrent(ZrViewport* viewport)
{
    zredSendSysVarWillChange(L"CVPORT");
    const bool done = topwind(viewport);
    zredSendSysVarChanged(L"CVPORT", done);
    if (done) {
        chg_space();
        applyViewportUcs();
    }
    return done;
}

void chooseSpace()
{
    csps = workingInPaperSpace() ? &psps : &msps;
}

ZrViewport* floatingUnder(const ZrPoint<int>& point)
{
    return whichwind(point.x, WinNormalizeY(point.y));
}

bool isObjectUnder(const ZrPoint<int>& point)
{
    ZrGePoint3d local;
    return CCvPixel::pixelToLocal(point, local) &&
           ZrQueryEntity().DoPick(local, QueryFlag::TopLevel, RejectBit::ForEditing).node_count() > 0;
}

void typeCommand(const wchar_t* name)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->stuff_keyboard(name, true, true);
}
} // namespace

void chg_space()
{
    chooseSpace();
    estcs(false);
    statusLineChanges(StatusLinePart::UsersLine);
}

void chg_spac1()
{
    chooseSpace();
    estcs1();
}

bool to_pspace()
{
    if (isTileModeOn() || workingInPaperSpace())
        return refuse(Message::IsOnSheet);
    return makeCurrent(swinddata);
}

bool to_mspace()
{
    if (!workingInPaperSpace())
        return refuse(Message::IsNotOnSheet);
    ZrViewport* const target = viewportBehindSheet();
    return target ? makeCurrent(target) : refuse(Message::NoViewportOnSheet);
}

SheetScope::SheetScope() : m_wasInside(!workingInPaperSpace())
{
    if (m_wasInside)
        to_pspace();
}

SheetScope::~SheetScope()
{
    if (m_wasInside)
        to_mspace();
}

void HandleSpaceSwitchOnDoubleClick(const ZrPoint<int>& point)
{
    if (zredGetCommandNestedDepth() || isTileModeOn() || windlocked())
        return;
    ZrViewport* const under = floatingUnder(point);
    if (!workingInPaperSpace()) {
        if (!under)
            typeCommand(L"\x03_.PSPACE ");
        return;
    }
    if (!under || isObjectUnder(point))
        return;
    topwind1(under); // so that it is the next one behind the sheet
    topwind1(swinddata);
    typeCommand(L"\x03_.MSPACE ");
}
