#pragma once

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

// Ordinate dimensions that are carried with what they measure take their zero point along, and go on telling
// the old place, as those of a detail should. Whoever moves or copies a hole in its plate hears of it once
// the command has ended.
void noteZeroPoints(const ZrDbObjectIdArray& carried);
