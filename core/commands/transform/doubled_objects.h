#pragma once

#include <vector>

#include "geometry/matrices.h"

class SSet;

// Whose copies lie exactly on them: a middle line that was mirrored on itself, the hub of what goes round.
// Nobody sees these, but they are cut twice, and stand twice in lists.
void tellOfDoubled(const SSet& objects, const std::vector<ZrGeMatrix3d>& toCopies);
