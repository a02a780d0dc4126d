// Brackets a plot, or one of its sheets, in the window that shows how it gets on. Without a window it does
// nothing.
#pragma once

#include "plotting/ZrPlPlotProgress.h"
#include "runtime/ZrString.h"

class PlotProgressHelper
{
public:
    enum PlotKind : int { kPreview = 0, kPlot = 1, kPublish = 2 };
    enum PlotStatus : int { kPrepares = 0, kStarts = 1, kPlots = 2, kEnds = 3 };

    // Of a whole plot. Without a window the host makes one, which goes with this.
    PlotProgressHelper(void* parentWindow, bool preview, int sheetCount, ZrPlPlotProgressDialog* dialog,
                       bool cancelsSheets);
    // Of one sheet, or of a plot that somebody else's window shows.
    PlotProgressHelper(bool sheetMode, ZrPlPlotProgressDialog* dialog);
    ~PlotProgressHelper();
    PlotProgressHelper(const PlotProgressHelper&) = delete;
    PlotProgressHelper& operator=(const PlotProgressHelper&) = delete;

    void Fire_BeginPlot();
    void Fire_EndPlot();
    void Fire_BeginSheet();
    void Fire_EndSheet();

    // False at the first text that the window doesn't take. Sheets count from 0.
    bool SetProgressInfo(const ZrString& document, const ZrString& layout, int sheet, int sheetCount,
                         PlotKind kind);
    static bool SetPlotStatus(PlotStatus status, ZrPlPlotProgress* progress);
    ZrPlPlotProgressDialog* get_progdlg() const { return m_dialog; }

private:
    ZrPlPlotProgressDialog* m_dialog;
    const bool m_isOfSheet;
    const int m_sheetCount;
    bool m_ownsDialog = false;
};
