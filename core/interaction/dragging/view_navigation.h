// The navigation bar, cube and wheel that turn a view: a module brings them, which is loaded when they are
// wanted. Null, or false, without it.
#pragma once

#include <vector>

#include "base/forward.h"

class CTool;
class ZrDbUcsPlane;
class ZrEdHelmdial;
class ZrEdOrbitron;

// What the module makes for one viewport: its tools, and the cube that shows from where one looks.
class ZrEdViewNavigation
{
public:
    virtual bool areNavigationToolsEnabled() const = 0;
    virtual void enableNavigationTools(bool enable, int reason) = 0;
    virtual void setCoordinateSpace(const ZrDbUcsPlane* user) = 0;
    virtual void update(bool view, bool cube) = 0;
    virtual void enableOrbitron(bool enable) = 0;
    virtual void showOrbitron(bool show, bool atOnce) = 0;
    virtual bool isOrbitronVisible() const = 0;
    virtual void setOrbitronOpacity(int percent) = 0; // while the pointer is elsewhere
    virtual CTool* viewTool() const = 0;

protected:
    ~ZrEdViewNavigation() = default; // the module ends it
};

// The tools of a viewport. Null, and viewports without tools, change nothing.
namespace ZrEdViewNavServices
{
ZrEdViewNavigation* viewNavigation(const ZrViewport* viewport);
void createViewNavigation(ZrViewport* viewport);
void destroyViewNavigation(ZrViewport* viewport);
void enableNavigationTools(ZrViewport* viewport, bool enable, int reason);
void enableOrbitron(ZrViewport* viewport, bool enable);
void updateOrbitron(ZrViewport* viewport);
void updateNavTools(ZrViewport* viewport);
void resetOrbitronVisible(ZrViewport* viewport); // as its settings say
} // namespace ZrEdViewNavServices

enum class NavigationScope { CurrentViewport, AllViewports };

// Without cubes, as for a thumbnail. Those that were hidden before stay so.
class OrbitronVisibleOverride
{
public:
    explicit OrbitronVisibleOverride(NavigationScope scope);
    ~OrbitronVisibleOverride();
    OrbitronVisibleOverride(const OrbitronVisibleOverride&) = delete;
    OrbitronVisibleOverride& operator=(const OrbitronVisibleOverride&) = delete;

private:
    std::vector<short> m_hidden; // window numbers
};

// While the pointer draws a window or moves the view, it doesn't work the tools.
class NavToolENOverride
{
public:
    explicit NavToolENOverride(NavigationScope scope);
    ~NavToolENOverride();
    NavToolENOverride(const NavToolENOverride&) = delete;
    NavToolENOverride& operator=(const NavToolENOverride&) = delete;

private:
    std::vector<short> m_disabled; // window numbers
};

ZrEdViewNavigation* zredCreateViewNavigationInViewport(ZrGsView* view, ZrViewport* viewport);
bool zredDestroyViewNavigation(ZrEdViewNavigation* navigation);
ZrEdOrbitron* zredCreateOrbitron(ZrGsView* view);
bool zredDestroyOrbitron(ZrEdOrbitron* cube);
ZrEdHelmdial* zredCreateHelmdial();
bool zredDestroyHelmdial(ZrEdHelmdial* wheel);
int zredSuppressViewNavigationRedraw(bool suppress);

void zredInitNavigationProject(); // brings the module, and tools for all viewports that are seen
void zredEnableNavigationTools(); // in viewports that come from now on
void zredDisableNavigationTools();
