// The area round a point, made of whatever can be seen there: objects may cross, and reach further than it
// does.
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
    Open,        // nothing closed surrounds the point
    OnObject,    // it lies on one
    Beside,      // what was met first doesn't surround the point
    OnOtherFace, // than the areas before it
    GivenUp,     // the user didn't want to wait
    TooSlow      // for a preview
};

struct TracedArea {
    TraceResult result = TraceResult::Open;
    ZrGePoint3d place = {};        // in it, at the height at which the point is seen; local coordinates
    std::vector<TracedLoop> loops; // the outline, then the islands in it, islands in islands too, and texts
    std::vector<ZrGePoint2d> openEnds; // of what nearly surrounds the point
    bool isOnTop = false;              // of a thick object, where others lie at its foot
    std::optional<double> height = {}; // that is meant where its edges tell none

    bool hasGap() const; // the outline closes only because ends were joined
    AreaMark mark() const;
};

// What else than HPGAPTOL and HPISLANDDETECTIONMODE decides what is traced.
struct TraceChoice {
    ZrDbObjectIdArray among;     // none: whatever can be seen
    ZrGeVector2d ray;            // without islands: where to look for the outline. Null: for the nearest one
    bool followsPointer = false; // ends as soon as the user goes on, and after HPQUICKPREVTIMEOUT
    bool inPlaneOnly = false;    // else what lies above and below the user's plane bounds it, too
    bool keepsPlane = false;     // of the areas before it: a click on another face is refused
    struct Level {
        double height;
        bool isOnTop; // of a thick object
    };
    std::optional<Level> before = {}; // of these areas, where all have to lie at one
};

// Ends are joined that lie no further apart than HPGAPTOL, where the area closes by that or becomes smaller,
// and if that doesn't help, ends and the sides of others.
TracedArea traceArea(const ZrGePoint3d& localPoint, const TraceChoice& choice = {});
// Tells the user why there is none, and marks open ends.
TracedArea traceAreaOrTell(const ZrGePoint3d& localPoint, const TraceChoice& choice = {});
// The corners of each text that an object shows, in the plane with that normal; at that height alone, if one
// is given.
std::vector<std::vector<ZrGePoint2d>> framesOfTexts(ZrDbObjectId object, const ZrGeVector3d& normal,
                                                    std::optional<double> height = {});
struct TracedEdge {
    ZrDbObjectId object;
    const ZrGeCurve2d& curve;
    ZrDbObjectId hiddenBy;          // such as a layer that was frozen. Null: it is seen
    const SeenPart* part = nullptr; // of the object, where it is known
};
using LeftOut = std::function<bool(const TracedEdge& edge)>; // without it, all that is hidden
struct TraceAmong {
    LeftOut isLeftOut;
    std::function<std::vector<double>(const TracedEdge& edge)> cutAt; // each piece is asked about by itself
    std::optional<double> height;                                     // only what lies there
    double gap = 0;                                                   // ends this near to others meet them
    ZrDbObjectIdArray atAnyHeight = {}; // these bound it as they are seen, also where a height is given
};
// Of those objects alone, without some of their curves, round a point of the plane with that normal, at its
// height. The size is about that of the area.
TracedArea traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
                      double size, const TraceAmong& choice = {});
