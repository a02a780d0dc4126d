/*
 * Passes news of a plot to registered listeners. The manager keeps their pointers, and three scope
 * objects call it: each announces a beginning in its constructor, except that cancelling is
 * noticed whenever cancelStatus is asked, and an end in its destructor. Pages belong inside
 * documents and documents inside the plot, because the inner scopes hold a reference to
 * AnnouncedPlot.
 */
#include "plotting/plot_reactors.h"

#include <algorithm>

#include "drawcontext/ZrApPlotReactorInfoImp.h"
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
    // Only blanked here, because fire may be walking the list by index: erasing an entry would
    // shift the next listener into a place already passed. The outermost fire erases the blanks at
    // its end.
    std::ranges::replace(m_reactors, reactor, nullptr);
    forgetGoneOnes();
}

void ZrPlPlotReactorMgr::forgetGoneOnes()
{
    if (m_notices == 0)
        std::erase(m_reactors, nullptr);
}

AnnouncedPlot::AnnouncedPlot(ZrPlPlotProgress* progress) : m_info(createPlotReactorInfo())
{
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::beginPlot, progress, ZrPlPlotReactor::kForeground);
}

AnnouncedPlot::~AnnouncedPlot()
{
    // The argument is worked out before fire runs, so a cancellation first noticed here reaches
    // listeners as plotCancelled ahead of endPlot.
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::endPlot, cancelStatus());
}

ZrPlPlotProgress::PlotCancelStatus AnnouncedPlot::cancelStatus()
{
    if (!m_isCancelled && m_info->plotStatus() == ZrApPlotReactorInfo::kCancelled) {
        // Set before the notice, so that a listener who asks for the status again doesn't set off
        // a second one.
        m_isCancelled = true;
        zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::plotCancelled);
    }
    return m_isCancelled ? ZrPlPlotProgress::kPlotCancelled : ZrPlPlotProgress::kPlotGoesOn;
}

AnnouncedDocument::AnnouncedDocument(AnnouncedPlot& plot, ZrPlPlotInfo& sheet, const wchar_t* drawing,
                                     int copies, const wchar_t* file)
    : m_plot(plot)
{
    plot.info().setNames(drawing, file);
    plot.info().tell(&ZrApPlotReactor::onPlotStarting);
    plot.info().setContext(ZrApPlotReactorInfo::kPlotting);
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::beginDocument, sheet, drawing, copies, *file != 0, file);
}

AnnouncedDocument::~AnnouncedDocument()
{
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::endDocument, m_plot.cancelStatus());
    m_plot.info().tellEnd(&ZrApPlotReactor::onPlotFinished);
}

AnnouncedPage::AnnouncedPage(AnnouncedPlot& plot, ZrPlPlotPageInfo& page, ZrPlPlotInfo& sheet, bool isLast)
    : m_plot(plot)
{
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::beginPage, page, sheet, isLast);
}

AnnouncedPage::~AnnouncedPage()
{
    // Asked for its effect alone: a cancelled plot is announced before the page ends.
    m_plot.cancelStatus();
    zrplPlotReactorMgrPtr()->fire(&ZrPlPlotReactor::endPage, ZrPlPlotProgress::kSheetGoesOn);
}
