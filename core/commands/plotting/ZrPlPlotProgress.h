// The window that shows how a plot gets on, and takes the user's wish to end it. The host owns it.
#pragma once

class ZrPlPlotProgress
{
public:
    enum PlotCancelStatus : int { kPlotGoesOn = 0, kPlotCancelled = 1 };
    enum SheetCancelStatus : int { kSheetGoesOn = 0, kSheetCancelled = 1 };

    virtual PlotCancelStatus plotCancelStatus() const = 0;
    virtual void setPlotCancelStatus(PlotCancelStatus status) = 0;
    virtual SheetCancelStatus sheetCancelStatus() const = 0;
    virtual void setSheetCancelStatus(SheetCancelStatus status) = 0;

    virtual bool setStatusText(const wchar_t* text) = 0; // false: it isn't shown
    // Of the sheet that is being plotted.
    virtual void setRange(int low, int high) = 0;
    virtual void getRange(int& low, int& high) const = 0;
    virtual void setPosition(int position) = 0;
    virtual int position() const = 0;

protected:
    ~ZrPlPlotProgress() = default;
};

class ZrPlPlotProgressDialog : public ZrPlPlotProgress
{
public:
    // Its texts.
    enum Text : int {
        kTitle = 0,
        kSheetName = 1,
        kSheetPath = 2,
        kCancelSheet = 4,
        kSheetsDone = 5,
        kSheetsCaption = 6,
        kLayout = 7,
        kSheetCaption = 8,
        kCancelAll = 9
    };

    virtual void beginPlot() = 0;
    virtual void endPlot() = 0;
    virtual void beginSheet() = 0;
    virtual void endSheet() = 0;
    virtual bool setText(Text which, const wchar_t* text) = 0; // false: it isn't shown
    virtual void setSheetRange(int low, int high) = 0;         // of all sheets
    virtual void setSheetPosition(int sheet) = 0;
    virtual void show(bool visible) = 0;
    virtual void destroy() = 0;

protected:
    ~ZrPlPlotProgressDialog() = default;
};
