// What applications learn of a plot while it runs, and how they have a say in it. Each level adds to the one
// before: whoever watches layouts knows nothing of objects. Lengths on paper are in inches, or in pixels
// where the paper is measured in them; all else is in display coordinates of the viewport that is drawn.
#pragma once

#include "base/listeners.h"
#include "geometry/points.h"
#include "regeneration/PlotState.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"
#include "viewports/view_scale.h"

class MR_Renderer;
class ZrApPlotEntityReactor;
class ZrApPlotLayoutReactor;
class ZrDbEntity;

class ZrApPlotReactorInfo
{
public:
    enum PlotStatus : int { kNormal = 1, kCancelled = 2, kFailed = 3 };
    enum PlotContext : int { kBefore = 0, kPlotting = 4 };

    ZrDbDatabase* database() const;
    ZrApDocument* document() const; // null without one
    PlotContext plotContext() const { return m_context; }
    PlotStatus plotStatus() const { return m_status; }

    // Until this plot has ended; borrowed.
    void addReactor(ZrApPlotLayoutReactor* reactor);
    void removeReactor(ZrApPlotLayoutReactor* reactor);

protected:
    ZrApPlotReactorInfo() = default;
    ~ZrApPlotReactorInfo() = default;

    PlotContext m_context = kBefore;
    PlotStatus m_status = kNormal;
    ListenerList<ZrApPlotLayoutReactor*> m_layoutReactors;
};

struct PlottedLayout {
    ZrDbObjectId id;
    bool isModel = false;
    int sheets = 1;
    WhatToPlot what;
    HowToPlot how;
    ZrString device, media;
};

class ZrApPlotLayoutReactorInfo : public ZrApPlotReactorInfo
{
public:
    ZrDbObjectId plotLayoutId() const { return m_layout.id; }
    bool isModelLayout() const { return m_layout.isModel; }
    int sheetsToPrint() const { return m_layout.sheets; }

    WhatToPlot::Type plotArea() const { return m_layout.what.type; }
    int plotRotation() const { return m_layout.what.quarterTurns; }
    WhatToPlot::MediaUnits plotMediaUnits() const { return m_layout.what.units; }
    WhatToPlot::MediaUnits GetCurrentSelectedUnits() const { return m_layout.what.units; }
    double paperScale() const { return m_layout.what.scalePaper; }
    double drawingScale() const { return m_layout.what.scaleDrawing; }
    double originX() const { return m_layout.what.origin[0]; }
    double originY() const { return m_layout.what.origin[1]; }
    double plotWindowMinX() const { return m_layout.what.window[0]; }
    double plotWindowMinY() const { return m_layout.what.window[1]; }
    double plotWindowMaxX() const { return m_layout.what.window[2]; }
    double plotWindowMaxY() const { return m_layout.what.window[3]; }
    const wchar_t* viewPlotted() const { return m_layout.what.viewName.c_str(); }
    bool isScaleSpecified() const { return m_layout.what.hasScale; }
    bool areLinesHidden() const { return m_layout.what.hidesLines; }
    bool arePlottingLineWeights() const { return m_layout.what.plotsLineweights; }
    bool areScalingLineWeights() const { return m_layout.what.scalesLineweights; }
    double layoutMarginMinX() const { return m_layout.what.margins[0]; }
    double layoutMarginMinY() const { return m_layout.what.margins[1]; }
    double layoutMarginMaxX() const { return m_layout.what.margins[2]; }
    double layoutMarginMaxY() const { return m_layout.what.margins[3]; }

    // What the user saw when the plot began.
    double displayMinX() const { return m_display.xMin; }
    double displayMinY() const { return m_display.yMin; }
    double displayMaxX() const { return m_display.xMax; }
    double displayMaxY() const { return m_display.yMax; }

    double printableBoundsX() const { return m_layout.how.printableBounds[0]; }
    double printableBoundsY() const { return m_layout.how.printableBounds[1]; }
    double maxBoundsX() const { return m_layout.how.maximumBounds[0]; }
    double maxBoundsY() const { return m_layout.how.maximumBounds[1]; }
    double stepsPerInchX() const { return m_layout.how.stepsPerInch[0]; }
    double stepsPerInchY() const { return m_layout.how.stepsPerInch[1]; }
    double penLineWidth() const { return m_layout.how.penLineWidth; }
    unsigned optimizationLevel() const { return m_layout.how.optimisationLevel; }
    bool isRasterPrinter() const { return m_layout.how.isRasterPrinter; }
    bool isSystemPrinter() const { return m_layout.how.isSystemPrinter; }
    const wchar_t* configuration() const { return m_layout.device; }
    const wchar_t* canonicalMediaName() const { return m_layout.media; }
    const wchar_t* plotToFilePath() const { return m_folder; } // with its last "/"
    const wchar_t* plotToFileName() const { return m_file; }   // empty: it goes to a printer

    void setImmediateMode(bool on) { m_isImmediate = on; } // for this layout
    bool immediateMode() const { return m_isImmediate; }

