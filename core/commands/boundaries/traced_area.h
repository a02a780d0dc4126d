// The area round a point of the user's plane, made of whatever can be seen there: objects may cross, and
// reach further than it does. In plans they lie at any height.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/curves2d.h"

struct SeenPart;

// Tells areas apart. The same one has its corners a little elsewhere when it is found from another point.
struct AreaMark {
    ZrGePoint2d min, max, middle;
    double length = 0;
    bool operator==(const AreaMark& other) const;
};

struct TracedLoop {
    std::vector<std::unique_ptr<ZrGeCurve2d>>
        curves;                // one after the other, in the plane that the user draws in
    ZrDbObjectIdArray objects; // that it is made of
    bool isText = false;       // the box round one
    bool hasGap = false;       // ends were joined

    AreaMark mark() const;
};

enum class TraceResult {
    Found,
    Open,     // nothing closed surrounds the point
    OnObject, // it lies on one
    Beside,   // what was met first doesn't surround the point
    GivenUp,  // the user didn't want to wait
    TooSlow   // for a preview
};

struct TracedArea {
    TraceResult result = TraceResult::Open;
    std::vector<TracedLoop> loops; // the outline, then the islands in it, islands in islands too, and texts
    std::vector<ZrGePoint2d> openEnds; // of what nearly surrounds the point

    bool hasGap() const; // the outline closes only because ends were joined
    AreaMark mark() const;
};

// What else than HPGAPTOL and HPISLANDDETECTIONMODE decides what is traced.
struct TraceChoice {
    ZrDbObjectIdArray among;     // none: whatever can be seen
    ZrGeVector2d ray;            // without islands: where to look for the outline. Null: for the nearest one
    bool followsPointer = false; // ends as soon as the user goes on, and after HPQUICKPREVTIMEOUT
    bool inPlaneOnly = false;    // else what lies above and below the user's plane bounds it, too
    bool seesPictures = true;    // their borders bound areas
};

// Ends are joined that lie no further apart than HPGAPTOL, where the area closes by that or becomes smaller,
// and if that doesn't help, ends and the sides of others.
TracedArea traceArea(const ZrGePoint3d& localPoint, const TraceChoice& choice = {});
// Tells the user why there is none, and marks open ends.
TracedArea traceAreaOrTell(const ZrGePoint3d& localPoint, const TraceChoice& choice = {});
struct TracedEdge {
    ZrDbObjectId object;
    const ZrGeCurve2d& curve;
    ZrDbObjectId hiddenBy;          // such as a layer that was frozen. Null: it is seen
    const SeenPart* part = nullptr; // of the object, where it is known
};
using LeftOut = std::function<bool(const TracedEdge& edge)>; // without it, all that is hidden
// Of those objects alone, without some of their curves, round a point of the plane with that normal, at its
// height. The size is about that of the area.
TracedArea traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
                      double size, const LeftOut& isLeftOut = {});
