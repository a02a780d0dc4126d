/*
 * Keeps a drawing as segments in one chain per mode; a segment owns a chain of lists, one for each
 * viewport that shows it, and their words lie in a shared arena. A writer per mode collects words
 * into one run per viewport, and closing it turns the runs into lists or joins them to those of a
 * reopened segment. Callers hold ids, which are turned into slots and checked again on use.
 * Removal only counts words as dead until enough of them pile up for the live ones to be copied
 * together. Highlights form a chain of their own for a segment, from the newest to the oldest.
 * What has to be painted anew goes to the damage sink as a viewport, a mode and a box.
 */
#include "graphics/scene/scene.h"
#include "graphics/scene/text.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

namespace zr
{

namespace
{

// The count in an entry's head has 24 bits, and a longer one would run into the kind: a Polyline
// (6) of 1 << 24 words would read as a Fill (7) of none.
constexpr std::uint32_t longestEntry = (1 << 24) - 1;

// Low word first. Negative values survive, as only the bits count: -1 becomes two words of
// 0xFFFFFFFF.
void put64(std::vector<std::uint32_t>& words, std::int64_t value)
{
    words.push_back(static_cast<std::uint32_t>(value));
    words.push_back(static_cast<std::uint32_t>(value >> 32));
}

} // namespace

std::size_t Scene::PenHash::operator()(const Pen& pen) const
{
    std::uint64_t hash = pen.colour.word;
    for (const std::uint32_t word : {pen.attributes.word, pen.transparency.word, pen.lineType})
        hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
    // A product carries changes only upwards, so its low bits know nothing of the high bits of
    // what went in. Folding the upper half down mends that for a table that picks buckets by the
    // low bits.
    return hash ^ hash >> 32;
}

// The one linetype made here takes index 0, which stands for solid; `lineTypeIndex` relies on it
// and searches from 1.
Scene::Scene(DamageSink damaged) : m_damaged(std::move(damaged)), m_lineTypes(1)
{
    // These arrays have no initial values of their own, and 0 would name a real slot. A mode
    // without segments has noSlot at both ends.
    std::fill(std::begin(m_first), std::end(m_first), noSlot);
    std::fill(std::begin(m_last), std::end(m_last), noSlot);
}

// Writing

void Scene::begin(Writer& writer, std::int64_t key, int layer, bool visible, SegmentHint hint)
{
    // The top bit is the hidden flag, so the layer index must not be negative. Layer 5 becomes
    // 0x00000005 when visible and 0x80000005 when hidden.
    const auto layerWord = static_cast<std::uint32_t>(layer) | (visible ? 0 : hiddenLayer);
    // Nesting writes nothing yet: `writeState` puts the bracket into a run once something is drawn
    // there. The layer outside is set aside, and `close` brings it back.
    if (writer.isOpen) {
        writer.levels.push_back({key, hint, 0});
        writer.layersOutside.push_back(writer.layer);
        writer.layer = layerWord;
        return;
    }
    writer.isOpen = true;
    writer.key = key;
    writer.hint = hint;
    // Cleared for a plain new segment; `reopen` and `insertAfter` set theirs after this method
    // returns. `after` may keep an old value, as it is read only if `hasPlace` is set.
    writer.reopened = noSlot;
    writer.hasPlace = false;
    writer.layer = layerWord;
    writer.marker = 0;
    writer.used = 0;
}

void Scene::open(std::int64_t key, DrawingMode mode, int layer, bool visible, SegmentHint hint)
{
    begin(m_writers[mode], key, layer, visible, hint);
}

// While a segment is open in this mode this only nests an entity, and `after` is ignored.
void Scene::insertAfter(SegmentId after, std::int64_t key, DrawingMode mode, int layer, bool visible,
                        SegmentHint hint)
{
    auto& writer = m_writers[mode];
    // Must be asked before `begin`, which opens the writer in either case.
    const bool nests = writer.isOpen;
    begin(writer, key, layer, visible, hint);
    if (nests)
        return;
    const auto slot = slotOf(after);
    // 0 asks for the first place. An id that is gone or belongs to another mode gives no place, so
    // the segment goes last. The id is kept rather than its slot, and `placeBehind` looks it up
    // again on closing, since that segment may be removed meanwhile.
    writer.hasPlace = after == 0 || (slot != noSlot && m_segments[slot].mode == mode);
    writer.after = after;
}

// Fails if the segment is gone, is of another mode, or if something is open in this mode already.
// What is then drawn is added behind the words that the lists have.
bool Scene::reopen(SegmentId id, DrawingMode mode)
{
    const auto slot = slotOf(id);
    auto& writer = m_writers[mode];
    if (slot == noSlot || m_segments[slot].mode != mode || writer.isOpen)
        return false;
    begin(writer, m_segments[slot].key, 0, true, m_segments[slot].hint);
    writer.reopened = slot;
    return true;
}

void Scene::setLayer(DrawingMode mode, int layer, bool visible)
{
    m_writers[mode].layer = static_cast<std::uint32_t>(layer) | (visible ? 0 : hiddenLayer);
}

// Raises the instance of the innermost entity, say from 0 to 1. `writeState` sees the difference
// at the next primitive, ends the old bracket and begins another with the same key. Without a
// nested entity nothing happens.
void Scene::reinsertEntity(DrawingMode mode)
{
    auto& levels = m_writers[mode].levels;
    if (!levels.empty())
        ++levels.back().instance;
}

// In a mode without segments the first place is the last one as well: both are noSlot.
bool Scene::closesNewLast(DrawingMode mode) const
{
    const auto& writer = m_writers[mode];
    return writer.isOpen && writer.levels.empty() && writer.reopened == noSlot &&
           placeOf(writer, mode) == m_last[mode];
}

// Open runs count as users of their records, so these uses are given back. The runs stay allocated
// for the next segment. On a closed writer `used` is 0, and nothing is left to do.
void Scene::cancel(DrawingMode mode)
{
    auto& writer = m_writers[mode];
    for (std::size_t i = 0; i < writer.used; ++i)
        if (writer.runs[i].hasRecords)
            leaveRecords(writer.runs[i].words.data(), writer.runs[i].words.size());
    writer.isOpen = false;
    writer.levels.clear();
    writer.layersOutside.clear();
    writer.used = 0;
}

// Ends the innermost level and returns 0 as long as there is one; only the outermost call makes or
// extends a segment and returns its id.
SegmentId Scene::close(DrawingMode mode)
{
    auto& writer = m_writers[mode];
    if (!writer.isOpen)
        return 0;
    if (!writer.levels.empty()) {
        writer.levels.pop_back();
        writer.layer = writer.layersOutside.back();
        writer.layersOutside.pop_back();
        // After the pop the number of levels is the depth that may stay open: from two levels to
        // one, a run with two open brackets ends one, and a run that never got the inner one is
        // left as it is. So no bracket is open any more when the segment itself is closed.
        for (std::size_t i = 0; i < writer.used; ++i)
            leaveEntities(writer.runs[i], writer.levels.size());
        return 0;
    }

    writer.isOpen = false;
    auto slot = writer.reopened;
    const auto used = std::exchange(writer.used, 0);
    // A reopened segment keeps its slot, place and id, even if nothing was added to it.
    if (slot == noSlot) {
        if (used == 0)
            return 0; // nothing was drawn, so there is nothing to keep
        slot = addSegment(writer.key, writer.hint, mode, placeOf(writer, mode));
    }
    for (std::size_t i = 0; i < used; ++i)
        store(slot, writer.runs[i]);
    return idOf(slot);
}

std::uint32_t Scene::addSegment(std::int64_t key, int hint, DrawingMode mode, std::uint32_t after)
{
    SceneSegment segment;
    segment.key = key;
    segment.hint = static_cast<std::int16_t>(hint);
    segment.mode = static_cast<std::int8_t>(mode);
    const auto slot = m_segments.add(segment);
    // A slot that is used again gets a new generation, so ids of its former segment no longer fit.
    m_segments[slot].generation = ++m_generation;
    link(slot, mode, after);
    return slot;
}

// Finds the run by a plain search, or takes the next one that is free and empties it. Runs from
// `used` on are leftovers that lend their memory. The reference holds only until the next call, as
// the vector may grow.
Scene::Run& Scene::runOf(Writer& writer, int viewport)
{
    for (std::size_t i = 0; i < writer.used; ++i)
        if (writer.runs[i].viewport == viewport)
            return writer.runs[i];
    if (writer.used == writer.runs.size())
        writer.runs.emplace_back();
    auto& run = writer.runs[writer.used++];
    run.viewport = viewport;
    run.words.clear();
    run.box = {};
    // noSlot means that nothing was written yet, so the first primitive gets its layer and pen in
    // front. Thus a run doesn't depend on the layer and pen with which an older list ended when
    // `store` joins the two.
    run.pen = run.layer = noSlot;
    run.marker = 0;
    run.begins.clear();
    run.instances.clear();
    run.hasRecords = false;
    return run;
}

// Ends brackets from the innermost outwards until `depth` of them are open.
void Scene::leaveEntities(Run& run, std::size_t depth)
{
    while (run.begins.size() > depth) {
        const auto begin = run.begins.back();
        run.begins.pop_back();
        run.instances.pop_back();
        run.words.push_back(entryHead(Entry::EntityEnd, 0));
        // The beginning takes six words: head, two of the key, hint, instance and this length.
        // Layer (2), pen (2), vector (5) and the end (1) behind a beginning at 0 make 16 words in
        // all, so 16 - 6 = 10 is stored. The count includes the end entry.
        run.words[begin + 5] = static_cast<std::uint32_t>(run.words.size() - (begin + 6));
    }
}

// Brings the run to the state of the writer, writing only what differs. A viewport in which an
// entity draws nothing gets no bracket for it.
void Scene::writeState(const Writer& writer, Run& run, std::uint32_t pen)
{
    for (std::size_t depth = 0; depth < writer.levels.size(); ++depth) {
        const auto& level = writer.levels[depth];
        // The same instance at this depth means the same level, for `close` ends the bracket of a
        // level that goes. A different one ends this bracket and all within it, and the loop then
        // begins them anew from here inwards.
        if (depth < run.begins.size() && run.instances[depth] == level.instance)
            continue;
        leaveEntities(run, depth);
        run.begins.push_back(run.words.size());
        run.instances.push_back(level.instance);
        run.words.push_back(entryHead(Entry::EntityBegin, 5));
        put64(run.words, level.key);
        run.words.push_back(static_cast<std::uint32_t>(level.hint));
        run.words.push_back(static_cast<std::uint32_t>(level.instance));
        // The length isn't known yet; `leaveEntities` fills it in.
        run.words.push_back(0);
    }
    if (run.layer != writer.layer) {
        run.layer = writer.layer;
        run.words.insert(run.words.end(), {entryHead(Entry::Layer, 1), writer.layer});
    }
    if (run.marker != writer.marker) {
        run.marker = writer.marker;
        run.words.push_back(entryHead(Entry::Marker, 2));
        put64(run.words, writer.marker);
    }
    if (run.pen != pen) {
        run.pen = pen;
        run.words.insert(run.words.end(), {entryHead(Entry::Pen, 1), pen});
    }
}

// Drops the primitive silently if nothing is open in the mode or if its length doesn't fit the
// head. The box is taken as given and isn't checked against the words.
void Scene::add(int viewport, DrawingMode mode, const Pen& pen, Entry kind, const std::uint32_t* words,
                std::size_t count, const LogicalBox& box)
{
    auto& writer = m_writers[mode];
    if (!writer.isOpen || count > longestEntry)
        return;
    auto& run = runOf(writer, viewport);
    writeState(writer, run, penIndex(pen));
    run.words.push_back(entryHead(kind, count));
    run.words.insert(run.words.end(), words, words + count);
    run.box.add(box);
}

// Equal pens share one index. Primitives in a row often have the same pen, so the last one is
// compared before anything is hashed.
std::uint32_t Scene::penIndex(const Pen& pen)
{
    if (!m_pens.empty() && m_pens[m_lastPen] == pen)
        return m_lastPen;
    // The size before the pen is added is the index it will have: the third different pen gets 2.
    const auto [found, isNew] = m_penIndexes.try_emplace(pen, static_cast<std::uint32_t>(m_pens.size()));
    if (isNew)
        m_pens.push_back(pen);
    return m_lastPen = found->second;
}

std::uint32_t Scene::lineTypeIndex(const VrelLineType& type)
{
    if (type.isSolid())
        return 0;
    for (std::size_t i = 1; i < m_lineTypes.size(); ++i)
        if (m_lineTypes[i].dashes() == type.dashes())
            return static_cast<std::uint32_t>(i);
    m_lineTypes.push_back(type);
    return static_cast<std::uint32_t>(m_lineTypes.size() - 1);
}

// The run joins the list that the viewport has, or becomes its list.
void Scene::store(std::uint32_t slot, const Run& run)
{
    auto& segment = m_segments[slot];
    // Spares the walk along the chain if this viewport has no list yet.
    const bool joins = m_shown.has(run.viewport, slot);
    for (auto index = segment.lists; joins && index != noSlot; index = m_lists[index].next) {
        auto& list = m_lists[index];
        if (list.viewport != run.viewport)
            continue;
        // A list has to be one unbroken run, so old and new words are copied together and stored
        // anew. Ten words joined by seven leave ten dead and seventeen live.
        std::vector<std::uint32_t> joined(m_arena.at(list.run), m_arena.at(list.run) + list.length);
        joined.insert(joined.end(), run.words.begin(), run.words.end());
        // Must come before `setWords`, which overwrites the length.
        m_deadWords += list.length;
        setWords(list, joined.data(), joined.size());
        list.box.add(run.box);
        // The box may have grown, and `m_nearby` finds lists by their boxes. Only lists of the
        // main mode are entered there.
        if (segment.mode == kMainMode)
            m_nearby.stored(index);
        list.hasRecords = list.hasRecords || run.hasRecords;
        damage(segment, list);
        return;
    }

    SceneList list;
    list.box = run.box;
    list.hasRecords = run.hasRecords;
    list.viewport = static_cast<std::int16_t>(run.viewport);
    addList(slot, list, run.words.data(), run.words.size());
}

namespace
{
// Only a Vector counts as a stroke; other primitives are passed over. With a visible layer at 0
// and a pen at 2, a vector at 4 yields words[3]. A hidden layer in front of the first vector ends
// the search. An EntityBegin is stepped over by its own five words, so the search goes on inside
// the bracket.
std::uint32_t penOfFirstStroke(const std::uint32_t* words, std::size_t count)
{
    std::uint32_t pen = noSlot;
    for (std::size_t i = 0; i < count; i += 1 + entryLength(words[i]))
        switch (entryKind(words[i])) {
        case Entry::Layer:
            if (words[i + 1] & hiddenLayer)
                return noSlot;
            break;
        case Entry::Pen: pen = words[i + 1]; break;
        case Entry::Vector: return pen;
        default: break;
        }
    return noSlot;
}
} // namespace

// Words and `pen` must change together, as the pen is derived from them. Who replaces words counts
// the old ones as dead first; that isn't done here.
void Scene::setWords(SceneList& list, const std::uint32_t* words, std::size_t count)
{
    list.run = m_arena.add(words, count);
    list.length = static_cast<std::uint32_t>(count);
    list.pen = penOfFirstStroke(words, count);
}

void Scene::addList(std::uint32_t slot, SceneList list, const std::uint32_t* words, std::size_t count)
{
    SceneSegment& segment = m_segments[slot];
    setWords(list, words, count);
    list.segment = slot;
    // Copies of what the segment holds, so that readers of lists needn't fetch it.
    list.key = segment.key;
    list.generation = segment.generation;
    list.mode = segment.mode;
    // The list goes to the front of the chain, so it must come with `prior` at noSlot:
    // `removeList` knows the first one by that.
    list.next = segment.lists;
    const std::uint32_t added = m_lists.add(list);
    if (list.next != noSlot)
        m_lists[list.next].prior = added;
    segment.lists = added;
    m_shown.add(list.viewport, slot);
    if (segment.mode == kMainMode)
        m_nearby.stored(added);
    damage(segment, list);
}

// Appends to `found` and then sorts all of it. On false nothing was appended, and the caller has
// to look at all lists.
bool Scene::findPainted(int viewport, const LogicalBox& box, std::vector<const SceneList*>& found) const
{
    const NearbyLists::Numbers* const near = m_nearby.find(box);
    if (!near)
        return false;
    // Removing a list doesn't tell `m_nearby`, so a number may lead to a place that is free by
    // now; `segment` shows that. Lists that are set aside have negative viewports and don't match
    // a real one.
    for (const std::uint32_t index : *near)
        if (const SceneList& list = m_lists[index]; list.segment != noSlot && list.viewport == viewport &&
                                                    !list.hidden && list.box.meets(box) &&
                                                    list.mode == kMainMode)
            found.push_back(&list);
    sortAsPainted(found, &SceneList::segment);
    return true;
}

// Kept segments

SegmentId Scene::idOf(std::uint32_t slot) const
{
    // One is added to the slot so that the low half is never 0: slot 4 of generation 7 is
    // 0x0000000700000005.
    return slot == noSlot ? 0 : static_cast<SegmentId>(m_segments[slot].generation) << 32 | (slot + 1u);
}

std::uint32_t Scene::slotOf(SegmentId id) const
{
    // Undoes what `idOf` adds. A low half of 0 wraps to the largest number and fails the test of
    // the size.
    const auto slot = static_cast<std::uint32_t>(id & 0xFFFFFFFF) - 1;
    if (id == 0 || slot >= m_segments.size())
        return noSlot;
    const auto& segment = m_segments[slot];
    // A free slot has mode -1. If slot 4 was given to generation 9 meanwhile, the id
    // 0x0000000700000005 finds nothing.
    return segment.mode >= 0 && segment.generation == id >> 32 ? slot : noSlot;
}

// The segment to follow; none for the first place.
std::uint32_t Scene::placeOf(const Writer& writer, DrawingMode mode) const
{
    return writer.hasPlace ? placeBehind(writer.after, mode) : m_last[mode];
}

// One that isn't there, or of another mode: the last place.
std::uint32_t Scene::placeBehind(SegmentId after, DrawingMode mode) const
{
    const auto slot = slotOf(after);
    // noSlot has two causes that must be told apart: for 0 it is returned and means the first
    // place, for an id that is gone the last segment is returned instead.
    const bool isLast = after != 0 && (slot == noSlot || m_segments[slot].mode != mode);
    return isLast ? m_last[mode] : slot;
}

// Puts the slot behind `after`, or in front of all for noSlot. Both neighbours are read before
// either is changed. X behind A in the chain A, B gets A as prior and B as next, then A's next and
// B's prior become X; at an end the mode's first or last is set instead.
void Scene::link(std::uint32_t slot, DrawingMode mode, std::uint32_t after)
{
    auto& segment = m_segments[slot];
    segment.prior = after;
    segment.next = after == noSlot ? m_first[mode] : m_segments[after].next;
    (segment.prior == noSlot ? m_first[mode] : m_segments[segment.prior].next) = slot;
    (segment.next == noSlot ? m_last[mode] : m_segments[segment.next].prior) = slot;
    if (mode == kMainMode)
        m_nearby.linked(slot, segment.next == noSlot);
}

void Scene::unlink(std::uint32_t slot)
{
    const auto& segment = m_segments[slot];
    (segment.prior == noSlot ? m_first[segment.mode] : m_segments[segment.prior].next) = segment.next;
    (segment.next == noSlot ? m_last[segment.mode] : m_segments[segment.next].prior) = segment.prior;
}

// The order matters: highlights are found through the segment, and unlinking needs its mode and
// neighbours, so it is cleared after both. Clearing sets the mode to -1, by which `slotOf` rejects
// old ids.
void Scene::freeSegment(std::uint32_t slot)
{
    removeHighlights(slot, [](const Highlight&) { return true; });
    unlink(slot);
    m_segments[slot] = {};
    m_segments.free(slot);
}

// Takes one list out of everything that refers to it, and the segment too if it was the last one.
SegmentId Scene::removeList(std::uint32_t index)
{
    // The place is cleared at once and the rest works on the copy; a cleared `segment` is how
    // readers of the table tell free places.
    const SceneList list = std::exchange(m_lists[index], {});
    const std::uint32_t slot = list.segment;
    SceneSegment& segment = m_segments[slot];
    // A hidden list wasn't painted, so nothing changes on the screen.
    if (!list.hidden)
        damage(segment, list);
    if (list.hasRecords)
        leaveRecords(m_arena.at(list.run), list.length);
    m_deadWords += list.length;
    (list.prior == noSlot ? segment.lists : m_lists[list.prior].next) = list.next;
    if (list.next != noSlot)
        m_lists[list.next].prior = list.prior;
    m_shown.remove(list.viewport, slot);
    m_lists.free(index);
    if (segment.lists != noSlot)
        return idOf(slot);
    freeSegment(slot);
    packIfWasteful();
    return 0;
}

SegmentId Scene::removeFrom(int viewport, std::uint32_t index)
{
    // Read first, as `removeList` clears the list.
    const std::uint32_t slot = m_lists[index].segment;
    const SegmentId left = removeList(index);
    // Highlights for all viewports (-1) stay while the segment is shown elsewhere. If it went
    // altogether, `freeSegment` has taken them.
    if (left)
        removeHighlights(slot, [&](const Highlight& old) { return old.viewport == viewport; });
    return left;
}

// A negative viewport means all real ones; lists that are set aside stay and keep the segment
// alive. With lists for 2 and -1, only that for 2 goes and the id is returned.
SegmentId Scene::remove(SegmentId id, int viewport)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return 0;
    if (viewport >= 0 && !m_shown.has(viewport, slot))
        return id;
    SegmentId left = id;
    for (auto index = m_segments[slot].lists; left && index != noSlot;) {
        const int shownIn = m_lists[index].viewport;
        if (viewport >= 0 && shownIn == viewport)
            return removeFrom(viewport, index);
        // Must be read before the list is removed and its links are cleared.
        const auto next = m_lists[index].next;
        if (viewport < 0 && shownIn >= 0)
            left = removeList(index);
        index = next;
    }
    return left;
}

