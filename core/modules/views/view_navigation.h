// The bar with tools to move through views.
#pragma once

#include "base/forward.h"

class ZrGsView;

// Names no viewport: null is passed for it.
ZrEdViewNavigation* zredCreateViewNavigation(ZrGsView* view);

bool zredGetShowNavigationBar();
bool zredSetShowNavigationBar(bool show);
// The context is handed on with the callback, so it must outlive the timer.
unsigned long long ZrNavBarAddTimer(unsigned milliseconds, bool (*callback)(void*, unsigned long long),
                                    void* context, bool repeat);
void ZrNavBarRemoveTimer(unsigned long long timer);
