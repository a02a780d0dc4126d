// The area round a point, made of whatever can be seen there: objects may cross, and reach further than it
// does.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/curves2d.h"

struct TracedLoop {
    std::vector<std::unique_ptr<ZrGeCurve2d>>
        curves;                // one after the other, in the plane that the user draws in
    ZrDbObjectIdArray objects; // that it is made of
    bool isText = false;       // the box round one
};

enum class TraceResult {
    Found,
    Open,     // nothing closed surrounds the point
    OnObject, // it lies on one
    GivenUp   // the user didn't want to wait
};

// The outline, then the islands in it, islands in islands too, and texts. Ends no further apart than HPGAPTOL
// are joined.
TraceResult traceArea(const ZrGePoint3d& localPoint, std::vector<TracedLoop>& loops);
// Of those objects alone, round a point of the plane with that normal.
TraceResult traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, ZrGePoint2d point,
                       std::vector<TracedLoop>& loops, bool userMayBreak = false);
