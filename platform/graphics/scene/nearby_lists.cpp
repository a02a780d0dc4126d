/*
 * Narrows a search by place to a few lists and numbers segments in painting order. prepare sorts
 * the lists along a curve that keeps neighbours together, puts a box round each 32 of them and an
 * area round each 32 boxes; find then skips whole areas and boxes that don't meet the one asked
 * for. Lists stored later are kept apart and returned by each search until there are too many and
 * everything is forgotten. Ranks are kept separately: linked extends them while segments are
 * appended, otherwise rank rebuilds them.
 */
#include "graphics/scene/nearby_lists.h"

#include <algorithm>
#include <utility>

#include "graphics/scene/scene.h"
#include "runtime/sort_by_number.h"

namespace zr
{
namespace
{

constexpr std::size_t blockSize = 32; // lists with a common box, and boxes within one
constexpr std::size_t portion = 64;   // of all lists: more new ones aren't few any more

// Places with similar numbers are near each other.
std::uint64_t numberOf(const LogicalBox& box, const LogicalBox& all)
{
    const auto spread = [](std::int64_t low, std::int64_t high, std::int64_t lowest) {
        // The middle of the box, counted from the lowest edge. The steps then put a zero between
        // neighbouring bits, so that x and y can be interleaved: x = 3 becomes 101 in binary, y =
        // 1 becomes 1 and is shifted to 10, together 111.
        std::uint64_t bits = static_cast<std::uint32_t>((low + high) / 2 - lowest);
        constexpr std::pair<int, std::uint64_t> steps[] = {{16, 0x0000FFFF0000FFFF},
                                                           {8, 0x00FF00FF00FF00FF},
                                                           {4, 0x0F0F0F0F0F0F0F0F},
                                                           {2, 0x3333333333333333},
                                                           {1, 0x5555555555555555}};
        for (const auto& [shift, mask] : steps)
            bits = (bits | bits << shift) & mask;
        return bits;
    };
    return spread(box.x1, box.x2, all.x1) | spread(box.y1, box.y2, all.y1) << 1;
}

struct Place {
    std::uint64_t number;
    std::uint32_t list;
};

} // namespace

void NearbyLists::stored(std::uint32_t list)
{
    // Before prepare there is nothing to add to; prepare will see this list itself.
    if (m_lists.empty())
        return;
    m_new.push_back(list);
    // With 64000 prepared lists 1000 new ones are kept, and the next one drops everything, the
    // ranks included.
    if (m_new.size() > m_lists.size() / portion)
        forget();
}

void NearbyLists::prepare(const Slots<SceneList>& lists, const Slots<SceneSegment>& segments)
{
    constexpr std::size_t few = 1 << 15; // all of these are looked at in no time
    if (!m_lists.empty() || lists.used() < few)
        return;
    LogicalBox all;
    lists.forEach([&](const SceneList& list) { all.add(list.box); });
    std::vector<Place> places;
    places.reserve(lists.used());
    for (std::uint32_t i = 0; i < lists.size(); ++i)
        if (!lists[i].box.isEmpty() && segments[lists[i].segment].mode == kMainMode)
            places.push_back({numberOf(lists[i].box, all), i});
    constexpr int walks = 3; // neighbours may stand in any order, and the user waits
    sortByNumber(places, &Place::number, walks);
    m_lists.reserve(places.size());
    m_boxes.resize((places.size() + blockSize - 1) / blockSize);
    for (const Place& each : places) {
        constexpr std::size_t ahead = 32; // by then their boxes have come from memory
        if (m_lists.size() + ahead < places.size())
            __builtin_prefetch(&lists[places[m_lists.size() + ahead].list].box);
        m_boxes[m_lists.size() / blockSize].add(lists[each.list].box);
        m_lists.push_back(each.list);
    }
    m_areas.resize((m_boxes.size() + blockSize - 1) / blockSize);
    for (std::size_t i = 0; i < m_boxes.size(); ++i)
        m_areas[i / blockSize].add(m_boxes[i]);
}

const NearbyLists::Numbers* NearbyLists::find(const LogicalBox& box)
{
    const std::size_t most = m_lists.size() / 2;
    // New lists have no common box, so they are candidates for any search.
    m_found = m_new;
    for (std::size_t i = 0; i < m_boxes.size(); ++i) {
        if (i % blockSize == 0 && !m_areas[i / blockSize].meets(box)) {
            // The loop adds the last 1, so the next box is the first of the next area.
            i += blockSize - 1;
            continue;
        }
        if (!m_boxes[i].meets(box))
            continue;
        if (m_found.size() - m_new.size() > most)
            return nullptr;
        const auto begin = m_lists.begin() + static_cast<std::ptrdiff_t>(i * blockSize);
        m_found.insert(m_found.end(), begin, std::min(begin + blockSize, m_lists.end()));
    }
    sortFound();
    return m_lists.empty() ? nullptr : &m_found;
}

// By a bit for each list: thousands are found at a time, some of them twice.
void NearbyLists::sortFound()
{
    // Two levels of bits save looking at all marks: list 200 sets bit 8 of m_marks[3] and bit 3 of
    // m_markedWords[0]. Reading the lowest bit first gives rising numbers without duplicates, and
    // each word is cleared as it is read, which the next search relies on.
    constexpr int bits = 64;
    for (const std::uint32_t list : m_found) {
        const std::size_t word = list / bits;
        if (word >= m_marks.size()) {
            m_marks.resize(2 * word + bits);
            m_markedWords.resize(m_marks.size() / bits + 1);
        }
        m_marks[word] |= std::uint64_t{1} << list % bits;
        m_markedWords[word / bits] |= std::uint64_t{1} << word % bits;
    }
    m_found.clear();
    const auto forEachBit = [](std::uint64_t& word, auto visit) {
        for (std::uint64_t left = std::exchange(word, 0); left; left &= left - 1)
            visit(static_cast<std::size_t>(std::countr_zero(left)));
    };
    for (std::size_t i = 0; i < m_markedWords.size(); ++i)
        forEachBit(m_markedWords[i], [&](std::size_t j) {
            const std::size_t word = i * bits + j;
            forEachBit(m_marks[word], [&](std::size_t k) {
                m_found.push_back(static_cast<std::uint32_t>(word * bits + k));
            });
        });
}

void NearbyLists::setRank(std::uint32_t segment)
{
    if (segment >= m_ranks.size())
        m_ranks.resize(std::max<std::size_t>(segment + 1, m_ranks.size() * 2));
    m_ranks[segment] = ++m_lastRank;
}

void NearbyLists::linked(std::uint32_t segment, bool isLast)
{
    // While m_ranks is empty a segment's number is its rank, which holds as long as numbers rise
    // in painting order. A lower number at the end, or a segment linked elsewhere, makes the next
    // rank count anew.
    const bool goOnByNumber = segment >= m_lastRank;
    m_isRanked = m_isRanked && isLast && (!m_ranks.empty() || goOnByNumber);
    if (!m_isRanked)
        return;
    if (m_ranks.empty())
        m_lastRank = segment;
    else
        setRank(segment);
}

void NearbyLists::rank(const Slots<SceneSegment>& segments, std::uint32_t first)
{
    if (std::exchange(m_isRanked, true))
        return;
    m_ranks = {};
    m_lastRank = 0;
    std::uint32_t segment = first;
    // Stops at the first number that falls. For the chain 4, 9, 2 that is 2, so the second walk
    // gives them the ranks 1, 2 and 3; if none falls, m_ranks stays empty.
    for (; segment != noSlot && segment >= m_lastRank; segment = segments[segment].next)
        m_lastRank = segment;
    if (segment == noSlot)
        return;
    m_lastRank = 0;
    for (segment = first; segment != noSlot; segment = segments[segment].next)
        setRank(segment);
}

} // namespace zr
