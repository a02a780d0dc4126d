// What is the same for all that follow together.
#pragma once

#include <map>
#include <set>

#include "database/dimensions/shown_points.h"
#include "database/ZrDbDimAssoc.h"
#include "text/former_corners.h"
#include "text/old_states.h"
#include "text/watched_command.h"

struct AnnotationRound {
    const OldStates& before;
    const ZrDbObjectIdArray& pieces; // that a command has split off
    CurvesByPlace& piecesByPlace;
    CurvesByPlace& successors; // of what it has erased
    const std::map<ZrDbObjectId, ChangedObjects>& followers;
    ZrDbDimAssoc::Corners corners; // of polylines that have as many as before
    const ChangedObjects& remade;  // references whose blocks are others now
    FormerCorners& formerCorners;  // of these blocks
    zr::ShownPoints& shown;
    std::set<const ZrRxClass*> partedKinds = {}; // of what is there in several pieces: texts may tell of one
    bool stretchesPlan = false;
    const ZrDbObjectIdArray* atCutCorners = nullptr; // null: the command cuts none
    bool joins = false;                              // and moves nothing
    bool hasWindows = false;                         // as STRETCH has them
    bool holdsOthers = false;                        // in these, whether they can be stretched or not
    CurvesByPlace* movedWhole = nullptr;             // with dimensions. Null: they aren't moved as a whole

    // Then it has its points with what it measures already.
    bool hasMoved(const ZrDbDimAssoc& ties) const { return followers.contains(ties.dimObjId()); }
    // With all others, though nothing measures it, as a plate with its holes.
    bool wentAlong(ZrDbObjectId object) const
    {
        return movedWhole && !before.contains(object) && movedWhole->has(object);
    }
};
