/*
 * Holds the page setup of a drawing: paper, margins, origin, plot window, scale and device. One
 * field list, plot_settings_fields.inc, is included twice with different macros, first to make the
 * accessors and then to file the same fields, so both stay in step. Values live in the
 * ZrDbImpPlotSettings behind each object; the setters made here and those of the validator change
 * them through zr::changeField. The validator part does little checking of its own, and its
 * queries about devices and media answer that they don't apply. Copying between different classes
 * runs the page fields through a filer in memory.
 */
#include "database/entity/setters.h"
#include "database/filer/drawing_fields.h"
#include "database/filer/field_values.h"
#include "database/plot_window_view.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbImpPlotSettings.h"

ZR_RX_CLASS(ZrDbPlotSettings, L"ZrDbObject", zrrxInstantiateClass<ZrDbPlotSettings>)

using Status = Zorv::ErrorStatus;
using Data = ZrDbImpPlotSettings;

ZrDbPlotSettings::ZrDbPlotSettings() : ZrDbPlotSettings(new Data) {}
// Lets a derived class hand in an implementation that extends ZrDbImpPlotSettings. The parameter's
// type is what makes the unchecked cast in impSettings() valid.
ZrDbPlotSettings::ZrDbPlotSettings(ZrDbImpPlotSettings* imp) : ZrDbObject(imp) {}
ZrDbPlotSettings::ZrDbPlotSettings(bool modelType) : ZrDbPlotSettings()
{
    impSettings()->setModelType(modelType);
}

ZrDbImpPlotSettings* ZrDbPlotSettings::impSettings() const
{
    return static_cast<Data*>(imp());
}

// The getter's name is also the name of the data member, so one entry in the list serves both. It
// returns a reference into the implementation, which shows later changes and must not outlive the
// object. Entries with this macro get no setter here.
#define ZR_CHECKED_FIELD(type, getter, setter, initial, ...)                                                 \
    const type& ZrDbPlotSettings::getter() const                                                             \
    {                                                                                                        \
        return impSettings()->getter;                                                                        \
    }
// Adds a setter to what the macro above makes. It goes through zr::changeField with the owning
// object, and callers must look at the status, as the change can be refused.
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    ZR_CHECKED_FIELD(type, getter, setter, initial, ...)                                                     \
    Status ZrDbPlotSettings::setter(const type& value)                                                       \
    {                                                                                                        \
        return zr::changeField(this, impSettings()->getter, value);                                          \
    }
#include "database/plot_settings_fields.inc"
#undef ZR_CHECKED_FIELD
#undef ZR_FIELD

// Several pairs of numbers are kept as points even where they aren't positions, such as width and
// height; this takes them apart again. The point comes by value, so writing x can't disturb the y
// still to be read.
static void give(ZrGePoint2d point, double& x, double& y)
{
    x = point.x;
    y = point.y;
}

void ZrDbPlotSettings::getPlotPaperMargins(double& xMin, double& yMin, double& xMax, double& yMax) const
{
    give(impSettings()->marginsLow, xMin, yMin);
    give(impSettings()->marginsHigh, xMax, yMax);
}
// Width is kept in x and height in y.
void ZrDbPlotSettings::getPlotPaperSize(double& width, double& height) const
{
    give(impSettings()->paperSize, width, height);
}
void ZrDbPlotSettings::getPlotOrigin(double& x, double& y) const
{
    give(impSettings()->origin, x, y);
}
void ZrDbPlotSettings::getPlotWindowArea(double& xMin, double& yMin, double& xMax, double& yMax) const
{
    give(impSettings()->windowLow, xMin, yMin);
    give(impSettings()->windowHigh, xMax, yMax);
}
// Numerator is kept in x and denominator in y, just as setCustomPrintScale() stores them. The
// standard scale isn't looked at, whichever of the two is in use.
void ZrDbPlotSettings::getCustomPrintScale(double& numerator, double& denominator) const
{
    give(impSettings()->customScale, numerator, denominator);
}
void ZrDbPlotSettings::getStdScale(double& scale) const
{
    scale = impSettings()->stdScale;
}

