/*
 * Supplies the papers that plot settings can choose from, and tells in which units they are
 * measured. For plotting without a device, a table of standard papers is turned once into names,
 * sizes and printable areas. For a device, BoundsObj fetches the data of its paper when first
 * asked. Media groups are sorted into metric, inches or neither, and the drawing's own measurement
 * settles what the group leaves open.
 */
#include "plotting/media.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbHeader.h"
#include "plotters/config/papers.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/message_names.h"
#include "plotting/PlotEnvironment.h"
#include "runtime/units.h"

namespace
{

// "ISO_A4_(210.00_x_297.00_MM)" has its size, "ISO_full_bleed_A4" gets it.
ZrString shownName(const MR_Standard_Paper& paper)
{
    std::wstring name = paper.canonical;
    std::ranges::replace(name, L'_', L' ');
    if (name.find(L'(') != std::wstring::npos)
        return name.c_str();
    const ZrString unit = rcCoreMsg(paper.group == MR_Media_Group::Inches   ? Message::InchesWord
                                    : paper.group == MR_Media_Group::Pixels ? Message::PixelsWord
                                                                            : Message::MillimetresWord);
    return ZrString(name.c_str()) + ZrString::format(L" (%.2f x %.2f %s)", paper.width, paper.height, unit);
}

NoneMediaInfo infoOf(const MR_Standard_Paper& paper)
{
    // Lengths come out in millimetres, or in pixels for pixel papers: 8.5 inches become 215.9.
    const double unit = paper.group == MR_Media_Group::Inches ? zr::inch : 1;
    // Pixel sizes are given by their last pixel, so 1600 becomes 1599.
    const double less = paper.group == MR_Media_Group::Pixels ? 1 : 0;
    const auto length = [&](double value) { return static_cast<float>(value * unit); };
    const float width = length(paper.width - less), height = length(paper.height - less);
    // The table has the margins of both sides together: a marginX of 12 leaves 6 on the left and 6
    // on the right.
    const float left = length(paper.marginX / 2), low = length(paper.marginY / 2);
    return {paper.canonical,
            shownName(paper),
            {width, height},
            {left, width - left, low, height - low},
            paper.group};
}

} // namespace

const std::vector<NoneMediaInfo>& noneDeviceMedia()
{
    // Built at the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static const std::vector<NoneMediaInfo> media = [] {
        std::vector<NoneMediaInfo> all;
        for (const MR_Standard_Paper& paper : standardPapers)
            all.push_back(infoOf(paper));
        return all;
    }();
    return media;
}

const MR_Media_Info& BoundsObj::info() const
{
    static const MR_Media_Info unknown;
    // A paper that was found is kept; one that wasn't is looked up again at the next call, and the
    // caller gets the empty record meanwhile.
    if (!m_info && m_device)
        m_info = get_plot_environment()->plot_config_manager()->mediaInfo(*m_device, m_canonical.c_str());
    return m_info ? *m_info : unknown;
}

MediaClass mediaClassOf(MR_Media_Group::Enum group)
{
    switch (static_cast<int>(group)) {
    case -1:
    case 12:
    case 13:
    case 16: return MediaClass::Neither;
    case 4:
    case 5:
    case 6:
    case 9:
    case 11:
    case 15: return MediaClass::Metric;
    // Groups that aren't listed above count as inches.
    default: return MediaClass::Inches;
    }
}

bool isMetricDrawing()
{
    const ZrDbHeader* const header = activeHeader();
    // Without an active drawing the answer is false, so inches are assumed.
    return header && header->measurement();
}

ZrDbPlotSettings::PlotPaperUnits getPlotPaperUnits(MR_Media_Group::Enum group)
{
    constexpr int otherPixels = 13;
    // Tested before the class, because mediaClassOf puts 13 under Neither and the drawing would
    // then decide its units.
    if (group == MR_Media_Group::Pixels || group == otherPixels)
        return ZrDbPlotSettings::kPixels;
    const MediaClass its = mediaClassOf(group);
    return (its == MediaClass::Neither ? isMetricDrawing() : its == MediaClass::Metric)
               ? ZrDbPlotSettings::kMillimetres
               : ZrDbPlotSettings::kInches;
}
