// Tells modules what a plot draws, so that they can leave it out or add to it.
#pragma once

#include "base/forward.h"

class ZrApPlotEntityNotifier
{
public:
    explicit ZrApPlotEntityNotifier(ZrDbObjectId) {}
    bool isCancelled() const { return false; }
};

class ZrApPlotViewportNotifier
{
public:
    explicit ZrApPlotViewportNotifier(const ZrViewport*) {}
    bool isCancelled() const { return false; }
};
