// Segments that are one line in one viewport, as nearly all of a large drawing are: others like them are
// copies with ends of their own.
#include "graphics/scene/scene.h"
#include "graphics/vector_room.h"

#include <algorithm>
#include <array>
#include <utility>

namespace zr
{

namespace
{

constexpr std::size_t vectorWords = 5, mostStateWords = 7; // a layer, a pen and a marker before it

// Steps over the state entries, each a head word and entryLength more, and then wants exactly one
// vector up to the end. With 8 words and a first entry of 3, i stops at 3, and 3 + 5 is 8. The
// bounds tested first also let callers copy the list into an array of 12 words.
bool isOneVector(const std::uint32_t* words, std::size_t length)
{
    if (length < vectorWords || length > mostStateWords + vectorWords)
        return false;
    std::size_t i = 0;
    while (i < length && entryKind(words[i]) < Entry::EntityBegin)
        i += 1 + entryLength(words[i]);
    return i + vectorWords == length && entryKind(words[i]) == Entry::Vector;
}

} // namespace

// Returns 0, with nothing changed, when the line can't be copied this way.
SegmentId Scene::copyVector(SegmentId after, SegmentId from, std::int64_t key, const int (&ends)[4])
{
    const std::uint32_t source = slotOf(from), own = slotOf(after);
    if (source == noSlot)
        return 0;
    const SceneList& like = m_lists[m_segments[source].lists]; // the newest
    // If the segment at after has the same key, the line becomes one more list of it, provided it
    // has none in this viewport yet. Otherwise the line gets a segment of its own behind after,
    // and the source must then have a single list.
    const bool joins = own != noSlot && m_segments[own].key == key;
    if ((joins ? m_shown.has(like.viewport, own) : like.next != noSlot) ||
        !isOneVector(words(like), like.length))
        return 0;
    std::uint32_t copy[mostStateWords + vectorWords];
    std::copy_n(words(like), like.length, copy);
    // The vector comes last and its ends are its last four words, so in a list of 8 words the
    // first 4 stay as they were in the source.
    std::copy_n(ends, std::size(ends), copy + like.length - std::size(ends));
    SceneList list;
    list.viewport = like.viewport;
    list.box.add(ends[0], ends[1]);
    list.box.add(ends[2], ends[3]);
    const auto mode = static_cast<DrawingMode>(m_segments[source].mode);
    const std::uint32_t slot =
        joins ? own : addSegment(key, m_segments[source].hint, mode, placeBehind(after, mode));
    addList(slot, list, copy, like.length);
    return idOf(slot);
}

// Moves a line in place, without a new list, when nothing but its ends would differ from the
// model. False means that nothing was changed.
bool Scene::redrawVector(SegmentId id, SegmentId like, const int (&ends)[4])
{
    const std::uint32_t slot = slotOf(id), source = slotOf(like);
    if (slot == noSlot || source == noSlot || m_segments[slot].highlight != noSlot)
        return false;
    const SceneList& model = m_lists[m_segments[source].lists];
    SceneList& list = m_lists[m_segments[slot].lists];
    std::uint32_t* const own = m_arena.at(list.run);
    // Wraps around for a list shorter than four words, so it may be used only behind the
    // isOneVector test, which stands before std::equal for that reason.
    const std::size_t look = list.length - std::size(ends);
    if (list.next != noSlot || model.next != noSlot || list.viewport != model.viewport || list.hidden ||
        list.look || list.length != model.length || !isOneVector(own, list.length) ||
        !std::equal(own, own + look, words(model)))
        return false;
    std::copy_n(ends, std::size(ends), own + look);
    // The old box is kept for the damage, since the line must vanish from there as well, and the
    // list's own box starts afresh or it could only grow.
    LogicalBox changed = std::exchange(list.box, {});
    list.box.add(ends[0], ends[1]);
    list.box.add(ends[2], ends[3]);
    changed.add(list.box);
    if (list.mode == kMainMode)
        m_nearby.stored(m_segments[slot].lists);
    m_damaged(list.viewport, static_cast<DrawingMode>(list.mode), changed);
    return true;
}

// What the workers share while they fill the room. It refers to the scene's own stores, so the
// scene must outlive it.
struct VectorRoom::Places {
    struct alignas(64) Portion { // each worker writes to a cache line of his own
        std::uint64_t run;       // its words lie in one piece
        LogicalBox box;
    };