// Of the main mode they are found quickest as they lie in memory: each segment may have dozens, and there may
// be many segments that this viewport doesn't show. Other modes have few.
void Scene::removeLists(DrawingMode mode, int viewport)
{
    if (mode == kMainMode && viewport >= 0) {
        // The count allows an early end once the viewport shows nothing more. It covers other
        // modes as well, so it may stay above 0; then the loop runs to the end of the table.
        for (std::uint32_t index = 0; index < m_lists.size() && m_shown.count(viewport) > 0; ++index)
            if (const SceneList& list = m_lists[index];
                list.viewport == viewport && list.segment != noSlot && m_segments[list.segment].mode == mode)
                removeFrom(viewport, index);
        return;
    }
    for (auto slot = m_first[mode]; slot != noSlot;) {
        const auto next = m_segments[slot].next;
        // `dropFirst` takes the first segment of the mode, which must be this one. A segment that
        // stayed in front has only lists that are set aside, and `dropFirst` refuses those.
        if (viewport >= 0 || !dropFirst(mode))
            remove(idOf(slot), viewport);
        slot = next;
    }
    // `dropFirst` only counts dead words, so packing is considered once, after all.
    packIfWasteful();
}

// What nearly all are when a drawing of a million lines is regenerated: shown once, and without anything that
// others share. False: the first one is more, or there is none.
bool Scene::dropFirst(DrawingMode mode)
{
    const std::uint32_t slot = m_first[mode];
    if (slot == noSlot)
        return false;
    SceneSegment& segment = m_segments[slot];
    const std::uint32_t index = segment.lists;
    if (index == noSlot || segment.highlight != noSlot)
        return false;
    SceneList& list = m_lists[index];
    // Another list, one that is set aside or uses of records need the longer way through `remove`.
    if (list.next != noSlot || list.viewport < 0 || list.hasRecords)
        return false;
    damage(segment, list);
    m_deadWords += list.length;
    m_shown.remove(list.viewport, slot);
    m_first[mode] = segment.next;
    (segment.next == noSlot ? m_last[mode] : m_segments[segment.next].prior) = noSlot;
    list = {};
    m_lists.free(index);
    segment = {};
    m_segments.free(slot);
    return true;
}