// Files the object under its own name, so the name must be set before; an empty one gives eBadName
// and leaves the dictionary as it was. The dictionary is open for write until the function
// returns.
Status ZrDbPlotSettings::addToPlotSettingsDict(ZrDbDatabase* database)
{
    if (!database)
        return Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbDictionary> setups(database->plotSettingsDictionaryId(), ZrDb::kForWrite);
    if (!setups)
        return setups.openStatus();
    ZrDbObjectId id;
    const Status status =
        getPlotSettingsName().empty() ? Zorv::eBadName : setups->setAt(getPlotSettingsName(), this, id);
    if (status == Zorv::eOk)
        zr::noteViewOfPlotWindow(*this, zr::viewOfPlotWindow(*this)); // where drawings find it
    return status;
}

// Without a visual style the shade plot setting stays as it is; only where an id is set are both
// reset together.
void ZrDbPlotSettings::leaveVisualStyle()
{
    if (shadePlotId().isNull())
        return;
    setShadePlotId({});
    setShadePlot(0); // as it is shown
}

// Copies just the fields that all plot settings share, by writing them to a filer in memory and
// reading them back into this object. What a derived class adds stays untouched on both sides.
Status ZrDbPlotSettings::copyPageOf(const ZrDbPlotSettings& source)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    ZrDbDwgUndoFiler filer(ZrDbDwgFiler::kCopy);
    filer.beginWriting();
    // Both work on the same filer; the flag tells whether fields() writes or reads. It must be
    // rewound in between, or reading would start behind the data.
    zr::DrawingFields out(filer, false), in(filer, true);
    // The qualified name bypasses virtual dispatch, so an override in a derived implementation
    // isn't run. The reading call below has to be qualified the same way, or the two sides would
    // differ in what they expect.
    source.impSettings()->ZrDbImpPlotSettings::fields(out); // without what only sheets have
    filer.rewind();
    impSettings()->ZrDbImpPlotSettings::fields(in);
    return filer.filerStatus();
}

// With plot settings of exactly this class, or with something else altogether, the base class does
// the work. Only plot settings of another class, such as a layout's page taken into a plain setup,
// go through copyPageOf().
Status ZrDbPlotSettings::copyFrom(const ZrRxObject* other)
{
    const ZrDbPlotSettings* const source = cast(other);
    const Status status =
        source && source->isA() != isA() ? copyPageOf(*source) : ZrDbObject::copyFrom(other);
    // The view of the plot window is carried over by a step of its own, once the fields have
    // arrived.
    if (status == Zorv::eOk)
        zr::noteViewOfPlotWindow(*this, zr::viewOfPlotWindow(*source));
    return status;
}

// Filing

void ZrDbImpPlotSettings::fields(zr::Fields& f)
{
    using namespace zr;
// Here the trailing arguments of each entry, unused by the accessors, tell f how to file the
// value. Filing makes no difference between checked and plain fields, hence the one macro for
// both.
#define ZR_FIELD(type, getter, setter, initial, ...) f(__VA_ARGS__, getter);
#define ZR_CHECKED_FIELD ZR_FIELD
#include "database/plot_settings_fields.inc"
#undef ZR_CHECKED_FIELD
#undef ZR_FIELD
    // A point is filed as two separate numbers, each with its own group: the lower margins give x
    // at 40 and y at 41.
    const auto pair = [&](int xGroup, int yGroup, ZrGePoint2d& point) {
        f(xGroup, point.x);
        f(yGroup, point.y);
    };
    // The same calls serve writing and reading, so their order is the order of the data. Moving or
    // inserting one shifts what follows for a filer that reads in sequence.
    pair(40, 41, marginsLow);
    pair(42, 43, marginsHigh);
    pair(44, 45, paperSize);
    pair(46, 47, origin);
    pair(48, 49, windowLow);
    pair(140, 141, windowHigh);
    pair(148, 149, paperImageOrigin);
    pair(142, 143, customScale);
    f(0, stdScale);
    f(0, rasterDPI);
    f(rareAt(300), deviceName);
    // The three texts take the groups 301, 302 and 303.
    for (int i = 0; i < 3; ++i)
        f(rareAt(301 + i), deviceTexts[i]);
}

