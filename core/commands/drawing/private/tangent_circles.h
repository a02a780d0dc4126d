// Circles that touch what the user points at, in the plane that he draws in: lines, other circles and points.
#pragma once

#include <optional>

#include "database/local_points.h"
#include "drawing/OpenEnd.h"
#include "geometry/points.h"

struct PlaneCircle {
    ZrGePoint2d centre;
    double radius = 0;
};

// A condition on the circle.
struct Touched {
    enum Kind { Point, Line, Circle, CentreLine, CrossedCircle }; // the last two are met squarely

    Kind kind = Point;
    ZrGePoint2d place;      // on the line; a circle's centre
    ZrGeVector2d direction; // of a line, one unit long; a centre line holds the centre
    double radius = 0;
    ZrGePoint2d pick; // of several circles the user means the one that touches nearest to it

    // None: it is neither straight nor round, or lies in another plane.
    static std::optional<Touched> by(const OpenEnd& end);
    static Touched through(const LocalPoint& point);
    static Touched leaving(const LocalPoint& point, double direction); // beside the point itself
    ZrGePoint2d placeOn(const PlaneCircle& circle) const;
};

// None: there is no such circle.
std::optional<PlaneCircle> circleTouching(const Touched& a, const Touched& b, const Touched& c);
std::optional<PlaneCircle> circleTouching(const Touched& a, const Touched& b, double radius);

// Where an arc ends that begins at the first one, and of which the second one is known, too: where it was
// picked, or where it touches that curve or meets it squarely. None: there is no such arc.
std::optional<LocalPoint> endOfArc(const Touched& a, const Touched& b, const OpenEnd& end);
std::optional<LocalPoint> endOfArc(const Touched& a, const Touched& b, const LocalPoint& lastPoint);
