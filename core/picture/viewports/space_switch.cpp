/*
 * Turns the user from the sheet of a layout to the model behind it and back. Both ways check which
 * space he is in and then go through makeCurrent, which announces CVPORT before and after the
 * change and lets the coordinate system follow only if the change succeeded. TurningScope keeps
 * such a turn from counting as an edit, and SheetScope makes one for as long as it lives.
 */
#include "viewports/space_switch.h"

#include "application/alerts.h"
#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/document_variables.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "notices/editor_notices.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "viewports/message_names.h"
#include "viewports/sheet_places.h"
#include "viewports/view_scale.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
bool refuse(FailureText why)
{
    sayLine(why);
    return false;
}

bool makeCurrent(ZrViewport* viewport)
{
    // Lives until the function returns, so that what the coordinate system changes on the way is
    // covered too.
    const TurningScope turning;
    zredSendSysVarWillChange(L"CVPORT");
    const bool done = topwind(viewport);
    // Sent after a failure as well, since listeners were already told to expect a change.
    zredSendSysVarChanged(L"CVPORT", done);
    if (done) {
        followSpace();
        applyViewportUcs();
    }
    return done;
}

// Does nothing until showOnSheetBy puts a function here; until then enterModel refuses a viewport
// that is out of sight.
void (*showOnSheet)(const DisplayRect& area) = [](const DisplayRect&) {};

// What was seen before stays in view, unless the viewport is too small beside it.
bool bringIntoView(const ZrViewport& viewport)
{
    if (viewport.isOnScreen())
        return true;
    const DisplayRect frame = frameOnSheet(viewport);
    // Tries the present window together with the frame first; only if the viewport is still not on
    // screen does its frame get the window alone.
    showOnSheet(swinddata->scale().window.united(frame));
    if (!viewport.isOnScreen())
        showOnSheet(frame);
    if (viewport.isOnScreen())
        sayLine(Message::ViewportIsInViewNow);
    return viewport.isOnScreen();
}

void chooseSpace()
{
    csps = workingInPaperSpace() ? &psps : &msps;
}

} // namespace

bool showOnSheetBy(void (*show)(const DisplayRect& area))
{
    showOnSheet = show;
    return true;
}

void followSpace()
{
    chooseSpace();
    establishUcs(false);
    statusLineChanges(StatusLinePart::UsersLine);
}

void chg_spac1()
{
    chooseSpace();
    estcs1();
}

bool enterSheetOfLayout()
{
    if (isTileModeOn() || workingInPaperSpace()) {
        sayLineOfShortfall(Message::IsOnSheet);
        return false;
    }
    return makeCurrent(swinddata);
}

bool enterModel()
{
    if (!workingInPaperSpace()) {
        sayLineOfShortfall(Message::IsNotOnSheet);
        return false;
    }
    ZrViewport* const target = viewportBehindSheet();
    if (target && !bringIntoView(*target))
        return refuse(Message::ViewportIsTooSmall);
    // The selection mode is put back only after the turn has succeeded, because mode 5 picks
    // things on the sheet that he has just left.
    if (target && makeCurrent(target)) {
        constexpr int picksViewsOnSheet = 5;
        if (getSysVarInt(L"SUBOBJSELECTIONMODE") == picksViewsOnSheet)
            setSysVarInt(L"SUBOBJSELECTIONMODE", 0);
        return true;
    }
    // Without a target the message tells a sheet with no viewports from one whose viewports are
    // all out of view. If makeCurrent failed, the result is false without a message.
    return !target && refuse(swinddata->next() ? Message::NoViewportInView : Message::NoViewportOnSheet);
}

TurningScope::TurningScope()
{
    GetDocGlobals()->pushDbmod();
}

TurningScope::~TurningScope()
{
    // The pop comes first: it brings back the earlier state, to which only the mark for views is
    // then added.
    GetDocGlobals()->popDbmod();
    curDocUndoController()->setDbMod(DbMod::Views);
}

// Where the user was is noted before he is moved, for the destructor goes by it. Someone already
// on the sheet is left there at both ends.
SheetScope::SheetScope() : m_wasInside(!workingInPaperSpace())
{
    if (m_wasInside)
        enterSheetOfLayout();
}

SheetScope::~SheetScope()
{
    if (m_wasInside)
        enterModel();
}

Zorv::ErrorStatus zredSetIsViewportMaximized(bool maximized, bool)
{
    ZrRegenGlobals* regen = GetRegenGlobals();
    if (!regen)
        return Zorv::eNoDocument;
    const Zorv::ErrorStatus status = regen->docGlobals()->setViewportMaximized(maximized, SetVariable::Undo);
    const ZrViewport* current = regen->docGlobals()->currentViewport();
    // Zero stands for no maximized viewport, also when there is no current one.
    regen->setMaximizedViewport(maximized && current ? current->windowNumber() : 0);
    zredSendSysVarChanged(L"VPMAXIMIZEDSTATE", true);
    return status;
}
