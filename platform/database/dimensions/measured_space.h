// Dimensions measure objects of other spaces, too: of the model as a sheet shows it, and in blocks.
#pragma once

#include <optional>

#include "geometry/matrices.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDimension;
class ZrDbViewport;
struct ZrDbPointRef;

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
    ZrGeVector3d sight() const; // along which it is seen there, 1 long; null: it isn't on a sheet
};

// `near` is where the dimension measures it now, which tells through which viewport as long as its ties don't
// listen to one. None: nobody knows.
std::optional<MeasuredSpace> measuredSpace(const ZrDbDimension& dimension, ZrDbObjectId object,
                                           const ZrGePoint3d& near);

std::optional<MeasuredSpace> throughView(ZrDbObjectId view); // none: it isn't there

// The view in which its feet lie. Null: there is none.
ZrDbObjectId viewUnder(const ZrDbDimension& dimension);

// Whether its feet tell how deep lies what they measure on a sheet, as those of programs that have asked for
// the place there. One of them may lie just in the plane of the sheet.
bool knowsDepths(const ZrDbDimension& dimension);

// Of a block that stands there several times, or within another one. Null: the object is followed itself.
ZrDbObjectId referenceThatShows(const ZrDbDimension& dimension, const ZrDbPointRef& place,
                                const ZrGePoint3d& near);

} // namespace zr
