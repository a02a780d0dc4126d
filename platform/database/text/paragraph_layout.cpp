/*
 * Breaks the paragraphs into lines, lets LineFlow give these their baselines and columns, and
 * shifts the whole by the corner that TextArea finds for the attachment. Then placeLine adds the
 * letters, bars and ink of one line after another.
 */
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
    std::vector<const Line*> lineOrder;
    // Pointers are taken once all lines are there: a vector that still grows could move them.
    for (const Line& line : broken)
        lineOrder.push_back(&line);
    const LineFlow flow(lineOrder, frame);
    for (std::size_t i = 0; i < flow.columns.size(); ++i) {
        const std::size_t next = i + 1 < flow.columns.size() ? flow.columns[i + 1] : broken.size();
        // Lines go down from 0: a last baseline at -10 with low at -0.5 makes a column 10.5 high.
        columns.push_back(-flow.starts[next - 1].y - broken[next - 1].low);
    }
    width = flow.width;
    height = flow.height;
    const TextArea area(flow, frame);
    for (std::size_t i = 0; i < broken.size(); ++i)
        placeLine(*this, broken[i], i, area.corner + flow.starts[i], area.column, frame, wants);
}

} // namespace zr
