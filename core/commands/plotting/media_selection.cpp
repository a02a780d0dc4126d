// The papers of the chosen device, and how one of them becomes that of a layout.
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpPlotSettings.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/custom_media.h"
#include "plotting/media.h"
#include "plotting/message_names.h"
#include "plotting/paper_orientation.h"
#include "plotting/ZrPlotSetValidator.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/units.h"
#include "viewports/paper_geometry.h"
#include "winemu/printing.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;
using Settings = ZrDbPlotSettings;

namespace
{

constexpr wchar_t userMedia[] = L"none_user_media";

float length(double value)
{
    return static_cast<float>(value);
}

// What another paper makes of a sheet: how far its sides are off counts first, then its margins.
struct PaperDistance {
    long sides; // millimetres, or pixels
    double margins;
    bool isTurned;

    auto operator<=>(const PaperDistance&) const = default;
};

// What is cut off hurts more than room that is left. The model is only fitted anew, sheets are lost.
PaperDistance distanceBetween(const Sheet& wanted, const Sheet& there, bool isModel, bool isTurned)
{
    const double loss = isModel ? 1 : 10;
    const auto off = [&](double needed, double given) {
        return needed > given ? loss * (needed - given) : given - needed;
    };
    return {std::lround(off(wanted.size.x, there.size.x) + off(wanted.size.y, there.size.y)),
            off(there.lowMargins.x, wanted.lowMargins.x) + off(there.lowMargins.y, wanted.lowMargins.y) +
                off(there.highMargins.x, wanted.highMargins.x) +
                off(there.highMargins.y, wanted.highMargins.y),
            isTurned};
}

Sheet paperOf(const IBoundsObj& paper)
{
    const MR_Float_XY size = paper.getBounds();
    const MR_Float_Rectangle area = paper.getPrintable();
    return {{size.x, size.y}, {area.xmin, area.ymin}, {size.x - area.xmax, size.y - area.ymax}};
}

} // namespace

// Papers alone: screens are no sheets. Then those that the system keeps, but for the one that a layout left
// there: every layout has its own.
void ZrPlotSetValidator::setupNoneMedia()
{
    for (const NoneMediaInfo& media : noneDeviceMedia())
        if (media.group != MR_Media_Group::Pixels)
            m_noneMedia.push_back(media);
    std::vector<print_utils::generic_paper_info> papers;
    print_utils::system_custom_papers(papers);
    for (const auto& paper : papers)
        if (paper.name != userMedia)
            m_noneMedia.push_back(
                {paper.name.c_str(),
                 paper.display_name.c_str(),
                 {length(paper.width), length(paper.height)},
                 {length(paper.xmin), length(paper.xmax), length(paper.ymin), length(paper.ymax)},
                 MR_Media_Group::Millimetres});
}

void ZrPlotSetValidator::refreshNoneMedia()
{
    if (!m_device)
        m_media.clear(); // they refer to what goes
    m_noneMedia.clear();
    setupNoneMedia();
}

const std::deque<NoneMediaInfo>& ZrPlotSetValidator::getNoneMedia()
{
    setupDevices(false, RefreshCode::Devices);
    return m_noneMedia;
}

void ZrPlotSetValidator::listNoneMedia(const Settings& settings, const wchar_t* media)
{
    m_media.clear();
    for (const NoneMediaInfo& paper : m_noneMedia)
        m_media.push_back(std::make_unique<NoneMediaBoundsObj>(paper));
    if (!media || std::wstring_view(media) != userMedia || findMedia(userMedia))
        return;

    double width = 0, height = 0, left = 0, low = 0, right = 0, high = 0;
    settings.getPlotPaperSize(width, height);
    settings.getPlotPaperMargins(left, low, right, high);
    const bool isInches = settings.plotPaperUnits() == Settings::kInches;
    const double unit = isInches ? zr::inch : 1;
    m_userMedia = {
        userMedia,
        customMediaName(isInches ? Settings::kInches : Settings::kMillimetres, width / unit, height / unit),
        {length(width), length(height)},
        {length(left), length(width - right), length(low), length(height - high)},
        isInches ? MR_Media_Group::Inches : MR_Media_Group::Millimetres};
    m_media.push_back(std::make_unique<NoneMediaBoundsObj>(m_userMedia));
    print_utils::add_system_custom_paper(
        {m_userMedia.local.c_str(), userMedia, width, height, left, width - right, low, height - high});
}