// Also cancels the open segment of the mode, for all viewports, even if one is named.
void Scene::removeMode(DrawingMode mode, int viewport)
{
    cancel(mode);
    removeLists(mode, viewport);
    // If nothing alive is left in any mode, the arena can go at once, without copying and whatever
    // its size.
    if (m_deadWords && m_deadWords == m_arena.words()) {
        m_arena = {};
        m_deadWords = 0;
    }
}

// Doesn't touch open segments: what they hold for this viewport is still stored when they are
// closed.
void Scene::removeViewport(int viewport)
{
    for (int mode = 0; mode < drawingModes; ++mode)
        removeLists(static_cast<DrawingMode>(mode), viewport);
}

// Lists that are set aside belong to no viewport: their numbers are negative.
void Scene::turnMainLists()
{
    for (auto slot = m_first[kMainMode]; slot != noSlot; slot = m_segments[slot].next)
        for (SceneList& list : listsOf(slot)) {
            std::int16_t& viewport = list.viewport;
            m_shown.remove(viewport, slot);
            // The complement also works for 0, which a minus sign would leave as it is: 0 becomes
            // -1, 3 becomes -4, and a second turn restores them. `m_shown` goes by the number, so
            // the entry is taken out before the change and put in after it.
            viewport = static_cast<std::int16_t>(~viewport);
            m_shown.add(viewport, slot);
        }
}

