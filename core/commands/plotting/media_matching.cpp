// Which paper of a device comes closest to one that is wanted.
#include <cmath>
#include <limits>

#include "plotters/config/MR_Exception.h"
#include "plotting/private/plot_config_data.h"

namespace
{

constexpr double inch = 25.4;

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
    distance += weighted(percentOff(paper.width, description.size.x), weights.mediaBounds);
    distance += weighted(percentOff(paper.height, description.size.y), weights.mediaBounds);
    distance +=
        weighted(printableOff(paper.printableWidth, area.xmax - area.xmin + 1), weights.printableBounds);
    distance +=
        weighted(printableOff(paper.printableHeight, area.ymax - area.ymin + 1), weights.printableBounds);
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

void takeOver(double& place, double value)
{
    if (value > 0)
        place = value;
}

} // namespace

bool ZrPlPlotConfig::matchMediaSize(const WantedPaper& asked, const wchar_t* mediaName, MatchedPaper& found)
{
    WantedPaper& wanted = m_data->wanted;
    takeOver(wanted.width, asked.width);
    takeOver(wanted.height, asked.height);
    takeOver(wanted.printableWidth, asked.printableWidth);
    takeOver(wanted.printableHeight, asked.printableHeight);
    wanted.units = asked.units;
    wanted.isSheet = asked.isSheet;
    wanted.resolution = asked.resolution;
    found = {};

    const auto media = device_parts::media(m_data->device.get());
    const auto configuration = device_parts::configuration(m_data->device.get());
    if (!media || !configuration || !configuration->media)
        return false;
    if (wanted.resolution > 0) {
        const auto usual = media->get_media_size(media->get_default_media_size());
        const auto its = usual ? media->get_media_description(usual->description) : nullptr;
        if (!its)
            return false;
        if (isInPixels(wanted) == its->isDimensional)
            found.scale = its->isDimensional ? inch / wanted.resolution : wanted.resolution / inch;
        m_data->converted = wanted;
        for (double WantedPaper::*side : {&WantedPaper::width, &WantedPaper::height,
                                          &WantedPaper::printableWidth, &WantedPaper::printableHeight})
            m_data->converted.*side *= found.scale;
    } else
        m_data->converted = wanted; // raw numbers, which cost the weight of the other kind

    Search search(*media, *this);
    const std::wstring name = mediaName ? mediaName : L"";
    const MR_Media_Size* best = nullptr;
    if (const auto same = media->get_media_size(name)) {
        constexpr unsigned strict = 200, near = 70;
        MatchWeights& weights = m_data->weights;
        const unsigned before =
            std::exchange(weights.printableBounds, std::max(weights.printableBounds, strict));
        const int distance = search.measure(*same);
        weights.printableBounds = before;
        search.setBar(distance);
        if (distance < static_cast<int>(std::min(weights.threshold, near)))
            best = same.get();
    }
    if (!best && configuration->media->sourceMode == MR_Media_Configuration::FromSource) {
        const auto source = media->get_media_source(configuration->media->source);
        const auto entry = source ? source->get_source_entry(configuration->media->sourceEntry) : nullptr;
        if (!entry)
            return false;
        for (const std::wstring& held : entry->media)
            if (const auto size = media->get_media_size(held); size && search.offer(*size, 0))
                break;
    } else if (!best)
        for (const auto& size : media->sizes)
            if (search.offer(*size, size->canonical == name ? 0 : 1))
                break;
    if (!best)
        best = search.within(m_data->weights.threshold);
    if (!best)
        return false;
    found.canonical = best->canonical.c_str();
    found.local = best->local.c_str();
    return true;
}
