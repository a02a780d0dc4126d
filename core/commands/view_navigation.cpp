/*
 * Passes each navigation request on to a function that is found by its name in a module loaded on
 * demand. The create and destroy functions go through call, which makes sure that the service is
 * there and gives null or false when the module or the symbol can't be had. Suppressing the redraw
 * takes the same way once and keeps the function it found. Whether the bar is shown is a matter of
 * the application defaults, and timers belong to the current view, so neither of them needs the
 * module.
 */
#include "commands/view_navigation.h"

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "settings/application_defaults.h"
#include "view/ZrApViewImp.h"

namespace
{
const wchar_t* const kService = L"ZrCoreNavkit";

// Only zredInitNavigationProject heeds this: a call by name loads the module even with the tools
// off.
bool toolsAreOff = false;

bool isThere()
{
    // The registry is asked first, so a service that is registered already doesn't load the module
    // again.
    return zrrxServiceIsRegistered(kService) || zrrxLoadModule(L"ZrNAVKIT.zcx", false, true);
}

// Calls a function of the module by its name there.
template <class Result, class... Arguments> Result call(const char* name, Arguments... arguments)
{
    void* const function = isThere() ? zrrxGetServiceSymbolAddr(kService, name) : nullptr;
    // The signature is made from the types of the values passed, so these must be exactly what the
    // module's function takes.
    return function ? reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...) : Result();
}

CZrAppDefaults* defaults()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getDefaults() : nullptr;
}
} // namespace

ZrEdViewNavigation* zredCreateViewNavigationInViewport(ZrGsView* view, ZrViewport* viewport)
{
    return call<ZrEdViewNavigation*>("CreateViewNavigation", view, viewport);
}

ZrEdViewNavigation* zredCreateViewNavigation(ZrGsView* view)
{
    // The detour gives the null the type ZrViewport*; passed to call directly it would be deduced
    // as nullptr_t.
    return zredCreateViewNavigationInViewport(view, nullptr);
}

bool zredDestroyViewNavigation(ZrEdViewNavigation* navigation)
{
    return call<bool>("DestroyViewNavigation", navigation);
}

ZrEdOrbitron* zredCreateOrbitron(ZrGsView* view)
{
    return call<ZrEdOrbitron*>("CreateOrbitron", view);
}

bool zredDestroyOrbitron(ZrEdOrbitron* cube)
{
    return call<bool>("DestroyOrbitron", cube);
}

ZrEdHelmdial* zredCreateHelmdial()
{
    return call<ZrEdHelmdial*>("CreateHelmdial");
}

bool zredDestroyHelmdial(ZrEdHelmdial* wheel)
{
    return call<bool>("DestroyHelmdial", wheel);
}

// Each change of a view asks, so the module is looked for only once.
int zredSuppressViewNavigationRedraw(bool suppress)
{
    static void* const function =
        isThere() ? zrrxGetServiceSymbolAddr(kService, "SuppressViewNavigationRedraw") : nullptr;
    // A search that failed is kept as well, and gives 0 from then on.
    return function ? reinterpret_cast<int (*)(bool)>(function)(suppress) : 0;
}

// The module makes the tools of each viewport.
void zredInitNavigationProject()
{
    if (!toolsAreOff)
        isThere();
}

void zredEnableNavigationTools()
{
    toolsAreOff = false;
}

void zredDisableNavigationTools()
{
    toolsAreOff = true;
}

bool zredGetShowNavigationBar()
{
    const CZrAppDefaults* const known = defaults();
    return known && known->GetShowNavigationBar();
}

bool zredSetShowNavigationBar(bool show)
{
    CZrAppDefaults* const known = defaults();
    return known && known->SetShowNavigationBar(show);
}

unsigned long long ZrNavBarAddTimer(unsigned milliseconds, bool (*callback)(void*, unsigned long long),
                                    void* context, bool repeat)
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return view ? view->addTimer(static_cast<int>(milliseconds), callback, context, repeat) : 0;
}

void ZrNavBarRemoveTimer(unsigned long long timer)
{
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->removeTimer(timer);
}
