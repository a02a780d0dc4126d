// Curves in a plane that cross and touch each other, and the areas among them.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "geometry/curves2d.h"

namespace zr
{

class BoxTree;
class InsideTest;

struct NetCurve {
    std::shared_ptr<const ZrGeCurve2d> curve;
    std::size_t tag = 0;        // the caller's
    std::vector<double> places; // where others meet it, or it itself
    ZrGePoint2d min, max;       // its box
    ZrGePoint2d start;          // of a straight one
    ZrGeVector2d along;         // from there to its end
    bool isStraight = false;

    NetCurve(std::shared_ptr<const ZrGeCurve2d> curve, std::size_t tag);
    // There are millions of straight ones at times: they answer without the curve.
    ZrGePoint2d pointAt(double place) const
    {
        return isStraight ? start + along * place : curve->evalPoint(place);
    }
    double lengthBetween(double a, double b) const;
};

// The numbers of curves that may meet.
using Neighbours = std::vector<std::pair<std::uint32_t, std::uint32_t>>;

// Fills the places. True: some meet, or one crosses itself, perhaps only within what is allowed. Where one
// goes on in the other, as in an outline, that end doesn't count.
using GivesUp = std::function<bool()>; // asked now and then, so that long searches can end
bool findMeetings(std::vector<NetCurve>& curves, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& followEachOther = {},
                  const GivesUp& givesUp = {});

class CurveNet
{
public:
    // Ends that lie no further apart than the gap are joined. Who gives up gets an empty net.
    CurveNet(std::vector<NetCurve> curves, double gap = 0, const GivesUp& givesUp = {});
    // Curves that only end where others begin stay whole, whatever crosses them.
    static CurveNet ofEnds(std::vector<NetCurve> curves, double gap, const GivesUp& givesUp = {});

    struct Loop {
        std::vector<std::unique_ptr<ZrGeCurve2d>> curves; // each begins where the one before ends
        std::vector<std::size_t> tags;                    // of the curves they are parts of, each once
        bool hasGap = false;                              // ends were joined
    };
    // What surrounds the point, counter-clockwise, then the islands inside of that, and in these. Empty:
    // nothing does. Null instead: the point lies on a curve.
    std::unique_ptr<std::vector<Loop>> around(ZrGePoint2d point) const;
    std::vector<Loop> rims(const GivesUp& givesUp = {}) const; // clockwise round all that hangs together
    std::vector<Loop>
    areas(const GivesUp& givesUp = {}) const; // outlines of the smallest ones, counter-clockwise

private:
    static constexpr std::size_t bridge = static_cast<std::size_t>(-1); // tag of what joins a gap

    struct Piece {
        std::size_t curve;
        double from, to;
        std::size_t ends[2]; // nodes
        bool isGone = false;
    };
    // A piece in one of its directions: twice its number, and one more for backwards.
    using Way = std::size_t;
    struct Node {
        ZrGePoint2d place;
        std::vector<Way> leaving; // counter-clockwise
        std::size_t group = 0;    // of all that hangs together
    };
    struct Crossing {
        double distance;
        Way way; // with the point on its left
    };

    friend class OutlineSearch;
    CurveNet() = default;

    class Nodes;
    void measure();
    enum class Doubt { Ends, Allowed };
    bool build(const Neighbours& neighbours, double gap, Doubt doubt, const GivesUp& givesUp);
    bool areAreasApart() const;
    void findWays(const GivesUp& givesUp = {});
    void part(std::size_t curve, Nodes& nodes);
    void bridgeGaps(double gap);
    std::size_t nearestOpenEnd(std::size_t end, double gap, const std::vector<std::size_t>& open,
                               const BoxTree& tree) const; // itself: there is none
    void bridgeGap(std::size_t end, std::size_t other);
    void dropDeadEnds();
    void dropDoubles(const Node& node);
    double leftOf(Way way, Way other) const;
    void sortWays(Node& node);
    void findGroups();

    const Piece& pieceOf(Way way) const { return m_pieces[way / 2]; }
    std::size_t startOf(Way way) const { return pieceOf(way).ends[way % 2]; }
    std::size_t endOf(Way way) const { return pieceOf(way).ends[1 - way % 2]; }
    double lengthOf(const Piece& piece) const;
    ZrGePoint2d pointAlong(Way way, double distance, double length) const; // of the whole way
    Way next(Way way) const;                                               // along the same area
    std::vector<Way> loopOf(Way way) const;
    double area(const std::vector<Way>& loop) const;
    InsideTest insideOf(const std::vector<Way>& loop) const;
    void addCrossings(const ZrGeLineSeg2d& ray, std::size_t first, std::size_t last,
                      std::vector<Crossing>& crossings) const;
    bool findCrossings(ZrGePoint2d point, std::vector<Crossing>& crossings) const; // false: it lies on one
    bool appendArea(const std::vector<Way>& loop, std::vector<Loop>& loops) const;
    void appendRims(const std::vector<bool>& isWanted, std::vector<Loop>& loops,
                    const GivesUp& givesUp = {}) const; // by group
    std::vector<std::vector<Way>> withoutBridges(const std::vector<Way>& loop) const;
    bool isThereAndBack(const std::vector<Way>& loop) const;

    struct Part { // of a curve; an arc may end behind a full turn
        std::size_t curve;
        double from, to;
        bool isReversed;
    };
    Loop curvesOf(const std::vector<Way>& loop) const;
    bool join(Part& part, const Part& next) const; // false: it doesn't go on with that
    std::unique_ptr<ZrGeCurve2d> cut(const Part& part) const;

    std::vector<NetCurve> m_curves;
    std::vector<Piece> m_pieces;
    std::vector<Node> m_nodes;
    double m_size = 0, m_allowed = 0;
    std::size_t m_groups = 0;
};

// What lies in a place, for searches that look at little of it.
struct PlaceOfCurves {
    using Object = std::uint32_t; // the number of what the curves belong to
    using Objects = std::vector<Object>;
    Object count = 0;
    // Appends those of some that come into the box; more may.
    std::function<void(ZrGePoint2d min, ZrGePoint2d max, std::span<const Object> some, Objects& found)> find;
    std::function<void(Object object, std::vector<NetCurve>& curves)> appendCurves;
    std::function<bool(Object object)> isCostly =
        {}; // its curves are fetched only close by. None: nothing is
};
struct FoundArea {
    std::vector<CurveNet::Loop> loops; // as CurveNet::around tells them; none: nothing surrounds the point
    bool isOnCurve = false;
    bool isBeside = false; // what lies first along the ray doesn't surround the point
    // Where curves stop that go round the point, but don't close.
    std::vector<ZrGePoint2d> openEnds;
};
// Among very many curves that may be very long: they are followed only along what surrounds the point, and
// the rest isn't even fetched, but for islands. The size is that of what is looked at: what is far smaller
// counts for nothing. Nothing farther off than the reach surrounds the point. Who gives up hears that nothing
// does.
FoundArea areaAround(ZrGePoint2d point, double size, double reach, const PlaceOfCurves& place,
                     const GivesUp& givesUp);
// Only what a ray from the point meets first may surround it, and islands don't count. Without a direction:
// what lies nearest.
FoundArea areaAlong(ZrGeVector2d ray, ZrGePoint2d point, double size, double reach,
                    const PlaceOfCurves& place, const GivesUp& givesUp);

} // namespace zr
