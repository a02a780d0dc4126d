// What has happened to a hatch, and to what bounds it, since it was at rest.
#pragma once

#include <set>

#include "hatchfollowing/followed_areas.h"
#include "notices/followed_changes.h"

struct HatchChange {
    std::set<ZrDbObjectId> boundary; // what was changed of it
    FollowedChanges moves;           // how, since the hatch was at rest
    bool isMoved = false;            // the hatch itself
    ZrGeMatrix3d move;               // how
    double rise = 0;                 // with the face below it, which was pulled
    bool isTakenAway = false;        // whatever the command does with others
    bool hasLeft = false;            // its boundary, in an earlier command of a program
    bool wasErased = false;          // the hatch, for a while
    bool wasTried = false;           // and nothing has changed since
    bool isBuiltOver = false;        // by a body whose other edges lie within it
    bool lacksRoom = false;          // for texts whose style has changed

    void goOn(const HatchChange& later)
    {
        for (const auto& each : later.moves)
            if (const auto earlier = moves.find(each.first); earlier != moves.end())
                earlier->second.goOn(each.second);
            else if (!boundary.contains(each.first)) // else nobody knows how it has changed until then
                moves.insert(each);
        boundary.insert(later.boundary.begin(), later.boundary.end());
        isMoved = isMoved || later.isMoved;
        move = later.move * move;
        isTakenAway = isTakenAway || later.isTakenAway;
        hasLeft = hasLeft || later.hasLeft;
        wasErased = wasErased || later.wasErased;
        isBuiltOver = isBuiltOver || later.isBuiltOver;
        lacksRoom = lacksRoom || later.lacksRoom;
    }
};

// Towards the hatch: it may have come along, or have left some behind.
ChangedBoundary changesFor(const ZrDbObjectIdArray& boundary, const HatchChange& hatch);
ChangedBoundary changesFor(const ZrDbHatch& hatch, const HatchChange& change);