double zrdbStandardPlotScale(ZrDbPlotSettings::StdScaleType type)
{
    // Inches for feet first, then plain ratios.
    static constexpr double scales[] = {
        -1,        1 / 1536.0, 1 / 768.0, 1 / 384.0, 1 / 192.0, 1 / 128.0, 1 / 96.0, 1 / 64.0, 1 / 48.0,
        1 / 32.0,  1 / 24.0,   1 / 16.0,  1 / 12.0,  1 / 4.0,   1 / 2.0,   1,        1,        1 / 2.0,
        1 / 4.0,   0,          1 / 8.0,   1 / 10.0,  1 / 16.0,  1 / 20.0,  1 / 30.0, 1 / 40.0, 1 / 50.0,
        1 / 100.0, 2,          4,         8,         10,        100,       0,        1 / 8.0};
    // The enumerator's value is the index, so the table must keep the enumeration's order. Value
    // 14 gives 1/2, six inches for a foot. A negative value turns into a huge index and, like
    // others beyond the table, gives 0.
    const auto number = static_cast<std::size_t>(type);
    return number < std::size(scales) ? scales[number] : 0;
}

// Storing unchecked

template <class T> static Status store(ZrDbPlotSettings* settings, T Data::*field, const T& value)
{
    // T is deduced from both the member and the value, so the types must match exactly; this is
    // why callers wrap texts in ZrString and number pairs in ZrGePoint2d. Null settings give
    // eBadArgument.
    return settings ? zr::changeField(settings, settings->impSettings()->*field, value) : Zorv::eBadArgument;
}

ZrDbPlotSettingsValidator::~ZrDbPlotSettingsValidator() = default;

