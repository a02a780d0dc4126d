/*
 * Keeps what one sheet is plotted with: a layout, settings and a device that override, and the
 * validated settings and device. The setters store copies, and a new layout or new override
 * settings drop the validated results, so these have to be set last. setValidatedSettings also
 * notes in m_merge how its settings differ from the layout. isCompatibleDocument compares two
 * validated sheets, and copyPC3FileTo writes out the validated device. Files handed to
 * setValidatedConfig as own are deleted when the device is replaced or the sheet goes.
 */
#include "plotting/ZrPlPlotInfo.h"

#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "pal/FileSystem.h"
#include "plotters/config/MR_Exception.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/paper_orientation.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotConfigManager.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotInfo, L"ZrPlObject", nullptr)

using Settings = ZrDbPlotSettings;
using Status = Zorv::ErrorStatus;
namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

ZrPlPlotInfo::ZrPlPlotInfo() = default;

ZrPlPlotInfo::~ZrPlPlotInfo()
{
    deleteOwnFiles();
}

void ZrPlPlotInfo::deleteOwnFiles()
{
    // Names are cleared after the removal, so a second call, such as the destructor's after
    // forgetResults, removes nothing.
    for (ZrString* const file : {&m_ownDeviceFile, &m_ownPaperFile}) {
        if (!file->empty())
            FileSystem::remove(*file);
        file->clear();
    }
}

Status ZrPlPlotInfo::copyFrom(const ZrRxObject* source)
{
    const auto* const other = ZrPlPlotInfo::cast(source);
    if (!other)
        return Zorv::eBadArgument;
    // Copying onto itself would lose the results, as setLayout drops them before they are read.
    if (other == this)
        return Zorv::eOk;
    // The order matters. The first two setters drop the results, and later ones change
    // m_isValidated and m_takesAnyPaper, so the two flags are copied last. setValidatedSettings
    // needs the new m_layout for its comparison. The files that other owns aren't handed over,
    // since both objects would then delete them.
    setLayout(other->m_layout);
    setOverrideSettings(other->overrideSettings());
    setDeviceOverride(other->deviceOverride());
    setValidatedSettings(other->validatedSettings());
    setValidatedConfig(other->validatedConfig());
    m_isValidated = other->m_isValidated;
    m_takesAnyPaper = other->m_takesAnyPaper;
    return Zorv::eOk;
}

static std::unique_ptr<Settings> copyOf(const Settings* settings)
{
    // Null means that there were no settings or that copying them failed; setValidatedSettings
    // tells the two apart by its argument.
    auto copy = settings ? std::make_unique<Settings>(settings->modelType()) : nullptr;
    return copy && copy->copyFrom(settings) == Zorv::eOk ? std::move(copy) : nullptr;
}

static std::unique_ptr<ZrPlPlotConfig> copyOf(const ZrPlPlotConfig* device)
{
    return device ? std::make_unique<ZrPlPlotConfig>(*device) : nullptr;
}

void ZrPlPlotInfo::forgetResults()
{
    setValidatedSettings(nullptr);
    setValidatedConfig(nullptr);
}

void ZrPlPlotInfo::setLayout(const ZrDbObjectId& layout)
{
    m_layout = layout;
    forgetResults();
}

void ZrPlPlotInfo::setOverrideSettings(const Settings* settings)
{
    // Copied before the results go, because settings may point to the present validated ones.
    m_override = copyOf(settings);
    forgetResults();
}

void ZrPlPlotInfo::setDeviceOverride(const ZrPlPlotConfig* device)
{
    m_deviceOverride = copyOf(device);
    // The results stay stored, but isCompatibleDocument refuses them until validated settings are
    // set again.
    m_isValidated = false;
}

void ZrPlPlotInfo::setValidatedConfig(const ZrPlPlotConfig* device, const ZrString& ownDeviceFile,
                                      const ZrString& ownPaperFile)
{
    auto copy = copyOf(device); // it may be the present one
    // This removes the files owned along with the former device, so the new names must not be
    // among them.
    deleteOwnFiles();
    m_device = std::move(copy);
    m_ownDeviceFile = ownDeviceFile;
    m_ownPaperFile = ownPaperFile;
    if (!m_device || m_device->deviceType() != DeviceType::File)
        return;
    const auto& its = m_device->plotConfig();
    m_takesAnyPaper = its && its->driver == MR_Plot_Config::Driver::Pdf;
    // A PDF driver, or the name of a standard device numbered 2 to 14, makes isCompatibleDocument
    // skip the comparison of papers.
    for (int standard = kPdfDevice; standard < kStdConfigCount; ++standard)
        m_takesAnyPaper |=
            m_device->deviceName() == ZrString(zrplPlotConfigManagerPtr()->getStdConfigName(standard));
}

// What differs