// Has to alternate with `bringMainBack`, since a second turn would make the lists visible again.
void Scene::setMainAside()
{
    turnMainLists();
}

void Scene::bringMainBack()
{
    // Must come first: only lists with real numbers are removed, which are those drawn meanwhile.
    // After turning, nothing would tell them from the old ones.
    removeMode(kMainMode);
    turnMainLists();
}

SegmentId Scene::prior(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot == noSlot ? 0 : idOf(m_segments[slot].prior);
}

SegmentId Scene::next(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot == noSlot ? 0 : idOf(m_segments[slot].next);
}

std::int64_t Scene::keyOf(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot == noSlot ? 0 : m_segments[slot].key;
}

SegmentHint Scene::hintOf(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot == noSlot ? SegmentHints::Entity : m_segments[slot].hint;
}

DrawingMode Scene::modeOf(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot == noSlot ? kNoMode : static_cast<DrawingMode>(m_segments[slot].mode);
}

// Meant to be called in steps, as each step reads what the one before has fetched. Only the first
// list of the chain is considered.
void Scene::fetch(SegmentId id, Fetch what) const
{
    if (what == Fetch::Segment) {
        // Doesn't use `slotOf`, which would read the very segment that is to be fetched. The id 0
        // wraps to a huge number and fails the test.
        const std::uint64_t slot = (id & 0xFFFFFFFF) - 1;
        return slot < m_segments.size() ? __builtin_prefetch(&m_segments[slot]) : void();
    }
    const auto slot = slotOf(id);
    const std::uint32_t index = slot == noSlot ? noSlot : m_segments[slot].lists;
    if (index == noSlot)
        return;
    const SceneList& list = m_lists[index];
    if (what == Fetch::List)
        __builtin_prefetch(&list);
    else if (list.length > 0)
        __builtin_prefetch(words(list));
}

