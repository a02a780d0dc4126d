// One sheet of a plot: which layout, with which settings on which device, and what came of them when they
// were checked. It owns copies of all that it is given.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "plotting/ZrPlObject.h"

class ZrPlPlotConfig;

// In what the checked settings differ from those of the layout.
namespace PlotMerge
{
inline constexpr unsigned Device = 0x1, Margins = 0x2, PaperSize = 0x4, Media = 0x8, Origin = 0x10,
                          PaperUnits = 0x20, ViewportBorders = 0x40, PlotStyles = 0x80,
                          ShownPlotStyles = 0x100, Rotation = 0x200, Centered = 0x400, Hidden = 0x800,
                          ShadePlot = 0x1000, ShadeLevel = 0x2000, ShadeResolution = 0x4000,
                          PlotType = 0x8000, Window = 0x10000, View = 0x20000, Scale = 0x40000,
                          StyleTable = 0x80000, ScaledLineweights = 0x100000, Lineweights = 0x200000,
                          ViewportsFirst = 0x400000, Transparency = 0x800000;
}

class ZrPlPlotInfo : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPlotInfo)

public:
    ZrPlPlotInfo();
    ~ZrPlPlotInfo() override; // with the files that were made for it alone
    Zorv::ErrorStatus copyFrom(const ZrRxObject* other) override; // without these files

    // What is wanted. Null: as the layout has it. Each change makes it unchecked again.
    ZrDbObjectId layout() const { return m_layout; }
    void setLayout(const ZrDbObjectId& layout);
    const ZrDbPlotSettings* overrideSettings() const { return m_override.get(); }
    void setOverrideSettings(const ZrDbPlotSettings* settings);
    const ZrPlPlotConfig* deviceOverride() const { return m_deviceOverride.get(); }
    void setDeviceOverride(const ZrPlPlotConfig* device);
    ZrString& OrgFilePath() { return m_drawing; } // of the drawing that the sheet comes from

    // What whoever checks it made of that.
    bool isValidated() const { return m_isValidated; }
    const ZrDbPlotSettings* validatedSettings() const { return m_validated.get(); }
    Zorv::ErrorStatus setValidatedSettings(const ZrDbPlotSettings* settings);
    unsigned mergeStatus() const { return m_merge; } // PlotMerge
    const ZrPlPlotConfig* validatedConfig() const { return m_device.get(); }
    // With files of the device and of its papers that go when they are needed no longer.
    void setValidatedConfig(const ZrPlPlotConfig* device, const ZrString& ownDeviceFile = {},
                            const ZrString& ownPaperFile = {});

    // Both can be pages of one document: the same device, place and paper. Some devices take any paper.
    bool isCompatibleDocument(const ZrPlPlotInfo* other) const;
    // The file of the checked device, which then needs nothing else: papers that users made go to the folder.
    Zorv::ErrorStatus copyPC3FileTo(const ZrString& folder, const ZrString& file, bool clearPlotToFile) const;

private:
    void forgetResults();
    void deleteOwnFiles();

    ZrDbObjectId m_layout;
    std::unique_ptr<ZrDbPlotSettings> m_override, m_validated;
    std::unique_ptr<ZrPlPlotConfig> m_deviceOverride, m_device;
    ZrString m_drawing, m_ownDeviceFile, m_ownPaperFile;
    unsigned m_merge = 0;
    bool m_isValidated = false, m_takesAnyPaper = false;
};
