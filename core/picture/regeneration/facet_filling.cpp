// Triangles fill a picture of depths and colours, band by band on all cores. The same comes out however many
// there are.
#include "regeneration/depth_picture.h"

#include <algorithm>
#include <cmath>

#include "pal/workers.h"

namespace
{
constexpr std::uint32_t opaque = 255;

// Four channels, from alpha down, in 65536ths.
using Colour = std::array<int, 4>;
constexpr int shifts[] = {24, 16, 8, 0}, oneStep = 1 << 16;

Colour channels(std::uint32_t colour)
{
    Colour found;
    for (std::size_t i = 0; i < found.size(); ++i)
        found[i] = static_cast<int>(colour >> shifts[i] & 255) * oneStep;
    return found;
}

std::uint32_t word(const Colour& colour)
{
    std::uint32_t word = 0;
    for (std::size_t i = 0; i < colour.size(); ++i)
        word |= static_cast<std::uint32_t>(std::clamp(colour[i] + oneStep / 2, 0, 255 * oneStep) / oneStep)
                << shifts[i];
    return word;
}

// Both are multiplied by their own alpha.
std::uint32_t over(std::uint32_t above, std::uint32_t below)
{
    const std::uint32_t left = opaque - (above >> 24);
    std::uint32_t sum = 0;
    for (const int shift : shifts)
        sum |= std::min(opaque, (above >> shift & 255) + ((below >> shift & 255) * left + 127) / 255)
               << shift;
    return sum;
}

std::uint32_t multiplied(std::uint32_t colour)
{
    const std::uint32_t alpha = colour >> 24;
    std::uint32_t result = alpha << 24;
    for (const int shift : {16, 8, 0})
        result |= ((colour >> shift & 255) * alpha + 127) / 255 << shift;
    return result;
}

struct LitCorner {
    ZrGePoint3d place; // x and y in cells
    double light;
};

template <class Inside> std::vector<LitCorner> cutAt(const std::vector<LitCorner>& polygon, Inside inside)
{
    std::vector<LitCorner> kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const LitCorner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = inside(from.place), b = inside(to.place);
        if (a >= 0)
            kept.push_back(from);
        if ((a < 0) != (b < 0)) {
            const double share = a / (a - b);
            kept.push_back(
                {from.place + (to.place - from.place) * share, from.light + (to.light - from.light) * share});
        }
    }
    return kept;
}
} // namespace

struct DepthPicture::SeenFacet {
    std::array<ZrGePoint3d, 3> corners; // x and y in cells
    double depthX, depthY;              // how the depth changes from cell to cell
    double lightX, lightY, light;       // of the first corner
    std::uint32_t dark, bright;

    bool isOpaque() const { return dark >> 24 == opaque; }
    double lowest() const { return std::min({corners[0].y, corners[1].y, corners[2].y}); }
    double highest() const { return std::max({corners[0].y, corners[1].y, corners[2].y}); }

    std::pair<double, double> crossings(double y) const // with its edges, from the left
    {
        std::pair found(HUGE_VAL, -HUGE_VAL);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const ZrGePoint3d *low = &corners[i], *high = &corners[(i + 1) % corners.size()];
            if ((low->y <= y) == (high->y <= y))
                continue;
            if (low->y > high->y)
                std::swap(low, high); // neighbours find the same place on their common edge
            const double x = low->x + (high->x - low->x) * (y - low->y) / (high->y - low->y);
            found = {std::min(found.first, x), std::max(found.second, x)};
        }
        return found;
    }
};

