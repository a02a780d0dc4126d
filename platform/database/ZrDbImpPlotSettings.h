// The data of plot settings, and what only the editor sets.
#pragma once

#include "database/ZrDbImpObject.h"
#include "database/ZrDbPlotSettings.h"

class ZrDbImpPlotSettings : public ZrDbImpObject
{
public:
    void fields(zr::Fields& f) override;

    // Unchecked, and not recorded by themselves: the settings must be open for writing.
    void setPlotPaperMargins(double xMin, double yMin, double xMax, double yMax)
    {
        marginsLow = {xMin, yMin};
        marginsHigh = {xMax, yMax};
    }
    void setPlotPaperSize(double width, double height) { paperSize = {width, height}; }
    void setModelType(bool isModel) { modelType = isModel; }
    void setPlotCfgName(const wchar_t* name) { getPlotCfgName = name; }
    int getRasterDPI() const { return rasterDPI; }
    void setRasterDPI(int dpi) { rasterDPI = dpi; }
    ZrGePoint2d getPaperImageOrigin() const { return paperImageOrigin; }
    void setPaperImageOrigin(ZrGePoint2d origin) { paperImageOrigin = origin; }
    void setDeviceData(const wchar_t* name, const wchar_t* text1, const wchar_t* text2, const wchar_t* text3)
    {
        deviceName = name;
        deviceTexts[0] = text1;
        deviceTexts[1] = text2;
        deviceTexts[2] = text3;
    }

    // The sheet has to be drawn anew; for this session only, as the others here.
    bool updatePaper() const { return m_updatePaper; }
    void setUpdatePaper(bool update) { m_updatePaper = update; }
    bool isInitializing() const { return m_initializing; }
    void setInitializing(bool initializing) { m_initializing = initializing; }
    bool prevPlotInit() const { return m_previousPlot; }
    void setPrevPlotInit(bool done) { m_previousPlot = done; }
    // An old file has drawn on the sheet, and doesn't say how large that is.
    bool isDrawnOnUnknownPaper() const { return m_unknownPaper; }
    void setDrawnOnUnknownPaper(bool drawn) { m_unknownPaper = drawn; }

#define ZR_FIELD(type, getter, setter, initial, ...) type getter = initial;
#define ZR_CHECKED_FIELD ZR_FIELD
#include "database/plot_settings_fields.inc"
#undef ZR_CHECKED_FIELD
#undef ZR_FIELD
    ZrGePoint2d marginsLow, marginsHigh, paperSize, origin, windowLow, windowHigh, paperImageOrigin;
    ZrGePoint2d customScale{1, 1}; // numerator, denominator
    double stdScale = -1;
    int rasterDPI = 300;
    ZrString deviceName, deviceTexts[3];

private:
    bool m_updatePaper = false, m_initializing = false, m_previousPlot = false, m_unknownPaper = false;
};
