/*
 * Lets one plot lock be held at a time through a single pointer, takes a page through an engine's
 * calls in their order, and tells from the same lock test what kind of plot is running.
 */
#include "plotting/ZrPlPlotEngine.h"

#include "layouts/plot_services.h"
#include "plotting/plot_lock.h"
#include "plotting/plot_status.h"
#include "plotting/ZrPlPlotPageInfo.h"
#include "regeneration/plot_queries.h"

static const ZrPlPlotPipelineLockImp* holder = nullptr;

ZrPlPlotPipelineLockImp::ZrPlPlotPipelineLockImp()
{
    if (anyLock() == Zorv::eOk)
        holder = this;
}

ZrPlPlotPipelineLockImp::~ZrPlPlotPipelineLockImp()
{
    // A lock that was refused must not release the one that holds the pointer.
    if (status())
        holder = nullptr;
}

bool ZrPlPlotPipelineLockImp::status() const
{
    return holder == this;
}

Zorv::ErrorStatus ZrPlPlotPipelineLockImp::anyLock()
{
    if (holder)
        return PlotStatus::AnotherPlotRuns;
    return ZorvPlotInternalServices::instance()->zrbgDenyPlotLock() ? PlotStatus::BackgroundPlotRuns
                                                                    : Zorv::eOk;
}

Zorv::ErrorStatus plotOnePage(ZrPlPlotEngine& engine, ZrPlPlotInfo& sheet, bool isLast)
{
    ZrPlPlotPageInfo page;
    if (const Zorv::ErrorStatus status = engine.beginPage(page, sheet, isLast); status != Zorv::eOk)
        return status;
    Zorv::ErrorStatus status = engine.beginGenerateGraphics();
    if (status == Zorv::eOk)
        status = engine.endGenerateGraphics();
    // A page that was begun is ended even if its graphics failed, and the earlier error is the one
    // returned.
    const Zorv::ErrorStatus end = engine.endPage();
    return status == Zorv::eOk ? end : status;
}

ProcessPlotState zrplProcessPlotState()
{
    switch (int{ZrPlPlotPipelineLockImp::anyLock()}) {
    case PlotStatus::AnotherPlotRuns: return ProcessPlotState::Foreground;
    case PlotStatus::BackgroundPlotRuns: return ProcessPlotState::Background;
    // Even with no lock in the way, inPlot() can report a plot, which counts as foreground.
    default: return inPlot() ? ProcessPlotState::Foreground : ProcessPlotState::NotPlotting;
    }
}
