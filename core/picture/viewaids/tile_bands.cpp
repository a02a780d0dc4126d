/*
 * Builds the strokes for the bands between tiled viewports: a shaded surface, then marks on it.
 * One Bands object handles the upright bands and a second the level ones, with the same code on
 * exchanged coordinates. Both append to one list, whose order matters because marks lie on the
 * shading.
 */
#include "viewaids/tile_bands.h"

#include <algorithm>

#include "graphics/window.h"

namespace
{
constexpr int kLight = 124, kDark = 52; // of marks, and of their shadow

// The upright bands. Level ones are the same with x and y exchanged.
class Bands
{
public:
    Bands(std::vector<PixelRect> tiles, int width, int windowWidth, int windowHeight, bool areLevel)
        : m_tiles(std::move(tiles)), m_width(width), m_right((areLevel ? windowHeight : windowWidth) - 1),
          m_top((areLevel ? windowWidth : windowHeight) - 1), m_areLevel(areLevel)
    {
        // Right then means up and the window's sides swap too, as in m_right and m_top. The tiles
        // are a copy, so the caller's stay as they are.
        if (areLevel)
            for (PixelRect& each : m_tiles)
                each = {each.y1, each.x1, each.y2, each.x2};
    }

    void shade(std::vector<PixelStroke>& strokes)
    {
        m_strokes = &strokes;
        constexpr int brightest = 72, darkest = 56; // light comes from the upper left
        // Each tile draws the band at its right, if it doesn't reach the border. The strokes run
        // on by the width of a band to fill the crossing beyond the tile.
        for (const PixelRect& tile : m_tiles)
            for (int i = 1; i <= m_width && tile.x2 < m_right; ++i) {
                // In a level band i counts upwards, so the row is reversed to keep the brightest
                // one on top. With a width of 5 the greys are 72, 68, 64, 60 and 56; the max
                // avoids dividing by zero for a width of 1.
                const int row = m_areLevel ? m_width - i : i - 1;
                const int grey = brightest - (brightest - darkest) * row / std::max(m_width - 1, 1);
                add(tile.x2 + i, tile.y1, tile.x2 + i, tile.y2 + m_width, grey);
            }
    }

    void mark(std::vector<PixelStroke>& strokes)
    {
        m_strokes = &strokes;
        for (const PixelRect& tile : m_tiles) {
            if (tile.x2 < m_right)
                markEnds(tile);
            if (isMovedAt(tile, true))
                addTicks(tile.x2 + middle(), tile);
            if (isMovedAt(tile, false))
                addTicks(tile.x1 - middle(), tile);
        }
    }

private:
    // Counted from the last pixel of a tile: 3 for a width of 5, the same column from either side.
    int middle() const { return (m_width + 1) / 2; }

    // Where bands meet, and where they reach the border of the window.
    void markEnds(const PixelRect& tile)
    {
        constexpr int toCross = 9, toNotch = 19;
        const int x = tile.x2 + middle();
        if (tile.y1 == 0) {
            addCross(x, toCross);
            addNotch(tile, toNotch, 1);
        } else {
            addCorner(x, tile.y1 - middle());
        }
        if (tile.y2 == m_top) {
            addCross(x, m_top - toCross);
            addNotch(tile, m_top - toNotch, -1);
        } else {
            addCorner(x, tile.y2 + middle());
        }
    }
    void addCross(int x, int y)
    {
        constexpr int arm = 2;
        for (const int aside : {-1, 1})
            add(x - arm, y + aside, x + arm, y + aside, kDark);
        // After the dark lines, as the upright arm crosses them.
        add(x - arm, y, x + arm, y, kLight);
        add(x, y - arm, x, y + arm, kLight);
    }
    void addNotch(const PixelRect& tile, int y, int toShadow)
    {
        constexpr int light = 86, shadow = 40;
        constexpr unsigned half = 128;
        add(tile.x2 + 1, y, tile.x2 + m_width, y, light, half);
        add(tile.x2 + 1, y + toShadow, tile.x2 + m_width, y + toShadow, shadow, half);
    }
    void addCorner(int x, int y)
    {
        constexpr int half = 2, light = 80;
        add(x + half, y + half, x + half, y - half, kDark);
        add(x + half, y - half, x - half, y - half, kDark);
        add(x - half, y - half, x - half, y + half, light);
        add(x - half, y + half, x + half, y + half, light);
    }

    // A band that two tiles share moves the whole side of the shorter one, which has the ticks.
    bool isMovedAt(const PixelRect& tile, bool atRight) const
    {
        constexpr int least = 50;
        if (tile.height() < least || (atRight ? tile.x2 == m_right : tile.x1 == 0))
            return false;
        return std::ranges::none_of(m_tiles, [&](const PixelRect& other) {
            const int gap = atRight ? other.x1 - tile.x2 : tile.x1 - other.x2;
            // Tiles with exactly the band between them have a gap of m_width + 1; one pixel more
            // is accepted. They must also share some height.
            const bool isNeighbour =
                gap > 0 && gap <= m_width + 2 && other.y1 <= tile.y2 && other.y2 >= tile.y1;
            // The extra 1 settles a tie: of two equally high tiles only the left one gets ticks,
            // at its right side. Otherwise both would mark the same band.
            return isNeighbour && other.height() < tile.height() + (atRight ? 0 : 1);
        });
    }
    void addTicks(int x, const PixelRect& tile)
    {
        constexpr int half = 6;
        const int y = (tile.y1 + tile.y2 + 1) / 2;
        for (const int aside : {-1, 1})
            add(x + aside, y - half, x + aside, y + half, kLight);
    }

    void add(int x1, int y1, int x2, int y2, int grey, unsigned alpha = 255)
    {
        // The one place where level bands get their real coordinates back; everything before it
        // works as if they were upright.
        if (m_areLevel)
            m_strokes->push_back({y1, x1, y2, x2, grey, alpha});
        else
            m_strokes->push_back({x1, y1, x2, y2, grey, alpha});
    }

    std::vector<PixelRect> m_tiles;
    const int m_width, m_right, m_top;
    const bool m_areLevel;
    // The caller's list, set by shade and mark before anything calls add.
    std::vector<PixelStroke>* m_strokes = nullptr;
};
} // namespace

std::vector<PixelStroke> tileBands(const std::vector<PixelRect>& tiles, int width, int windowWidth,
                                   int windowHeight)
{
    Bands upright(tiles, width, windowWidth, windowHeight, false),
        level(tiles, width, windowWidth, windowHeight, true);
    std::vector<PixelStroke> strokes;
    // Both directions are shaded before either is marked, else the level shading would cover
    // upright marks at the crossings.
    upright.shade(strokes);
    level.shade(strokes);
    upright.mark(strokes);
    level.mark(strokes);
    return strokes;
}
