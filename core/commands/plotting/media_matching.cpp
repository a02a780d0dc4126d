// Which paper of a device comes closest to one that is wanted.
#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "plotters/config/MR_Exception.h"
#include "plotting/private/plot_config_data.h"
#include "runtime/units.h"

namespace
{

double percentOff(double wanted, double there)
{
    return std::fabs(there - wanted) * 100 / wanted;
}

// Small differences count a tenth.
double weighted(double percent, unsigned weight)
{
    constexpr double small = 5, fewer = 10;
    return percent * (percent <= small ? weight / fewer : weight);
}

// What can't be printed hurts more than room that is left.
double printableOff(double wanted, double there)
{
    constexpr double missing = 30;
    const double percent = (there - wanted) * 100 / wanted;
    return percent < 0 ? missing - percent : percent;
}

bool isInPixels(const WantedPaper& paper)
{
    return paper.units == ZrDbPlotSettings::kPixels;
}

} // namespace

int ZrPlPlotConfig::FindMediaDistance(const MR_Media_Size& size,
                                      const MR_Media_Description& description) const
{
    if (size.kind == MR_Media_Size::Any || description.kind == MR_Media_Size::Any)
        return 0;
    const MatchWeights& weights = m_data->weights;
    const WantedPaper& wanted = m_data->wanted;
    const bool isDimensional = !isInPixels(wanted), isInches = wanted.units == ZrDbPlotSettings::kInches;
    double distance = 0;
    if (isDimensional && description.isDimensional) {
        const MediaClass its = mediaClassOf(size.group);
        if (its == (isInches ? MediaClass::Metric : MediaClass::Inches))
            distance += wanted.isSheet ? weights.sheetMediaGroup : weights.mediaGroup;
    }
    const bool isOther = isDimensional != description.isDimensional;
    if (isOther)
        distance += wanted.isSheet ? weights.sheetDimensional : weights.dimensional;
    const WantedPaper& paper = isOther ? m_data->converted : wanted;
    if (!(paper.width > 0) || !(paper.height > 0) || !(paper.printableWidth > 0) ||
        !(paper.printableHeight > 0))
        return std::numeric_limits<int>::max(); // nothing to compare with
    const MR_Float_Rectangle& area = description.printable;
    const auto sidesOff = [&](MR_Float_XY whole, MR_Float_XY printed) {
        return weighted(percentOff(paper.width, whole.x), weights.mediaBounds) +
               weighted(percentOff(paper.height, whole.y), weights.mediaBounds) +
               weighted(printableOff(paper.printableWidth, printed.x), weights.printableBounds) +
               weighted(printableOff(paper.printableHeight, printed.y), weights.printableBounds);
    };
    const MR_Float_XY sides = description.size,
                      printable{area.xmax - area.xmin + 1, area.ymax - area.ymin + 1};
    constexpr double turning = 1; // the plot turns with the paper: as good, if there is none that lies so
    distance += std::min(sidesOff(sides, printable),
                         turning + sidesOff({sides.y, sides.x}, {printable.y, printable.x}));
    return static_cast<int>(std::min(distance, 2e9));
}

namespace
{

class Search
{
public:
    Search(const MR_Media_Capabilities& media, const ZrPlPlotConfig& config)
        : m_media(media), m_config(config)
    {
    }

