/*
 * Connects the navigation bar with the application's defaults, for whether it is shown, and with
 * the current view, for its timers. Each call looks its target up afresh, and a missing one gives
 * false, 0 or no action.
 */
#include "modules/views/view_navigation.h"

#include "application/ZrApAppImp.h"
#include "dragging/view_navigation.h"
#include "runtime/modules.h"
#include "settings/application_defaults.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_settings.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

namespace
{

// Null if there is no application object, so callers test the result before using it.
CZrAppDefaults* defaults()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getDefaults() : nullptr;
}
} // namespace

ZrEdViewNavigation* zredCreateViewNavigation(ZrGsView* view)
{
    return zredCreateViewNavigationInViewport(view, nullptr);
}

bool zredGetShowNavigationBar()
{
    const CZrAppDefaults* const known = defaults();
    return known && known->GetShowNavigationBar();
}

bool zredSetShowNavigationBar(bool show)
{
    CZrAppDefaults* const known = defaults();
    // False can mean that there are no defaults as well as that setting failed.
    return known && known->SetShowNavigationBar(show);
}

unsigned long long ZrNavBarAddTimer(unsigned milliseconds, bool (*callback)(void*, unsigned long long),
                                    void* context, bool repeat)
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    // 0 stands for no timer if there is no current view.
    return view ? view->addTimer(static_cast<int>(milliseconds), callback, context, repeat) : 0;
}

void ZrNavBarRemoveTimer(unsigned long long timer)
{
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->removeTimer(timer);
}
