// Lists that are scaled, moved or copied as they stand, and what they share.
#include "graphics/scene/pen_text.h"
#include "graphics/scene/scene.h"
#include "graphics/scene/text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace zr
{

// Copied with memcpy, as words are aligned to 4 bytes and doubles may want 8, so a cast pointer
// could be misaligned. An Affine is six doubles, thus 12 words.
Affine readPlacement(const std::uint32_t* from)
{
    Affine placement;
    std::memcpy(static_cast<void*>(&placement), from, sizeof placement);
    return placement;
}

void writePlacement(const Affine& placement, std::uint32_t* to)
{
    std::memcpy(to, &placement, sizeof placement);
}

namespace
{

// Goes through int so that a negative value keeps its bits in the word: -2.5 rounds away from zero
// to -3 and is stored as 0xFFFFFFFD, which movePoint casts back to int. The value must fit an int;
// scaleOffset and the copying methods test the list's box with fitsMoved first.
std::uint32_t whole(double value)
{
    return static_cast<std::uint32_t>(static_cast<int>(std::lround(value)));
}

void movePoint(std::uint32_t* xy, const Affine& by)
{
    const double x = static_cast<int>(xy[0]), y = static_cast<int>(xy[1]);
    xy[0] = whole(by.atX(x, y));
    xy[1] = whole(by.atY(x, y));
}

template <class Visit> void forEachCorner(const LogicalBox& box, const Affine& by, Visit visit)
{
    for (const double x : {box.x1, box.x2})
        for (const double y : {box.y1, box.y2})
            visit(by.atX(x, y), by.atY(x, y));
}

// All four corners are added, since a map may mirror or turn: with xx = -1 an x range of 10 to 20
// becomes -20 to -10. An empty box stays empty, whatever the map.
LogicalBox moved(const LogicalBox& box, const Affine& by)
{
    LogicalBox result;
    if (!box.isEmpty())
        forEachCorner(box, by, [&](double x, double y) {
            result.add(static_cast<int>(std::lround(x)), static_cast<int>(std::lround(y)));
        });
    return result;
}

// A NaN fails these comparisons too, so it counts as not fitting. An x of 2000000000 scaled by 2
// gives 4000000000 and is refused.
bool fitsMoved(const LogicalBox& box, const Affine& by)
{
    constexpr double most = 2147483647;
    bool fits = true;
    forEachCorner(box, by, [&](double x, double y) { fits &= std::fabs(x) < most && std::fabs(y) < most; });
    return fits;
}

// Its half axes become two others that needn't be perpendicular; the same curve has such a pair, too.
void moveEllipse(std::uint32_t* values, const Affine& by)
{
    double angles[3]; // start, end, rotation
    std::memcpy(angles, values + 4, sizeof angles);
    const double rx = static_cast<int>(values[2]), ry = static_cast<int>(values[3]);
    const double c = std::cos(angles[2]), s = std::sin(angles[2]);
    // (ax, ay) and (bx, by_) are the two half axes after the map, without its shift, which
    // concerns the centre alone.
    const double ax = rx * (by.xx * c + by.xy * s), ay = rx * (by.yx * c + by.yy * s);
    const double bx = ry * (by.xy * c - by.xx * s), by_ = ry * (by.yy * c - by.yx * s);
    const double along = ax * bx + ay * by_, a = ax * ax + ay * ay, b = bx * bx + by_ * by_;
    // The curve is a cos t + b sin t, with a and b the moved half axes as vectors; its distance
    // from the centre is extreme where tan 2t = 2ab / (aa - bb). Below the threshold they count as
    // perpendicular: for a circle aa - bb is 0, and a rounding error in along would otherwise turn
    // the axes by 45 degrees. The first may then stay the shorter: radius 10 with y scaled by 3
    // gives 10 and 30.
    const double shift = std::fabs(along) > 1e-9 * (a + b) ? std::atan2(2 * along, a - b) / 2 : 0;
    const double cosine = std::cos(shift), sine = std::sin(shift);
    const double majorX = ax * cosine + bx * sine, majorY = ay * cosine + by_ * sine;
    const double start = angles[0] - shift, end = angles[1] - shift;
    const bool isMirrored = by.area() < 0; // it runs the other way round
    // Negated and exchanged, so that start still comes before end: 0 to 1 becomes -1 to 0.
    angles[0] = isMirrored ? -end : start;
    angles[1] = isMirrored ? -start : end;
    angles[2] = std::atan2(majorY, majorX);
    movePoint(values, by);
    values[2] = whole(std::hypot(majorX, majorY));
    values[3] = whole(std::hypot(bx * cosine - ax * sine, by_ * cosine - ay * sine));
    std::memcpy(values + 4, angles, sizeof angles);
}

void moveEntry(Entry kind, std::uint32_t* values, std::uint32_t length, const Affine& by)
{
    constexpr std::uint32_t shadedCorners = 6;
    switch (kind) {
    case Entry::Ellipse: moveEllipse(values, by); return;
    case Entry::Text: moveText(values, by); return;
    case Entry::PenText: movePenText(values, by); return;
    // Word 0 names the record, the placement follows. Moving changes the placement alone, so other
    // lists that name the same record aren't affected.
    case Entry::Record: writePlacement(by.after(readPlacement(values + 1)), values + 1); return;
    default: break;
    }
    // Relies on the order of the enumeration: kinds before Vector that the switch doesn't handle
    // stay unchanged. drawsPart uses the same border to tell what draws.
    if (kind < Entry::Vector)
        return;
    const auto numbers = kind == Entry::Shaded ? shadedCorners : length;
    for (std::uint32_t i = 0; i + 1 < numbers; i += 2)
        movePoint(values + i, by);
}

// A list is a row of entries: a head word that tells kind and length, then that many words. Moving
// leaves the lengths alone, so it can work in place.
void moveWords(std::uint32_t* words, std::size_t length, const Affine& by)
{
    for (std::size_t i = 0; i < length; i += 1 + entryLength(words[i]))
        moveEntry(entryKind(words[i]), words + i + 1, entryLength(words[i]), by);
}

} // namespace

// Whole numbers only: a value that would leave 32 bits changes nothing, and the caller draws anew.
bool Scene::scaleOffset(int viewport, double sx, double sy, double dx, double dy)
{
    const Affine by{sx, 0, dx, 0, sy, dy};
    if (!by.isFinite())
        return false;
    // Every stored list of the viewport is tested before the first is changed; stopping halfway
    // would leave some scaled and others not.
    bool possible = true;
    forEachStoredList([&](const SceneList& list) {
        possible = possible && (list.viewport != viewport || fitsMoved(list.box, by));
    });
    if (!possible)
        return false;
    // It keeps boxes in the old coordinates, so searches would miss lists that have moved.
    m_nearby.forget();
    for (std::size_t index = 0; index < m_lists.size(); ++index) {
        auto& list = m_lists[index];
        if (list.segment == noSlot || list.viewport != viewport)
            continue;
        moveWords(m_arena.at(list.run), list.length, by);
        list.box = moved(list.box, by);
    }
    return true;
}

bool Scene::appendMapped(SegmentId id, int viewport, const Affine& map, std::vector<std::uint32_t>& to,
                         LogicalBox& box) const
{
    const SceneList* const list = listOf(id, viewport);
    if (!list || !map.isFinite() || !fitsMoved(list->box, map))
        return false;
    // An index and no pointer, as insert may move the vector to other memory. After a refusal
    // above, to and box are as they were.
    const std::size_t before = to.size();
    to.insert(to.end(), words(*list), words(*list) + list->length);
    moveWords(to.data() + before, list->length, map);
    box.add(moved(list->box, map));
    return true;
}

SegmentId Scene::copyMoved(SegmentId after, SegmentId from, std::int64_t key, int count, const int* viewports,
                           const int* dx, const int* dy)
{
    const auto source = slotOf(from);
    if (source == noSlot)
        return 0;
    const auto mode = static_cast<DrawingMode>(m_segments[source].mode);
    // Gathered first, so that no segment is created if there is nothing to copy. A viewport
    // without a list, or whose box wouldn't fit, is passed over while the others are still copied;
    // 0 means that none was.
    std::vector<Run> runs;
    for (int i = 0; i < count; ++i) {
        const Affine by{1, 0, static_cast<double>(dx[i]), 0, 1, static_cast<double>(dy[i])};
        const auto* list = listOf(from, viewports[i]);
        if (!list || !fitsMoved(list->box, by))
            continue;
        Run run;
        run.viewport = viewports[i];
        run.words.assign(words(*list), words(*list) + list->length);
        moveWords(run.words.data(), run.words.size(), by);
        run.box = moved(list->box, by);
        run.hasRecords = list->hasRecords;
        runs.push_back(std::move(run));
    }
    if (runs.empty())
        return 0;
    const auto slot = addSegment(key, m_segments[source].hint, mode, placeBehind(after, mode));
    for (const Run& run : runs) {
        // The copy names the same records; without this count, giving up one of the two segments
        // could free a record that the other still names.
        if (run.hasRecords)
            useRecords(run.words.data(), run.words.size());
        store(slot, run);
    }
    return idOf(slot);
}

namespace
{

// A nested entity as it stands in a list, and the state in which it begins.
struct Part {
    std::size_t begin = 0, end = 0; // its words, without the brackets
    int hint = 0;
    std::uint32_t pen = noSlot, layer = noSlot;
    std::int64_t marker = 0;
};

// What a viewport shows of a segment.
struct Contents {
    const std::uint32_t* words = nullptr;
    std::size_t length = 0;
    LogicalBox box;
    bool hasRecords = false;
};

std::int64_t read64(const std::uint32_t* words)
{
    return static_cast<std::int64_t>(words[0] | static_cast<std::uint64_t>(words[1]) << 32);
}

std::uint32_t firstPen(const std::uint32_t* from, const std::uint32_t* to)
{
    while (from < to && entryKind(*from) != Entry::Pen)
        from += 1 + entryLength(*from);
    return from < to ? from[1] : noSlot;
}

// Walks the list with the ids of the open entities as a stack and keeps the last pen, layer and
// marker on the way, which become the state at the part's start. The stack is compared just after
// an entity begins, so a path needs the outermost id and at least one nested one. The first match
// wins.
bool findPart(const std::uint32_t* words, std::size_t length, std::int64_t outermost,
              const std::vector<std::int64_t>& path, Part& part)
{
    std::vector<std::int64_t> nesting{outermost};
    for (std::size_t i = 0; i < length; i += 1 + entryLength(words[i])) {
        const auto* values = words + i + 1;
        switch (entryKind(words[i])) {
        case Entry::Pen: part.pen = values[0]; break;
        case Entry::Layer: part.layer = values[0]; break;
        case Entry::Marker: part.marker = read64(values); break;
        case Entry::EntityEnd: nesting.pop_back(); break;
        case Entry::EntityBegin:
            nesting.push_back(read64(values));
            if (nesting != path)
                break;
            part.hint = static_cast<int>(values[2]);
            // A head word and five values stand before the content, and the 1 leaves out the
            // closing bracket: with i = 10 and values[4] = 8 the part is words 16 to 22.
            part.begin = i + 6;
            part.end = part.begin + values[4] - 1;
            if (part.pen == noSlot)
                part.pen = firstPen(words + part.begin, words + part.end);
            return true;
        default: break;
        }
    }
    return false;
}

// The path has to be the beginning of the open ids, so things nested deeper count as well: {5, 7}
// is found inside {5, 7, 9}. A wanted marker of 0 accepts any.
bool drawsPart(const std::uint32_t* words, std::size_t length, std::int64_t outermost,
               const std::vector<std::int64_t>& path, std::int64_t wanted)
{
    std::vector<std::int64_t> nesting{outermost};
    std::int64_t marker = 0;
    for (std::size_t i = 0; i < length; i += 1 + entryLength(words[i])) {
        const Entry kind = entryKind(words[i]);
        if (kind == Entry::Marker)
            marker = read64(words + i + 1);
        else if (kind == Entry::EntityEnd)
            nesting.pop_back();
        else if (kind == Entry::EntityBegin)
            nesting.push_back(read64(words + i + 1));
        else if (kind >= Entry::Vector && (wanted == 0 || marker == wanted) &&
                 path.size() <= nesting.size() && std::equal(path.begin(), path.end(), nesting.begin()))
            return true;
    }
    return false;
}

} // namespace

bool Scene::hasPart(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker,
                    int viewport) const
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return false;
    for (const SceneList& list : listsOf(slot)) {
        if ((viewport < 0 || list.viewport == viewport) &&
            drawsPart(words(list), list.length, m_segments[slot].key, path, marker))
            return true;
    }
    return false;
}

