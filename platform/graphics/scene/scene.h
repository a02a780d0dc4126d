// The kept drawing: segments of primitives, one list for each viewport that shows them, in logical
// coordinates. Zooming changes nothing here.
#pragma once

#include "graphics/scene/chunks.h"
#include "graphics/scene/logical_box.h"
#include "graphics/scene/nearby_lists.h"
#include "graphics/scene/records.h"
#include "graphics/scene/shown_segments.h"
#include "graphics/words.h"

#include <algorithm>
#include <functional>
#include <span>
#include <unordered_map>

namespace zr
{

class VectorRoom;

// Generation and slot: an id whose segment is gone names nothing, never another segment.
using SegmentId = std::uint64_t;

// A list is a run of words. Each entry begins with its kind (8 bits) and the count of words that
// follow (24 bits), so readers skip what they don't need.
enum class Entry : std::uint8_t {
    Pen,         // index in the pen table
    Layer,       // index; top bit: hidden
    Marker,      // 64 bits
    EntityBegin, // key (64 bits), hint, instance, words up to its end
    EntityEnd,
    Vector,   // x1 y1 x2 y2
    Polyline, // x y ...
    Fill,
    Triangles,
    Ellipse, // centre, radii, start, end, rotation (three doubles), filled
    Shaded,  // one triangle: x y of its corners, then their colours
    Text,    // see scene/text.h
    PenText, // see scene/pen_text.h
    Record,  // index, then how it lies (six doubles)
};

constexpr std::uint32_t entryHead(Entry kind, std::size_t words)
{
    return static_cast<std::uint32_t>(kind) << 24 | static_cast<std::uint32_t>(words);
}
constexpr Entry entryKind(std::uint32_t head)
{
    return static_cast<Entry>(head >> 24);
}
constexpr std::uint32_t entryLength(std::uint32_t head)
{
    return head & 0xFFFFFF;
}
inline constexpr std::uint32_t hiddenLayer = 1u << 31;
inline constexpr std::uint32_t noSlot = UINT32_MAX;

struct Pen {
    ComplexColor colour;
    VrelLineAttributes attributes;
    VrelTransparency transparency;
    std::uint32_t lineType = 0; // index of the linetype table, 0 solid

    bool operator==(const Pen&) const = default;
};

// One cache line, which tells those who search among many all that they ask.
struct alignas(64) SceneList {
    std::uint64_t run = 0;
    std::uint32_t length = 0;
    std::uint32_t prior = noSlot, next = noSlot; // of the same segment
    std::uint32_t segment = noSlot;
    LogicalBox box;
    std::int64_t key = 0; // this, `generation` and `mode` are the segment's
    std::uint32_t generation = 0;
    std::uint32_t pen = noSlot; // of its first stroke; noSlot: it has none, or its layer is hidden
    std::int16_t viewport = 0;
    bool hidden : 1 = false;
    bool hasRecords : 1 = false;
    std::uint8_t look = 0; // 0: as it was drawn
    std::int8_t mode = -1;
};
static_assert(sizeof(SceneList) == 64);

// How a record lies in a list that was moved, turned or scaled.
Affine readPlacement(const std::uint32_t* words);
void writePlacement(const Affine& placement, std::uint32_t* words);
inline constexpr std::uint32_t placementWords = sizeof(Affine) / sizeof(std::uint32_t);

struct SceneSegment {
    std::int64_t key = 0;
    std::uint32_t generation = 0;
    std::uint32_t prior = noSlot, next = noSlot;
    std::uint32_t lists = noSlot;
    std::uint32_t highlight = noSlot; // the newest one
    std::int16_t hint = 0;
    std::int8_t mode = -1; // -1: free
};

struct SegmentPart {
    std::vector<std::int64_t> path; // ids from the outermost container to the entity; empty: all
    std::int64_t marker = 0;        // 0: all of it

    bool operator==(const SegmentPart&) const = default;
};

// There may be a million of them, and nearly all are of whole segments.
struct Highlight {
    static constexpr int pale = 4; // look of what isn't painted over, but fades itself

    SegmentId segment = 0;                         // 0: it is gone
    std::unique_ptr<const SegmentPart> partOfIt{}; // none: all of it
    std::uint32_t older = noSlot;                  // of the same segment
    std::int16_t viewport = -1;                    // -1: all
    std::int8_t look = 0;
    bool over = false; // lies over an older one, which returns when this goes

