#include "plotting/plot_reactors.h"

#include <algorithm>

#include "layouts/ZrApPlotReactorInfoImp.h"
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
    if (reactor && std::ranges::find(m_reactors, reactor) == m_reactors.end())
        m_reactors.push_back(reactor);
}

void ZrPlPlotReactorMgr::removeReactor(ZrPlPlotReactor* reactor)
{
    std::ranges::replace(m_reactors, reactor, nullptr);
    forgetGoneOnes();
}

void ZrPlPlotReactorMgr::forgetGoneOnes()
{
    if (m_notices == 0)
        std::erase(m_reactors, nullptr);
}

AnnouncedPlot::AnnouncedPlot(ZrPlPlotInfo& sheet, const wchar_t* drawing, const wchar_t* file,
                             ZrPlPlotProgress* progress)
    : m_info(createPlotReactorInfo())
{
    constexpr int copies = 1;
    ZrPlPlotReactorMgr& reactors = *zrplPlotReactorMgrPtr();
    reactors.fire(&ZrPlPlotReactor::beginPlot, progress, ZrPlPlotReactor::kForeground);
    m_info->setNames(drawing, file);
    m_info->tell(&ZrApPlotReactor::onPlotStarting);
    m_info->setContext(ZrApPlotReactorInfo::kPlotting);
    reactors.fire(&ZrPlPlotReactor::beginDocument, sheet, drawing, copies, *file != 0, file);
}

bool AnnouncedPlot::tellIfCancelled()
{
    if (!m_isCancelled && m_info->plotStatus() == ZrApPlotReactorInfo::kCancelled) {
        m_isCancelled = true;
        zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::plotCancelled);
    }
    return m_isCancelled;
}

AnnouncedPlot::~AnnouncedPlot()
{
    const auto plot = tellIfCancelled() ? ZrPlPlotProgress::kPlotCancelled : ZrPlPlotProgress::kPlotGoesOn;
    ZrPlPlotReactorMgr& reactors = *zrplPlotReactorMgrPtr();
    reactors.fire(&ZrPlPlotReactor::endDocument, plot);
    m_info->tellEnd(&ZrApPlotReactor::onPlotFinished);
    reactors.fire(&ZrPlPlotReactor::endPlot, plot);
}

AnnouncedPage::AnnouncedPage(AnnouncedPlot& plot, ZrPlPlotInfo& sheet, bool isLast) : m_plot(plot)
{
    ZrPlPlotPageInfo page;
    page.prescan();
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::beginPage, page, sheet, isLast);
}

AnnouncedPage::~AnnouncedPage()
{
    m_plot.tellIfCancelled();
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::endPage, ZrPlPlotProgress::kSheetGoesOn);
}
