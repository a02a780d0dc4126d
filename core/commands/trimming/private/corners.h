// Corners between two curves of one plane: rounded, sharp or cut off. Nothing is changed here; what comes of
// the curves is new.
#pragma once

#include <memory>
#include <optional>

#include "application/FailureText.h"
#include "database/ZrDbCurve.h"

std::unique_ptr<ZrDbCurve> copyOf(const ZrDbCurve& curve);

// Whether a line from the first place to the second and one from the third to the fourth lie in one line, one
// behind the other. Where their ends are rounded, what joins them bends a little.
bool doGoStraightOn(const ZrGePoint3d& before, const ZrGePoint3d& end, const ZrGePoint3d& start,
                    const ZrGePoint3d& after);

struct CornerSide {
    const ZrDbCurve* curve; // borrowed; a segment of a polyline as a curve of its own
    ZrGePoint3d kept;       // on the curve: what the user wants to keep
    ZrGePoint3d near;       // of several corners, the one here
    bool isSegment = false; // of an outline that runs on through `kept`: the corner may reach up to there
};

struct Corner {
    std::unique_ptr<ZrDbCurve> curves[2]; // up to the corner; null: it stays as it is
    ZrGePoint3d ends[2];                  // of what lies between them
    ZrGeVector3d normal;
    double radius = 0;          // of the arc there; 0: a straight piece
    ZrGePoint3d centre, middle; // of the arc

    bool isSharp() const { return ends[0].isEqualTo(ends[1]); }
    std::unique_ptr<ZrDbCurve> between() const;        // null: nothing
    double sweepAbout(const ZrGeVector3d& axis) const; // from the first end to the second, clockwise below 0

private:
    double angleAbout(const ZrGeVector3d& axis, const ZrGePoint3d& place) const;
};

struct CornerAnswer {
    std::optional<Corner> corner;
    FailureText refusal = {}; // when there is none
};

CornerAnswer roundCorner(const CornerSide& first, const CornerSide& second, double radius);

// How much is cut off: two distances from the corner, or one and an angle (radians) between it and the cut.
struct Cut {
    double first = 0, second = 0;
    bool isAngle = false;
    bool operator==(const Cut&) const = default;
};
CornerAnswer cutCorner(const CornerSide& first, const CornerSide& second, const Cut& cut);
