// Applications that want to know when something is plotted.
#pragma once

#include <memory>
#include <vector>

#include "plotting/ZrPlPlotProgress.h"
#include "runtime/ZrRxObject.h"

class ZrApPlotReactorInfoImp;
class ZrPlPlotInfo;
class ZrPlPlotPageInfo;

class ZrPlPlotReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrPlPlotReactor)

public:
    enum PlotType : int { kForeground = 0, kPreview = 1, kPackaging = 2, kBackground = 3 };

    virtual void beginPlot(ZrPlPlotProgress*, PlotType) {} // null: nothing shows how it gets on
    virtual void beginDocument(ZrPlPlotInfo&, const wchar_t* /*drawing*/, int /*copies*/, bool /*toFile*/,
                               const wchar_t* /*file*/)
    {
    }
    virtual void beginPage(ZrPlPlotPageInfo&, ZrPlPlotInfo&, bool /*isLast*/) {}
    virtual void endPage(ZrPlPlotProgress::SheetCancelStatus) {}
    virtual void endDocument(ZrPlPlotProgress::PlotCancelStatus) {}
    virtual void endPlot(ZrPlPlotProgress::PlotCancelStatus) {}
    virtual void plotCancelled() {}
    virtual void pageCancelled() {}
};

class ZrPlPlotReactorMgr
{
public:
    void addReactor(ZrPlPlotReactor* reactor); // borrowed, and told once
    void removeReactor(ZrPlPlotReactor* reactor);

    // Tells all, in the order in which they came. They may come and go meanwhile: who comes hears it, too.
    template <class... Declared, class... Values>
    void fire(void (ZrPlPlotReactor::*notice)(Declared...), Values&&... values)
    {
        ++m_notices;
        for (std::size_t i = 0; i < m_reactors.size(); ++i)
            if (m_reactors[i])
                (m_reactors[i]->*notice)(values...);
        --m_notices;
        forgetGoneOnes();
    }

private:
    void forgetGoneOnes();

    std::vector<ZrPlPlotReactor*> m_reactors; // null: gone during a notice
    int m_notices = 0;                        // that are under way
};

ZrPlPlotReactorMgr* zrplPlotReactorMgrPtr();

// Tells them of a plot, from here to its end, and with them those who watch what it draws.
class AnnouncedPlot
{
public:
    AnnouncedPlot(ZrPlPlotInfo& sheet, const wchar_t* drawing, const wchar_t* file, // empty: on a printer
                  ZrPlPlotProgress* progress);
    ~AnnouncedPlot();
    AnnouncedPlot(const AnnouncedPlot&) = delete;
    AnnouncedPlot& operator=(const AnnouncedPlot&) = delete;

    ZrApPlotReactorInfoImp& info() { return *m_info; }

private:
    friend class AnnouncedPage;
    bool tellIfCancelled(); // once

    const std::unique_ptr<ZrApPlotReactorInfoImp> m_info;
    bool m_isCancelled = false;
};

// The same for each of its pages.
class AnnouncedPage
{
public:
    AnnouncedPage(AnnouncedPlot& plot, ZrPlPlotInfo& sheet, bool isLast = true);
    ~AnnouncedPage();
    AnnouncedPage(const AnnouncedPage&) = delete;
    AnnouncedPage& operator=(const AnnouncedPage&) = delete;

private:
    AnnouncedPlot& m_plot;
};
