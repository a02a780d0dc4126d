// Curves in a plane that cross and touch each other, and the areas among them.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "geometry/curves2d.h"

namespace zr
{

struct NetCurve {
    std::shared_ptr<const ZrGeCurve2d> curve;
    std::size_t tag = 0;        // the caller's
    std::vector<double> places; // where others meet it
    ZrGePoint2d min, max;       // its box

    NetCurve(std::shared_ptr<const ZrGeCurve2d> curve, std::size_t tag);
};

// Fills the places; the curves come into another order. True: some meet, perhaps only within what is allowed.
// Pairs that the function answers true for are passed over.
using GivesUp = std::function<bool()>; // asked now and then, so that long searches can end
bool findMeetings(std::vector<NetCurve>& curves, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& passesOver = {},
                  const GivesUp& givesUp = {});

class CurveNet
{
public:
    // Ends that lie no further apart than the gap are joined. Who gives up gets an empty net.
    CurveNet(std::vector<NetCurve> curves, double gap = 0, const GivesUp& givesUp = {});

    struct Loop {
        std::vector<std::unique_ptr<ZrGeCurve2d>> curves; // each begins where the one before ends
        std::vector<std::size_t> tags;                    // of the curves they are parts of, each once
    };
    // What surrounds the point, counter-clockwise, then the islands inside of that, and in these. Empty:
    // nothing does. Null instead: the point lies on a curve.
    std::unique_ptr<std::vector<Loop>> around(ZrGePoint2d point) const;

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
    void part(std::size_t curve, Nodes& nodes);
    void bridgeGaps(double gap);
    void dropDeadEnds();
    void dropDoubles(const Node& node);
    void sortWays(Node& node);
    void findGroups();

    const Piece& pieceOf(Way way) const { return m_pieces[way / 2]; }
    std::size_t startOf(Way way) const { return pieceOf(way).ends[way % 2]; }
    std::size_t endOf(Way way) const { return pieceOf(way).ends[1 - way % 2]; }
    double lengthOf(const Piece& piece) const;
    ZrGePoint2d pointAlong(Way way, double distance) const;
    Way next(Way way) const; // along the same area
    std::vector<Way> loopOf(Way way) const;
    double area(const std::vector<Way>& loop) const;
    std::vector<ZrGePoint2d> outline(const std::vector<Way>& loop) const;
    void addCrossings(const ZrGeLineSeg2d& ray, std::size_t first, std::size_t last,
                      std::vector<Crossing>& crossings) const;
    bool findCrossings(ZrGePoint2d point, std::vector<Crossing>& crossings) const; // false: it lies on one
    std::vector<std::vector<Way>> findRims() const;
    Loop curvesOf(const std::vector<Way>& loop) const;

    std::vector<NetCurve> m_curves;
    std::vector<Piece> m_pieces;
    std::vector<Node> m_nodes;
    double m_size = 0, m_allowed = 0;
    std::size_t m_groups = 0;
};

// Appends the curves that come into the box and aren't among all yet; others may come, too.
using FetchCurves = std::function<void(ZrGePoint2d min, ZrGePoint2d max, std::vector<NetCurve>& all)>;
// For places among very many curves: the box of what surrounds the point, found along the rims of what lies
// next to it; other curves aren't even fetched. Empty: nothing does, within the reach. The point alone: it
// lies on a curve. The size is that of the place: what is far smaller counts for nothing.
ZrGeBoundBlock2d findOutline(ZrGePoint2d point, double size, double reach, const FetchCurves& fetch,
                             const GivesUp& givesUp);

} // namespace zr
