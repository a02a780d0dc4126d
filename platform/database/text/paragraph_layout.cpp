#include "database/text/paragraph_layout.h"

#include <algorithm>

#include "database/text/paragraph_lines.h"

namespace zr
{

void ParagraphLayout::Box::grow(ZrGePoint2d point)
{
    low = isEmpty ? point : ZrGePoint2d(std::min(low.x, point.x), std::min(low.y, point.y));
    high = isEmpty ? point : ZrGePoint2d(std::max(high.x, point.x), std::max(high.y, point.y));
    isEmpty = false;
}

void ParagraphLayout::Box::grow(const Box& other, ZrGeVector2d moved)
{
    if (other.isEmpty)
        return;
    grow(other.low + moved);
    grow(other.high + moved);
}

ParagraphLayout::ParagraphLayout(const std::vector<Paragraph>& paragraphs, const ParagraphFrame& frame,
                                 Wants wants)
{
    std::vector<Line> broken;
    for (const Paragraph& paragraph : paragraphs)
        std::ranges::move(brokenLines(paragraph, frame), std::back_inserter(broken));
    std::vector<double> baselines{-broken.front().high}; // from the top
    for (std::size_t i = 1; i < broken.size(); ++i)
        baselines.push_back(baselines.back() - stepTo(broken[i], broken[i - 1], frame));
    height = -baselines.back() - broken.back().low;
    for (const Line& line : broken)
        width = std::max(width, endOf(line, frame));
    const TextArea area(width, height, frame);
    for (std::size_t i = 0; i < broken.size(); ++i)
        placeLine(*this, broken[i], i, baselines[i], area, frame, wants);
}

} // namespace zr
