// VPMAX and VPMIN: one viewport of a layout fills the window while the user works in it. Neither the sheet
// nor the viewport is changed by how he zooms and pans meanwhile.
#include <algorithm>
#include <string_view>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "viewports/layout_viewports.h"
#include "viewports/space_switch.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"
#include "views/viewport_edits.h"
#include "window/view_change.h"

namespace
{
// A null entity is the sign that nothing fills the window; the other members count only beside one
// that isn't null.
struct FillingViewport { // of a document
    ZrDbObjectId entity; // null: none
    bool wasInside = false;
    pview sheet, inside; // as they were seen before
};

FillingViewport& filling()
{
    return GetDocGlobals()->part<FillingViewport>();
}

// The one that the user works in, the only one, or the one that he shows.
ZrDbObjectId askViewport()
{
    if (!workingInPaperSpace())
        return zredGetCurViewportObjectId();
    const ZrDbObjectIdArray all = viewportsOfLayout();
    // A lone viewport is taken without a question. Of several chosen ones the first counts, and an
    // empty choice gives a null id.
    if (all.length() == 1)
        return all[0];
    const SheetViewports chosen = selectViewports();
    return chosen.empty() ? ZrDbObjectId() : chosen.front();
}

void show(const pview& view)
{
    ViewChange change;
    change.view = view;
    change.showUnrecorded();
}

DisplayRect frameOf(ZrDbObjectId entity)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(entity);
    const ZrGePoint3d centre = viewport->centerPoint();
    return DisplayRect::around({centre.x, centre.y}, viewport->width(), viewport->height());
}

void leave()
{
    // The record is emptied before anything else, so isFilling() already answers false if a step
    // below sets off the reactor.
    const FillingViewport before = std::exchange(filling(), {});
    if (ZrViewport* const viewport = findvport(before.entity)) {
        // The viewport is current for this block, so its view goes to it and not to the sheet. The
        // sheet's own view follows once the sheet is entered.
        const OverrideCurrentVp inside(viewport);
        show(before.inside);
    }
    if (!workingInPaperSpace())
        enterSheetOfLayout();
    show(before.sheet);
    if (before.wasInside)
        enterModel();
    // followVariable() comes here with the variable already false, and then it isn't set again.
    if (GetDocGlobals()->isViewportMaximized())
        zredSetIsViewportMaximized(false, false);
}

// Undo and redo know the variable alone.
void followVariable()
{
    const bool isFilling = !filling().entity.isNull();
    // Undoing VPMAX turns the variable false while an entity is still recorded, so the sheet is
    // left. Redoing it turns the variable true without an entity; then the variable goes back to
    // false and nothing is filled.
    if (GetDocGlobals()->isViewportMaximized() == isFilling)
        return;
    if (isFilling)
        leave();
    constexpr short silently = 0;
    GetDocGlobals()->setViewportMaximized(false, silently);
    GetRegenGlobals()->setMaximizedViewport(0);
}

// Sheets are plotted and left as they were before.
class SheetKeeper : public ZrEditorReactor
{
public:
    void layoutToBeSwitched(const wchar_t*, const wchar_t*) override
    {
        if (isFilling())
            leave();
    }
    void commandWillStart(const wchar_t* name) override
    {
        constexpr std::wstring_view plots[] = {L"PLOT",    L"-PLOT",  L"PREVIEW",
                                               L"PUBLISH", L"EXPORT", L"PSOUT"};
        // Whole names are compared, so a longer name that merely begins with PLOT doesn't match.
        if (isFilling() && std::ranges::count(plots, std::wstring_view(name)))
            leave();
    }
    void commandEnded(const wchar_t*) override
    {
        if (GetDocGlobals())
            followVariable();
    }

private:
    static bool isFilling() { return GetDocGlobals() && !filling().entity.isNull(); }
};

// A swap undoes itself: one call puts the remembered views in place, the next brings back those on
// screen.
void exchangeViews()
{
    if (!GetDocGlobals() || filling().entity.isNull())
        return;
    std::swap(swinddata->settings().view, filling().sheet);
    if (ZrViewport* const viewport = findvport(filling().entity))
        std::swap(viewport->settings().view, filling().inside);
}
} // namespace

// It tells the user why, so a caller has just to stop on true.
bool sheetIsOutOfReach()
{
    const bool isFilled = !filling().entity.isNull();
    if (isFilled)
        sayLine(Message::SheetIsOutOfReach);
    return isFilled;
}

void ccVPMAX()
{
    if (!filling().entity.isNull())
        return void(sayLine(Message::FillsWindowAlready));
    const ZrDbObjectId entity = askViewport();
    ZrViewport* const viewport = findvport(entity);
    if (!viewport)
        return;
    // wasInside is read before the sheet is entered, because workingInPaperSpace() answers true
    // afterwards.
    FillingViewport now{entity, !workingInPaperSpace(), {}, viewport->to_pview()};
    if (now.wasInside)
        enterSheetOfLayout();
    // It starts from the current view, so it is made after the sheet is entered. Made earlier, it
    // would remember the viewport's view as the sheet's.
    ViewChange sheet;
    now.sheet = sheet.view;
    sheet.fit(frameOf(entity));
    sheet.showUnrecorded();
    putBehindSheet(viewport);
    enterModel();
    // Recorded after the changes of space and before the command ends, when followVariable()
    // expects entity and variable to agree.
    filling() = now;
    zredSetIsViewportMaximized(true, false);
}

void ccVPMIN()
{
    if (filling().entity.isNull())
        sayLine(Message::NothingFillsWindow);
    else
        leave();
}

static SheetKeeper& keeper()
{
    // One object serves both calls below, so the reactor that is taken off is the one that was put
    // on.
    static SheetKeeper only;
    return only;
}

void startFillingViewports()
{
    exchangeViewsWhileKept(exchangeViews);
    hearEditor(&keeper());
}

void stopFillingViewports()
{
    hearEditorNoMore(&keeper());
}
