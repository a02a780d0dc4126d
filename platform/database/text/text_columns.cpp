// Lines in columns.
#include <algorithm>
#include <cmath>

#include "database/text/paragraph_lines.h"
#include "database/text_columns.h"

// Without columns the other numbers don't matter. Otherwise the width must be above 0 while the
// gutter may be 0, and the count is checked only for static columns, as dynamic ones are begun as
// needed.
bool TextColumns::isPossible() const
{
    const auto isLength = [](double length) { return std::isfinite(length) && length >= 0; };
    return kind == None ||
           (kind <= Dynamic && width > 0 && isLength(width) && isLength(gutter) &&
            (kind == Dynamic || (count > 0 && count <= most)) && std::ranges::all_of(heights, isLength));
}

namespace zr
{

namespace
{
constexpr double tolerance = 1e-9;

class ColumnFiller
{
public:
    ColumnFiller(std::span<const Line* const> lines, const ParagraphFrame& frame)
        : m_lines(lines), m_frame(frame), m_kind(frame.columns.kind)
    {
    }

    // Each line goes below the one before, or begins the next column when it has no place there.
    void fill(LineFlow& flow, double height) const
    {
        flow.starts.clear();
        flow.columns = {0};
        flow.height = 0;
        const double step = m_frame.columns.width + m_frame.columns.gutter;
        const Line* before = nullptr;
        double baseline = 0;
        for (const Line* const line : m_lines) {
            // Baselines run downwards from 0, the top of the column, so the first line lies its
            // own height below it: with a high of 1 it is at -1.
            const double below = before ? baseline - stepTo(*line, *before, m_frame) : -line->high;
            // The first line stays in the first column even if it is higher than the column, so no
            // column is left empty before it. The tolerance keeps rounding from pushing out a line
            // that just fits.
            const bool isNext =
                before && mayFollow(flow.columns.size()) &&
                (beginsColumn(*line, *before) ||
                 -below - line->low > heightOf(flow.columns.size() - 1, height) * (1 + tolerance));
            if (isNext)
                flow.columns.push_back(flow.starts.size());
            baseline = isNext ? -line->high : below;
            flow.starts.push_back({static_cast<double>(flow.columns.size() - 1) * step, baseline});
            flow.height = std::max(flow.height, -baseline - line->low);
            before = line;
        }
    }

    // As low as all lines have place.
    void balance(LineFlow& flow) const
    {
        constexpr int halvings = 24;
        fill(flow, INFINITY);
        // Halves the span between an even share and the height without a limit: 10 in 2 columns
        // begins with 5 to 10 and tries 7.5. The last column takes all that is left, so a flow
        // higher than the one tried shows that it was too low.
        double low = flow.height / m_frame.columns.count, high = flow.height;
        for (int i = 0; i < halvings && high - low > tolerance * high; ++i) {
            const double middle = (low + high) / 2;
            fill(flow, middle);
            (flow.height > middle * (1 + tolerance) ? low : high) = middle;
        }
        // The last try may have been too low, so the lines are laid once more with the lowest
        // height known to do.
        fill(flow, high);
    }

private:
    bool mayFollow(std::size_t column) const
    {
        // The argument is the number of columns begun so far: of 3 static ones another may follow
        // after 1 or 2, but not after 3.
        return m_kind == TextColumns::Dynamic ||
               (m_kind == TextColumns::Static && column < static_cast<std::size_t>(m_frame.columns.count));
    }
    static bool beginsColumn(const Line& line, const Line& before)
    {
        return line.paragraph != before.paragraph && line.paragraph->beginsColumn;
    }
    double heightOf(std::size_t column, double usual) const
    {
        const std::vector<double>& own = m_frame.columns.heights;
        if (m_kind == TextColumns::Static || own.empty())
            return usual;
        // Dynamic columns beyond the list, or with a height of 0 in it, have no lower end and take
        // all further lines up to a forced break.
        return column < own.size() && own[column] > 0 ? own[column] : INFINITY;
    }

    const std::span<const Line* const> m_lines;
    const ParagraphFrame& m_frame;
    const TextColumns::Kind m_kind;
};
} // namespace

LineFlow::LineFlow(std::span<const Line* const> lines, const ParagraphFrame& frame)
{
    const ColumnFiller filler(lines, frame);
    const TextColumns& form = frame.columns;
    if (form.kind == TextColumns::Static && form.count > 1 && frame.columnHeight <= 0)
        filler.balance(*this);
    else
        filler.fill(*this, frame.columnHeight > 0 ? frame.columnHeight : INFINITY);
    for (const Line* const line : lines)
        widest = std::max(widest, endOf(*line, frame));
    // Static columns count even when no line reaches them. Three of width 10 with gutters of 2
    // give 3 * 12 - 2 = 34.
    const double count = form.kind == TextColumns::Static ? form.count : static_cast<double>(columns.size());
    width = form.kind == TextColumns::None ? widest : count * (form.width + form.gutter) - form.gutter;
}

} // namespace zr
