// Keeps plot settings sound: device, paper, area and scale always fit together. Whoever changes one of them
// gets the others adjusted, or a refusal.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbPlotSettings.h"
#include "plotting/media.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "viewports/view_scale.h"

class ZrPlPlotConfig;

enum ValidatorOptions : unsigned { kCheckAll = 0, kAnyStyleTable = 1 };

class ZrPlotSetValidator : public ZrDbPlotSettingsValidator
{
public:
    using Settings = ZrDbPlotSettings;
    using Status = Zorv::ErrorStatus;

    ZrPlotSetValidator();
    ~ZrPlotSetValidator() override;

    // Refused settings keep what they had: eBadArgument for a value that the device or the drawing doesn't
    // allow.
    Status setPlotCfgName(Settings* settings, const wchar_t* device, const wchar_t* media = nullptr) override;
    Status setCanonicalMediaName(Settings* settings, const wchar_t* media) override;
    Status setPlotOrigin(Settings* settings, double x, double y) override;
    Status setPlotPaperUnits(Settings* settings, Settings::PlotPaperUnits units) override;
    Status setPlotRotation(Settings* settings, Settings::PlotRotation rotation) override;
    Status setPlotCentered(Settings* settings, bool centered) override;
    Status setPlotType(Settings* settings, Settings::PlotType type) override;
    Status setPlotWindowArea(Settings* settings, double xMin, double yMin, double xMax, double yMax) override;
    Status setPlotViewName(Settings* settings, const wchar_t* view) override;
    Status setUseStandardScale(Settings* settings, bool use) override;
    Status setCustomPrintScale(Settings* settings, double numerator, double denominator) override;
    Status setCurrentStyleSheet(Settings* settings, const wchar_t* name) override;
    Status setStdScaleType(Settings* settings, Settings::StdScaleType type) override;
    Status setStdScale(Settings* settings, double scale) override;
    Status setZoomToPaperOnUpdate(Settings* settings, bool zoom) override;
    Status setDefaultPlotConfig(Settings* settings) override;

    // Texts stay the validator's, until its lists are refreshed.
    Status plotDeviceList(ZrArray<const wchar_t*>& devices) override;
    Status canonicalMediaNameList(Settings* settings, ZrArray<const wchar_t*>& media) override;
    Status getLocaleMediaName(Settings* settings, const wchar_t* canonical, const wchar_t*& local) override;
    Status getLocaleMediaName(Settings* settings, int index, const wchar_t*& local) override;
    Status setClosestMediaName(Settings*, double, double, Settings::PlotPaperUnits, bool) override
    {
        return Zorv::eBadArgument;
    }
    Status plotStyleSheetList(ZrArray<const wchar_t*>& sheets) override;
    void refreshLists(Settings* settings) override { refreshLists(settings, RefreshCode::All); }
    void refreshLists(Settings* settings, RefreshCode code);
    void refreshNoneMedia(); // after the papers of the system have changed

    // Off: everything is stored as given.
    void setDoValidate(bool on) { m_validates = on; }
    bool doValidate() const { return m_validates; }
    void setDialogValidator(bool on)
    {
        m_servesDialog = on;
    } // a dialog shows all values, so they follow each other
    bool dialogValidator() const { return m_servesDialog; }
    void setValidatorOptions(ValidatorOptions options) { m_options = options; }
    ValidatorOptions getValidatorOptions() const { return m_options; }
    void allowNoneDevice(bool allow) { m_allowsNone = allow; }
    bool isNoneDeviceAllowed() const { return m_allowsNone; }
    bool justTheNoneDevice(); // there is no other
    // For the plot command, which tells the user why a device doesn't load.
    void setCLIValidator(bool serves) { m_servesCommandLine = serves; }
    // A device by name, or a path to its file: what to plot with.
    Status getPrinterName(const wchar_t* name, const wchar_t*& device, DeviceType& type);

