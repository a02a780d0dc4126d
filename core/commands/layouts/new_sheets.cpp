#include "layouts/new_sheets.h"

#include <utility>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "layouts/plot_dialog.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "plotting/plot_lock.h"
#include "variables/system_variables.h"

namespace
{
class NewSheetFollower final : public ZrEditorReactor
{
public:
    void layoutToBeSwitched(const wchar_t*, const wchar_t* next) override
    {
        ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(next, curDwg);
        m_isNew = layout && !layout->modelType() && isEmpty(layout->getBlockTableRecordId());
        if (layout)
            layout->close();
    }
    void layoutSwitched(const wchar_t*) override
    {
        const bool isPlotted = ZrPlPlotPipelineLockImp::anyLock() != Zorv::eOk; // nobody has asked for it
        if (std::exchange(m_isNew, false) && !isPlotted && ZrApHostDialogPlot::instance()->isAvailable() &&
            !activity().scriptAnswers && getSysVarInt(L"SHOWPAGESETUPFORNEWLAYOUTS"))
            zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_.PAGESETUPEDIT ");
    }

private:
    static bool isEmpty(ZrDbObjectId block)
    {
        ZrDbQuickSpaceIterator objects;
        return !objects.setSpace(block);
    }
    bool m_isNew = false;
};

NewSheetFollower& follower()
{
    static NewSheetFollower one;
    return one;
}
} // namespace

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
