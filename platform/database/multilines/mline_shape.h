// Where the lines of a multiline run, in its plane. Places on a segment are lengths from its first vertex,
// along the path.
#pragma once

#include <limits>
#include <vector>

#include "geometry/points.h"

namespace zr
{

struct MlineCut {
    static constexpr double farAway = 1e100; // past the end of the segment, wherever that will be
    int segment = 0;
    int line = 0; // of the style
    double from = 0, to = 0;

    bool reachesEnd() const { return from <= -farAway || to >= farAway; }
    bool isSound() const { return segment >= 0 && line >= 0 && from < to; } // damaged files hold others
};

struct MlineGeometry {
    std::vector<ZrGePoint2d> path;
    std::vector<double> offsets; // of the lines, to the left
    std::vector<MlineCut> cuts;  // in their order; they don't touch each other
    bool isClosed = false;

    struct Span {
        double from, to;
    };
    struct Place {
        int segment = 0;
        int line = 0;
        double along = 0;
    };
    struct Piece {
        int segment, line;
        ZrGePoint2d from, to;
    };

    int segments() const;
    int vertexAfter(int segment) const { return (segment + 1) % static_cast<int>(path.size()); }
    ZrGeVector2d direction(int segment) const; // also of one without length
    ZrGePoint2d at(int segment, double along, double offset) const;
    ZrGePoint2d corner(int vertex, double offset) const; // where a line turns
    ZrGePoint2d endOf(int line, bool atStart) const;     // of an open one, perhaps askew
    double along(int segment, ZrGePoint2d point) const;
    Span span(int segment, double offset) const;
    Place nearest(ZrGePoint2d point) const;
    std::vector<Piece> pieces() const; // what is seen
    std::vector<Span> visible(int segment, int line) const;

    void addCut(const MlineCut& cut);
    void removeCut(const MlineCut& healed);
    void insertVertex(const Place& place);
    void removeVertex(int vertex);
    // Of the path, at a place between two vertices, which leads the same way there. Below 0: none.
    int segmentAt(ZrGePoint2d place, ZrGeVector2d way) const;
    // An open path that lies along the old one, or goes on beyond it.
    void runAlong(const std::vector<ZrGePoint2d>& part);
    // Nothing is left of the segment beyond these places, one for each line, nor of what follows.
    void endAt(int segment, bool keepsStart, const std::vector<double>& stops);
};

// Where a line beside one segment meets one beside another, along the first. Parallel ones never do.
double meeting(const MlineGeometry& a, int segment, double offset, const MlineGeometry& b, int otherSegment,
               double otherOffset);

} // namespace zr
