// What panels and modules do with hatches.
#pragma once

#include "database/ZrDbHatch.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// That are picked already, or that the user selects now; old ones become real. None: he gave up.
ZrDbObjectIdArray selectHatches();

int zredValidPatternName(const ZrString& name);   // PatternKind; Invalid: no file has it
bool OPMCustomPatternValid(const ZrString& name); // as property palettes ask

// So many lines of its first family fit into its width then. eNotApplicable: it has no lines, or 0 are
// wanted.
Zorv::ErrorStatus zredHPFixScale(ZrDbObjectId hatch, int lines);

// The hatch, which is in no drawing, becomes what an old one or a 2D solid shows; with `transferId` it also
// takes that one's place in the drawing, and is open then. eWrongKind: it is neither.
Zorv::ErrorStatus zredConvertEntityToHatch(ZrDbHatch* hatch, ZrDbObjectId entity, bool transferId);

// Of the only object that is picked, if it is a hatch.
bool isCurrentHatchAssociative();
void setCurrentHatchAssociative(bool associative);

// Whether the current viewport shows a painted place of the hatch at a point of the world: a stroke of its
// pattern under the pick box, or an area around it. The search that runs now then selects it by the marker of
// that place. The direction makes no difference.
bool zrdbHatchHitTest(ZrDbObjectId entity, const ZrGePoint3d& point, const ZrGeVector3d& direction);

// For programs, who get the curves: the outline, and the islands if they want them. eBadArgument: there is
// none.
Zorv::ErrorStatus zredTraceBoundary(const ZrGePoint3d& localPoint, bool detectIslands,
                                    ZrArray<void*>& curves);

// Of the only object that is picked while no command runs, if it is a hatch.
bool isSingleHatchSelected(ZrDbObjectId& id);
