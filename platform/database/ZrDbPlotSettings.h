// How a layout is printed; also kept alone, as a page setup with a name.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

// Describes how a layout or a named page setup is printed, and the interface through which such
// settings are changed. Most plain fields come from a list that is included between two macros,
// while values that belong together, such as margins or the window, are read by one getter into
// several references. The validator takes the settings as its first argument and its methods are
// virtual, so a derived one can put its own checks before storing while callers stay as they are.
class ZrDbImpPlotSettings;

class ZrDbPlotSettings : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbPlotSettings)

public:
    enum PlotPaperUnits : int { kInches = 0, kMillimetres = 1, kPixels = 2 };
    // The value counts quarter turns: 3 stands for 3 x 90 = 270 degrees.
    enum PlotRotation : int { kUpright = 0, kQuarterTurn = 1, kHalfTurn = 2, kThreeQuarterTurn = 3 };
    enum PlotType : int { kDisplay = 0, kExtents = 1, kLimits = 2, kView = 3, kWindow = 4, kLayout = 5 };
    // The underlying type is fixed as int, so a scale number without a name here can be cast to
    // this type and is still a valid value.
    enum StdScaleType : int { kScaleToFit = 0, kOneToOne = 16 }; // others by number, see standardScaleOf

    ZrDbPlotSettings();
    // Explicit, because a bool, or a pointer that converts to one, would otherwise become a page
    // setup unnoticed.
    explicit ZrDbPlotSettings(bool modelType);

// These fields get a getter and no setter of their own. The initial value and the columns after it
// are ignored here, but both macros must accept them because the included list supplies them.
#define ZR_CHECKED_FIELD(type, getter, setter, initial, ...) const type& getter() const;
// Getters hand out a const reference, so take a copy of a value that has to outlive the object.
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& getter() const;                                                                              \
    Zorv::ErrorStatus setter(const type& value);
#include "database/plot_settings_fields.inc"
#undef ZR_CHECKED_FIELD
#undef ZR_FIELD

    void getPlotPaperMargins(double& xMin, double& yMin, double& xMax, double& yMax) const;
    void getPlotPaperSize(double& width, double& height) const;
    void getPlotOrigin(double& x, double& y) const;
    void getPlotWindowArea(double& xMin, double& yMin, double& xMax, double& yMax) const;
    void getCustomPrintScale(double& numerator, double& denominator) const;
    void getStdScale(double& scale) const; // -1: to fit

    // Under its name, in place of one that was there.
    Zorv::ErrorStatus addToPlotSettingsDict(ZrDbDatabase* database);
    void leaveVisualStyle(); // for copies that go to another drawing

    ZrDbImpPlotSettings* impSettings() const;

    // Between layouts and page setups: how they are printed.
    Zorv::ErrorStatus copyFrom(const ZrRxObject* other) override;

protected:
    // For derived classes that bring their own data object. The base owns it from then on, so the
    // caller must not delete it.
    explicit ZrDbPlotSettings(ZrDbImpPlotSettings* imp);

private:
    // Takes a source whose type is already settled, whereas copyFrom accepts any ZrRxObject.
    Zorv::ErrorStatus copyPageOf(const ZrDbPlotSettings& source);
};

// Of the scales with a number: units of the paper for one of the drawing, -1 to fit, 0 for numbers that are
// none.
double zrdbStandardPlotScale(ZrDbPlotSettings::StdScaleType type);

// Stores what is to be set, and checks nothing: the editor derives one that knows the devices and their
// papers.
class ZrDbPlotSettingsValidator
{
public:
    // Virtual, so that a derived validator can be deleted through a pointer to this class.
    virtual ~ZrDbPlotSettingsValidator();

    // A caller may leave out the media, and an override then receives null for it.
    virtual Zorv::ErrorStatus setPlotCfgName(ZrDbPlotSettings* settings, const wchar_t* device,
                                             const wchar_t* media = nullptr);
    virtual Zorv::ErrorStatus setCanonicalMediaName(ZrDbPlotSettings* settings, const wchar_t* media);
    virtual Zorv::ErrorStatus setPlotOrigin(ZrDbPlotSettings* settings, double x, double y);
    virtual Zorv::ErrorStatus setPlotPaperUnits(ZrDbPlotSettings* settings,
                                                ZrDbPlotSettings::PlotPaperUnits units);
    virtual Zorv::ErrorStatus setPlotRotation(ZrDbPlotSettings* settings,
                                              ZrDbPlotSettings::PlotRotation rotation);
    virtual Zorv::ErrorStatus setPlotCentered(ZrDbPlotSettings* settings, bool centered);
    virtual Zorv::ErrorStatus setPlotType(ZrDbPlotSettings* settings, ZrDbPlotSettings::PlotType type);
    virtual Zorv::ErrorStatus setPlotWindowArea(ZrDbPlotSettings* settings, double xMin, double yMin,
                                                double xMax, double yMax);
    virtual Zorv::ErrorStatus setPlotViewName(ZrDbPlotSettings* settings, const wchar_t* view);
    virtual Zorv::ErrorStatus setUseStandardScale(ZrDbPlotSettings* settings, bool use);
    virtual Zorv::ErrorStatus setCustomPrintScale(ZrDbPlotSettings* settings, double numerator,
                                                  double denominator);
    virtual Zorv::ErrorStatus setCurrentStyleSheet(ZrDbPlotSettings* settings, const wchar_t* name);
    virtual Zorv::ErrorStatus setStdScaleType(ZrDbPlotSettings* settings,
                                              ZrDbPlotSettings::StdScaleType type);
    // Takes a ratio, not a scale number. StdScaleType converts to double silently, so passing
    // kOneToOne here compiles and hands over 16, not 1; use setStdScaleType for numbers.
    virtual Zorv::ErrorStatus setStdScale(ZrDbPlotSettings* settings, double scale);

    // What only the editor knows: nothing here.
    virtual Zorv::ErrorStatus plotDeviceList(ZrArray<const wchar_t*>& devices);
    // The list holds bare pointers, so whoever fills it must keep the texts alive for as long as
    // the caller reads them.
    virtual Zorv::ErrorStatus canonicalMediaNameList(ZrDbPlotSettings* settings,
                                                     ZrArray<const wchar_t*>& media);
    virtual Zorv::ErrorStatus getLocaleMediaName(ZrDbPlotSettings* settings, const wchar_t* canonical,
                                                 const wchar_t*& local);
    // A literal 0 as second argument picks this overload, since it is an int first and a null
    // pointer only by conversion.
    virtual Zorv::ErrorStatus getLocaleMediaName(ZrDbPlotSettings* settings, int index,
                                                 const wchar_t*& local);
    // Width and height go with the units given: 210 with kMillimetres is the same length as about
    // 8.27 with kInches.
    virtual Zorv::ErrorStatus setClosestMediaName(ZrDbPlotSettings* settings, double width, double height,
                                                  ZrDbPlotSettings::PlotPaperUnits units,
                                                  bool matchPrintableArea);
    virtual Zorv::ErrorStatus plotStyleSheetList(ZrArray<const wchar_t*>& sheets);
    virtual void refreshLists(ZrDbPlotSettings* settings);
    virtual Zorv::ErrorStatus setZoomToPaperOnUpdate(ZrDbPlotSettings* settings, bool zoom);
    virtual Zorv::ErrorStatus setDefaultPlotConfig(ZrDbPlotSettings* settings);
};
