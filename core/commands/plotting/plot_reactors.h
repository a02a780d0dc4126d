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

// Scopes: they tell them of a plot, and with them those who watch what it draws, of each document and of each
// page. What listeners throw at a beginning goes on to the caller.
class AnnouncedPlot
{
public:
    explicit AnnouncedPlot(ZrPlPlotProgress* progress);
    ~AnnouncedPlot();
    AnnouncedPlot(const AnnouncedPlot&) = delete;
    AnnouncedPlot& operator=(const AnnouncedPlot&) = delete;

    ZrApPlotReactorInfoImp& info() { return *m_info; }
    ZrPlPlotProgress::PlotCancelStatus cancelStatus(); // the first time that it is cancelled they hear it

private:
    const std::unique_ptr<ZrApPlotReactorInfoImp> m_info;
    bool m_isCancelled = false;
};

class AnnouncedDocument
{
public:
    AnnouncedDocument(AnnouncedPlot& plot, ZrPlPlotInfo& sheet, const wchar_t* drawing, int copies,
                      const wchar_t* file); // empty: on a printer
    ~AnnouncedDocument();
    AnnouncedDocument(const AnnouncedDocument&) = delete;
    AnnouncedDocument& operator=(const AnnouncedDocument&) = delete;

private:
    AnnouncedPlot& m_plot;
};

class AnnouncedPage
{
public:
    AnnouncedPage(AnnouncedPlot& plot, ZrPlPlotPageInfo& page, ZrPlPlotInfo& sheet, bool isLast);
    ~AnnouncedPage();
    AnnouncedPage(const AnnouncedPage&) = delete;
    AnnouncedPage& operator=(const AnnouncedPage&) = delete;

private:
    AnnouncedPlot& m_plot;
};
