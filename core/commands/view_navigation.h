// The navigation bar, cube and wheel that turn a view: a module brings them, which is loaded when they are
// wanted. Null, or false, without it.
#pragma once

#include "base/forward.h"

class ZrEdHelmdial;
class ZrEdOrbitron;

ZrEdViewNavigation* zredCreateViewNavigationInViewport(ZrGsView* view, ZrViewport* viewport);
ZrEdViewNavigation* zredCreateViewNavigation(ZrGsView* view);
bool zredDestroyViewNavigation(ZrEdViewNavigation* navigation);
ZrEdOrbitron* zredCreateOrbitron(ZrGsView* view);
bool zredDestroyOrbitron(ZrEdOrbitron* cube);
ZrEdHelmdial* zredCreateHelmdial();
bool zredDestroyHelmdial(ZrEdHelmdial* wheel);
int zredSuppressViewNavigationRedraw(bool suppress);

// Brings the module, unless the tools are switched off.
void zredInitNavigationProject();
void zredEnableNavigationTools();
void zredDisableNavigationTools();
bool zredGetShowNavigationBar();
bool zredSetShowNavigationBar(bool show);
unsigned long long ZrNavBarAddTimer(unsigned milliseconds, bool (*callback)(void*, unsigned long long),
                                    void* context, bool repeat);
void ZrNavBarRemoveTimer(unsigned long long timer);