bool Scene::isPartHighlighted(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker,
                              int viewport) const
{
    const auto slot = slotOf(id);
    if (slot == noSlot)
        return false;
    for (auto place = m_segments[slot].highlight; place != noSlot; place = m_highlights[place].older) {
        const Highlight& highlight = m_highlights[place];
        const SegmentPart& part = highlight.part();
        // A highlight also covers what is nested in its part. Its marker 0, or its viewport below
        // 0, sets no limit.
        const bool isAround =
            part.path.size() <= path.size() && std::equal(part.path.begin(), part.path.end(), path.begin());
        if (isAround && (part.marker == 0 || part.marker == marker) &&
            (highlight.viewport < 0 || highlight.viewport == viewport))
            return true;
    }
    return false;
}

bool Scene::copyPartMoved(SegmentId from, const std::vector<std::int64_t>& path, std::int64_t key, int count,
                          const int* viewports, const int* dx, const int* dy)
{
    const auto source = from ? slotOf(from) : noSlot;
    if (from && source == noSlot)
        return false;
    const auto mode = from ? static_cast<DrawingMode>(m_segments[source].mode) : kMainMode;
    auto& writer = m_writers[mode];
    if (!writer.isOpen)
        return false;
    const auto contentsIn = [&](int viewport) -> Contents {
        if (!from) {
            Run& run = runOf(writer, viewport);
            leaveEntities(run, writer.levels.size()); // what has ended gets its end
            return {run.words.data(), run.words.size(), run.box, run.hasRecords};
        }
        const auto* list = listOf(from, viewport);
        return list ? Contents{words(*list), list->length, list->box, list->hasRecords} : Contents{};
    };
    const std::int64_t outermost = from ? m_segments[source].key : writer.key;
    bool found = false;
    for (int i = 0; i < count; ++i) {
        const Affine by{1, 0, static_cast<double>(dx[i]), 0, 1, static_cast<double>(dy[i])};
        const Contents contents = contentsIn(viewports[i]);
        Part part;
        if (!contents.words || !fitsMoved(contents.box, by) ||
            !findPart(contents.words, contents.length, outermost, path, part) || part.pen == noSlot)
            continue;
        // Copied out before anything is written: without from, contents.words points into the
        // writer's own run, which grows below and may move to other memory.
        std::vector<std::uint32_t> copy(contents.words + part.begin, contents.words + part.end);
        moveWords(copy.data(), copy.size(), by);

        begin(writer, key, 0, true, part.hint);
        const auto marker = std::exchange(writer.marker, part.marker);
        if (part.layer != noSlot)
            writer.layer = part.layer;
        Run& run = runOf(writer, viewports[i]);
        writeState(writer, run, part.pen);
        run.words.insert(run.words.end(), copy.begin(), copy.end());
        // The box of the part alone isn't recorded, so the moved box of the whole contents is
        // added, which may be larger than needed.
        run.box.add(moved(contents.box, by));
        run.pen = run.layer = noSlot; // the copy may have left others
        run.marker = -1;
        if (contents.hasRecords) {
            useRecords(copy.data(), copy.size());
            run.hasRecords = true;
        }
        close(mode);
        writer.marker = marker;
        found = true;
    }
    return found;
}

