// An end of a line that only touches a curve, or meets it squarely: where, the other end decides.
#pragma once

#include <memory>
#include <optional>

#include "questions/questions.h"
#include "runtime/ZrDbObjectId.h"

class ZrGeCurve3d;

struct OpenEnd {
    std::shared_ptr<const ZrGeCurve3d> curve; // where it is seen; null: the end is the point itself
    ZrDbObjectId object;                      // that has the curve, also one within a block
    int snapMode = 0;                         // perpendicular or tangent
    ZrGePoint3d pick;                         // world

    // Of the point that was given last.
    static OpenEnd ofLastPoint(const ZrGePoint3d& world);
    // Null: no such place as seen from there.
    std::optional<ZrGePoint3d> placeFrom(const ZrGePoint3d& other) const;
};

struct LineEnds {
    ZrGePoint3d from, to; // world
};
std::optional<LineEnds> lineBetween(OpenEnd from, OpenEnd to);
// As long as the way and in its direction, if the curve lets it leave like that anywhere.
std::optional<LineEnds> lineAlong(OpenEnd from, const ZrGeVector3d& way);
// To the point that was given last; `how` is that of askPoint: who types a way from the curve leaves it so.
std::optional<LineEnds> lineToLastPoint(const OpenEnd& from, const ZrGePoint3d& world, unsigned how);

// The end of the line that leaves what was touched. Where it does so depends on where it goes: `start`
// follows, also while `preview` is asked, and is what was picked if no end is given.
Answer askLineFrom(const OpenEnd& touched, const Question& question, LocalPoint& start, LocalPoint& end,
                   const CurveMaker& preview);

// While it lives, points may be left open like this.
class OpenEndsAllowed
{
public:
    explicit OpenEndsAllowed(unsigned also = 0);
    ~OpenEndsAllowed();
    OpenEndsAllowed(const OpenEndsAllowed&) = delete;
    OpenEndsAllowed& operator=(const OpenEndsAllowed&) = delete;
};