    bool plotSetupIsUninitialized(const Settings* settings) const; // it never had a paper
    void setNoneDeviceDefaults(Settings* settings);
    // Papers without a device, and the one of a layout that is none of them.
    const std::deque<NoneMediaInfo>& getNoneMedia();
    NoneMediaInfo& getNoneUserMedia() { return m_userMedia; }

    // What of the drawing is plotted, as it lies on the paper.
    struct Area {
        double scale = 1;             // paper units for one of the drawing
        double width = 0, height = 0; // without what the sheet cuts off
        DisplayRect whole;            // in display coordinates of the current viewport
    };
    // As if the settings were of that type. Their scale stays.
    Status calcPrintScaleOffsetsAndEffectiveArea(Settings* settings, Settings::PlotType type, Area& area);
    static bool matchTypeToStdScale(Settings::StdScaleType type, double& scale);
    static bool matchScaleToStdType(double scale, Settings::StdScaleType& type);

private:
    using Step = std::function<Status()>;
    using Papers = std::vector<std::unique_ptr<IBoundsObj>>;

    Status checked(Settings* settings, const Step& store, const Step& change);

    // Devices
    bool setupDevices(bool refresh, RefreshCode code);
    int findDevice(const wchar_t* name);
    bool selectDevice(Settings& settings, const wchar_t* device, const wchar_t* media);
    bool listMediaOf(const Settings& settings, const wchar_t* device, const wchar_t* media);
    bool isNoneDevice(const wchar_t* device) const;
    void describeDevice(Settings& settings, const wchar_t* device) const;
    bool useLastPlot(Settings& settings);
    void useDevice(Settings& settings, const ZrString& device);
    void holdWhatIsDrawn(Settings& settings);

    // Papers
    void setupNoneMedia();
    void listNoneMedia(const Settings& settings, const wchar_t* media);
    const IBoundsObj* findMedia(const wchar_t* canonical) const;
    const IBoundsObj* nearestMedia(const Settings& settings) const; // null: none is of that kind
    bool hasMedia(const Settings* settings); // a device's, or at least those of the settings
    bool selectMedia(Settings& settings, const wchar_t* canonical);
    void takeUnitsOf(Settings& settings, MR_Media_Group::Enum group);

    // Area and scale
    Status recompute(Settings& settings);
    struct Placement {
        Area area;
        ZrGePoint2d unclipped; // size on paper
        bool isCentred = false;
        std::optional<ZrGePoint2d> origin, imageOrigin; // none: it stays
    };
    Placement placementOf(const Settings& settings, Settings::PlotType type) const;
    Area place(Settings& settings, Settings::PlotType type);
    Status refuseType(const Settings& settings, Settings::PlotType type) const;

    void setupStyles(bool refresh);

    bool m_validates = true, m_allowsNone = true, m_isSettingDefault = false;
    bool m_servesDialog = false, m_servesCommandLine = false;
    ValidatorOptions m_options = kCheckAll;
    std::vector<ZrPlPlotConfigInfo> m_devices;
    std::unique_ptr<ZrPlPlotConfig> m_device; // null: that which plots nothing
    Papers m_media;                           // of the device
    std::deque<NoneMediaInfo> m_noneMedia;    // places that don't move
    NoneMediaInfo m_userMedia;                // the paper of one layout
    std::vector<ZrString> m_styles;
};

// Sets flags of the validator for a scope.
class ValidatorScope
{
public:
    ValidatorScope(ZrPlotSetValidator& validator, bool validates, bool servesDialog)
        : m_validator(validator), m_validated(validator.doValidate()),
          m_servedDialog(validator.dialogValidator())
    {
        validator.setDoValidate(validates);
        validator.setDialogValidator(servesDialog);
    }
    ~ValidatorScope()
    {
        m_validator.setDoValidate(m_validated);
        m_validator.setDialogValidator(m_servedDialog);
    }
    ValidatorScope(const ValidatorScope&) = delete;
    ValidatorScope& operator=(const ValidatorScope&) = delete;

private:
    ZrPlotSetValidator& m_validator;
    const bool m_validated, m_servedDialog;
};