const SceneList* Scene::listOf(SegmentId id, int viewport) const
{
    const auto slot = slotOf(id);
    auto index = slot == noSlot ? noSlot : m_segments[slot].lists;
    if (index == noSlot)
        return nullptr;
    if (m_lists[index].viewport != viewport && !m_shown.has(viewport, slot)) // it may have many
        return nullptr;
    // Needs no test for the end: `m_shown` has just confirmed that the viewport is in the chain.
    // Both must therefore change together wherever lists come or go.
    while (m_lists[index].viewport != viewport)
        index = m_lists[index].next;
    return &m_lists[index];
}

// A negative viewport means all lists, including those that are set aside. Only lists that really
// change are reported.
void Scene::setHidden(SegmentId id, int viewport, bool hidden)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return;
    for (SceneList& list : listsOf(slot)) {
        if ((viewport >= 0 && list.viewport != viewport) || list.hidden == hidden)
            continue;
        list.hidden = hidden;
        damage(m_segments[slot], list);
    }
}

void Scene::setLook(SegmentId id, int viewport, int look)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return;
    for (SceneList& list : listsOf(slot)) {
        if ((viewport >= 0 && list.viewport != viewport) || list.look == look)
            continue;
        // Kept in 8 bits, so looks must lie within 0 to 255; 256 would become 0, the look as
        // drawn.
        list.look = static_cast<std::uint8_t>(look);
        damage(m_segments[slot], list);
    }
}

