// What is seen of a dimension: objects of their own, in no drawing.
#pragma once

#include "database/dimensions/arrowheads.h"

class ZrDbDimension;

namespace zr
{

struct DimensionPicture {
    Pieces pieces;
    ZrGePoint3d text; // its middle
};
DimensionPicture pictureOf(const ZrDbDimension& dimension);

} // namespace zr
