// PLOT and -PLOT: a layout or the model on a printer or into a file.
#pragma once

#include <memory>

#include "database/ZrDbPlotSettings.h"

class ZrPlPlotConfig;
class ZrPlPlotInfo;

class PlotCommandLine
{
public:
    PlotCommandLine();
    ~PlotCommandLine(); // the user is where he was
    PlotCommandLine(const PlotCommandLine&) = delete;
    PlotCommandLine& operator=(const PlotCommandLine&) = delete;

    bool Plot();      // asks for all that it takes; false: it ended early
    void Preview();   // shows what is plotted with the settings of the layout that is shown
    bool SetUpPage(); // the layout that is shown gets other settings, and isn't plotted

private:
    using Settings = ZrDbPlotSettings;

    bool askForm();
    bool chooseLayout();
    bool enterSheet();
    bool choosePageSetup();
    bool choosePreviousPlot();
    bool chooseSettingsOfLayout(const ZrString& name);
    bool chooseSettingsOfDrawing(const ZrString& path, const ZrString& name);
    bool chooseSettings(const Settings& settings, unsigned withoutPaper, const ZrString& name);
    bool chooseDevice(bool plots);
    bool setDevice(const wchar_t* name);
    bool chooseDetails();
    bool chooseFile();
    void plotLayout();
    Zorv::ErrorStatus checkSheet(ZrPlPlotInfo& sheet);
    Zorv::ErrorStatus plotSheet(ZrPlPlotInfo& sheet);
    void keepInLayout();

    ZrString m_startingLayout, m_layout, m_file;
    ZrString m_setupFile;                 // the drawing that the page setup came from; empty: this one
    std::unique_ptr<Settings> m_settings; // a copy of those that are plotted with
    std::unique_ptr<ZrPlPlotConfig> m_device;
    bool m_isDetailed = false, m_leftViewport = false, m_isPrinted = false;
};

void plotCmd(); // -PLOT, and PLOT while nobody shows its dialog
void previewCmd();

// Paper, orientation, area, scale and place, in this order. False: cancelled.
bool askPlotDetails(ZrDbPlotSettings& settings);
