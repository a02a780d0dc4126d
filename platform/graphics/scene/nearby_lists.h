// Finds the lists of the main mode that lie somewhere, and in which order they are painted, without looking
// at all of them: a drawing may have millions, and the pointer asks at each movement.
#pragma once

#include "graphics/scene/chunks.h"
#include "graphics/scene/logical_box.h"

namespace zr
{

struct SceneList;
struct SceneSegment;

class NearbyLists
{
public:
    using Numbers = std::vector<std::uint32_t>;

    // What changes
    void stored(std::uint32_t list);
    void linked(std::uint32_t segment, bool isLast);
    void forget() { *this = {}; } // all may lie elsewhere

    // Those that may meet the box, by number; some may be gone or have become others. Null: it is quicker to
    // look at all, or nothing is prepared.
    const Numbers* find(const LogicalBox& box);
    void prepare(const Slots<SceneList>& lists, const Slots<SceneSegment>& segments); // once: it takes longer

    // Places of segments in the order of painting
    void rank(const Slots<SceneSegment>& segments, std::uint32_t first); // if that has changed
    std::uint32_t rankOf(std::uint32_t segment) const { return m_ranks.empty() ? segment : m_ranks[segment]; }

private:
    void setRank(std::uint32_t segment);
    void sortFound();

    Numbers m_lists;                 // neighbours mostly stand together
    std::vector<LogicalBox> m_boxes; // round each few of them
    std::vector<LogicalBox> m_areas; // round each few of these
    Numbers m_new;                   // since then
    Numbers m_found;
    std::vector<std::uint64_t> m_marks, m_markedWords; // by list; all are 0 between searches
    Numbers m_ranks;                                   // by segment; empty while their numbers tell as much
    std::uint32_t m_lastRank = 0;
    bool m_isRanked = false;
};

} // namespace zr