const IBoundsObj* ZrPlotSetValidator::findMedia(const wchar_t* canonical) const
{
    const auto found = std::find_if(m_media.begin(), m_media.end(), [&](const auto& paper) {
        return canonical && *canonical && pcfg::equal_no_case(paper->getCanName().c_str(), canonical);
    });
    return found == m_media.end() ? nullptr : found->get();
}

// The paper of that name, or the one that comes closest, whichever way it lies. Pixels are no lengths.
const IBoundsObj* ZrPlotSetValidator::nearestMedia(const Settings& settings) const
{
    if (const IBoundsObj* const same = findMedia(settings.getCanonicalMediaName().c_str()))
        return same;
    Sheet wanted;
    settings.getPlotPaperSize(wanted.size.x, wanted.size.y);
    if (!(wanted.size.x > 0 && wanted.size.y > 0))
        return nullptr;
    settings.getPlotPaperMargins(wanted.lowMargins.x, wanted.lowMargins.y, wanted.highMargins.x,
                                 wanted.highMargins.y);
    wanted = asPlotLies(wanted, settings.plotRotation());
    const bool isPixels = settings.plotPaperUnits() == Settings::kPixels;
    const auto isPicture = [](const auto& paper) { return paper->getGroup() == MR_Media_Group::Pixels; };
    if (settings.modelType() && !isPixels && std::ranges::any_of(m_media, isPicture))
        return nullptr; // a picture of the model is for screens until somebody wants a sheet
    const IBoundsObj* nearest = nullptr;
    PaperDistance least{};
    for (const auto& paper : m_media) {
        if (isPicture(paper) != isPixels)
            continue;
        const auto distance = [&](Settings::PlotRotation rotation, bool isTurned) {
            return distanceBetween(wanted, asPlotLies(paperOf(*paper), rotation), settings.modelType(),
                                   isTurned);
        };
        const PaperDistance own =
            std::min(distance(settings.plotRotation(), false), distance(turnedByQuarter(settings), true));
        if (nearest && !(own < least))
            continue;
        nearest = paper.get();
        least = own;
    }
    return nearest;
}

// Size, margins and units come with it. Who has it already keeps the units that he wants.
bool ZrPlotSetValidator::selectMedia(Settings& settings, const wchar_t* canonical)
{
    const IBoundsObj* const paper = findMedia(canonical);
    if (!paper)
        return false;
    if (settings.assertWriteEnabled() != Zorv::eOk)
        return false;
    const MR_Float_XY size = paper->getBounds();
    MR_Float_Rectangle printable = paper->getPrintable();
    ZrDbImpPlotSettings& data = *settings.impSettings();
    const ZrString name = paper->getCanName();
    // What is drawn on a sheet keeps its size when that gets another paper.
    const bool isOtherKind =
        (paper->getGroup() == MR_Media_Group::Pixels) != (settings.plotPaperUnits() == Settings::kPixels);
    const bool isNew = !hasPaper(settings) || isOtherKind ||
                       (m_servesDialog && !name.equalsNoCase(settings.getCanonicalMediaName()));
    data.setPlotPaperSize(size.x, size.y);
    Base::setCanonicalMediaName(&settings, name.c_str());
    if (isNew)
        takeUnitsOf(settings, paper->getGroup());
    if (settings.plotPaperUnits() == Settings::kPixels) {
        ++printable.xmax; // both end pixels belong to it
        ++printable.ymax;
    }
    data.setPlotPaperMargins(printable.xmin, printable.ymin, size.x - printable.xmax,
                             size.y - printable.ymax);
    return recompute(settings) == Zorv::eOk;
}

