// What filled faces get when all of them are there: shadows, also on the ground below them, a thick line
// round each that stands before others, and gaps where something else does.
#include <algorithm>
#include <cmath>
#include <vector>

#include "pal/workers.h"
#include "regeneration/depth_picture.h"

namespace
{
constexpr std::uint32_t onGround = 0x60000000; // black, that lets the ground through

// A share of 0 keeps the channels as they are and 1 keeps 140 of 255, so that 200 becomes 109.
// Alpha stays, and the share must lie from 0 to 1.
std::uint32_t darkened(std::uint32_t colour, double share)
{
    constexpr double most = 0.45;
    const auto kept = static_cast<std::uint32_t>(255 * (1 - most * share));
    std::uint32_t dark = colour & 0xFF000000;
    for (const int shift : {16, 8, 0})
        dark |= (colour >> shift & 255) * kept / 255 << shift;
    return dark;
}
} // namespace

// From the depths beside the cell, on the side where the face goes on.
ZrGeVector3d DepthPicture::normalAt(int column, int row) const
{
    const auto at = [this](int x, int y) {
        const double depth = depthOf(m_cells[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width) +
                                             static_cast<std::size_t>(x)]);
        return m_projection.toWorld(
            m_projection.unprojected({m_left + (x + 0.5) * m_cellSize, m_bottom + (y + 0.5) * m_cellSize,
                                      m_projection.depthBefore(depth)}));
    };
    const ZrGePoint3d here = at(column, row);
    // The farther neighbour may belong to another face across an edge, so the nearer one gives the
    // direction. Both differences run from before to after, which keeps the sign of the cross
    // product the same whichever is taken.
    const auto nearer = [&](const ZrGePoint3d& before, const ZrGePoint3d& after) {
        return here.distanceTo(before) < here.distanceTo(after) ? here - before : after - here;
    };
    const ZrGeVector3d across = nearer(at(std::max(column - 1, 0), row),
                                       at(std::min(column + 1, m_width - 1), row)),
                       up = nearer(at(column, std::max(row - 1, 0)),
                                   at(column, std::min(row + 1, m_height - 1)));
    return across.crossProduct(up).normal(); // to the eye
}

// A place is dark if fromLight, the picture as the light has it, does not show it. Cells with a
// colour are darkened, empty ones get the shadow that falls on the plane z = ground behind them.
// Depths are read and colours written, so the rows can be done side by side: normalAt looks into
// neighbouring rows, but at their depths.
void DepthPicture::castShadows(const DepthPicture& fromLight, const ZrGeVector3d& towardsLight, double ground,
                               FaceShadows onFaces)
{
    // Where faces turn away from the light the change is gradual, whatever small errors the picture has.
    constexpr double gradual = 2;
    const auto shadowOn = [&](int column, int row, const ZrGePoint3d& world, const auto& isDark) {
        // With towardsLight of unit length, a cosine of 0.5 or more is fully lit. A cosine of 0.2
        // gives 0.4, and so a shadow of 0.6 even where nothing stands before the light.
        const double lit = std::clamp(gradual * normalAt(column, row).dotProduct(towardsLight), 0., 1.);
        const double shadow = lit > 0 && isDark(world) ? 1 : 1 - lit;
        // A face that is turned away has lit = 0 and gets no darkening here, while one that is
        // fully lit and covered by another still gets all of it.
        return onFaces == FaceShadows::OfOthers ? std::min(shadow, lit) : shadow;
    };
    const auto isDark = [&](const ZrGePoint3d& world) {
        return !fromLight.isVisible(fromLight.m_projection.toDisplay(world));
    };
    const ZrGePoint3d eye = m_projection.eye();
    const ZrGeVector3d straight = m_projection.toWorld(ZrGeVector3d(0, 0, -1));
    // In perspective the ray starts at the eye and goes through the cell, otherwise it runs along
    // the view from the cell. From an eye at z = 10 through a point at z = 9, the ground at 0 is
    // 10 steps away.
    const auto groundBehind = [&](double x, double y, ZrGePoint3d& world) {
        const ZrGePoint3d near = m_projection.toWorld(m_projection.unprojected({x, y, 0}));
        const ZrGeVector3d ray = m_projection.isPerspective() ? near - eye : straight;
        const ZrGePoint3d from = m_projection.isPerspective() ? eye : near;
        const double way = (ground - from.z) / ray.z;
        world = from + ray * way;
        // A ray level with the ground divides by zero, which isfinite turns down. Behind the eye
        // there is nothing to see, but in a parallel view the start is just some point on the
        // line, so a negative way counts too.
        return std::isfinite(way) && (way > 0 || !m_projection.isPerspective());
    };
    zr::parallel(static_cast<std::size_t>(m_filled.endRow - m_filled.firstRow), [&](std::size_t i) {
        const int row = m_filled.firstRow + static_cast<int>(i);
        const double y = m_bottom + (row + 0.5) * m_cellSize;
        for (int column = m_filled.firstColumn; column < m_filled.endColumn; ++column) {
            const double x = m_left + (column + 0.5) * m_cellSize;
            const auto place = static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
                               static_cast<std::size_t>(column);
            std::uint32_t& colour = m_colours[place];
            ZrGePoint3d world;
            // No alpha means that no face was drawn here. FaceShadows::None leaves the faces alone
            // but still lets the ground get its shadows.
            if (colour >> 24) {
                if (onFaces == FaceShadows::None)
                    continue;
                const double depth = m_projection.depthBefore(depthOf(m_cells[place]));
                world = m_projection.toWorld(m_projection.unprojected({x, y, depth}));
                colour = darkened(colour, shadowOn(column, row, world, isDark));
            } else if (groundBehind(x, y, world) && isDark(world)) {
                colour = onGround;
            }
        }
    });
}

