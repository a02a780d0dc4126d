// The faces that a viewport shows, as a grid finer than its pixels: what lies behind them, and how they are
// filled.
#pragma once

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "database/stub.h"
#include "database/StubSet.h"
#include "geometry/edge_records.h"
#include "geometry/points.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"

struct FacePicture;
struct SeenWindow;

// A triangle of the world, between two colours (0xAARRGGBB) as the light falls on its corners: 0 dark, 1
// bright, 2 white.
struct LitFacet {
    std::array<ZrGePoint3d, 3> corners;
    std::array<double, 3> lights;
    std::uint32_t dark, bright;
    bool isFill; // of a flat drawing: seen on a face in its plane, and on those before it
    const FacePicture* picture = nullptr; // in place of the colours; their alpha counts
    bool isBlank = false;                 // it only hides what is behind it
    bool isDrawnLater = false;            // as far as nothing else that is seen through is there
    double linesOff = HUGE_VAL;           // how far lines that its body draws may lie off it: 0 on planes
};

struct FacePixels { // the topmost row first; 0xAARRGGBB, and 0 where there is no face
    int width = 0, height = 0;
    std::vector<std::uint32_t> colours;
};

struct PixelsInPlace {
    FacePixels pixels;
    DisplayRect place;
};

class DepthPicture
{
public:
    enum class Keeps { Depths, Colours };

    DepthPicture(const SeenWindow& seen, Keeps kept);

    // Empties a part (display coordinates). Faces fill only that from then on.
    void clear(const DisplayRect& part);
    // Bodies draw their lines on round faces, which lie a little off the facets that these are cut into. So
    // far at the most; HUGE_VAL: nobody knows.
    void addFace(std::span<const ZrGePoint3d> world, double linesOff);
    // The same in display coordinates: no part is too near.
    void addSeenFace(std::span<const ZrGePoint3d> seen, double linesOff);
    // All at once: those that let others through lie over what is behind them. The function is called from
    // several threads.
    void addFacets(std::size_t count, const std::function<LitFacet(std::size_t)>& facetAt);
    // Where the same faces, seen from the light, hide what is there: on the ground at that height, and on
    // faces. Those that are lit from there are dark already where they turn away.
    enum class FaceShadows { None, All, OfOthers };
    void castShadows(const DepthPicture& fromLight, const ZrGeVector3d& towardsLight, double ground,
                     FaceShadows onFaces);
    // Others hide it where they stand before it. They get colours only where the picture below lacks them.
    void putBehind(const DepthPicture& others, const DepthPicture& below);
    void drawSilhouettes(std::uint32_t colour, double width); // 0x00RRGGBB, in display units
    // Those whose lines are edges of faces.
    void noteSolid(const ZrDbStub* entity) { m_solids.insert(entity); }
    bool isSolid(const ZrDbStub* entity) const { return m_solids.contains(entity); }

    // What has faces itself: an object, or one inside of a reference, whose other lines are no edges.
    void noteBody(const ZrDbStub* drawn) { m_bodies.insert(drawn); }
    bool isBody(const ZrDbStub* drawn) const { return m_bodies.contains(drawn); }

    // Of these, those whose faces hide nothing. Null stands for copies.
    void noteSeenThrough(const ZrDbStub* drawn) { m_seenThrough.insert(drawn); }
    bool isSeenThrough(const ZrDbStub* drawn) const { return m_seenThrough.contains(drawn); }

    // Of a line in display coordinates, from its start on. Edges may lie where round faces end. Outlines are
    // given as they run beside their own faces.
    enum class LineKind { Edge, Outline };
    std::vector<glineseg> visibleParts(const glineseg& seen, LineKind kind = LineKind::Edge) const;
    // Of a flat polygon; holes hang on it by edges that lead there and back.
    using Outline = std::vector<ZrGePoint3d>;
    // What lets others through is left out where faces show it already, together with others that do.
    enum class Fill { Opaque, SeenThrough };
    std::vector<Outline> visibleParts(const Outline& seen, Fill fill = Fill::Opaque) const;
    // As the faces are filled within such a polygon: to be laid over lines that were drawn there before it.
    // Nothing: all of that is hidden, or none is meant.
    // Where something lies over it, or before it, that lets it through.
    std::optional<PixelsInPlace> tintedWithin(const Outline& seen) const;
    // Where a picture in its plane hides what is below.
    std::optional<PixelsInPlace> filledBy(const FacePicture& picture, const Outline& seen) const;
    bool isVisible(const ZrGePoint3d& seen) const;
    bool isOnFace(const ZrGePoint3d& seen) const;     // or at its border
    bool isBehindFace(const ZrGePoint3d& seen) const; // or behind its border
    bool isAtFace(const ZrGePoint3d& seen) const;     // or behind its border, where a round one turns away
    // A face that may end at this place of a line: it isn't far behind, unless it is steep or turns away.
    bool isFaceBeside(const ZrGePoint3d& seen, const ZrGeVector2d& aside) const;