// Records

void Scene::addRecord(int viewport, DrawingMode mode, const Pen& pen, Record record, const LogicalBox& box)
{
    auto& writer = m_writers[mode];
    if (!writer.isOpen || box.isEmpty())
        return;
    // Freed places are used again before the vector grows. Lists name a record by this index, so
    // it must stay the same while uses is above 0.
    std::uint32_t index = static_cast<std::uint32_t>(m_records.size());
    if (m_freeRecords.empty())
        m_records.emplace_back();
    else {
        index = m_freeRecords.back();
        m_freeRecords.pop_back();
    }
    m_records[index] = {std::make_unique<const Record>(std::move(record)), 1};
    std::uint32_t words[1 + placementWords] = {index};
    writePlacement({}, words + 1);
    add(viewport, mode, pen, Entry::Record, words, std::size(words), box);
    runOf(writer, viewport).hasRecords = true;
}

void Scene::useRecords(const std::uint32_t* words, std::size_t length)
{
    for (std::size_t i = 0; i < length; i += 1 + entryLength(words[i]))
        if (entryKind(words[i]) == Entry::Record)
            ++m_records[words[i + 1]].uses;
}

void Scene::leaveRecords(const std::uint32_t* words, std::size_t length)
{
    for (std::size_t i = 0; i < length; i += 1 + entryLength(words[i]))
        if (entryKind(words[i]) == Entry::Record)
            leaveRecord(words[i + 1]);
}

void Scene::leaveRecord(std::uint32_t index)
{
    // At 0 the record is destroyed at once and addRecord may give its index to another, so no list
    // may name it any longer.
    if (--m_records[index].uses == 0) {
        m_records[index].record.reset();
        m_freeRecords.push_back(index);
    }
}

} // namespace zr
