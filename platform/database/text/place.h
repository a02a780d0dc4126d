// Where a text or a shape stands, and how it is stretched, leaned and mirrored.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

class ZrDbDwgFiler;

namespace zr
{

struct TextPlace {
    ZrGePoint3d position;
    ZrDbExtrusion extrusion;
    double height = 1, widthFactor = 1;
    double obliquing = 0, rotation = 0; // the latter from the X axis of its plane
    bool isBackward = false, isUpsideDown = false;

    ZrGeVector3d direction() const; // of the baseline; in mirrored text letters may run against it
    ZrGeVector3d up() const { return extrusion.normal().crossProduct(direction()); }

    // Images of the unit vectors of letters whose capitals are 1 high.
    struct Frame {
        ZrGePoint3d origin;
        ZrGeVector3d x, y;
        ZrGePoint3d at(ZrGePoint2d p) const { return origin + x * p.x + y * p.y; }
        ZrGePoint2d from(const ZrGePoint3d& p) const; // of a point in its plane
    };
    Frame frame() const;

    // Readable text that is mirrored stays readable, round the same centre of its frame. False and unchanged
    // when the matrix leaves no height.
    enum class Mirrored { Shown, Readable };
    bool transformBy(const ZrGeMatrix3d& matrix, Mirrored mirrored, ZrGePoint2d centre = {});

    void copy(const TextPlace& other);
    void out(ZrDbDwgFiler* filer) const;
    void in(ZrDbDwgFiler* filer);
};

} // namespace zr
