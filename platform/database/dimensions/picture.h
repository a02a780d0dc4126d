// What is seen of a dimension: objects of their own, in no drawing.
#pragma once

#include "database/dimensions/arrowheads.h"

class ZrDbDimension;
class ZrDbHeader;
class ZrDbMText;

namespace zr
{

struct DimensionPicture {
    Pieces pieces;
    ZrGePoint3d text; // its middle
};
DimensionPicture pictureOf(const ZrDbDimension& dimension);

std::unique_ptr<ZrDbMText> emptyText(const ZrDbDimension& dimension, const ZrDbHeader& look); // in no place

} // namespace zr
