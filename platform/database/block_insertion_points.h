// What blocks know about the place where they are inserted: which of their points can go there, and along
// what they turn.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockTableRecord;

// Modules whose blocks have more insertion points than their base tell them. Points and directions are those
// of the block; a direction wants to lie along what the pointer is on, one without length doesn't. There are
// as many of these as of those.
class ZrDbBlockInsertionPoints
{
public:
    virtual ~ZrDbBlockInsertionPoints() { remove(this); }
    virtual Zorv::ErrorStatus getInsertionPoints(const ZrDbBlockTableRecord& block,
                                                 ZrArray<ZrGePoint3d>& points,
                                                 ZrArray<ZrGeVector3d>& directions) = 0;

    static void add(ZrDbBlockInsertionPoints* provider); // not owned
    static void remove(ZrDbBlockInsertionPoints* provider);
    static const std::vector<ZrDbBlockInsertionPoints*>& all();
};

// The curve among the objects under the pointer that passes closest by the point: its place there, and its
// direction in the plane with that normal (world). eNotApplicable: there is none.
Zorv::ErrorStatus zrdbAlignmentInputPoint(const ZrGePoint3d& point, const ZrArray<ZrDbObjectId>& picked,
                                          const ZrGeVector3d& normal, ZrGePoint3d& place,
                                          ZrGeVector3d& direction);
