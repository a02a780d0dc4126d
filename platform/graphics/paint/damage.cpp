/*
 * Gathers the rectangles that must be painted again until take() hands them over and starts
 * afresh. Beside them it remembers one logical box of one viewport that a single rectangle already
 * holds, so that further changes inside it are dismissed early.
 */
#include "graphics/paint/damage.h"

#include "graphics/paint/painter.h"

#include <algorithm>
#include <utility>

namespace zr
{

void Damage::add(PixelRect added)
{
    constexpr std::size_t mostAreas = 8;
    if (added.isEmpty())
        return;
    for (PixelRect& old : m_areas)
        if (!old.intersected(added).isEmpty()) {
            if (!old.contains(added)) // most of a big change lies where others have been
                old = old.united(added);
            return;
        }
    m_areas.push_back(added);
    // A ninth area turns all of them into one, which keeps the search short.
    if (m_areas.size() > mostAreas) {
        for (const PixelRect& other : m_areas)
            added = added.united(other);
        m_areas = {added};
    }
}

void Damage::add(int viewport, const ViewportState& shown, const LogicalBox& box)
{
    if (covers(viewport, box))
        return;
    add(shown.pixels(box, strokeMargin));
    if (std::exchange(m_covered.viewport, viewport) != viewport)
        m_covered.box = {};
    m_covered.box.add(box);
    const PixelRect all = shown.pixels(m_covered.box, strokeMargin);
    // The joined box is kept only while one area holds all of it; else the corner between two
    // areas would wrongly count as covered.
    if (std::ranges::none_of(m_areas, [&](const PixelRect& each) { return each.contains(all); }))
        m_covered.box = box;
}

// After growing, areas may overlap; a half transparent line must not be painted twice.
static void mergeOverlaps(std::vector<PixelRect>& areas)
{
    for (std::size_t i = 0; i < areas.size(); ++i)
        for (std::size_t j = i + 1; j < areas.size(); ++j)
            if (!areas[i].intersected(areas[j]).isEmpty()) {
                areas[i] = areas[i].united(areas[j]);
                areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(j));
                // The grown area may now meet one that was passed before, so the search starts
                // again; each round has one area fewer.
                return mergeOverlaps(areas);
            }
}

std::vector<PixelRect> Damage::take(const PixelRect& picture)
{
    m_covered = {};
    std::vector<PixelRect> areas = std::exchange(m_areas, {});
    for (PixelRect& area : areas)
        area = area.intersected(picture);
    std::erase_if(areas, [](const PixelRect& area) { return area.isEmpty(); });
    mergeOverlaps(areas);
    return areas;
}

} // namespace zr
