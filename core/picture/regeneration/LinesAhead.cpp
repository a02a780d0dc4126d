/*
 * Turns runs of lines that look alike into single orders to the display. draw is asked with the
 * number of the next object. Once that lies past the block read last, read has workers copy the
 * following block, and alikeFrom measures how far the same look goes on from there. The run is
 * drawn only if LikeLines knows a line of that look, and the answer tells the caller how many
 * objects to skip.
 */
#include "regeneration/LinesAhead.h"

#include <algorithm>

#include "database/entity_overrules.h"
#include "database/rows_of_lines.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "pal/workers.h"
#include "regeneration/plot_queries.h"
#include "regeneration/ZrOcttree.h"
#include "viewports/generation_list.h"

namespace
{
// Copies are made for the front viewport only, so more than one in the list rules reading ahead
// out.
bool canReadAhead(LinesAhead::Kind kind)
{
    const bool fits =
        kind == LinesAhead::Kind::All ? isDrawnFromBeginning() || drawsForPlotter : isDrawnAmongOthers();
    return fits && generationList().size() == 1 && !ZrRxOverrule::isAny(ZrGiDrawableOverrule::desc()) &&
           !ZrRxOverrule::isAny(ZrDbVisibilityOverrule::desc()); // they want to see the objects themselves
}
} // namespace

void LinesAhead::read(std::size_t begin)
{
    constexpr std::size_t most = 1 << 16;
    const std::size_t few =
        m_kind == Kind::Changed ? 128 : 4096; // fewer are drawn before the workers have begun
    const auto left = m_entities.subspan(begin);
    // Set before the return below: when reading ahead is refused, m_end lies behind the last
    // object, so draw doesn't come back here for the rest.
    m_begin = begin;
    m_end = m_entities.size();
    m_endOfAlike = 0;
    if (m_entities.size() < few || !canReadAhead(m_kind))
        return m_lines.clear();
    const std::vector<std::size_t> rows = zr::rowsOf(left, most);
    // Rows are borders counted from begin: 0, 3, 7 would be two rows, of three and four lines, and
    // the block ends at begin + 7.
    m_end = begin + rows.back();
    m_lines.resize(rows.back(), {}); // quicker than without the value
    m_looks.resize(rows.back());
    const ZrDisplay& display = *ZrDisplay::curDisplay();
    const ZrViewport& viewport = *generationList().front();
    const ZrOcttree& index = *octtree();
    zr::parallel(rows.size() - 1, [&](std::size_t number) {
        const std::size_t first = rows[number], end = rows[number + 1];
        // resize keeps what the block before has left, so each worker wipes its own row. Looks can
        // stay, as they are read only beside a line with an entity.
        std::fill(m_lines.begin() + first, m_lines.begin() + end, LineCopy());
        zr::readRow(left.subspan(first, end - first), [&](std::size_t i, const ZrDbLine& line) {
            ZrDbStub* const id = left[first + i];
            const bool isDrawn = !drawsForPlotter && display.SegmentHasGraphics(segmentOf(id));
            // Changed wants objects that still have graphics on the display, the other kinds those
            // that have none.
            const bool isMeant = id->graphics && isDrawn == (m_kind == Kind::Changed) &&
                                 (m_kind != Kind::New || (!id->isErased() && !index.isListed(id)));
            const auto copy = isMeant ? copyOf(line, id, viewport) : std::nullopt;
            if (!copy)
                return;
            m_lines[first + i] = *copy;
            m_looks[first + i] = lookOf(line, id);
        });
    });
}

// Each is looked at once, however many there are that don't look like any that was drawn.
std::span<const LineCopy> LinesAhead::alikeFrom(std::size_t first)
{
    // A run of 5 to 8 is measured once: if drawing stops after two, the question for 7 gets the
    // remaining two without comparing again.
    if (first >= m_endOfAlike) {
        const auto isAlike = [&](std::size_t i) {
            const bool follows = m_kind != Kind::New || i == first ||
                                 (m_lines[i].entity && m_lines[i].entity->previous == m_lines[i - 1].entity);
            return follows && m_lines[i].entity && m_looks[i] == m_looks[first];
        };
        m_endOfAlike = first;
        while (m_endOfAlike < m_lines.size() && isAlike(m_endOfAlike))
            ++m_endOfAlike;
    }
    return std::span(m_lines).subspan(first, m_endOfAlike - first);
}

std::size_t LinesAhead::draw(std::size_t next, const LikeLines& drawn)
{
    constexpr std::size_t many = 512; // else the workers come too late
    if (drawn.isEmpty())
        return 0; // perhaps there are no lines among them, or all are erased, or none is drawn plainly
    if (next >= m_end)
        read(next);
    if (m_lines.empty())
        return 0;
    const std::span<const LineCopy> lines = alikeFrom(next - m_begin);
    const ZrDbStub* const like = lines.empty() ? nullptr : drawn.find(m_looks[next - m_begin]);
    if (!like)
        return 0;
    if (m_kind == Kind::Changed)
        return redrawAs(lines, like);
    // If the whole run can't be drawn in one go, its lines are tried singly. When the fourth
    // fails, the answer is 3, and the next call begins with that one.
    if (lines.size() >= many && comesOverAll(*lines.front().entity) && copyDrawn(lines, like))
        return lines.size();
    const auto isCopied = [=](const LineCopy& each) { return copyDrawn(each, like); };
    return static_cast<std::size_t>(std::ranges::find_if_not(lines, isCopied) - lines.begin());
}
