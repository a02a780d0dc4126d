// Dimensions follow what their ties (ZrDbDimAssoc) lead to.
#pragma once

#include "text/annotation_losses.h"
#include "text/annotation_round.h"

// What ends where FILLET or CHAMFER has made two corners of one, and what lies between.
ZrDbObjectIdArray curvesAtCutCorners(const ZrDbObjectIdArray& curves, const OldStates& before);

void followTies(ZrDbObjectId ties, const ChangedObjects& changed, const AnnotationRound& round,
                AnnotationLosses& losses);
