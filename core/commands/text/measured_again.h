// Where the points of a dimension are once what it measures has changed.
#pragma once

#include "text/annotation_round.h"

// A dimension that was moved itself has its points with the objects already. False: what it measured was cut
// away.
bool measureAgain(ZrDbObjectId ties, const ChangedObjects& changed, const AnnotationRound& round);

// Of a reference whose block was made anew: it goes to the same corners, or at least as far as that reaches.
// False: nobody knows where these are.
enum class Known { Corners, Reach };
bool followCorners(ZrDbDimAssoc& ties, ZrDbObjectId reference, FormerCorners& corners, Known known);
