// Object snap: places of what is drawn, near the pointer.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "snapping/snap_modes.h"

class PacqNode;
class ZrGeCurve3d;
struct ie_item;
using PacqExpression = std::shared_ptr<const PacqNode>;

struct SnapQuestion {
    int modes = 0;             // of SnapMode
    bool ignoresBelow = false; // what lies under the plane of the user
    bool ignoresHatches = false;
    bool wantsAll = false;                         // not the best one alone
    std::vector<ZrDbCustomOsnapMode*> custom = {}; // of modules
    std::vector<ZrGePoint3d> bases = {};           // of perpendiculars and tangents: at least one
    bool isThroughSheet = false;                   // by a pointer that is on the sheet around the viewport
    std::optional<ZrGePoint3d> typed = {};         // the place itself: it means the same in all views
    ZrArray<ZrDbObjectId> pulled = {};             // by their grips: see ZrEdOsnapHelper
};

// A place on an object, in world coordinates.
struct FoundSnap {
    int mode = 0; // 0: nothing was found
    ZrGePoint3d point;
    double distance = 0;            // from the pointer, as candidates are ranked
    ZrDbObjectId entity{}, other{}; // the other one of an intersection
    long long marker = 0;
    ZrDbObjectId viewport{};                     // through which a layout shows it
    ZrGePoint3d inModel{};                       // where it lies there
    const ZrDbCustomOsnapMode* custom = nullptr; // of SnapMode::Custom
    bool isOpen = false;                       // the point is only near the place, which the next one decides
    ZrGePoint3d base{};                        // of a perpendicular or tangent
    std::shared_ptr<const ZrGeCurve3d> edge{}; // on which it lies; null: on none
};

// Where ways begin that the pointer may follow later: ends of what goes on beyond them, and straight edges
// that have parallels.
struct PathStarts {
    struct End {
        ZrGePoint3d place;
        std::shared_ptr<const ZrGeCurve3d> curve;
        ZrDbObjectId entity;
    };
    std::vector<End> ends;                                 // under the aperture
    std::vector<End> parallel;                             // the place is the one next to the pointer
    std::vector<std::shared_ptr<const ZrGeCurve3d>> edges; // all, for crossings with ways
    ZrDbObjectId dimension;                                // under the aperture
};

// What modules have added, and the next searches look for.
extern std::vector<ZrDbCustomOsnapMode*> workingOsmodes;

// The place to which a pointer would snap there; nobody is told.
FoundSnap snapUnder(const ZrGePoint3d& local, int modes);

// OSNAPZ lays everything that is snapped to into the user's plane.
ZrGePoint3d asHighAsWanted(const ZrGePoint3d& place);

// Looks for a snap at the local point: 1 when one was found, which then is the point. Where a crossing is
// wanted and one object lies there alone, the item takes it; seeded with it, the next search crosses it with
// another.
int osnap(PacqExpression* expression, int mode, double* point, int, wchar_t**, ie_item* item,
          int seedFromItem, short* detail, bool negZ, bool projectToView);
