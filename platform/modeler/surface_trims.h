// Surfaces that end at others, at curves, or at a fillet.
#pragma once

#include "modeler/surface_recipe.h"

class ZrDbEntity;

namespace zr
{

// The surface that the curve draws on its way, to both sides. Null: it only goes along itself.
SharedShape curtainOf(const ZrDbEntity& curve, const ZrGeVector3d& way);

SharedShape longerSheet(const SharedShape& sheet, double length); // wherever it ends

// Those edges of the sheet where it is changed. False: one is parted or gone.
bool findEnds(SurfaceTrim& trim, const Shape& sheet);

// Without a part, or longer. `self` is the surface that has this shape. The trim learns where the part lay.
ShapeResult trimmedShape(const SharedShape& sheet, SurfaceTrim& trim, ZrDbObjectId self);

SurfaceTrim cutAlong(const ZrGePlane& plane); // the part stays to which its normal points
SurfaceTrim cutWith(const SharedShape& solid);

// A surface as it is for a fillet to another one, which may have trimmed it since.
SeenSheet sheetForFillet(ZrDbObjectId surface, ZrDbObjectId other, const Sight& clicked);

// From the middle of the corner along the first surface, to the side of the click. Without a direction: they
// don't meet.
Sight cornerBetween(const SeenSheet& first, const SeenSheet& second);

} // namespace zr