void DepthPicture::addSeen(const LitFacet& facet, std::vector<SeenFacet>& seen) const
{
    const auto add = [&](const LitCorner& a, const LitCorner& b, const LitCorner& c) {
        const ZrGeVector3d toB = b.place - a.place, toC = c.place - a.place;
        const double area = toB.x * toC.y - toB.y * toC.x;
        if (!(std::abs(area) > 1e-9 * toB.length() * toC.length()))
            return; // seen on edge it hides nothing
        const auto slopes = [&](double atB, double atC) {
            return std::pair((atB * toC.y - atC * toB.y) / area, (atC * toB.x - atB * toC.x) / area);
        };
        const auto [depthX, depthY] = slopes(toB.z, toC.z);
        const auto [lightX, lightY] = slopes(b.light - a.light, c.light - a.light);
        seen.push_back(
            {{a.place, b.place, c.place}, depthX, depthY, lightX, lightY, a.light, facet.dark, facet.bright});
    };
    std::array<LitCorner, 3> corners;
    bool isWhole = true;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const ZrGePoint3d place = m_projection.toDisplay(facet.corners[i], false);
        corners[i] = {place, facet.lights[i]};
        isWhole &= !m_projection.clipsDepth() ||
                   (place.z <= m_projection.nearest() && place.z >= m_projection.farthest());
    }
    const auto project = [this](LitCorner& corner) {
        corner.place = inCells(m_projection.projected(corner.place));
    };
    if (isWhole) {
        std::ranges::for_each(corners, project);
        return add(corners[0], corners[1], corners[2]);
    }
    std::vector<LitCorner> polygon(corners.begin(), corners.end());
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return m_projection.nearest() - p.z; });
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.z - m_projection.farthest(); });
    std::ranges::for_each(polygon, project);
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i)
        add(polygon[0], polygon[i], polygon[i + 1]);
}

// What lets others through, from the farthest to the nearest in each cell of a band.
class DepthPicture::SeenThrough
{
public:
    explicit SeenThrough(std::size_t cells) : m_farthest(cells, none) {}

    void add(std::size_t cell, float depth, std::uint32_t colour)
    {
        const auto place = static_cast<std::uint32_t>(m_layers.size());
        std::uint32_t* before = &m_farthest[cell];
        while (*before != none && m_layers[*before].depth < depth)
            before = &m_layers[*before].next;
        const Layer layer{depth, colour, *before};
        *before = place;
        m_layers.push_back(layer);
    }
    void layOver(std::uint32_t* colours) const
    {
        for (std::size_t cell = 0; cell < m_farthest.size(); ++cell)
            for (std::uint32_t each = m_farthest[cell]; each != none; each = m_layers[each].next)
                colours[cell] = over(multiplied(m_layers[each].colour), colours[cell]);
    }

private:
    struct Layer {
        float depth;
        std::uint32_t colour, next;
    };
    static constexpr std::uint32_t none = UINT32_MAX;

    std::vector<std::uint32_t> m_farthest;
    std::vector<Layer> m_layers;
};

// Null: the facet is opaque, and hides what is behind it.
void DepthPicture::fillRows(const SeenFacet& facet, int from, int to, SeenThrough* seenThrough)
{
    const ZrGePoint3d& a = facet.corners[0];
    const auto slack = static_cast<float>(std::abs(facet.depthX) + std::abs(facet.depthY) + m_leastSlack);
    const Colour dark = channels(facet.dark), bright = channels(facet.bright);
    const bool isEven = facet.lightX == 0 && facet.lightY == 0;
    const auto litBy = [&](double light) {
        Colour colour;
        for (std::size_t i = 0; i < colour.size(); ++i)
            colour[i] = dark[i] + static_cast<int>((bright[i] - dark[i]) * light);
        return colour;
    };
    const std::uint32_t evenColour = word(litBy(std::clamp(facet.light, 0., 1.)));
    const auto width = static_cast<std::size_t>(m_width), bandStart = static_cast<std::size_t>(from) * width;
    const int lowest = std::max(from, static_cast<int>(std::ceil(std::max(facet.lowest(), -1.) - 0.5)));
    const int highest = static_cast<int>(std::min(to - 1., std::floor(facet.highest() - 0.5)));
    for (int row = lowest; row <= highest; ++row) {
        const double y = row + 0.5;
        const auto [left, right] = facet.crossings(y);
        const int first = static_cast<int>(std::max(0., std::ceil(left - 0.5)));
        const int last = static_cast<int>(std::min(m_width - 1., std::ceil(right - 0.5) - 1));
        const double alongRow = first + 0.5 - a.x, upwards = y - a.y;
        double depth = a.z + alongRow * facet.depthX + upwards * facet.depthY;
        double light = facet.light + alongRow * facet.lightX + upwards * facet.lightY;
        std::size_t place = static_cast<std::size_t>(row) * width + static_cast<std::size_t>(first);
        for (int column = first; column <= last;
             ++column, ++place, depth += facet.depthX, light += facet.lightX) {
            Cell& cell = m_cells[place];
            const auto here = static_cast<float>(depth);
            if (here <= cell.depth)
                continue;
            const std::uint32_t colour = isEven ? evenColour : word(litBy(std::clamp(light, 0., 1.)));
            if (seenThrough) {
                seenThrough->add(place - bandStart, here, colour);
            } else {
                cell = {here, slack};
                m_colours[place] = colour;
            }
        }
    }
}

