// PLOT and -PLOT: a layout or the model on a printer or into a file.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "database/ZrDbPlotSettings.h"
#include "layouts/plot_remarks.h"

class ZrPlDSDEntry;
class ZrPlPlotConfig;
class ZrPlPlotEngine;
class ZrPlPlotInfo;
class ZrPlPlotProgressDialog;

// Sheets that a printer gets as one.
struct PrintedSheets {
    std::unique_ptr<ZrPlPlotInfo>& first;
    std::function<void()> end;
};

// Where the sheets of a list go: into one document, or each into its own.
struct SheetsOfPlot {
    ZrPlPlotEngine& engine;
    const ZrPlPlotConfig* device; // null: each goes where its page setup wants it
    ZrString file;                // a folder, if each has its own
    bool isTogether;
    int copies;        // of what is printed
    bool& hasDocument; // from the first sheet on
    PrintedSheets printed;
    ZrPlPlotProgressDialog* progress; // may be null
    bool isLast;
    std::set<ZrString>& files; // that sheets of their own have got, from drawings of the same name, too
};

class PlotCommandLine
{
public:
    PlotCommandLine();
    ~PlotCommandLine(); // the user is where he was
    PlotCommandLine(const PlotCommandLine&) = delete;
    PlotCommandLine& operator=(const PlotCommandLine&) = delete;

    bool Plot(); // asks for all that it takes; false: it ended early
    void PlotInDialog();
    // The layout that is shown as its sheet, or all of the model as large as one fits, into that file.
    void Export(const ZrString& file, const ZrString& device);
    void Preview(); // shows what is plotted with the settings of the layout that is shown
    // A sheet as a list has it. What isn't eOk gets a reason.
    Zorv::ErrorStatus plotInto(const SheetsOfPlot& plot, const ZrPlDSDEntry& sheet, ZrString& reason);
    const std::vector<PlotRemark>& remarks() const { return m_remarks; } // on the last sheet
    // What the user makes of a page setup, null: of the settings of the layout that is shown. Null: he gave
    // up.
    const ZrDbPlotSettings* AskSetup(const wchar_t* from);
    bool SetUpPage(); // the layout that is shown gets other settings, and isn't plotted

private:
    using Settings = ZrDbPlotSettings;

    bool askInDialog(bool plots, bool& keepsSettings);
    bool chooseDeviceAndFile();
    bool preview(); // true: the user wants it plotted so
    bool askForm();
    bool chooseLayout();
    bool enterSheet();
    void enterLeftViewport();
    void takeWholeModel();                                      // as large as it fits
    void takePlottedModel();                                    // the same without what isn't plotted
    bool useSheet(const ZrPlDSDEntry& sheet, ZrString& reason); // false: it can't be
    bool choosePageSetup();
    bool choosePreviousPlot();
    bool chooseSettingsOfLayout(const ZrString& name);
    bool chooseSettingsOfDrawing(const ZrString& path, const ZrString& name);
    bool chooseSettings(const Settings& settings, unsigned withoutPaper, const ZrString& name);
    void replaceMissingDevice();
    bool chooseDevice(bool plots);
    bool setDevice(const wchar_t* name);
    bool chooseDetails();
    ZrString fileNameOfSheet() const; // without a folder
    bool chooseFile(bool asks = true);
    void remark(const ZrPlPlotInfo& sheet);
    void remarkOnPaper(ZrGeVector2d wanted, ZrGeVector2d taken); // sizes in millimeters
    void plotLayout();
    bool useDevice(const ZrPlPlotConfig* device); // null: that of the settings
    Zorv::ErrorStatus checkSheet(ZrPlPlotInfo& sheet);
    Zorv::ErrorStatus plotSheet(ZrPlPlotInfo& sheet);
    void keepInLayout();

    ZrString m_startingLayout, m_layout, m_file;
    ZrDbObjectId m_layoutId;
    ZrString m_setupFile;                 // the drawing that the page setup came from; empty: this one
    std::unique_ptr<Settings> m_settings; // a copy of those that are plotted with
    std::unique_ptr<ZrPlPlotConfig> m_device;
    int m_copies = 1;         // on paper
    ZrString m_missingDevice; // which the layout is set up for
    DisplayRect m_paper;      // as it lies on the layout
    std::vector<PlotRemark> m_remarks;
    std::vector<ZrString> m_left; // what of the settings doesn't count
    bool m_isDetailed = false, m_leftViewport = false, m_isPrinted = false;
};

std::unique_ptr<ZrPlPlotConfig> plotDeviceNamed(const ZrString& name); // null: there is none

void plotCmd(); // -PLOT, and PLOT while nobody shows its dialog
void previewCmd();
void publishSavedDrawing(); // its layouts in one PDF file beside it

bool usesPlotDialog();
std::vector<ZrString> plotStyleTables(); // that the drawing can take: by color, or by name

// Paper, orientation, area, scale and place, in this order. False: cancelled.
bool askPlotDetails(ZrDbPlotSettings& settings);
bool askPlotWindow(ZrDbPlotSettings& settings); // the part of the drawing alone
