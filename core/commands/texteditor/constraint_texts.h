// Dimensions that show a constraint say "name=expression"; that is what the user changes in them.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

ZrDbObjectId get_variable_for_entity(ZrDbObjectId dimension); // null: it shows none
// What a click there puts into an expression; empty: no dimension with a name lies there.
ZrString constraintNameAt(const ZrPoint<int>& pixel);
// False: the drawing can't follow that, and the user knows why. What he has left as it was isn't applied.
bool validate_constraint(ZrDbObjectId dimension, const ZrString& text);