bool Scene::isHidden(SegmentId id, int viewport) const
{
    const auto* list = listOf(id, viewport);
    return list && list->hidden;
}

LogicalBox Scene::bounds(SegmentId id, int viewport) const
{
    const auto* list = listOf(id, viewport);
    return list ? list->box : LogicalBox();
}

// Layers

template <class Change> void Scene::changeLayerWords(SceneList& list, Change change)
{
    // Words are changed where they lie. The length stays, so nothing becomes dead.
    auto* words = m_arena.at(list.run);
    for (std::uint32_t i = 0; i < list.length; i += 1 + entryLength(words[i]))
        if (entryKind(words[i]) == Entry::Layer)
            words[i + 1] = change(words[i + 1]);
    // The first stroke may have become hidden or visible, which decides whether the list has a
    // pen.
    list.pen = penOfFirstStroke(words, list.length);
}

void Scene::setLayerHidden(SegmentId id, int layer, bool hidden)
{
    LayerChanges changes;
    changes.set(layer, hidden ? LayerChanges::Hidden : LayerChanges::Visible);
    changeLayers(id, changes);
}

void Scene::changeLayers(SegmentId id, const LayerChanges& changes)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return;
    for (SceneList& list : listsOf(slot)) {
        bool changed = false;
        changeLayerWords(list, [&](std::uint32_t word) {
            const auto code = changes.code(static_cast<int>(word & ~hiddenLayer));
            if (code == LayerChanges::NoChange)
                return word;
            changed = true;
            // The word holds no weight and stays, but the list still has to be painted anew.
            if (code == LayerChanges::NewWeight)
                return word;
            return code == LayerChanges::Visible ? word & ~hiddenLayer : word | hiddenLayer;
        });
        if (changed)
            damage(m_segments[slot], list);
    }
}

