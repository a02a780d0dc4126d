// Objects on their way into another drawing, or into this one again: a small drawing holds them meanwhile.
#pragma once

#include <optional>

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

struct CarriedObjects {
    ZrString file;     // theirs: whoever has packed them removes it
    ZrString source;   // the drawing that they come from; empty: never saved
    ZrGePoint3d base;  // in the world
    int sheetUnit = 0; // of INSUNITS, in which the sheet counts that they lay on; 0: they are of the model
    ZrGeVector3d xAxis = ZrGeVector3d::kXAxis,
                 yAxis = ZrGeVector3d::kYAxis; // the user's, when they were taken
};

ZrString newObjectFile(); // a name that is free
std::optional<CarriedObjects> packObjects(const ZrDbObjectIdArray& ids,
                                          const ZrGePoint3d& base); // none: not written

struct UnpackWishes {
    bool asBlock = false;
    bool asksPlace = true;            // else the base stays where it is
    bool isPlacedHere = false;        // it is a place of this drawing, whatever unit they come from
    ZrDbObjectIdArray originals = {}; // erased, where they were cut: they come back, with all that names them
    ZrDbObjectIdArray cutElsewhere =
        {}; // in the same drawing, as drawn: texts tell of their copies from now on
};
bool unpackObjects(const CarriedObjects& objects, const UnpackWishes& wishes); // false: the user has given up