namespace
{

constexpr double least = 1e-6;

bool differ(double a, double b)
{
    // In this negated form NaN counts as a difference. 210 and 210.0000005 are alike, 210 and
    // 210.001 aren't.
    return !(std::fabs(a - b) < least);
}
bool differ(ZrGePoint2d a, ZrGePoint2d b)
{
    return differ(a.x, b.x) || differ(a.y, b.y);
}
bool differ(const ZrString& a, const ZrString& b)
{
    return !a.equalsNoCase(b);
}

double scaleOf(const ZrDbImpPlotSettings& settings)
{
    // A custom scale of 1 to 50 gives 0.02 and so equals a standard scale of 0.02. A zero divisor
    // gives 0 instead of a division.
    if (settings.useStandardScale)
        return settings.stdScale;
    return settings.customScale.y == 0 ? 0 : settings.customScale.x / settings.customScale.y;
}

// Joins one PlotMerge bit for each difference. Texts are compared regardless of case, coordinates
// and scales within the tolerance above. Windows count only if both sides plot a window, views
// only if both plot a named view, and media only if both name one: a window against a view sets
// PlotType, but neither Window nor View.
unsigned differencesBetween(const ZrDbImpPlotSettings& a, const ZrDbImpPlotSettings& b)
{
    using Data = ZrDbImpPlotSettings;
    const auto bit = [](unsigned which, bool isSet) { return isSet ? which : 0U; };
    const auto has = [&](auto... field) { return ((a.*field != b.*field) || ...); };
    const auto bothName = [&](auto field) { return !(a.*field).empty() && !(b.*field).empty(); };
    const auto bothAre = [&](Settings::PlotType type) { return a.plotType == type && b.plotType == type; };
    const auto resolution = [](const Data& its) { return static_cast<short>(its.shadePlotCustomDPI); };
    return bit(PlotMerge::Device, differ(a.getPlotCfgName, b.getPlotCfgName)) |
           bit(PlotMerge::Margins,
               differ(a.marginsLow, b.marginsLow) || differ(a.marginsHigh, b.marginsHigh)) |
           bit(PlotMerge::PaperSize, differ(a.paperSize, b.paperSize)) |
           bit(PlotMerge::Media, bothName(&Data::getCanonicalMediaName) &&
                                     differ(a.getCanonicalMediaName, b.getCanonicalMediaName)) |
           bit(PlotMerge::Origin, differ(a.origin, b.origin)) |
           bit(PlotMerge::PaperUnits, has(&Data::plotPaperUnits)) |
           bit(PlotMerge::ViewportBorders, has(&Data::plotViewportBorders)) |
           bit(PlotMerge::PlotStyles, has(&Data::plotPlotStyles)) |
           bit(PlotMerge::ShownPlotStyles, has(&Data::showPlotStyles)) |
           bit(PlotMerge::Rotation, has(&Data::plotRotation)) |
           bit(PlotMerge::Centered, has(&Data::plotCentered)) |
           bit(PlotMerge::Hidden, has(&Data::plotHidden)) | bit(PlotMerge::ShadePlot, has(&Data::shadePlot)) |
           bit(PlotMerge::ShadeLevel, has(&Data::shadePlotResLevel)) |
           bit(PlotMerge::ShadeResolution, resolution(a) != resolution(b)) |
           bit(PlotMerge::PlotType, has(&Data::plotType)) |
           bit(PlotMerge::Window, bothAre(Settings::kWindow) && (differ(a.windowLow, b.windowLow) ||
                                                                 differ(a.windowHigh, b.windowHigh))) |
           bit(PlotMerge::View, bothAre(Settings::kView) && bothName(&Data::getPlotViewName) &&
                                    differ(a.getPlotViewName, b.getPlotViewName)) |
           bit(PlotMerge::Scale, differ(scaleOf(a), scaleOf(b))) |
           bit(PlotMerge::StyleTable, differ(a.getCurrentStyleSheet, b.getCurrentStyleSheet)) |
           bit(PlotMerge::ScaledLineweights, has(&Data::scaleLineweights)) |
           bit(PlotMerge::Lineweights, has(&Data::printLineweights)) |
           bit(PlotMerge::ViewportsFirst, has(&Data::drawViewportsFirst)) |
           bit(PlotMerge::Transparency, has(&Data::plotTransparency));
}

} // namespace

Status ZrPlPlotInfo::setValidatedSettings(const Settings* settings)
{
    m_validated = copyOf(settings);
    m_isValidated = m_validated != nullptr;
    m_merge = 0;
    if (!m_validated)
        return settings ? Zorv::eFailed : Zorv::eOk;
    if (m_layout.isNull())
        return Zorv::eOk;
    const ZrDbObjectPointer<ZrDbLayout> layout(m_layout);
    if (layout)
        m_merge = differencesBetween(*layout->impSettings(), *m_validated->impSettings());
    // If the layout can't be opened, the caller gets that status, yet the settings stay stored and
    // validated, with m_merge at 0.
    return layout.openStatus();
}

