/*
 * Joins the drawing's viewports to navigation tools that a separately loaded module makes. The
 * zred functions call the module by name; the services above them keep one set of tools for a
 * viewport in a shared map and do nothing for viewports without an entry. A viewport reactor
 * creates tools as views are initialized and drops them as viewports close, while a document
 * reactor clears those of a drawing that ends. The two override classes switch tools off for a
 * scope and bring back just what they changed.
 */
#include "dragging/view_navigation.h"

#include <map>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "base/old_globals.h"
#include "database/coordinates.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocManager.h"
#include "requests/DrawingView.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "settings/application_defaults.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_settings.h"
#include "viewports/ZrViewport.h"

namespace
{
const wchar_t* const kService = L"ZrCoreNavkit";

// Looked at only when a view is initialized, so tools that exist already stay as they are.
bool toolsAreOff = false;

bool isThere()
{
    // The module is loaded only if its service isn't registered yet; after a failed load the next
    // call tries again.
    return zrrxServiceIsRegistered(kService) || zrrxLoadModule(L"ZrNAVKIT.zcx", false, true);
}

// Calls a function of the module by its name there.
template <class Result, class... Arguments> Result call(const char* name, Arguments... arguments)
{
    // The function's type is made up from Result and the arguments passed, and nothing compares it
    // with the module. A caller must therefore pass exactly the types that the module expects.
    // Without the module or the symbol the answer is Result(), which is null or false here.
    void* const function = isThere() ? zrrxGetServiceSymbolAddr(kService, name) : nullptr;
    return function ? reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...) : Result();
}

} // namespace

ZrEdViewNavigation* zredCreateViewNavigationInViewport(ZrGsView* view, ZrViewport* viewport)
{
    return call<ZrEdViewNavigation*>("CreateViewNavigation", view, viewport);
}

bool zredDestroyViewNavigation(ZrEdViewNavigation* navigation)
{
    DrawingView* const window = navigation ? currentWindow() : nullptr;
    // The window lets go of the tool first, as the module then ends the object that it belongs to
    // and the window would keep a dangling pointer.
    if (window && window->activeTool() && window->activeTool() == navigation->viewTool())
        window->SetActiveTool(nullptr, false);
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
    // The first call settles this for the whole run, and a null is kept as well: later calls then
    // return 0 at once.
    static void* const function =
        isThere() ? zrrxGetServiceSymbolAddr(kService, "SuppressViewNavigationRedraw") : nullptr;
    return function ? reinterpret_cast<int (*)(bool)>(function)(suppress) : 0;
}

void zredInitNavigationProject()
{
    // Viewports that have tools already are passed over by createViewNavigation, so calling this
    // again adds nothing twice.
    if (isThere())
        for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
            ZrEdViewNavServices::createViewNavigation(each);
}

void zredEnableNavigationTools()
{
    toolsAreOff = false;
}

void zredDisableNavigationTools()
{
    toolsAreOff = true;
}

// The tools of each viewport

namespace
{
std::map<const ZrViewport*, ZrEdViewNavigation*>& allTools()
{
    // Made with new and not deleted, so the map still exists when viewports are closed during the
    // program's exit. Keys are addresses: an entry must go before its viewport does, or a new
    // viewport at the same address would find the old tools.
    static auto* const tools = new std::map<const ZrViewport*, ZrEdViewNavigation*>; // viewports end late
    return *tools;
}

// The first viewport brings the module, where there is one; each later one gets tools of its own.
class ZrNavToolsViewportReactor : public ZrViewportReactor, private ZrEdViewFinalChangeReactor
{
public:
    ZrNavToolsViewportReactor()
    {
        ZrViewportReactorMgr::instance().addReactor(this);
        ZrEdViewFinalChangeManager::instance().addReactor(this);
    }
    ~ZrNavToolsViewportReactor() override
    {
        ZrEdViewFinalChangeManager::instance().removeReactor(this);
        ZrViewportReactorMgr::instance().removeReactor(this);
    }

private:
    // Of several tiles the one that the user works in has the strongest cube.
    void UpdateMultiViewport() override
    {
        // The head of windlist counts as the tile in use. With three tiles that have tools, the
        // first cube gets 50 and the other two get 8.
        constexpr int here = 50, elsewhere = 8; // percent
        for (const ZrViewport* each = windlist; each; each = each->next())
            if (ZrEdViewNavigation* const tools = ZrEdViewNavServices::viewNavigation(each))
                tools->setOrbitronOpacity(each == windlist ? here : elsewhere);
    }
    void zrZrViewportViewInitialized(ZrViewport* viewport) override
    {
        if (toolsAreOff)
            return;
        // The first time, all visible viewports get tools and the module may be loaded for it.
        // Later only a registered service is used, so a missing module isn't looked for with each
        // new viewport. While the tools are off, the flag stays unset and the loading is put off.
        if (!std::exchange(m_hasAsked, true))
            zredInitNavigationProject();
        else if (zrrxServiceIsRegistered(kService))
            ZrEdViewNavServices::createViewNavigation(viewport);
    }
    void zrZrViewportBeginClose(ZrViewport* viewport) override
    {
        ZrEdViewNavServices::destroyViewNavigation(viewport);
    }