    const SegmentPart& part() const
    {
        static const SegmentPart all;
        return partOfIt ? *partOfIt : all;
    }
};

// The lists of one segment. They may change while somebody walks over them, but not go.
template <class Lists> struct SegmentLists {
    struct Iterator {
        Lists& all;
        std::uint32_t slot;

        auto& operator*() const { return all[slot]; }
        Iterator& operator++()
        {
            slot = all[slot].next;
            return *this;
        }
        bool operator==(const Iterator& other) const { return slot == other.slot; }
    };
    Iterator begin() const { return {all, first}; }
    Iterator end() const { return {all, noSlot}; }

    Lists& all;
    std::uint32_t first;
};

// What changed where, in logical coordinates of a viewport.
using DamageSink = std::function<void(int viewport, DrawingMode mode, const LogicalBox& box)>;

class Scene
{
public:
    explicit Scene(DamageSink damaged);

    // Writing. One segment can be open in each mode; opening again nests an entity inside it.
    void open(std::int64_t key, DrawingMode mode, int layer, bool visible, SegmentHint hint);
    void insertAfter(SegmentId after, std::int64_t key, DrawingMode mode, int layer, bool visible,
                     SegmentHint hint);
    bool reopen(SegmentId id, DrawingMode mode);
    SegmentId close(DrawingMode mode);
    bool closesNewLast(DrawingMode mode) const; // closing now would add a segment behind all others
    void reinsertEntity(DrawingMode mode);
    void cancel(DrawingMode mode);
    bool isOpen(DrawingMode mode) const { return m_writers[mode].isOpen; }
    void setMarker(DrawingMode mode, std::int64_t marker) { m_writers[mode].marker = marker; }
    void setLayer(DrawingMode mode, int layer, bool visible);
    void add(int viewport, DrawingMode mode, const Pen& pen, Entry kind, const std::uint32_t* words,
             std::size_t count, const LogicalBox& box);
    void addRecord(int viewport, DrawingMode mode, const Pen& pen, Record record, const LogicalBox& box);
    std::uint32_t lineTypeIndex(const VrelLineType& type);
    // A copy for other viewports or at another place, behind that segment. Moves by whole units.
    SegmentId copyMoved(SegmentId after, SegmentId from, std::int64_t key, int count, const int* viewports,
                        const int* dx, const int* dy);
    // A copy of a segment that is one vector in one viewport, from other ends: x1 y1 x2 y2. 0: it is more.
    // Behind the segment that has the same key it joins that one, which may show itself elsewhere.
    SegmentId copyVector(SegmentId after, SegmentId from, std::int64_t key, const int (&ends)[4]);
    // Such a segment that looks as `like` gets other ends. False: it is more, or looks different.
    bool redrawVector(SegmentId id, SegmentId like, const int (&ends)[4]);
    // For many such copies behind all other segments. Null: it is more than one vector.
    std::unique_ptr<const VectorRoom> roomForVectors(SegmentId like, std::size_t count);
    // A part of a segment, named by the ids from the outermost container inwards, becomes a part of the one
    // that is open. From 0: the one that is open, too.
    bool copyPartMoved(SegmentId from, const std::vector<std::int64_t>& path, std::int64_t key, int count,
                       const int* viewports, const int* dx, const int* dy);

    // What a viewport shows of a segment, as a list that lies elsewhere. False: there is none, or it would
    // lie too far away.
    bool appendMapped(SegmentId id, int viewport, const Affine& map, std::vector<std::uint32_t>& to,
                      LogicalBox& box) const;

    // Kept segments
    bool exists(SegmentId id) const { return slotOf(id) != noSlot; }
    SegmentId remove(SegmentId id, int viewport = -1); // the id while other viewports still show it, else 0
    void removeMode(DrawingMode mode, int viewport = -1);
    void removeViewport(int viewport);
    // What viewports show stays, out of sight and reach, while they are drawn for something else; that goes
    // when the former returns. Segments keep their ids.
    void setMainAside();
    void bringMainBack();
    SegmentId prior(SegmentId id) const;
    SegmentId next(SegmentId id) const;
    void setHidden(SegmentId id, int viewport, bool hidden);
    bool isHidden(SegmentId id, int viewport) const;
    void setLook(SegmentId id, int viewport, int look);
    void setLayerHidden(SegmentId id, int layer, bool hidden);
    SegmentId removeLayer(SegmentId id, int layer, int viewport);
    void changeLayers(SegmentId id, const LayerChanges& changes);
    LogicalBox bounds(SegmentId id, int viewport) const;
    std::int64_t keyOf(SegmentId id) const;
    SegmentHint hintOf(SegmentId id) const;
    DrawingMode modeOf(SegmentId id) const;
    bool scaleOffset(int viewport, double sx, double sy, double dx, double dy);