    using ZrApPlotReactorInfo::addReactor;
    using ZrApPlotReactorInfo::removeReactor;
    void addReactor(ZrApPlotEntityReactor* reactor);
    void removeReactor(ZrApPlotEntityReactor* reactor);

protected:
    PlottedLayout m_layout;
    DisplayRect m_display;
    ZrString m_folder, m_file;
    bool m_isImmediate = false;
    ListenerList<ZrApPlotEntityReactor*> m_entityReactors;
};

struct PlottedSheet {
    DisplayRect plotted;
    DisplayRect layout; // what of the sheet can be printed, in units of the drawing
    ZrGePoint2d offset; // of the plot from the corner of the printable part
};

class ZrApPlotSheetReactorInfo : public ZrApPlotLayoutReactorInfo
{
public:
    int sheetNumber() const { return m_sheetNumber; } // from 1
    double plotBoundsMinX() const { return m_sheet.plotted.xMin; }
    double plotBoundsMinY() const { return m_sheet.plotted.yMin; }
    double plotBoundsMaxX() const { return m_sheet.plotted.xMax; }
    double plotBoundsMaxY() const { return m_sheet.plotted.yMax; }
    double layoutBoundsMinX() const { return m_sheet.layout.xMin; }
    double layoutBoundsMinY() const { return m_sheet.layout.yMin; }
    double layoutBoundsMaxX() const { return m_sheet.layout.xMax; }
    double layoutBoundsMaxY() const { return m_sheet.layout.yMax; }
    double effectivePlotOffsetX() const { return m_sheet.offset.x; }
    double effectivePlotOffsetY() const { return m_sheet.offset.y; }
    // Windows of the device lie where they are printed, so nothing is added to their points.
    int effectivePlotOffsetXdevice() const { return 0; }
    int effectivePlotOffsetYdevice() const { return 0; }

    Vrel* vrel() const;         // takes what is drawn for the sheet; null: it isn't drawn now
    HardVrel* hardVrel() const; // writes the page; null: it isn't written now

    // Devices are no objects of their own here.
    MR_Renderer* vrelRenderer() const { return nullptr; }
    void* vrelDriver() const { return nullptr; }
    void* vrelFontEngine() const { return nullptr; }
    void* plotExtension() const { return nullptr; } // of electronic sheets, which no device writes

protected:
    PlottedSheet m_sheet;
    int m_sheetNumber = 0;
};

// Of the current viewport. Device units are those of vrel().
class ZrApPlotViewportReactorInfo : public ZrApPlotSheetReactorInfo
{
public:
    ZrDbObjectId viewportID() const;
    bool isBorderVisible() const;
    unsigned borderColorRGB() const;
    bool isMainViewport() const; // the model, or the sheet itself

    virtual void convertWorldToDisplayCoords(const ZrGePoint3d& world, ZrGePoint3d& display) const;
    virtual void convertWorldToDisplayCoords(const ZrGeVector3d& world, ZrGeVector3d& display) const;
    virtual void convertDisplayToWorldCoords(const ZrGePoint3d& display, ZrGePoint3d& world) const;
    virtual void convertDisplayToWorldCoords(const ZrGeVector3d& display, ZrGeVector3d& world) const;
    virtual void convertDisplayToDeviceCoords(const ZrGePoint3d& display, int& x, int& y) const;
    virtual void convertDisplayToDeviceCoords(const ZrGeVector3d& display, int& x, int& y) const;
    virtual void convertDeviceToDisplayCoords(int x, int y, ZrGePoint3d& display) const; // z is 0
    virtual void convertDeviceToDisplayCoords(int x, int y, ZrGeVector3d& display) const;
    // Both ways through the display; z is the display's.
    void convertWorldToDeviceCoords(const ZrGePoint3d& world, int& x, int& y, double& z) const;
    void convertWorldToDeviceCoords(const ZrGeVector3d& world, int& x, int& y, double& z) const;
    void convertDeviceToWorldCoords(int x, int y, double z, ZrGePoint3d& world) const;
    void convertDeviceToWorldCoords(int x, int y, double z, ZrGeVector3d& world) const;

protected:
    ~ZrApPlotViewportReactorInfo() = default;
};

class ZrApPlotEntityReactorInfo : public ZrApPlotViewportReactorInfo
{
public:
    const ZrDbEntity* entity() const { return m_entity; }
    ZrDbObjectId effectiveBlockLayerId() const { return m_layer; } // that counts where the object lies
    ZrString originalDrawingNameBeingPlotted() const { return m_drawing; }

    void skipThisEntity(bool skip) { m_skips = skip; }
    // Objects never share a segment of vrel(), so what is added to it lies below the next one anyhow.
    void flush(bool /*force*/) {}
    void cancel(PlotStatus status) // before the next object
    {
        m_status = status;
        m_isCancelled = true;
    }

protected:
    ~ZrApPlotEntityReactorInfo() = default;

    const ZrDbEntity* m_entity = nullptr;
    ZrDbObjectId m_layer;
    ZrString m_drawing;
    bool m_skips = false, m_isCancelled = false;
};