// Copies what lies on other layers. Entities that become empty stay as empty brackets.
SegmentId Scene::removeLayer(SegmentId id, int layer, int viewport)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return 0;
    // Lists must not go while the loop walks along them, so viewports with nothing left are noted
    // and removed afterwards.
    std::vector<int> empty;
    for (SceneList& list : listsOf(slot)) {
        if (viewport >= 0 && list.viewport != viewport)
            continue;
        std::vector<std::uint32_t> kept;
        std::vector<std::size_t> begins;
        bool onLayer = false, hasGraphics = false;
        const auto* words = m_arena.at(list.run);
        for (std::uint32_t i = 0; i < list.length; i += 1 + entryLength(words[i])) {
            const auto kind = entryKind(words[i]);
            if (kind == Entry::Layer)
                onLayer = static_cast<int>(words[i + 1] & ~hiddenLayer) == layer;
            // Relies on the order of `Entry`: all from Vector on is graphics, all before it is
            // state or brackets. State is kept even on the removed layer, as later primitives
            // depend on it.
            if (kind >= Entry::Vector && onLayer)
                continue;
            hasGraphics |= kind >= Entry::Vector;
            if (kind == Entry::EntityBegin)
                begins.push_back(kept.size());
            kept.insert(kept.end(), words + i, words + i + 1 + entryLength(words[i]));
            if (kind == Entry::EntityEnd) {
                // Counted as in `leaveEntities`: an entity of 10 words that loses a vector of 5
                // now stores 5.
                kept[begins.back() + 5] = static_cast<std::uint32_t>(kept.size() - (begins.back() + 6));
                begins.pop_back();
            }
        }
        if (kept.size() == list.length)
            continue;
        damage(m_segments[slot], list);
        if (!hasGraphics) {
            empty.push_back(list.viewport);
            continue;
        }
        if (list.hasRecords) {
            // Uses are added before the old ones are given back, so a record in both never falls
            // to no uses in between.
            useRecords(kept.data(), kept.size());
            leaveRecords(words, list.length);
        }
        m_deadWords += list.length;
        // The box isn't computed anew, so it may be larger than what is left.
        setWords(list, kept.data(), kept.size());
    }
    for (const int shown : empty)
        remove(id, shown);
    return exists(id) ? id : 0;
}

// Highlights

void Scene::damageAll(SegmentId id) const
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return;
    // Reports the highlight mode, not the segment's own: only what lies over the drawing changes.
    for (const SceneList& list : listsOf(slot))
        m_damaged(list.viewport, kHighlightMode, list.box);
}

namespace
{
bool samePart(const Highlight& a, const Highlight& b)
{
    return a.segment == b.segment && a.viewport == b.viewport && a.part() == b.part();
}

// One is the only one of its segment, and the other would look like it.
bool isSame(const Highlight& only, const Highlight& other)
{
    return only.older == noSlot && !only.over && only.look == other.look && samePart(only, other);
}
} // namespace

void Scene::highlight(SegmentId id, SegmentPart part, int viewport, int look, bool keep)
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return;
    Highlight highlight{
        id, nullptr, noSlot, static_cast<std::int16_t>(viewport), static_cast<std::int8_t>(look), keep};
    if (part != SegmentPart())
        highlight.partOfIt = std::make_unique<const SegmentPart>(std::move(part));
    auto& newest = m_segments[slot].highlight;
    if (!keep && newest != noSlot && isSame(m_highlights[newest], highlight))
        return; // all that is selected is marked again after each command
    if (newest != noSlot || highlight.look != Highlight::pale) // else nothing lies over the drawing
        damageAll(id);
    // Without `keep` it replaces what marks the same part in the same viewport; other parts stay
    // marked.
    if (!keep)
        removeHighlights(slot, [&](const Highlight& old) { return samePart(old, highlight); });
    // Must be read after the removal above, which may have unlinked the newest one or given all of
    // them new numbers.
    highlight.older = newest;
    m_highlights.push_back(std::move(highlight)); // it may find no memory: only then it is linked
    newest = static_cast<std::uint32_t>(m_highlights.size() - 1);
    if (m_highlights.back().look == Highlight::pale)
        countPale(slot, 1);
}