    std::optional<double> depthAt(const ZrGePoint2d& seen) const; // of the nearest face; none without one

    DisplayRect place() const;
    double cellSize() const { return m_cellSize; } // display units
    double pixel() const { return m_pixel; }
    const ViewProjection& projection() const { return m_projection; }
    bool isSeenIn(const SeenWindow& seen) const; // as fine as there, and at the same place
    bool fits(const SeenWindow& seen) const;     // or covers it, pixel on pixel
    bool keepsColours() const { return !m_colours.empty(); }
    FacePixels pixels() const; // as fine as the screen

private:
    // Half of a number, as there are millions of them: not below the whole one, and above it by a hundredth
    // at the most.
    class Rough
    {
    public:
        Rough() = default;
        explicit Rough(double value)
            : m_bits(static_cast<std::uint16_t>(
                  (std::bit_cast<std::uint32_t>(static_cast<float>(value)) + 0xFFFF) >> 16))
        {
        }
        operator double() const { return std::bit_cast<float>(static_cast<std::uint32_t>(m_bits) << 16); }

    private:
        std::uint16_t m_bits = 0;
    };
    struct Cell {
        float depth = -1e30F; // of the nearest face
        Rough change;         // of that depth within the cell
        Rough linesOff;       // how far lines on the face may lie behind it; 0: it is a plane
    };

    struct SeenFacet;
    class SeenThrough;
    enum class Pass { Opaque, SeenThrough };
    void addSeen(const LitFacet& facet, std::uint32_t order, std::vector<SeenFacet>& seen) const;
    void fillRows(const SeenFacet& facet, int from, int to, Pass pass, SeenThrough* seenThrough);
    std::uint32_t colourOf(const FacePicture& picture, int column, int row, double depth) const;
    template <class IsMeant>
    std::optional<PixelsInPlace> filledWithin(const Outline& seen, const IsMeant& isMeant) const;
    FacePixels asPixels(const std::vector<std::uint32_t>& colours, int width, int height) const; // in cells

    bool mayHoldMiddle(std::span<const ZrGePoint3d> corners) const;       // of a cell that is being filled
    void fill(std::span<const ZrGePoint3d> corners, double linesOff);     // flat; in cells
    void fillBent(std::span<const ZrGePoint3d> corners, double linesOff); // its corners may lie in two planes
    // In depths, of a face that changes its own so much from cell to cell.
    Rough offInDepth(double linesOff, double depth, double alongX, double alongY) const;
    // `take` gets a row, and from where to where the polygon reaches in its middle.
    template <class Take>
    static void forRowsOf(std::span<const ZrGePoint3d> corners, int firstRow, int endRow, const Take& take);
    void countDepthsFrom(const ZrGePoint3d& world); // far from the origin the cells couldn't tell them apart
    double depthOf(const Cell& cell) const { return cell.depth + m_zero.value_or(0); }
    ZrGePoint3d inCells(const ZrGePoint3d& seen) const;
    Outline inCells(const Outline& seen) const;
    // Of what isn't cut off.
    std::vector<ZrGePoint3d> cornersInCells(std::span<const ZrGePoint3d> world) const;
    const Cell* cellAt(double x, double y) const; // null: off the window
    template <class Test> bool isAnyRound(const ZrGePoint3d& seen, Test test) const;
    bool isVisibleAt(double x, double y, double depth, LineKind kind = LineKind::Edge) const;
    bool isWhereRoundFaceEnds(double x, double y, double depth, const Cell& cell) const;
    bool isWhereRoundFaceMeetsAnother(double x, double y, double depth, const Cell& cell) const;
    std::optional<double> depthOfFaceBeside(double x, double y, int right, int up) const; // -1, 0 or 1 cell
    double slack(const Cell& cell) const { return cell.change + m_leastSlack; }
    double slackFor(const Cell& cell) const; // for lines on its face
    double offFace(const Cell& cell) const;  // how far they may lie off it
    bool isTintedAt(int column, int row) const;
    ZrGeVector3d normalAt(int column, int row) const; // world

    struct CellRect {
        int firstColumn, firstRow, endColumn, endRow;
    };

    const ViewProjection m_projection;
    const double m_pixel;     // display units
    const bool m_isDrawnOver; // see SeenWindow
    int m_cellsPerPixel = 1;
    int m_width, m_height;
    double m_left, m_bottom, m_cellSize;
    std::optional<double> m_zero; // the depth that counts as 0: that of the first face
    double m_leastSlack;          // for what lies on a face, which may be a facet of a round one
    CellRect m_filled;            // by faces
    std::vector<Cell> m_cells;
    std::vector<ZrGePoint3d> m_corners;   // of the face that is being added, in cells
    std::vector<std::uint32_t> m_colours; // the lowest row first; multiplied by their own alpha
    std::vector<std::uint8_t> m_isTinted; // by what is seen through and isn't drawn later; empty: nothing is
    StubSet m_solids, m_bodies, m_seenThrough;
};
