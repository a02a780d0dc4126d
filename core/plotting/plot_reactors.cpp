/*
 * Keeps a list of plot reactors, which it doesn't own, and tells them of a plot. An AnnouncedPlot
 * sends the begin notices when it is built and the matching end notices, innermost first, when it
 * is destroyed, so its lifetime has to span the plotting.
 */
#include "plotting/plot_reactors.h"

#include <algorithm>

#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotPageInfo.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotReactor, L"ZrRxObject", nullptr)

ZrPlPlotReactorMgr* zrplPlotReactorMgrPtr()
{
    static ZrPlPlotReactorMgr manager;
    return &manager;
}

void ZrPlPlotReactorMgr::addReactor(ZrPlPlotReactor* reactor)
{
    // Null and a reactor that is already listed are ignored.
    if (reactor && std::ranges::find(m_reactors, reactor) == m_reactors.end())
        m_reactors.push_back(reactor);
}

void ZrPlPlotReactorMgr::removeReactor(ZrPlPlotReactor* reactor)
{
    // The entry is blanked, not erased, so that the places of the others don't shift while
    // m_notices isn't 0.
    std::ranges::replace(m_reactors, reactor, nullptr);
    forgetGoneOnes();
}

void ZrPlPlotReactorMgr::forgetGoneOnes()
{
    if (m_notices == 0)
        std::erase(m_reactors, nullptr);
}

AnnouncedPlot::AnnouncedPlot(ZrPlPlotInfo& sheet, const wchar_t* drawing, bool isToFile, const wchar_t* file)
{
    constexpr int copies = 1;
    constexpr bool isLast = true;
    ZrPlPlotReactorMgr& reactors = *zrplPlotReactorMgrPtr();
    reactors.fire(&ZrPlPlotReactor::beginPlot, nullptr, ZrPlPlotReactor::kForeground);
    reactors.fire(&ZrPlPlotReactor::beginDocument, sheet, drawing, copies, isToFile, file);
    ZrPlPlotPageInfo page;
    page.prescan();
    reactors.fire(&ZrPlPlotReactor::beginPage, page, sheet, isLast);
}

AnnouncedPlot::~AnnouncedPlot()
{
    ZrPlPlotReactorMgr& reactors = *zrplPlotReactorMgrPtr();
    reactors.fire(&ZrPlPlotReactor::endPage, ZrPlPlotProgress::kSheetGoesOn);
    reactors.fire(&ZrPlPlotReactor::endDocument, ZrPlPlotProgress::kPlotGoesOn);
    reactors.fire(&ZrPlPlotReactor::endPlot, ZrPlPlotProgress::kPlotGoesOn);
}