    // The one that is measured first sets the bar for all others.
    int measure(const MR_Media_Size& size) const
    {
        const auto description = m_media.get_media_description(size.description);
        return description ? m_config.FindMediaDistance(size, *description) : std::numeric_limits<int>::max();
    }
    void setBar(int distance) { m_best = distance; }
    bool offer(const MR_Media_Size& size, int more) // true: nothing can be nearer
    {
        const int distance = measure(size);
        if (distance == std::numeric_limits<int>::max() || distance + more >= m_best)
            return false;
        m_best = distance + more;
        m_found = &size;
        return m_best == 0;
    }
    const MR_Media_Size* within(unsigned threshold) const
    {
        return m_best <= static_cast<int>(threshold) ? m_found : nullptr;
    }

private:
    const MR_Media_Capabilities& m_media;
    const ZrPlPlotConfig& m_config;
    const MR_Media_Size* m_found = nullptr;
    int m_best = std::numeric_limits<int>::max();
};

constexpr double WantedPaper::*sides[] = {&WantedPaper::width, &WantedPaper::height,
                                          &WantedPaper::printableWidth, &WantedPaper::printableHeight};

// Sides that aren't asked for stay as they were.
void takeOver(WantedPaper& wanted, const WantedPaper& asked)
{
    for (double WantedPaper::*side : sides)
        if (asked.*side > 0)
            wanted.*side = asked.*side;
    wanted.units = asked.units;
    wanted.isSheet = asked.isSheet;
    wanted.resolution = asked.resolution;
}

// From the wanted unit to that of the device's usual paper. None: it has no usual paper.
std::optional<double> scaleTo(const MR_Media_Capabilities& media, const WantedPaper& wanted)
{
    if (wanted.resolution <= 0)
        return 1; // raw numbers, which cost the weight of the other kind
    const auto usual = media.get_media_size(media.get_default_media_size());
    const auto its = usual ? media.get_media_description(usual->description) : nullptr;
    if (!its)
        return {};
    if (isInPixels(wanted) != its->isDimensional)
        return 1;
    return its->isDimensional ? zr::inch / wanted.resolution : wanted.resolution / zr::inch;
}

// Whether the paper that has the wanted name will do: no other one is looked at then. Else others have to be
// nearer.
bool isNearEnough(const MR_Media_Size& named, Search& search, MatchWeights& weights)
{
    constexpr unsigned strict = 200, near = 70;
    const unsigned before = std::exchange(weights.printableBounds, std::max(weights.printableBounds, strict));
    const int distance = search.measure(named);
    weights.printableBounds = before;
    search.setBar(distance);
    return distance < static_cast<int>(std::min(weights.threshold, near));
}

// All paper of the device, or what its source holds. False: there is no such source.
bool offerPaper(Search& search, const MR_Media_Capabilities& media, const MR_Media_Configuration& chosen,
                const std::wstring& name)
{
    if (chosen.sourceMode != MR_Media_Configuration::FromSource) {
        for (const auto& size : media.sizes)
            if (search.offer(*size, size->canonical == name ? 0 : 1))
                break;
        return true;
    }
    const auto source = media.get_media_source(chosen.source);
    const auto entry = source ? source->get_source_entry(chosen.sourceEntry) : nullptr;
    if (!entry)
        return false;
    for (const std::wstring& held : entry->media)
        if (const auto size = media.get_media_size(held); size && search.offer(*size, 0))
            break;
    return true;
}

} // namespace

bool ZrPlPlotConfig::matchMediaSize(const WantedPaper& asked, const wchar_t* mediaName, MatchedPaper& found)
{
    found = {};
    takeOver(m_data->wanted, asked);
    const auto media = device_parts::media(m_data->device.get());
    const auto configuration = device_parts::configuration(m_data->device.get());
    if (!media || !configuration || !configuration->media)
        return false;
    const std::optional<double> scale = scaleTo(*media, m_data->wanted);
    if (!scale)
        return false;
    found.scale = *scale;
    m_data->converted = m_data->wanted;
    for (double WantedPaper::*side : sides)
        m_data->converted.*side *= *scale;

    Search search(*media, *this);
    const std::wstring name = mediaName ? mediaName : L"";
    const auto named = media->get_media_size(name);
    const MR_Media_Size* best =
        named && isNearEnough(*named, search, m_data->weights) ? named.get() : nullptr;
    if (!best && offerPaper(search, *media, *configuration->media, name))
        best = search.within(m_data->weights.threshold);
    if (!best)
        return false;
    if (const auto description = media->get_media_description(best->description);
        description && description->isDimensional != isInPixels(m_data->wanted))
        found.scale = 1; // the device has both kinds
    found.canonical = best->canonical.c_str();
    found.local = best->local.c_str();
    return true;
}
