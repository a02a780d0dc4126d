// Reads the kept drawing: everything in it as straight vectors, in drawing order. Selections, clipping and
// areas rest on it.
//
//     ZorvVectorIterator vectors;
//     for (vectors.start(device, segment, viewport); !vectors.atEnd(); vectors.next())
//         … vectors.segment() …
//
// The drawing may change meanwhile: a segment that is gone is at its end.
#pragma once

#include "graphics/vrel.h"

#include <vector>

namespace zr
{
struct Affine;
struct AreaRecord;
struct ViewportState;
} // namespace zr

// Logical coordinates. Equal ends: a dot.
struct LogicalVector {
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;

    bool operator==(const LogicalVector&) const = default;
};
struct LogicalWindow {
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0; // x1 <= x2, y1 <= y2; both ends inside

    bool meets(int left, int bottom, int right, int top) const
    {
        return left <= x2 && right >= x1 && bottom <= y2 && top >= y1;
    }
};

class ZorvVectorIterator
{
public:
    // An object on the way from the segment down to a vector.
    struct Level {
        std::int64_t key = 0;
        SegmentHint hint = SegmentHints::Entity;
        int instance = 0; // of an array of inserts
    };

    // False: all that the segment has drawn lies elsewhere. Nothing needs to be taken apart to see that.
    static bool mayMeet(const Vrel& device, Vrel::Segment segment, int viewport, const LogicalWindow& window);

    // Hidden objects are passed over unless `all`. False: there is nothing.
    bool start(const Vrel& device, Vrel::Segment segment, int viewport, bool all = false);
    // Only vectors whose box meets the window.
    bool startSearch(const Vrel& device, Vrel::Segment segment, int viewport, const LogicalWindow& window,
                     bool all = false);

    // Also the undashed paths of patterned lines, which nobody sees: for picking in their gaps.
    void setTakesGaps(bool on) { m_takesGaps = on; }
    // Of patterned areas not the lines that are painted now, which depend on the view: those that meet the
    // window, or, where none could miss it, the outline; or the outlines alone. `x`, `y`: a place of what is
    // looked for. Unless it lies in an area, what is cut out of that, and reaches beyond, is passed over.
    void setPatternsNear(const LogicalWindow& window, int x, int y)
    {
        m_patterns = Patterns::Near, m_patternWindow = window, m_soughtX = x, m_soughtY = y;
    }
    void setOutlinesOfPatterns() { m_patterns = Patterns::Outlines; }

    // Of a search: also the middles of circles and the like in the window, as dots before their vectors.
    // Dashed ones have none.
    void setTakesMiddles() { m_takesMiddles = true; }

    bool atEnd() const { return m_atEnd; }
    void next();
    void leave() { m_atEnd = true; } // who has seen enough
    void nextEntity();               // leaves the innermost entity
    void passTo(std::uint32_t end);  // over all that was drawn before that place (endOfMask)

    const LogicalVector& segment() const { return m_vector; }
    bool isEdgeOfArea() const { return m_isEdgeOfArea; } // of a painted one; its edges follow each other
    // The last one of an area that users see painted: no image, and nothing that only hides what lies below.
    bool completesPaint() const
    {
        return m_isEdgeOfArea && !m_isImage && !m_penHides && m_nextVector == m_vectors.size();
    }
    bool isEdgeOfLetter() const { return m_isEdgeOfLetter; } // of a painted one; its edges follow each other
    bool completesLetters() const { return m_isEdgeOfLetter && m_nextVector == m_vectors.size(); }
    bool isClear() const { return m_penIsClear; } // what lies below is seen through it
    bool isMiddle() const { return m_hasMiddle && m_nextVector == 1; }
    bool isUndashedPath() const { return m_isUndashedPath; }       // of a patterned line, all of it
    bool isOnlyHighlighted() const { return m_isOnlyHighlighted; } // painted while its object stands out
    std::int64_t marker() const { return m_marker; }
    int count() const { return m_count; } // vectors before this one
    // The first is the segment itself. The last has drawn the vector: strokes of a container belong to it.
    const std::vector<Level>& nesting() const { return m_nesting; }

private:
    const std::uint32_t* words() const;        // null: they are gone
    void readOn(const std::uint32_t* list);    // to the next entry that has vectors
    void readEntry(const std::uint32_t* list); // the next one of the list
    void expandRecord(const std::uint32_t* values, const zr::ViewportState& viewport);
    bool expandPattern(const zr::AreaRecord& area, const zr::Affine& placement,
                       const zr::ViewportState& viewport);
    void addMiddle(int x, int y);
    void addVector(double x1, double y1, double x2, double y2);
    void expand(int kind, const std::uint32_t* values, std::uint32_t length);

    const Vrel* m_device = nullptr;
    Vrel::Segment m_segment = 0;
    int m_viewport = 0;
    bool m_all = false;
    bool m_isSearch = false;
    bool m_takesGaps = false, m_takesMiddles = false;
    enum class Patterns { Painted, Near, Outlines } m_patterns = Patterns::Painted;
    LogicalWindow m_window, m_patternWindow;
    int m_soughtX = 0, m_soughtY = 0;

    std::uint32_t m_place = 0; // of the next entry
    std::uint32_t m_length = 0;
    std::vector<LogicalVector> m_vectors; // of the entry that is being read
    std::size_t m_nextVector = 0;

    bool m_atEnd = true;
    bool m_layerIsHidden = false;
    bool m_penPaints = false;
    bool m_penHides = false; // in the colour of the background
    bool m_penIsClear = false;
    bool m_isUndashedPath = false, m_isOnlyHighlighted = false;
    std::int64_t m_marker = 0;
    int m_count = -1;
    LogicalVector m_vector;
    bool m_isEdgeOfArea = false, m_isEdgeOfLetter = false, m_isImage = false, m_hasMiddle = false;
    std::vector<Level> m_nesting;
};

// A straight way across the sheet, and how far beside it things still count.
struct LogicalWay {
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0, reach = 0;
};

struct KeptSegment {
    Vrel::Segment segment = 0;
    std::int64_t key = 0;
    bool isInside = false;   // all of it lies in the window, and some stroke of it is seen
    bool isAtBorder = false; // its box meets one of the ways
    bool isAround = false;   // its box holds the window
};
// Segments of the main mode whose box meets the window, as they lie over each other. Quick enough for each
// pointer move.
std::vector<KeptSegment> segmentsIn(const Vrel& device, int viewport, const LogicalWindow& window,
                                    const std::vector<LogicalWay>& border = {});

// For who reads the strokes of one segment after the other, which lie all over the memory: those that come
// soon are fetched meanwhile, a step nearer each time.
void fetchSegments(const Vrel& device, Vrel::Segment third, Vrel::Segment second, Vrel::Segment next);

// Those along a path, whose ways follow each other: of a line across a full drawing not all of it.
std::vector<KeptSegment> segmentsAlong(const Vrel& device, int viewport, const std::vector<LogicalWay>& path);
