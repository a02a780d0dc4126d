// What the running plot or preview of a document knows: how the device draws, what is plotted, what came of
// it.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "base/forward.h"

class ActiveXState;
class HardVrel;
class PreviewState;
class Vrel;
class ZrDbPlotSettings;
class ZrFontHandle;
class ZrPlPlotConfig;
class ZrString;

// Sizes in inches, resolutions per inch.
struct HowToPlot {
    double printableBounds[2] = {0, 0};
    double maximumBounds[2] = {0, 0};
    double deviceResolution[2] = {0.1F, 0.1F};
    double stepsPerInch[2] = {0.1F, 0.1F};
    double penLineWidth = 0.1F;
    double facesPerInch = 300; // dots of shaded views; 0: these are plotted as lines
    unsigned optimisationLevel = 0;
    bool isRasterPrinter = true;
    bool isSystemPrinter = true;
    bool rasterisesGeometry = false;
    bool isPdfDriver = false;
    bool isDwfDriver = false;
};

struct WhatToPlot {
    enum Type { Display, Extents, Limits, View, Window, Layout };
    enum MediaUnits { Inches, Millimetres, Pixels };

    double scalePaper = 1; // inches for that many drawing units
    double scaleDrawing = 1;
    double origin[2] = {0, 0};
    double window[4] = {0, 0, 0, 0}; // least x and y, greatest x and y, in drawing units
    int quarterTurns = 0;
    Type type = Extents;
    std::wstring viewName;
    bool hasScale = false; // otherwise it fits the sheet
    bool hidesLines = false;
    bool plotsLineweights = false;
    bool scalesLineweights = false;
    MediaUnits units = Inches;
    double margins[4] = {0, 0, 0, 0}; // of the paper, in its units: left, low, right, high

    bool isNullPlotWindow() const { return window[0] == window[2] && window[1] == window[3]; }
};

// The scale is what settings that fit their sheet have come to: units of the paper for one of the drawing.
WhatToPlot whatToPlot(const ZrDbPlotSettings& settings, double scale);
double resolutionOf(const ZrPlPlotConfig& device); // per inch
// A page may be drawn finer or more coarsely than its device plots: stepsPerInch.
HowToPlot howToPlot(const ZrDbPlotSettings& settings, const ZrPlPlotConfig& device, double stepsPerInch);

struct PlotResult {
    int result = 0;
    bool hasLegacyPrompts = false;
};

class PlotState
{
public:
    PlotState();
    ~PlotState();
    PlotState(const PlotState&) = delete;
    PlotState& operator=(const PlotState&) = delete;

    HowToPlot& how() { return m_how; }
    WhatToPlot& what() { return m_what; }
    PlotResult& result() { return m_result; }

    int how_invoked() const { return m_invoked; }
    void set_invoked(int how) { m_invoked = how; }
    bool isPreview() const { return m_preview; }
    void set_preview(bool preview) { m_preview = preview; }
    bool isPlot() const { return m_plot; }
    void set_plot(bool plot) { m_plot = plot; }
    HardVrel* hardVrel() const { return m_hardVrel; } // null unless pages are written
    void set_hardVrel(HardVrel* stream) { m_hardVrel = stream; }
    Vrel* vrel() const { return m_vrel; }
    void set_vrel(Vrel* stream) { m_vrel = stream; }
    bool regen_for_nonrect_vps() const { return m_regenClipped; }
    void set_regen_for_nonrect_vps(bool regenerate) { m_regenClipped = regenerate; }
    bool is_plot_transparency() const { return m_transparency; }
    void set_plot_transparency(bool plot) { m_transparency = plot; }
    // Something transparent has come out opaque. Threads that draw say so.
    // Pages that hold letters get them in place of strokes, from the font that this answers for a font's
    // name; null: they stay strokes.
    using LetterFont = std::function<ZrFontHandle*(const ZrString& name)>;
    const LetterFont& letterFont() const { return m_letterFont; }
    void set_letterFont(LetterFont font) { m_letterFont = std::move(font); }
    int colorRasterResolution() const { return m_colourResolution; } // 0: not known yet
    void set_colorRasterResolution(int resolution) { m_colourResolution = resolution; }

private:
    LetterFont m_letterFont;
    HowToPlot m_how;
    WhatToPlot m_what;
    PlotResult m_result;
    int m_invoked = 0;
    bool m_preview = false;
    bool m_plot = false;
    HardVrel* m_hardVrel = nullptr;
    Vrel* m_vrel = nullptr;
    bool m_regenClipped = false;
    bool m_transparency = false;
    int m_colourResolution = 0;
};
