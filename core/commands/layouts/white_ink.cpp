/*
 * Finds out whether a page has white lines that would vanish on bare paper. One function looks
 * through the colours of layers and entities for white. The other lets the page write itself into
 * a sink, where filled areas mark coarse cells as coloured or bare, and white lines add up their
 * length over bare cells. The page's order counts: an area hides the paper only from lines that
 * come after it.
 */
#include "layouts/white_ink.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "fonts/stroke_font.h"
#include "graphics/hardvrel.h"

namespace
{
constexpr std::uint32_t white = 0xFFFFFF;

// Follows a page, and keeps in coarse cells where it has colour.
class WhiteInk final : public VrelPageSink
{
public:
    // Cells are 2 mm wide: with 10 steps per millimetre m_cell is 20, and a page 2970 steps wide
    // has floor(148.5) + 1 = 149 columns. m_cell has to be declared first, as cellOf() divides by
    // it while the other members are set.
    WhiteInk(const HardVrel& page, double stepsPerMillimetre)
        : m_cell(stepsPerMillimetre * 2), m_columns(cellOf(page.width()) + 1),
          m_rows(cellOf(page.height()) + 1),
          m_isColoured(static_cast<std::size_t>(m_columns) * static_cast<std::size_t>(m_rows))
    {
    }

    double cellsOnPaper() const { return m_onPaper; }

    void pen(const Pen& pen) override { m_isWhite = pen.colour == white; }
    void line(double x1, double y1, double x2, double y2) override
    {
        if (!m_isWhite)
            return;
        const double length = std::hypot(x2 - x1, y2 - y1) / m_cell;
        // Up to 10000 cells the samples lie no more than a cell apart: 3.5 cells give 4 samples
        // that stand for 0.875 cells each. A line without length gives none, so nothing is divided
        // by zero.
        const int steps = static_cast<int>(std::ceil(std::min(length, 1e4)));
        for (int i = 0; i < steps; ++i) {
            const double part = (i + 0.5) / steps;
            const int column = cellOf(x1 + part * (x2 - x1)), row = cellOf(y1 + part * (y2 - y1));
            // Places off the page must drop out first, as they have no cell to look up.
            if (isOnPage(column, row) && !m_isColoured[placeOf(column, row)])
                m_onPaper += length / steps;
        }
    }
    void polyline(const std::vector<double>& xy) override
    {
        for (std::size_t i = 0; i + 3 < xy.size(); i += 2)
            line(xy[i], xy[i + 1], xy[i + 2], xy[i + 3]);
    }
    void polygon(const Loops& loops, Rule) override
    {
        const auto [low, high] = rowsOf(loops.xy);
        // The middle of a row stands for all of it.
        for (int row = low; row <= high; ++row)
            fillRow(row, crossingsOf(loops, (row + 0.5) * m_cell));
    }
    void image(const Image& image) override
    {
        const double x = image.corner[0], y = image.corner[1];
        // A picture covers the paper like a coloured area, whatever the pen is. The pen's state
        // comes back afterwards, since later lines still depend on it.
        const bool before = std::exchange(m_isWhite, false);
        polygon({{x, y, x + image.along[0], y + image.along[1], x + image.along[0] + image.down[0],
                  y + image.along[1] + image.down[1], x + image.down[0], y + image.down[1]},
                 {4}},
                Rule::EvenOdd);
        m_isWhite = before;
    }
    void beginClip(const Loops&) override {}
    void endClip() override {}
    bool text(const Text& text) override
    {
        line(text.start[0], text.start[1], text.start[0] + text.along[0], text.start[1] + text.along[1]);
        return true;
    }
    bool penText(const PenText& text) override
    {
        double length = 0;
        // The advances, each times the tracking, give the way along the baseline; the whole text
        // then counts as a single line.
        for (const std::uint32_t letter : text.letters)
            length += text.font.letter(letter).advance.x * text.tracking;
        line(text.start[0], text.start[1], text.start[0] + length * text.along[0],
             text.start[1] + length * text.along[1]);
        return true;
    }

private:
    int cellOf(double steps) const { return static_cast<int>(std::floor(steps / m_cell)); }
    bool isOnPage(int column, int row) const
    {
        return column >= 0 && row >= 0 && column < m_columns && row < m_rows;
    }
    std::size_t placeOf(int column, int row) const
    {
        return static_cast<std::size_t>(row) * static_cast<std::size_t>(m_columns) +
               static_cast<std::size_t>(column);
    }
    std::pair<int, int> rowsOf(const std::vector<double>& xy) const
    {
        double low = HUGE_VAL, high = -HUGE_VAL;
        for (std::size_t i = 1; i < xy.size(); i += 2) {
            low = std::min(low, xy[i]);
            high = std::max(high, xy[i]);
        }
        // Without points the range is 0 to -1, which the loop in polygon() never enters. Areas
        // wholly above or below the page come out empty in the same way.
        return low > high ? std::pair(0, -1)
                          : std::pair(cellOf(std::max(low, 0.)), std::min(cellOf(high), m_rows - 1));
    }
    static std::vector<double> crossingsOf(const Loops& loops, double y)
    {
        std::vector<double> crossings;
        std::size_t start = 0;
        for (const int count : loops.counts) {
            const std::size_t end = start + 2 * static_cast<std::size_t>(count);
            for (std::size_t i = start, last = end - 2; i < end; last = i, i += 2) {
                const double y0 = loops.xy[last + 1], y1 = loops.xy[i + 1];
                // An end that lies on y counts with the smaller ones, so an outline passing
                // through a corner there crosses once, and level edges drop out before y1 - y0
                // could divide by zero. An edge from (0, 0) to (10, 20) crosses y = 5 at 0 + 5 /
                // 20 * 10 = 2.5.
                if ((y0 <= y) != (y1 <= y))
                    crossings.push_back(loops.xy[last] +
                                        (y - y0) / (y1 - y0) * (loops.xy[i] - loops.xy[last]));
            }
            start = end;
        }
        std::ranges::sort(crossings);
        return crossings;
    }
    void fillRow(int row, const std::vector<double>& crossings)
    {
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
            for (int column = std::max(cellOf(crossings[i]), 0);
                 column <= std::min(cellOf(crossings[i + 1]), m_columns - 1); ++column)
                m_isColoured[placeOf(column, row)] = !m_isWhite;
    }

    const double m_cell; // steps
    const int m_columns, m_rows;
    std::vector<bool> m_isColoured;
    bool m_isWhite = false;
    double m_onPaper = 0;
};

bool isWhite(const ZrCmEntityColor& colour)
{
    // Only colours given as RGB count.
    return colour.isByRGB() && colour.getRGB() == white;
}
} // namespace

bool mayHoldWhiteInk()
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(curDwg->tableId(SymbolKind::Layer)),
        blocks(curDwg->tableId(SymbolKind::Block));
    // Entities that take their colour from the layer don't pass isWhite(), so the layers are asked
    // themselves.
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
            layer && isWhite(layer->color().entityColor()))
            return true;
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(blocks->idAt(i)); walk.currentStub(); walk.nextStub())
            if (const ZrDbEntity* const entity = walk.impEntity();
                entity && isWhite(entity->color().entityColor()))
                return true;
    }
    return false;
}

bool isWhiteOnPaper(const HardVrel& page, double stepsPerMillimetre)
{
    // In cells, so 4 mm, summed over the whole page.
    constexpr double least = 2; // shorter ends reach out of an area
    WhiteInk ink(page, stepsPerMillimetre);
    page.writePage(ink);
    return ink.cellsOnPaper() >= least;
}