    // Highlights
    // One that is kept lies over those that are there already.
    void highlight(SegmentId id, SegmentPart part, int viewport, int look, bool keep);
    void dehighlight(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker, int viewport);
    const std::vector<Highlight>& highlights() const { return m_highlights; }
    bool hasHighlights() const { return m_highlights.size() > m_goneHighlights; }
    bool hasPaleHighlights() const { return m_paleHighlights > 0; }
    bool isHighlighted(SegmentId id) const;
    bool isPale(const SceneList& list) const
    {
        if (!m_paleHighlights) // as a rule: then no segment is read
            return false;
        const std::uint32_t newest = m_segments[list.segment].highlight;
        return newest != noSlot && m_highlights[newest].look == Highlight::pale;
    }
    // Parts as a highlight names them: ids from the outermost container inwards, and a marker; 0: all
    // markers.
    bool hasPart(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker,
                 int viewport) const;
    bool isPartHighlighted(SegmentId id, const std::vector<std::int64_t>& path, std::int64_t marker,
                           int viewport) const;

    // Many segments at once. Who calls paints the whole picture anew.
    void highlightAll(std::span<const SegmentId> ids, int look);
    void dehighlightAll(std::span<const SegmentId> ids);
    void putAway(std::span<const SegmentId> ids); // hidden, without highlights and looks
    void bringBack(std::span<const SegmentId> ids);

    // Reading
    template <class Visit> void forEachList(DrawingMode mode, Visit visit) const
    {
        for (auto slot = m_first[mode]; slot != noSlot; slot = m_segments[slot].next)
            for (const SceneList& list : listsOf(slot))
                visit(list);
    }
    // As they lie in memory: in no order, but quickly.
    template <class Visit> void forEachStoredList(Visit visit) const
    {
        m_lists.forEach([&](const SceneList& list) {
            if (list.segment != noSlot)
                visit(list);
        });
    }
    // The same for the main mode, and only those that meet the box.
    template <class Visit> void forEachMainListIn(const LogicalBox& box, Visit visit) const
    {
        const auto look = [&](const SceneList& list) {
            if (list.mode == kMainMode && list.box.meets(box))
                visit(list);
        };
        m_nearby.prepare(m_lists, m_segments);
        const NearbyLists::Numbers* const near = m_nearby.find(box);
        if (!near)
            return m_lists.forEach(look);
        constexpr std::size_t ahead = 16; // lists to fetch from memory meanwhile
        for (std::size_t i = 0; i < near->size(); ++i) {
            if (i + ahead < near->size())
                __builtin_prefetch(&m_lists[(*near)[i + ahead]]);
            look(m_lists[(*near)[i]]);
        }
    }
    // Those that a viewport shows within the box, in the order of painting. False: it is quicker to look at
    // all.
    bool findPainted(int viewport, const LogicalBox& box, std::vector<const SceneList*>& found) const;
    // Things of segments, whose slots `slotOf` tells: the lowest come first.
    template <class Each, class SlotOf> void sortAsPainted(std::vector<Each>& all, SlotOf slotOf) const
    {
        if (all.size() < 2)
            return;
        m_nearby.rank(m_segments, m_first[kMainMode]);
        const auto rankOf = [&](const Each& each) { return m_nearby.rankOf(std::invoke(slotOf, each)); };
        if (!std::ranges::is_sorted(all, {}, rankOf)) // as a rule they are
            std::ranges::sort(all, {}, rankOf);
    }
    const SceneList* listOf(SegmentId id, int viewport) const;
    // What will be read soon comes from memory meanwhile: first the segment, then where its list is, then
    // that.
    enum class Fetch { Segment, List, Words };
    void fetch(SegmentId id, Fetch what) const;
    SegmentHint hintOf(const SceneList& list) const { return m_segments[list.segment].hint; }
    const std::uint32_t* words(const SceneList& list) const { return m_arena.at(list.run); }
    const Record& record(std::uint32_t index) const { return *m_records[index].record; }
    std::size_t recordCount() const { return m_records.size() - m_freeRecords.size(); }
    std::size_t listCount() const { return m_lists.used(); }
    std::size_t penCount() const { return m_pens.size(); }
    const Pen& pen(std::uint32_t index) const { return m_pens[index]; }
    const VrelLineType& lineType(std::uint32_t index) const { return m_lineTypes[index]; }
    SegmentId idOf(std::uint32_t slot) const;
    static SegmentId idOf(const SceneList& list) // of its segment
    {
        return static_cast<SegmentId>(list.generation) << 32 | (list.segment + 1u);
    }
    static std::uint32_t slotIn(SegmentId id) { return static_cast<std::uint32_t>(id) - 1; } // if it is there
    std::size_t bytes() const { return m_segments.bytes() + m_lists.bytes() + m_arena.bytes(); }

private:
    struct Level {
        std::int64_t key;
        int hint;
        int instance;
    };
    // What one viewport's run holds so far. State is written only when a primitive needs it.
    struct Run {
        int viewport = 0;
        std::vector<std::uint32_t> words;
        LogicalBox box;
        std::uint32_t pen = noSlot, layer = noSlot;
        std::int64_t marker = 0;
        std::vector<std::size_t> begins; // places of the entities that stand open in it
        std::vector<int> instances;
        bool hasRecords = false;
    };
    struct KeptRecord {
        std::unique_ptr<const Record> record;
        std::uint32_t uses = 0; // entries of lists and open runs
    };
    struct Writer {
        bool isOpen = false;
        std::int64_t key = 0;
        int hint = 0;
        std::uint32_t reopened = noSlot;
        SegmentId after = 0;
        bool hasPlace = false;
        std::uint32_t layer = 0;
        std::int64_t marker = 0;
        std::vector<Level> levels;
        std::vector<std::uint32_t> layersOutside; // of each open level
        std::vector<Run> runs;                    // kept from segment to segment, with their memory
        std::size_t used = 0;
    };