    Slots<SceneSegment>& segmentsOfScene;
    Slots<SceneList>& listsOfScene;
    Arena& arena;
    const DamageSink& damaged;
    std::vector<std::uint32_t> segments, lists;
    // Mutable because put is const but widens the box of its portion. Nothing guards that box, so
    // the places of one portion must not be filled by two threads at once.
    mutable std::vector<Portion> portions{};
    SceneSegment first{}; // as it will be, but for its key and what follows
    SceneList list{};     // without what differs
    std::array<std::uint32_t, mostStateWords + vectorWords> words{};
};

VectorRoom::VectorRoom(std::unique_ptr<const Places> places) : m_places(std::move(places)) {}
// Damage is told here, once for each portion, and not from put, which may run on many threads.
VectorRoom::~VectorRoom()
{
    for (const Places::Portion& each : m_places->portions)
        m_places->damaged(m_places->list.viewport, static_cast<DrawingMode>(m_places->list.mode), each.box);
}

// Fills one place by writing only its own segment, list and words, besides the portion's box. The
// place is already part of the mode's chain, so the chain can be followed from end to end only
// once each place has been put.
std::uint64_t VectorRoom::put(std::size_t place, std::int64_t key, const int (&ends)[4]) const
{
    const Places& all = *m_places;
    const bool isLast = place + 1 == all.segments.size();
    SceneSegment segment = all.first;
    segment.key = key;
    // Generations were set aside for the whole room: if the scene stood at 10, three places get
    // 11, 12 and 13, whatever order they are filled in.
    segment.generation += static_cast<std::uint32_t>(place);
    segment.prior = place == 0 ? all.first.prior : all.segments[place - 1];
    segment.next = isLast ? noSlot : all.segments[place + 1];
    segment.lists = all.lists[place];

    SceneList list = all.list;
    Places::Portion& own = all.portions[place / portion];
    // With lists of 8 words, the third place of a portion starts 16 words into its run.
    list.run = own.run + place % portion * list.length;
    list.segment = all.segments[place];
    list.key = key;
    list.generation = segment.generation;
    list.box.add(ends[0], ends[1]);
    list.box.add(ends[2], ends[3]);
    own.box.add(list.box);
    std::uint32_t* const words = all.arena.at(list.run);
    std::copy_n(all.words.begin(), list.length, words);
    std::copy_n(ends, std::size(ends), words + list.length - std::size(ends));

    all.segmentsOfScene[list.segment] = segment;
    all.listsOfScene[segment.lists] = list;
    return Scene::idOf(list);
}

// Does beforehand, on the calling thread, what touches shared state: taking slots and words,
// linking the chain and telling m_shown and m_nearby. Null when the model isn't a single vector in
// a single list, or when count is 0.
std::unique_ptr<const VectorRoom> Scene::roomForVectors(SegmentId like, std::size_t count)
{
    const std::uint32_t source = slotOf(like);
    const SceneList* const shown = source == noSlot ? nullptr : &m_lists[m_segments[source].lists];
    if (!shown || shown->next != noSlot || !isOneVector(words(*shown), shown->length) || count == 0)
        return nullptr;
    const auto mode = static_cast<DrawingMode>(shown->mode);
    auto places = std::make_unique<VectorRoom::Places>(VectorRoom::Places{
        m_segments, m_lists, m_arena, m_damaged, m_segments.take(count), m_lists.take(count)});
    for (std::size_t done = 0; done < count; done += VectorRoom::portion)
        places->portions.push_back(
            {m_arena.take(std::min(VectorRoom::portion, count - done) * shown->length), {}});
    places->first.hint = m_segments[source].hint;
    places->first.mode = shown->mode;
    places->first.generation = m_generation + 1;
    // Must be read before m_last moves on to the end of the new segments below.
    places->first.prior = m_last[mode];
    places->list.viewport = shown->viewport;
    places->list.mode = shown->mode;
    places->list.pen = shown->pen;
    places->list.length = shown->length;
    std::copy_n(words(*shown), shown->length, places->words.begin());

    m_generation += static_cast<std::uint32_t>(count);
    (m_last[mode] == noSlot ? m_first[mode] : m_segments[m_last[mode]].next) = places->segments.front();
    m_last[mode] = places->segments.back();
    for (const std::uint32_t each : places->segments) {
        m_shown.add(shown->viewport, each);
        if (mode == kMainMode)
            m_nearby.linked(each, true);
    }
    if (mode == kMainMode)
        for (const std::uint32_t each : places->lists)
            m_nearby.stored(each);
    return std::unique_ptr<const VectorRoom>(new VectorRoom(std::move(places)));
}

} // namespace zr
