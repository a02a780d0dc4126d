// Dimensions measure objects of other spaces, too: of the model as a sheet shows it, and in blocks.
#pragma once

#include <optional>
#include <vector>

#include "geometry/matrices.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDimension;
class ZrDbViewport;

namespace zr
{

ZrGeMatrix3d fromModel(const ZrDbViewport& viewport); // to where it is seen on the sheet

struct MeasuredSpace {
    ZrGeMatrix3d toDimension;
    bool isOnSheet = false; // seen through a viewport: what is higher lies in the same plane
    double scale = 1;       // of lengths
    ZrDbObjectId through{}; // that viewport, or the block reference; null: it is the same space

    ZrGePoint3d there(const ZrGePoint3d& point) const { return toDimension.inverse() * point; }
    ZrGePoint3d here(const ZrGePoint3d& point, const ZrGePoint3d& before) const;
};

// `near` is where the dimension measures it now, which tells through which viewport as long as its ties don't
// listen to one. None: nobody knows.
std::optional<MeasuredSpace> measuredSpace(const ZrDbDimension& dimension, ZrDbObjectId object,
                                           const ZrGePoint3d& near);

// Of a block that stands there several times, or within another one. None: the object is followed itself.
std::vector<ZrDbObjectId> referencesThatShow(const ZrDbDimension& dimension, ZrDbObjectId object);

} // namespace zr
