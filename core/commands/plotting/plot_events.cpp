/*
 * Writes a PUBLISH event to the activity log for pages of a plot that wasn't cancelled. One
 * listener gathers them: beginDocument remembers the drawing and the file, beginPage combines
 * these with the layout, and endPlot logs the result. Pages therefore get right names only if
 * beginDocument comes before their beginPage. The listener hears plots between followPlots and
 * stopFollowingPlots.
 */
#include "plotting/plot_events.h"

#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "pal/FileSystem.h"
#include "plotting/plot_reactors.h"
#include "plotting/ZrPlPlotInfo.h"
#include "reporting/ZrTolvanMgr.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Pages are told when the plot has ended, since only then their file is there.
class PlotFollower final : public ZrPlPlotReactor
{
public:
    void beginPlot(ZrPlPlotProgress*, PlotType) override { m_pages.clear(); }
    void beginDocument(ZrPlPlotInfo&, const wchar_t* drawing, int, bool, const wchar_t* file) override
    {
        m_drawing = drawing;
        m_file = file;
    }
    void beginPage(ZrPlPlotPageInfo&, ZrPlPlotInfo& sheet, bool) override
    {
        const ZrTolvanMgr* const log = ZrTolvanMgr::instance();
        const ZrDbObjectPointer<ZrDbLayout> layout(sheet.layout());
        // With logging off, or a layout that can't be opened, the page isn't gathered, and endPlot
        // has nothing to tell of it.
        if (log && log->isEnabled() && layout)
            m_pages.push_back(
                {sheet.layout().database()->getVersionGuid(), m_drawing, layout->getLayoutName(), m_file});
    }
    void endPlot(ZrPlPlotProgress::PlotCancelStatus status) override
    {
        ZrTolvanMgr* const log = ZrTolvanMgr::instance();
        // The exchange empties m_pages before anything is logged, also after a cancelled plot,
        // whose pages are dropped here.
        for (const Page& page : std::exchange(m_pages, {}))
            if (log && status == ZrPlPlotProgress::kPlotGoesOn && isThere(page.file))
                tell(*log, page);
    }

private:
    struct Page {
        ZrString versionId, drawing, layout;
        ZrString file; // empty: on paper
    };

    static bool isThere(const ZrString& file) { return file.empty() || FileSystem::exists(file); }

    static void tell(ZrTolvanMgr& log, const Page& page)
    {
        const ZrString output = page.file.empty() ? ZrString() : FileSystem::getRealPath(page.file);
        log.logEvent(
            L"PUBLISH",
            {page.versionId, page.drawing, {{L"PublishLayout", page.layout}, {L"PublishOutput", output}}},
            {page.versionId, page.drawing, {}});
    }

    ZrString m_drawing, m_file;
    std::vector<Page> m_pages;
};

PlotFollower& follower()
{
    // Built on first use and the same object ever after, so that removeReactor gets the pointer
    // that addReactor got.
    static PlotFollower one;
    return one;
}
} // namespace

void followPlots()
{
    zrplPlotReactorMgrPtr()->addReactor(&follower());
}

void stopFollowingPlots()
{
    zrplPlotReactorMgrPtr()->removeReactor(&follower());
}