    std::uint32_t slotOf(SegmentId id) const;
    std::uint32_t penIndex(const Pen& pen);
    Run& runOf(Writer& writer, int viewport);
    void writeState(const Writer& writer, Run& run, std::uint32_t pen);
    void leaveEntities(Run& run, std::size_t depth);
    void begin(Writer& writer, std::int64_t key, int layer, bool visible, SegmentHint hint);
    void store(std::uint32_t slot, const Run& run);
    void setWords(SceneList& list, const std::uint32_t* words, std::size_t count);
    void addList(std::uint32_t slot, SceneList list, const std::uint32_t* words, std::size_t count);
    std::uint32_t placeBehind(SegmentId after, DrawingMode mode) const;
    std::uint32_t placeOf(const Writer& writer, DrawingMode mode) const;
    void link(std::uint32_t slot, DrawingMode mode, std::uint32_t after);
    void unlink(std::uint32_t slot);
    void freeSegment(std::uint32_t slot);
    SegmentId removeList(std::uint32_t list); // the segment's id, or 0 if it goes with it
    SegmentId removeFrom(int viewport, std::uint32_t list);
    void removeLists(DrawingMode mode, int viewport);
    bool dropFirst(DrawingMode mode);
    void damage(const SceneSegment& segment, const SceneList& list) const;
    void damageAll(SegmentId id) const;
    SegmentLists<Slots<SceneList>> listsOf(std::uint32_t slot) { return {m_lists, m_segments[slot].lists}; }
    SegmentLists<const Slots<SceneList>> listsOf(std::uint32_t slot) const
    {
        return {m_lists, m_segments[slot].lists};
    }
    void turnMainLists();
    template <class Test> void removeHighlights(std::uint32_t slot, Test test);
    void removeHighlights(SceneSegment& segment);
    void packHighlights();
    void countPale(std::uint32_t slot, int change);
    void packIfWasteful();
    void useRecords(const std::uint32_t* words, std::size_t length);
    void leaveRecords(const std::uint32_t* words, std::size_t length);
    void leaveRecord(std::uint32_t index);
    std::uint32_t addSegment(std::int64_t key, int hint, DrawingMode mode, std::uint32_t after);
    template <class Change> void changeLayerWords(SceneList& list, Change change);

    DamageSink m_damaged;
    Slots<SceneSegment> m_segments;
    Slots<SceneList> m_lists;
    ShownSegments m_shown;
    mutable NearbyLists m_nearby;
    Arena m_arena;
    std::size_t m_deadWords = 0;
    std::uint32_t m_generation = 0;
    std::uint32_t m_lastPen = 0;
    std::uint32_t m_first[drawingModes], m_last[drawingModes];
    Writer m_writers[drawingModes];
    std::vector<KeptRecord> m_records;
    std::vector<std::uint32_t> m_freeRecords;
    std::vector<Pen> m_pens;
    struct PenHash {
        std::size_t operator()(const Pen& pen) const;
    };
    std::unordered_map<Pen, std::uint32_t, PenHash> m_penIndexes;
    std::vector<VrelLineType> m_lineTypes;
    std::vector<Highlight> m_highlights; // in the order in which they were made
    std::size_t m_goneHighlights = 0;
    int m_paleHighlights = 0;
};

} // namespace zr
