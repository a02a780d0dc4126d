// Views hide what lies below solids, thick objects and filled symbols: there areas lie on top of these.
#pragma once

#include <optional>

#include "database/ZrDbObject.h"
#include "geometry/points.h"

class ZrDbHatch;

struct SeenTop {
    ZrDbObjectId object; // or the symbol that shows it
    ZrGePoint3d place;   // world
    bool isThick;        // else it is a fill in a symbol
};
// Of a thick object, or of a fill in a symbol, level with the user's plane and before it. He has laid that
// plane on the faces of others already.
std::optional<SeenTop> topUnder(const ZrGePoint3d& local);
// Of an area whose place was typed: numbers mean what is seen straight above them, in slanted views, too.
// Nothing: the place itself is seen, or a height was set.
std::optional<double> topOverNumbers(const ZrGePoint3d& local, const ZrDbObjectIdArray& outline);
// Of what was selected, so that no part of the hatch lies below it. Nothing: the view hides none, or an
// outline has a height of its own.
std::optional<double> topOfSelected(const ZrDbHatch& hatch);
// Of something that has no level top: nobody could lay the area on it.
bool isBelowSlope(const ZrGePoint3d& local, const ZrDbObjectIdArray& outline);
