#pragma once

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

// Ordinate dimensions count from a zero point that may lie far from what has been carried with them, as the
// corner of a plate from one of its holes, or the origin of a survey from a kerb. It stays there, so that
// they tell the new place. It goes along where it lies within these objects, where nothing that is drawn
// stays, and with a detail that comes to lie beside all that is drawn.
void keepZeroPoints(const ZrDbObjectIdArray& carried, const ZrGeMatrix3d& way, bool areCopies);
