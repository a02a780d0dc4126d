// Dimensions follow what their ties (ZrDbDimAssoc) lead to.
#pragma once

#include "database/dimensions/shown_points.h"
#include "text/annotation_losses.h"
#include "text/former_corners.h"
#include "text/old_states.h"
#include "text/watched_command.h"

// What is the same for all that follow together.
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
};

// Where it was moved to as a whole, and the curve that it was. Nothing: nobody knows.
std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id, const AnnotationRound& round);
std::shared_ptr<const ZrDbCurve> curveBefore(ZrDbObjectId id, const AnnotationRound& round);
// What ends where FILLET or CHAMFER has made two corners of one, and what lies between.
ZrDbObjectIdArray curvesAtCutCorners(const ZrDbObjectIdArray& curves, const OldStates& before);

// Of a dimension that was moved itself; before any of them follows, but after the surfaces.
void settleFeet(ZrDbObjectId dimension, const AnnotationRound& round, AnnotationLosses& losses);
void followTies(ZrDbObjectId ties, const ChangedObjects& changed, const AnnotationRound& round,
                AnnotationLosses& losses);
