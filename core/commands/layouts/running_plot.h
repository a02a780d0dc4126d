// What is being plotted, for those who are asked while it runs.
#pragma once

#include <memory>

#include "plotting/plot_reactors.h"

class CZorvPlotReactor : public ZrPlPlotReactor
{
public:
    static bool plant();  // false: it is there already
    static bool remove(); // false: it wasn't there

    const ZrPlPlotInfo* sheet() const { return m_sheet.get(); }
    void beginDocument(ZrPlPlotInfo& sheet, const wchar_t*, int, bool, const wchar_t*) override;
    void endDocument(ZrPlPlotProgress::PlotCancelStatus) override;

private:
    std::unique_ptr<ZrPlPlotInfo> m_sheet;
};

const ZrPlPlotInfo* zredGetRunningPlotInfo(); // null: nothing is plotted
