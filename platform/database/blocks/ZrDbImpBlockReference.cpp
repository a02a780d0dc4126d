/*
 * Turns the fields of a reference into a matrix and a matrix back into fields. getBlockRefXform
 * and setTransform are each other's reverse, so a factor added to one has to be taken out in the
 * other. Both build on the same X direction as offsetOf, which places rows and columns.
 */
#include "database/ZrDbImpBlockReference.h"

#include <cmath>

#include "database/stub.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbExtents.h"

ZrGePoint3d ZrDbImpBlockReference::blockOrigin() const
{
    const auto* const record = block ? ZrDbBlockTableRecord::cast(block->slowObject()) : nullptr;
    return record ? record->origin() : ZrGePoint3d();
}

ZrGeMatrix3d ZrDbImpBlockReference::getBlockRefXform() const
{
    const double grown = annotationFactor();
    // Works from right to left: base point to zero, sizes, rotation, plane, position.
    return ZrGeMatrix3d::translation(position.asVector()) * ZrGeMatrix3d::planeToWorld(normal) *
           ZrGeMatrix3d::rotation(rotation, ZrGeVector3d::kZAxis) * ZrGeMatrix3d::scaling(scale) *
           ZrGeMatrix3d::scaling({grown, grown, grown}) *
           ZrGeMatrix3d::translation(-blockOrigin().asVector());
}

ZrGeVector3d ZrDbImpBlockReference::offsetOf(int column, int row) const
{
    const ZrGeVector3d x = normal.perpVector().rotateBy(rotation, normal);
    return x * (column * columnStep) + normal.crossProduct(x) * (row * rowStep);
}

ZrDbExtents ZrDbImpBlockReference::inAllPlaces(const ZrDbExtents& one) const
{
    // Offsets grow evenly, so the four corner places bound the rest: 100 by 100 needs four boxes.
    ZrDbExtents all;
    for (const int row : {0, rows - 1})
        for (const int column : {0, columns - 1}) {
            ZrDbExtents corner = one;
            corner.transformBy(ZrGeMatrix3d::translation(offsetOf(column, row)));
            all.grow(corner);
        }
    return all;
}

// Of the ways to write a mirrored block, the one with the old normal and the old sign along X.
bool ZrDbImpBlockReference::setTransform(const ZrGeMatrix3d& matrix, const ZrGePoint3d& origin)
{
    const ZrGeVector3d u = matrix * ZrGeVector3d::kXAxis, v = matrix * ZrGeVector3d::kYAxis,
                       w = matrix * ZrGeVector3d::kZAxis;
    // Negated, so that a NaN counts as slanted.
    const auto slanted = [](const ZrGeVector3d& a, const ZrGeVector3d& b) {
        return !(std::fabs(a.dotProduct(b)) <= 1e-9 * a.length() * b.length());
    };
    if (!(u.length() > 0 && v.length() > 0 && w.length() > 0) || slanted(u, v) || slanted(v, w) ||
        slanted(w, u))
        return false;
    const double signX = scale.sx < 0 ? -1 : 1, signZ = scale.sz < 0 ? -1 : 1;
    normal = w * (signZ / w.length());
    const ZrGeVector3d x = u * (signX / u.length()), y = normal.crossProduct(x);
    const double grown = annotationFactor();
    // The sign of Y falls out of the product: with axes (-1,0,0), (0,1,0), (0,0,1) and old signs
    // positive, y is (0,-1,0), sy is -1 and the rotation half a turn.
    scale = {signX * u.length() / grown, v.dotProduct(y) / grown, signZ * w.length() / grown};
    rotation = normal.perpVector().angleTo(x, normal);
    position = matrix * origin;
    return true;
}