void DepthPicture::addFacets(std::size_t count, const std::function<LitFacet(std::size_t)>& facetAt)
{
    constexpr std::size_t inOneGo = 4096;
    std::vector<std::vector<SeenFacet>> seen((count + inOneGo - 1) / inOneGo);
    zr::parallel(seen.size(), [&](std::size_t part) {
        for (std::size_t i = part * inOneGo; i < std::min(count, (part + 1) * inOneGo); ++i)
            addSeen(facetAt(i), seen[part]);
    });
    const bool isAllOpaque = std::ranges::all_of(
        seen, [](const auto& part) { return std::ranges::all_of(part, &SeenFacet::isOpaque); });

    constexpr int rows = 32;
    zr::parallel(static_cast<std::size_t>((m_height + rows - 1) / rows), [&](std::size_t band) {
        const int from = static_cast<int>(band) * rows, to = std::min(m_height, from + rows);
        const auto fill = [&](bool isOpaque, SeenThrough* seenThrough) {
            for (const std::vector<SeenFacet>& part : seen)
                for (const SeenFacet& each : part)
                    if (each.isOpaque() == isOpaque && each.lowest() < to && each.highest() > from)
                        fillRows(each, from, to, seenThrough);
        };
        fill(true, nullptr);
        if (isAllOpaque)
            return;
        const auto width = static_cast<std::size_t>(m_width);
        SeenThrough seenThrough(static_cast<std::size_t>(to - from) * width);
        fill(false, &seenThrough);
        seenThrough.layOver(m_colours.data() + static_cast<std::size_t>(from) * width);
    });
}

FacePixels DepthPicture::pixels() const
{
    const int side = m_cellsPerPixel;
    FacePixels pixels{m_width / side, m_height / side, {}};
    const auto width = static_cast<std::size_t>(pixels.width);
    pixels.colours.resize(width * static_cast<std::size_t>(pixels.height));
    zr::parallel(static_cast<std::size_t>(pixels.height), [&](std::size_t row) {
        const std::size_t lowest =
            (static_cast<std::size_t>(pixels.height) - 1 - row) * static_cast<std::size_t>(side);
        for (std::size_t column = 0; column < width; ++column) {
            std::array<std::uint32_t, 4> sums{};
            for (std::size_t y = 0; y < static_cast<std::size_t>(side); ++y)
                for (std::size_t x = 0; x < static_cast<std::size_t>(side); ++x) {
                    const std::uint32_t cell = m_colours[(lowest + y) * static_cast<std::size_t>(m_width) +
                                                         column * static_cast<std::size_t>(side) + x];
                    for (std::size_t i = 0; i < sums.size(); ++i)
                        sums[i] += cell >> shifts[i] & 255;
                }
            if (!sums[0])
                continue;
            const auto cells = static_cast<std::uint32_t>(side * side);
            std::uint32_t& pixel = pixels.colours[row * width + column];
            pixel = (sums[0] + cells / 2) / cells << 24;
            for (std::size_t i = 1; i < sums.size(); ++i) // without their alpha again
                pixel |= std::min(opaque, (sums[i] * opaque + sums[0] / 2) / sums[0]) << shifts[i];
        }
    });
    return pixels;
}
