// Where a text or a shape stands, and how it is stretched, leaned and mirrored.
#pragma once

#include <optional>

#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

class ZrDbDatabase;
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

    // Text that is mirrored stays readable along the reader's X axis, round the same centre of its frame;
    // without a reader it is shown mirrored. False and unchanged when the matrix leaves no height.
    bool transformBy(const ZrGeMatrix3d& matrix, std::optional<ZrGeVector3d> reader = {},
                     ZrGePoint2d centre = {});

    void copy(const TextPlace& other);
    void out(ZrDbDwgFiler* filer) const;
    void in(ZrDbDwgFiler* filer);
};

// The user's X axis, where MIRRTEXT wants mirrored texts to stay readable.
std::optional<ZrGeVector3d> readerOf(const ZrDbDatabase* drawing);

// Likewise, for letters along x that rise to y. Nobody reads mirror writing: it stands upright as it is.
std::optional<ZrGeVector3d> readerOf(const ZrDbDatabase* drawing, const ZrGeVector3d& x,
                                     const ZrGeVector3d& y);

// Of a text that runs that way, to who reads along the other one. Straight up it is read from the right.
bool isUpright(const ZrGeVector3d& text, const ZrGeVector3d& normal, const ZrGeVector3d& reader);

// Whether a mirrored text has to run against its mirrored baseline to be read as before: upright text stays
// upright, other text turns as little as it can.
bool runsBack(const ZrGeVector3d& before, const ZrGeVector3d& mirrored, const ZrGeVector3d& normal,
              const ZrGeVector3d& reader);

} // namespace zr