Status ZrDbPlotSettingsValidator::setPlotCfgName(ZrDbPlotSettings* settings, const wchar_t* device,
                                                 const wchar_t* media)
{
    // The device goes first, and if that fails the media isn't touched. A null media keeps the
    // name stored before.
    const Status status = store(settings, &Data::getPlotCfgName, ZrString(device));
    return status == Zorv::eOk && media ? store(settings, &Data::getCanonicalMediaName, ZrString(media))
                                        : status;
}
Status ZrDbPlotSettingsValidator::setCanonicalMediaName(ZrDbPlotSettings* settings, const wchar_t* media)
{
    return store(settings, &Data::getCanonicalMediaName, ZrString(media));
}
Status ZrDbPlotSettingsValidator::setPlotOrigin(ZrDbPlotSettings* settings, double x, double y)
{
    return store(settings, &Data::origin, ZrGePoint2d(x, y));
}
Status ZrDbPlotSettingsValidator::setPlotPaperUnits(ZrDbPlotSettings* settings,
                                                    ZrDbPlotSettings::PlotPaperUnits units)
{
    return store(settings, &Data::plotPaperUnits, units);
}
Status ZrDbPlotSettingsValidator::setPlotRotation(ZrDbPlotSettings* settings,
                                                  ZrDbPlotSettings::PlotRotation rotation)
{
    return store(settings, &Data::plotRotation, rotation);
}
Status ZrDbPlotSettingsValidator::setPlotCentered(ZrDbPlotSettings* settings, bool centered)
{
    return store(settings, &Data::plotCentered, centered);
}
Status ZrDbPlotSettingsValidator::setPlotType(ZrDbPlotSettings* settings, ZrDbPlotSettings::PlotType type)
{
    return store(settings, &Data::plotType, type);
}
Status ZrDbPlotSettingsValidator::setPlotWindowArea(ZrDbPlotSettings* settings, double xMin, double yMin,
                                                    double xMax, double yMax)
{
    // The corners are stored as given, without sorting them. The second is stored only if the
    // first one was.
    const Status status = store(settings, &Data::windowLow, ZrGePoint2d(xMin, yMin));
    return status == Zorv::eOk ? store(settings, &Data::windowHigh, ZrGePoint2d(xMax, yMax)) : status;
}
Status ZrDbPlotSettingsValidator::setPlotViewName(ZrDbPlotSettings* settings, const wchar_t* view)
{
    return store(settings, &Data::getPlotViewName, ZrString(view));
}
Status ZrDbPlotSettingsValidator::setUseStandardScale(ZrDbPlotSettings* settings, bool use)
{
    return store(settings, &Data::useStandardScale, use);
}
Status ZrDbPlotSettingsValidator::setCustomPrintScale(ZrDbPlotSettings* settings, double numerator,
                                                      double denominator)
{
    return store(settings, &Data::customScale, ZrGePoint2d(numerator, denominator));
}
Status ZrDbPlotSettingsValidator::setCurrentStyleSheet(ZrDbPlotSettings* settings, const wchar_t* name)
{
    return store(settings, &Data::getCurrentStyleSheet, ZrString(name));
}
Status ZrDbPlotSettingsValidator::setStdScaleType(ZrDbPlotSettings* settings,
                                                  ZrDbPlotSettings::StdScaleType type)
{
    const double scale = zrdbStandardPlotScale(type);
    // A scale of 0 marks types without a ratio, such as 19 or 33, and values outside the table;
    // they are refused before anything changes. Type 0 has -1 there and so passes.
    if (scale == 0)
        return Zorv::eBadArgument;
    const Status status = store(settings, &Data::stdScaleType, type);
    // Type and scale are stored as a pair, so that type 14 leaves 0.5 in stdScale. Whether the
    // standard scale is used at all is a separate field, which stays as it is.
    return status == Zorv::eOk ? store(settings, &Data::stdScale, scale) : status;
}
Status ZrDbPlotSettingsValidator::setStdScale(ZrDbPlotSettings* settings, double scale)
{
    // Sets the number alone; stdScaleType keeps its value.
    return store(settings, &Data::stdScale, scale);
}
Status ZrDbPlotSettingsValidator::setZoomToPaperOnUpdate(ZrDbPlotSettings* settings, bool zoom)
{
    return store(settings, &Data::zoomToPaperOnUpdate, zoom);
}

// This and the other queries below return eNotApplicable and leave their output arguments as they
// came, so callers mustn't read those without checking the status.
Status ZrDbPlotSettingsValidator::plotDeviceList(ZrArray<const wchar_t*>&)
{
    return Zorv::eNotApplicable;
}
Status ZrDbPlotSettingsValidator::canonicalMediaNameList(ZrDbPlotSettings*, ZrArray<const wchar_t*>&)
{
    return Zorv::eNotApplicable;
}
Status ZrDbPlotSettingsValidator::getLocaleMediaName(ZrDbPlotSettings*, const wchar_t*, const wchar_t*&)
{
    return Zorv::eNotApplicable;
}
Status ZrDbPlotSettingsValidator::getLocaleMediaName(ZrDbPlotSettings*, int, const wchar_t*&)
{
    return Zorv::eNotApplicable;
}
Status ZrDbPlotSettingsValidator::setClosestMediaName(ZrDbPlotSettings*, double, double,
                                                      ZrDbPlotSettings::PlotPaperUnits, bool)
{
    return Zorv::eNotApplicable;
}
Status ZrDbPlotSettingsValidator::plotStyleSheetList(ZrArray<const wchar_t*>&)
{
    return Zorv::eNotApplicable;
}
void ZrDbPlotSettingsValidator::refreshLists(ZrDbPlotSettings*) {}
Status ZrDbPlotSettingsValidator::setDefaultPlotConfig(ZrDbPlotSettings*)
{
    return Zorv::eNotApplicable;
}
