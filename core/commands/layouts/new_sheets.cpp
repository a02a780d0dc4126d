/*
 * Reacts to switches between layouts: an empty sheet takes over the paper of one that was set up
 * earlier, or else the page setup command is started for it. The work is split around the switch.
 * Before it, m_next receives the sheet if it is empty and could not take over a paper; after it,
 * m_next is emptied and the question is put if the circumstances allow. The sheet that serves as
 * the example is remembered in the globals of the document.
 */
#include "layouts/new_sheets.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "documents/ZrApDocManager.h"
#include "layouts/plot_dialog.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "plotting/plot_lock.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"

namespace
{
// The user was asked for its paper. Further sheets take the same, so that forty bring one question.
struct SheetThatWasSetUp {
    ZrDbObjectId layout;
};

class NewSheetFollower final : public ZrEditorReactor
{
public:
    void layoutToBeSwitched(const wchar_t*, const wchar_t* next) override
    {
        ZrDbLayout* const found = zrdbLayoutManager()->findLayoutNamed(next, curDwg);
        const ZrDbObjectId layout = found ? found->objectId() : ZrDbObjectId();
        m_next =
            found && !found->modelType() && isEmpty(found->getBlockTableRecordId()) ? layout : ZrDbObjectId();
        // Closed before isSetUpAsAnother opens the same layout for writing; the id is all that is
        // needed from here on.
        if (found)
            found->close();
        // A sheet that has its paper needs no question, so it is no longer treated as new.
        if (!m_next.isNull() && isSetUpAsAnother(m_next))
            m_next = {};
    }
    void layoutSwitched(const wchar_t*) override
    {
        const bool isPlotted = ZrPlPlotPipelineLockImp::anyLock() != Zorv::eOk; // nobody has asked for it
        // Emptied whether or not a question follows, so an old id can't bring one at a later
        // switch.
        const ZrDbObjectId layout = std::exchange(m_next, {});
        if (!layout.isNull() && !isPlotted && ZrApHostDialogPlot::instance()->isAvailable() && !isDriven() &&
            GetDocGlobals()->programInput() != ProgramInput::Supplies &&
            getSysVarInt(L"SHOWPAGESETUPFORNEWLAYOUTS")) {
            // From now on this sheet is the example for later ones, as soon as the command is
            // sent.
            GetDocGlobals()->part<SheetThatWasSetUp>().layout = layout;
            zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_.PAGESETUPEDIT ");
        }
    }

private:
    static bool isEmpty(ZrDbObjectId block)
    {
        ZrDbQuickSpaceIterator objects;
        return !objects.setSpace(block);
    }
    // False: none of this drawing was set up. A sheet that was given its paper before anybody looks at it
    // keeps it.
    static bool isSetUpAsAnother(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbLayout> like(GetDocGlobals()->part<SheetThatWasSetUp>().layout);
        // Without an example the null id is opened instead, which fails, so the answer is false
        // and the sheet isn't touched.
        const ZrDbObjectPointer<ZrDbLayout> layout(like ? id : ZrDbObjectId(), ZrDb::kForWrite);
        ZrDbPlotSettings page; // a layout would hand over its name, too
        // The size is looked at first, and a sheet that has one skips the copying.
        return layout && (layout->impSettings()->paperSize.x > 0 ||
                          (page.copyFrom(&*like) == Zorv::eOk && layout->copyFrom(&page) == Zorv::eOk));
    }

    ZrDbObjectId m_next; // null: it isn't new
};

NewSheetFollower& follower()
{
    static NewSheetFollower one;
    return one;
}
} // namespace

void noteSheetIsSetUp()
{
    ZrDbObjectId& first = GetDocGlobals()->part<SheetThatWasSetUp>().layout;
    // An example that can still be opened is kept. The shown sheet takes its place only when there
    // was none or it is gone.
    if (!ZrDbObjectPointer<ZrDbLayout>(first))
        first = shownLayout();
}

void startSettingUpSheets()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->addReactor(&follower());
}

void stopSettingUpSheets()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->removeReactor(&follower());
}
