/*
 * Lists the papers that can be had without a plot device, looks up the medium of a device, and
 * sorts media groups into metric, inch and neither. The rows of papers.inc are turned into
 * millimetres, or pixels, once, and the list is then shared. The medium of a device is asked of
 * the plot config manager at first need and remembered.
 */
#include "plotting/media.h"

#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/PlotEnvironment.h"

namespace
{

struct Paper {
    const wchar_t* canonical;
    unsigned message;
    float width, height, marginX, marginY;
    MR_Media_Group::Enum group;
};

constexpr Paper papers[] = {
#define ZR_PAPER(canonical, message, width, height, marginX, marginY, group)                                 \
    {canonical, message, width, height, marginX, marginY, group},
#include "plotters/config/papers.inc"
#undef ZR_PAPER
};

NoneMediaInfo infoOf(const Paper& paper)
{
    const float unit = paper.group == MR_Media_Group::Inches ? 25.4F : 1;
    // A pixel paper of 800 becomes 799, the number of its last pixel counted from 0.
    const float less = paper.group == MR_Media_Group::Pixels ? 1 : 0;
    const float width = paper.width * unit - less, height = paper.height * unit - less;
    // Margins in the table are the sum of both sides, so each side gets half.
    const float left = paper.marginX * unit / 2, low = paper.marginY * unit / 2;
    return {paper.canonical,
            rcCoreMsg(paper.message, paper.canonical),
            {width, height},
            {left, width - left, low, height - low},
            paper.group};
}

} // namespace

const std::vector<NoneMediaInfo>& noneDeviceMedia()
{
    static const std::vector<NoneMediaInfo> media = [] {
        std::vector<NoneMediaInfo> all;
        for (const Paper& paper : papers)
            all.push_back(infoOf(paper));
        return all;
    }();
    return media;
}

const MR_Media_Info& BoundsObj::info() const
{
    static const MR_Media_Info unknown;
    if (!m_info && m_device)
        m_info = get_plot_environment()->plot_config_manager()->mediaInfo(*m_device, m_canonical.c_str());
    // A medium that isn't found is not remembered: the next call asks again.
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
    default: return MediaClass::Inches;
    }
}