// Pages of one document

namespace
{

bool isSame(const std::wstring& a, const std::wstring& b)
{
    return pcfg::equal_no_case(a, b);
}

// True: both are missing, or both are there and compare equal.
template <class Part, class Compare>
bool areAlike(const std::shared_ptr<Part>& a, const std::shared_ptr<Part>& b, const Compare& compare)
{
    return a && b ? compare(*a, *b) : !a && !b;
}

bool isSameDevice(const MR_Plotter_Definition& a, const MR_Plotter_Definition& b)
{
    return areAlike(a.meta, b.meta, [](const MR_Meta_Capabilities& x, const MR_Meta_Capabilities& y) {
        return x.number == y.number &&
               areAlike(x.family, y.family,
                        [](const MR_Family& p, const MR_Family& q) { return isSame(p.name, q.name); }) &&
               areAlike(x.model, y.model, [](const MR_Model& p, const MR_Model& q) {
                   return isSame(p.name, q.name) && isSame(p.printers[0], q.printers[0]) &&
                          isSame(p.printers[1], q.printers[1]);
               });
    });
}

bool isSamePlace(const MR_Plotter_Definition& a, const MR_Plotter_Definition& b)
{
    // Unlike in areAlike, details missing on both sides count as different here, so such sheets
    // don't share a document.
    if (!a.configuration || !b.configuration || !a.configuration->io || !b.configuration->io)
        return false;
    const MR_Plotter_IO_Configuration &x = *a.configuration->io, &y = *b.configuration->io;
    const bool bothToFiles = x.plotsToFile && y.plotsToFile;
    return x.connection == y.connection && (!bothToFiles || isSame(x.port, y.port));
}

bool isSamePaper(const Settings& a, const Settings& b)
{
    double width = 0, height = 0, otherWidth = 0, otherHeight = 0;
    a.getPlotPaperSize(width, height);
    b.getPlotPaperSize(otherWidth, otherHeight);
    // Sizes are compared exactly, but either way round: 210 by 297 matches 297 by 210, provided
    // that units and isLandscape agree as well.
    const bool isSameSize =
        (width == otherWidth && height == otherHeight) || (width == otherHeight && height == otherWidth);
    return isSameSize && a.plotPaperUnits() == b.plotPaperUnits() && isLandscape(a) == isLandscape(b);
}

} // namespace

bool ZrPlPlotInfo::isCompatibleDocument(const ZrPlPlotInfo* other) const
{
    if (!other || !m_isValidated || !other->m_isValidated || !m_validated || !other->m_validated ||
        !m_device || !other->m_device)
        return false;
    // Two devices without a plotConfig count as the same output, as areAlike accepts a pair of
    // nulls. Whether papers are compared after that depends on this sheet's m_takesAnyPaper, not
    // on the other's.
    const bool isSameOutput =
        areAlike(m_device->plotConfig(), other->m_device->plotConfig(),
                 [](const MR_Plot_Config& a, const MR_Plot_Config& b) {
                     return areAlike(a.definition, b.definition, [](const auto& x, const auto& y) {
                         return isSameDevice(x, y) && isSamePlace(x, y);
                     });
                 });
    return isSameOutput && (m_takesAnyPaper || isSamePaper(*m_validated, *other->m_validated));
}

Status ZrPlPlotInfo::copyPC3FileTo(const ZrString& folder, const ZrString& file, bool clearPlotToFile) const
{
    if (!m_device || m_device->deviceType() != DeviceType::File)
        return Zorv::eBadArgument;
    const auto copy = [](const ZrString& from, const ZrString& to) {
        return FileSystem::copy_file(from, to, true) ? Zorv::eOk : Zorv::eBadArgument;
    };
    const ZrString papers = m_ownPaperFile.empty() ? m_device->PMPPath() : m_ownPaperFile;
    const bool isChanged = clearPlotToFile && m_device->isPlotToFile();
    // With no papers to move and no setting to change, the device file can be copied as it is;
    // otherwise a changed copy of the device is saved.
    if (papers.empty() && !isChanged)
        return copy(m_device->fullPath(), file);
    ZrPlPlotConfig device(*m_device);
    if (clearPlotToFile)
        device.setPlotToFile(false);
    if (!papers.empty()) {
        const ZrString moved = folder + L"/job.pmp";
        // The papers go first: if they can't be copied, no device file is written that names them.
        // Their file name is fixed, so devices written to one folder would share it.
        if (const Status status = copy(papers, moved); status != Zorv::eOk)
            return status;
        device.setPMPPath(moved);
    }
    return device.saveToPC3(file) ? Zorv::eOk : Zorv::eBadArgument;
}
