// Shows in the status line how a plot gets on. Escape or the button there ends it.
#pragma once

#include "plotting/ZrPlPlotProgress.h"

#include "window/Canvas.h"

#include <string>

class Face;

class PlotProgress final : public ZrPlPlotProgressDialog
{
public:
    // Made with new; destroy() deletes it.
    PlotProgress(Face& face, Canvas& canvas) : m_face(face), m_still(canvas) {}

    PlotCancelStatus plotCancelStatus() const override;
    // Kept for plotCancelStatus(), which returns it unless the user has stopped the plot.
    void setPlotCancelStatus(PlotCancelStatus status) override { m_plotStatus = status; }
    SheetCancelStatus sheetCancelStatus() const override { return m_sheetStatus; }
    void setSheetCancelStatus(SheetCancelStatus status) override { m_sheetStatus = status; }

    bool setStatusText(const wchar_t* text) override;
    // The position goes back to the low end, but the face hears of it only with the next call of
    // tell().
    void setRange(int low, int high) override { m_sheet = {low, high, low}; }
    void getRange(int& low, int& high) const override;
    void setPosition(int position) override;
    int position() const override { return m_sheet.at; }

    void beginPlot() override {}
    void endPlot() override {}
    void beginSheet() override {}
    void endSheet() override {}
    bool setText(Text which, const wchar_t* text) override;
    // Starts the count of sheets at the low end; the progress within the sheet stays as it is.
    void setSheetRange(int low, int high) override { m_sheets = {low, high, low}; }
    void setSheetPosition(int sheet) override;
    void show(bool) override {}
    void destroy() override;

private:
    struct Way {
        int from = 0, to = 0, at = 0;
        // An empty or reversed range counts as nothing done, which also avoids a division by zero.
        // From 0 to 200, position 50 gives 0.25.
        double part() const { return to > from ? static_cast<double>(at - from) / (to - from) : 0; }
    };
    void tell();

    Face& m_face;
    // Lasts as long as this object, so destroy() ends it too.
    const Canvas::Still m_still;
    std::wstring m_text;
    Way m_sheets, m_sheet;
    PlotCancelStatus m_plotStatus = kPlotGoesOn;
    SheetCancelStatus m_sheetStatus = kSheetGoesOn;
};