// Takes over the cells of others where they stand before this picture. If below does not hide that
// place, a gap is left there instead of a colour.
void DepthPicture::putBehind(const DepthPicture& others, const DepthPicture& below)
{
    const auto at = [this](int column, int row) {
        return static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
               static_cast<std::size_t>(column);
    };
    std::vector<std::pair<int, int>> open;
    for (int row = 0; row < m_height; ++row)
        for (int column = 0; column < m_width; ++column) {
            const std::size_t place = at(column, row);
            if (m_cells[place].depth == Cell().depth)
                continue; // what stands there is as it was
            ZrGePoint3d seen(m_left + (column + 0.5) * m_cellSize, m_bottom + (row + 0.5) * m_cellSize,
                             depthOf(m_cells[place]));
            if (others.isVisible(seen))
                continue;
            const ZrGePoint3d there = others.inCells(seen);
            const Cell* const before = others.cellAt(there.x, there.y);
            seen.z = others.depthOf(*before);
            m_cells[place] = *before;
            // The copied cell counts its depth from the zero of the other picture, so it is
            // counted again from ours: with m_zero at 1000 a depth of 1005 is kept as 5.
            m_cells[place].depth = static_cast<float>(seen.z - m_zero.value_or(0));
            if (below.isVisible(seen))
                open.emplace_back(column, row);
            else
                m_colours[place] = others.m_colours[before - others.m_cells.data()];
        }
    // This waits until the loop above is through, since cells that come later there would put
    // their colours back into the gaps.
    for (const auto& [column, row] : open) // the edges round them, too
        for (int y = std::max(row - 1, 0); y <= std::min(row + 1, m_height - 1); ++y)
            for (int x = std::max(column - 1, 0); x <= std::min(column + 1, m_width - 1); ++x)
                m_colours[at(x, y)] = 0;
}

// Puts a round dot on each filled cell that stands clearly before one of its four neighbours; the
// dots together make the line. Edges are looked for in depths and dots go into colours, so a dot
// does not make new edges.
void DepthPicture::drawSilhouettes(std::uint32_t colour, double width)
{
    constexpr float apart = 4; // times what depths of one face may differ
    const auto at = [this](int column, int row) {
        return static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width) +
               static_cast<std::size_t>(column);
    };
    const auto isBefore = [&](const Cell& cell, int column, int row) {
        // The end of the picture is no edge of a face, so no line runs along it.
        if (column < 0 || row < 0 || column >= m_width || row >= m_height)
            return false;
        const Cell& beside = m_cells[at(column, row)];
        return cell.depth - beside.depth > apart * (slack(cell) + slack(beside));
    };
    const double radius = std::max(1., width / m_cellSize / 2);
    const int reach = static_cast<int>(radius);
    std::vector<int> halfWidths; // of a round dot, by rows from its middle
    // A radius of 3 gives 3, 2, 2, 0. As reach is not above radius, the root is not of a negative
    // number.
    for (int row = 0; row <= reach; ++row)
        halfWidths.push_back(static_cast<int>(std::sqrt(radius * radius - row * row)));
    for (int row = m_filled.firstRow; row < m_filled.endRow; ++row)
        for (int column = m_filled.firstColumn; column < m_filled.endColumn; ++column) {
            const Cell& cell = m_cells[at(column, row)];
            if (!isBefore(cell, column - 1, row) && !isBefore(cell, column + 1, row) &&
                !isBefore(cell, column, row - 1) && !isBefore(cell, column, row + 1))
                continue;
            for (int y = std::max(row - reach, 0); y <= std::min(row + reach, m_height - 1); ++y) {
                const int beside = halfWidths[static_cast<std::size_t>(std::abs(y - row))];
                const int from = std::max(column - beside, 0), end = std::min(column + beside + 1, m_width);
                std::fill_n(m_colours.begin() + static_cast<std::ptrdiff_t>(at(from, y)), end - from,
                            0xFF000000 | colour);
            }
        }
}
