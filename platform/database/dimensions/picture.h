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
enum class DimensionParts { All, Lines };
DimensionPicture pictureOf(const ZrDbDimension& dimension, DimensionParts parts = DimensionParts::All);

std::unique_ptr<ZrDbMText> emptyText(const ZrDbDimension& dimension, const ZrDbHeader& look); // in no place

} // namespace zr
