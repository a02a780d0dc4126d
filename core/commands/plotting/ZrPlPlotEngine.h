// Whether plots are made, and the engine that makes them.
#pragma once

#include <memory>

#include "runtime/status.h"

class ZrGiDrawable;
class ZrPlPlotInfo;
class ZrPlPlotPageInfo;
class ZrPlPlotProgress;

enum class ProcessPlotState : int { NotPlotting = 0, Foreground = 1, Background = 2 };

ProcessPlotState zrplProcessPlotState();

// Plots documents of one or more pages:
//     beginPlot
//         beginDocument
//             beginPage, beginGenerateGraphics, endGenerateGraphics, endPage      for each page
//         endDocument
//     endPlot
// A call that comes out of turn does nothing and answers PlotStatus::OutOfTurn. Whoever is told that the user
// has cancelled the plot still ends what he has begun.
class ZrPlPlotEngine
{
public:
    using Status = Zorv::ErrorStatus;

    virtual Status beginPlot(ZrPlPlotProgress* progress, void* parameters = nullptr) = 0; // may be null
    virtual Status endPlot(void* parameters = nullptr) = 0;
    // The sheet is checked, and says what device all pages get. A file has one copy.
    virtual Status beginDocument(ZrPlPlotInfo& sheet, const wchar_t* drawing, void* parameters, int copies,
                                 bool isToFile, const wchar_t* file) = 0;
    virtual Status
    endDocument(void* parameters = nullptr) = 0; // now the file is written, or the paper printed
    virtual Status beginPage(ZrPlPlotPageInfo& page, ZrPlPlotInfo& sheet, bool isLast,
                             void* parameters = nullptr) = 0;
    virtual Status endPage(void* parameters = nullptr) = 0;
    virtual Status beginGenerateGraphics(void* parameters = nullptr) = 0; // of the layout that is shown
    // The same, and over the sheet what a program draws there: a stamp, say, in millimetres or inches as the
    // paper counts, from the corner within its margins.
    virtual Status beginGenerateGraphics(ZrGiDrawable& over, void* parameters = nullptr) = 0;
    virtual Status endGenerateGraphics(void* parameters = nullptr) = 0;
    virtual void destroy() = 0;

protected:
    ~ZrPlPlotEngine() = default;
};

struct PlotEngineEnd {
    void operator()(ZrPlPlotEngine* engine) const { engine->destroy(); }
};
using PlotEnginePointer = std::unique_ptr<ZrPlPlotEngine, PlotEngineEnd>;

// A page from its beginning to its end. The first answer that isn't eOk.
Zorv::ErrorStatus plotOnePage(ZrPlPlotEngine& engine, ZrPlPlotInfo& sheet, bool isLast);

namespace ZrPlPlotFactory
{
// The caller destroys it; until then nobody else plots. PlotStatus::AnotherPlotRuns or BackgroundPlotRuns:
// there is none now.
Zorv::ErrorStatus createPublishEngine(ZrPlPlotEngine*& engine);
} // namespace ZrPlPlotFactory