void ZrPlotSetValidator::takeUnitsOf(Settings& settings, MR_Media_Group::Enum group)
{
    const int number = group;
    if (number == 13 || number == MR_Media_Group::Pixels) {
        Base::setPlotPaperUnits(&settings, Settings::kPixels);
        return;
    }
    if (number < -1 || number > 15)
        return;
    const MediaClass its = mediaClassOf(group);
    const bool isMetric =
        m_servesDialog && its != MediaClass::Neither ? its == MediaClass::Metric : isMetricDrawing();
    const auto units = isMetric ? Settings::kMillimetres : Settings::kInches;
    if (m_servesDialog)
        setPlotPaperUnits(&settings, units); // the scale that the dialog shows follows
    else
        Base::setPlotPaperUnits(&settings, units);
}

Status ZrPlotSetValidator::setCanonicalMediaName(Settings* settings, const wchar_t* media)
{
    if (!media || !*media)
        return Zorv::eBadArgument;
    const auto store = [&] { return Base::setCanonicalMediaName(settings, media); };
    return checked(settings, store, [&] {
        const ZrString device = settings->getPlotCfgName();
        if (!selectDevice(*settings, device.c_str(), media))
            return Zorv::eBadArgument;
        settings->impSettings()->setUpdatePaper(true);
        return store();
    });
}

// The list is that of the device chosen last; the first time it is that of the settings.
bool ZrPlotSetValidator::hasMedia(const Settings* settings)
{
    return !m_media.empty() || !settings ||
           listMediaOf(*settings, settings->getPlotCfgName().c_str(),
                       settings->getCanonicalMediaName().c_str());
}

Status ZrPlotSetValidator::canonicalMediaNameList(Settings* settings, ZrArray<const wchar_t*>& media)
{
    if (!hasMedia(settings))
        return Zorv::eBadArgument;
    for (const auto& paper : m_media)
        media.append(paper->getCanName().c_str());
    return Zorv::eOk;
}

Status ZrPlotSetValidator::getLocaleMediaName(Settings* settings, const wchar_t* canonical,
                                              const wchar_t*& local)
{
    const IBoundsObj* const paper = hasMedia(settings) ? findMedia(canonical) : nullptr;
    if (!paper)
        return Zorv::eBadArgument;
    local = paper->getLocalName().c_str();
    return Zorv::eOk;
}

Status ZrPlotSetValidator::getLocaleMediaName(Settings* settings, int index, const wchar_t*& local)
{
    if (!hasMedia(settings) || index < 0 || static_cast<std::size_t>(index) >= m_media.size())
        return Zorv::eBadArgument;
    local = m_media[static_cast<std::size_t>(index)]->getLocalName().c_str();
    return Zorv::eOk;
}

// Pixels for screens, lengths for sheets.
Status ZrPlotSetValidator::setPlotPaperUnits(Settings* settings, Settings::PlotPaperUnits units)
{
    const auto store = [&] { return Base::setPlotPaperUnits(settings, units); };
    return checked(settings, store, [&]() -> Status {
        const ZrString device = settings->getPlotCfgName(), media = settings->getCanonicalMediaName();
        if (!m_servesDialog && !selectDevice(*settings, device.c_str(), media.c_str()))
            return Zorv::eBadArgument;
        const IBoundsObj* const paper = findMedia(media.c_str());
        if (!paper || (paper->getGroup() == MR_Media_Group::Pixels) != (units == Settings::kPixels))
            return Zorv::eBadArgument;
        const auto before = settings->plotPaperUnits();
        if (m_servesDialog && before == units)
            return Zorv::eOk;
        const bool isStandard = settings->useStandardScale(),
                   isFitted = isStandard && settings->stdScaleType() == Settings::kScaleToFit;
        if (m_servesDialog && !isFitted && before != Settings::kPixels && units != Settings::kPixels) {
            // The plot stays as large as it was.
            double scale = 1, numerator = 0, denominator = 0;
            settings->getCustomPrintScale(numerator, denominator);
            if (isStandard)
                settings->getStdScale(scale);
            else if (numerator != 0 && denominator != 0)
                scale = numerator / denominator;
            scale *= units == Settings::kInches ? 1 / zr::inch : zr::inch;
            Base::setStdScale(settings, scale);
            Base::setCustomPrintScale(settings, 1, 1 / scale);
            Base::setUseStandardScale(settings, false);
        }
        settings->impSettings()->setUpdatePaper(true);
        const Status status = store();
        recompute(*settings); // a sheet that holds no plot is refused elsewhere
        return status;
    });
}