// A look that lies over an older one goes alone; else everything on that part goes.
void Scene::dehighlight(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker,
                        int viewport)
{
    if (!isHighlighted(id))
        return;
    const auto slot = slotOf(id);
    bool isOver = false, isFirst = true, isPainted = false;
    // The newest that fits decides. If a second look was kept over a first, one call removes the
    // second alone and the next call the first. An empty path, marker 0 and a negative viewport
    // fit everything.
    removeHighlights(slot, [&](const Highlight& old) {
        const bool fits = (path.empty() || old.part().path == path) &&
                          (marker == 0 || old.part().marker == marker) &&
                          (viewport < 0 || old.viewport < 0 || old.viewport == viewport);
        if (!fits || (isOver && !isFirst))
            return false;
        isOver |= isFirst && old.over;
        isFirst = false;
        // Pale ones are left out, as `countPale` has already reported the segment.
        isPainted |= old.look != Highlight::pale;
        return true;
    });
    if (isPainted)
        damageAll(id);
}

bool Scene::isHighlighted(SegmentId id) const
{
    const auto slot = slotOf(id);
    return slot != noSlot && m_segments[slot].highlight != noSlot;
}

// Asks from the newest to the oldest.
template <class Test> void Scene::removeHighlights(std::uint32_t slot, Test test)
{
    // `link` points either to the segment's head or to `older` of the last one that stayed, so the
    // first needs no case of its own.
    for (auto* link = &m_segments[slot].highlight; *link != noSlot;) {
        Highlight& highlight = m_highlights[*link];
        if (!test(highlight)) {
            link = &highlight.older;
            continue;
        }
        *link = highlight.older;
        if (highlight.look == Highlight::pale)
            countPale(slot, -1);
        // The place stays empty instead of being erased, so the numbers in other chains remain
        // right. Packing, which changes numbers, has to wait until the walk is over.
        highlight = {};
        ++m_goneHighlights;
    }
    packHighlights();
}

// The segment itself is painted anew, too.
void Scene::countPale(std::uint32_t slot, int change)
{
    m_paleHighlights += change;
    for (const SceneList& list : listsOf(slot))
        damage(m_segments[slot], list);
}

void Scene::packHighlights()
{
    constexpr std::size_t fewEnough = 64;
    // Waits for 64 empty places that make up three quarters: of 100, 74 aren't enough (296 < 300),
    // but 75 are.
    if (m_goneHighlights < fewEnough || 4 * m_goneHighlights < 3 * m_highlights.size())
        return;
    if (!hasHighlights()) {
        m_highlights = std::vector<Highlight>(); // a million have taken much room
        m_goneHighlights = 0;
        return;
    }
    // Numbers change below, so all chains are cut first. `slotOf` serves as an index here without
    // a test, so no highlight may outlive its segment.
    for (const Highlight& highlight : m_highlights)
        if (highlight.segment)
            m_segments[slotOf(highlight.segment)].highlight = noSlot;
    std::erase_if(m_highlights, [](const Highlight& highlight) { return highlight.segment == 0; });
    m_goneHighlights = 0;
    // The vector is in order of making, so each one takes the former head as its older one and
    // becomes the head. Two of one segment at 0 and 2 end with 2 as head, 0 as its older one and
    // noSlot behind that.
    for (std::uint32_t i = 0; i < m_highlights.size(); ++i)
        m_highlights[i].older = std::exchange(m_segments[slotOf(m_highlights[i].segment)].highlight, i);
}

void Scene::damage(const SceneSegment& segment, const SceneList& list) const
{
    m_damaged(list.viewport, static_cast<DrawingMode>(segment.mode), list.box);
}

// Removed runs stay until they are three quarters of all. Moving everything leaves a half, and the user waits
// for that.
void Scene::packIfWasteful()
{
    if (m_deadWords < Arena::chunkWords || m_deadWords * 4 < m_arena.words() * 3)
        return;
    // The new arena is filled while the lists still point to the old one, so running out of memory
    // leaves the scene as it was.
    Arena packed;
    std::vector<decltype(SceneList::run)> places;
    try {
        places.reserve(m_lists.used());
        for (std::size_t index = 0; index < m_lists.size(); ++index)
            if (const SceneList& list = m_lists[index]; list.segment != noSlot)
                places.push_back(packed.add(m_arena.at(list.run), list.length));
    } catch (const std::bad_alloc&) {
        return; // it stays as large as it is: who removes something needs no memory for it
    }
    // Places are handed out in the order in which they were collected, so both loops must pass
    // over the same lists. Nothing here allocates. Pointers from `words` are void afterwards.
    auto place = places.begin();
    for (std::size_t index = 0; index < m_lists.size(); ++index)
        if (SceneList& list = m_lists[index]; list.segment != noSlot)
            list.run = *place++;
    m_arena = std::move(packed);
    m_deadWords = 0;
}

} // namespace zr
