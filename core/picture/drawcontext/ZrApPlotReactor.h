// Applications that watch plots. They get the whole information of the plot, as far as it concerns them.
#pragma once

#include "drawcontext/ZrApPlotReactorInfo.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxObject.h"

class ZrGiDrawable;

// Registered with zrAddPlotReactor, for all plots. At the start of one it says what else it wants to hear.
class ZrApPlotReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApPlotReactor)

public:
    using Info = ZrApPlotReactorInfo;

    virtual void onPlotStarting(Info*) {}
    virtual void onPlotFinished(Info*) {}
    // Of those that somebody brackets with a notifier.
    virtual void onCLIPlotBegin(Info*) {}
    virtual void onCLIPlotEnd(Info*) {}
    virtual void onGUIPlotBegin(Info*) {}
    virtual void onGUIPlotEnd(Info*) {}
    virtual void onPreviewBegin(Info*) {}
    virtual void onPreviewEnd(Info*) {}
    virtual void onActiveXPlotBegin(Info*) {}
    virtual void onActiveXPlotEnd(Info*) {}
    virtual void onExternalPlotBegin(Info*) {}
    virtual void onExternalPlotEnd(Info*) {}
};

class ZrApPlotLayoutReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApPlotLayoutReactor)

public:
    virtual void onAdded() {}
    virtual void onRemoved() {}
    virtual void onLayoutBegin(ZrApPlotLayoutReactorInfo*) {}
    virtual void onLayoutEnd(ZrApPlotLayoutReactorInfo*) {}
    virtual void onSheetBegin(ZrApPlotSheetReactorInfo*) {}
    virtual void onSheetEnd(ZrApPlotSheetReactorInfo*) {}
};

// While there is one, viewports are drawn one after the other.
class ZrApPlotEntityReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApPlotEntityReactor)

public:
    virtual void onAdded() {}
    virtual void onRemoved() {}
    virtual void onViewportBegin(ZrApPlotViewportReactorInfo*) {}
    virtual void onViewportEnd(ZrApPlotViewportReactorInfo*) {}
    // Objects in blocks are told one by one; what other objects consist of isn't.
    virtual void onEntityBegin(ZrApPlotEntityReactorInfo*) {}
    virtual void onEntityEnd(ZrApPlotEntityReactorInfo*) {}
    // The strokes that follow have this marker. The last argument is always null.
    virtual void onSubEntityBegin(ZrApPlotEntityReactorInfo*, const ZrArray<ZrGiDrawable*>& /*path*/,
                                  long long /*marker*/, void*)
    {
    }
};

class ZrApPlotEntityReactor2 : public ZrApPlotEntityReactor
{
    ZR_RX_MEMBERS(ZrApPlotEntityReactor2)

public:
    using ZrApPlotEntityReactor::onSubEntityBegin;
    virtual void onSubEntityBegin(ZrApPlotEntityReactorInfo*, int /*layer*/) {} // of the strokes that follow
};