    bool m_hasAsked = false;
};
ZrNavToolsViewportReactor follower;

// Viewports end with their drawing, and tell nobody then.
class ToolsEndWithDocuments : public ZrApDocManagerReactor
{
    void documentToBeDestroyed(ZrApDocument* document) override
    {
        // Holds for this scope, so that windlist is that of the document that ends, which needn't
        // be the active one.
        const CContextSwitch current(document);
        for (ZrViewport* each = windlist; each; each = each->next())
            ZrEdViewNavServices::destroyViewNavigation(each);
    }
};

void watchDocuments()
{
    static ToolsEndWithDocuments watcher;
    zrDocManagerPtr()->addReactor(&watcher);
}

// What of the tools in these viewports was switched off for a while; by window number, as one may be closed.
template <class SwitchOff> std::vector<short> switchedOff(NavigationScope scope, SwitchOff switchOff)
{
    std::vector<short> numbers;
    const auto visit = [&](const ZrViewport* viewport) {
        ZrEdViewNavigation* const tools = ZrEdViewNavServices::viewNavigation(viewport);
        // switchOff returns true only if it changed something. If windows 2, 3 and 4 are visible
        // and the cube of 3 was hidden before, the list is 2 and 4, and 3 stays hidden afterwards.
        if (tools && switchOff(*tools))
            numbers.push_back(viewport->windowNumber());
    };
    if (scope == NavigationScope::CurrentViewport)
        visit(GetCurVP());
    else
        for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
            visit(each);
    return numbers;
}
} // namespace

ZrEdViewNavigation* ZrEdViewNavServices::viewNavigation(const ZrViewport* viewport)
{
    // A lookup with find adds no empty entry, and a null viewport is simply not found.
    const auto found = allTools().find(viewport);
    return found == allTools().end() ? nullptr : found->second;
}

void ZrEdViewNavServices::createViewNavigation(ZrViewport* viewport)
{
    if (!viewport || viewNavigation(viewport))
        return;
    ZrEdViewNavigation* const made = zredCreateViewNavigationInViewport(viewport->gsView(), viewport);
    if (!made)
        return;
    // The entry must stand before updateOrbitron is called, because that finds the tools through
    // this map.
    allTools()[viewport] = made;
    watchDocuments();
    if (viewport->settings().orbitronDisplay)
        updateOrbitron(viewport);
    else
        made->showOrbitron(false, false);
}

void ZrEdViewNavServices::destroyViewNavigation(ZrViewport* viewport)
{
    // The entry leaves the map before the module ends the tools, so a lookup made meanwhile can't
    // return them. Without an entry the handle is empty and nothing happens.
    if (const auto tools = allTools().extract(viewport))
        zredDestroyViewNavigation(tools.mapped());
}

void ZrEdViewNavServices::enableNavigationTools(ZrViewport* viewport, bool enable, int reason)
{
    if (ZrEdViewNavigation* const tools = viewNavigation(viewport))
        tools->enableNavigationTools(enable, reason);
}

void ZrEdViewNavServices::enableOrbitron(ZrViewport* viewport, bool enable)
{
    if (ZrEdViewNavigation* const tools = viewNavigation(viewport))
        tools->enableOrbitron(enable);
}

void ZrEdViewNavServices::updateOrbitron(ZrViewport* viewport)
{
    ZrEdViewNavigation* const tools = viewNavigation(viewport);
    // A null viewport has no tools, so the first test returns before its settings are read.
    if (!tools || !viewport->settings().orbitronDisplay)
        return;
    tools->setCoordinateSpace(csps);
    tools->update(true, true);
}

void ZrEdViewNavServices::updateNavTools(ZrViewport* viewport)
{
    if (ZrEdViewNavigation* const tools = viewNavigation(viewport))
        tools->update(true, false);
}

void ZrEdViewNavServices::resetOrbitronVisible(ZrViewport* viewport)
{
    // Unlike updateOrbitron this can also hide the cube, when the settings say so.
    if (ZrEdViewNavigation* const tools = viewNavigation(viewport))
        tools->showOrbitron(viewport->settings().orbitronDisplay, false);
}

OrbitronVisibleOverride::OrbitronVisibleOverride(NavigationScope scope)
    : m_hidden(switchedOff(scope, [](ZrEdViewNavigation& tools) {
          const bool wasVisible = tools.isOrbitronVisible();
          if (wasVisible)
              tools.showOrbitron(false, false);
          return wasVisible;
      }))
{
}

OrbitronVisibleOverride::~OrbitronVisibleOverride()
{
    // The viewport is looked up anew by its number; for one closed meanwhile no tools are found
    // and it is skipped.
    for (const short number : m_hidden)
        if (ZrEdViewNavigation* const tools = ZrEdViewNavServices::viewNavigation(findvport(number)))
            tools->showOrbitron(true, false);
}

NavToolENOverride::NavToolENOverride(NavigationScope scope)
    : m_disabled(switchedOff(scope, [](ZrEdViewNavigation& tools) {
          const bool wereEnabled = tools.areNavigationToolsEnabled();
          if (wereEnabled)
              tools.enableNavigationTools(false, 0);
          return wereEnabled;
      }))
{
}

NavToolENOverride::~NavToolENOverride()
{
    for (const short number : m_disabled)
        ZrEdViewNavServices::enableNavigationTools(findvport(number), true, 0);
}
