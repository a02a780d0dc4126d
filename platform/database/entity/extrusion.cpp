/*
 * Holds the normal and thickness of a flat entity, carries them through transformations and stores
 * them. The usual pair, Z axis and thickness 0, is kept as a null m_values and filed as a single
 * false flag. transformFront builds on transformBy but may turn the result over, so that the front
 * chosen by frontAfter stays in front.
 */
#include "database/entity/front.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

void ZrDbExtrusion::set(const ZrGeVector3d& normal, double thickness)
{
    const bool usual = thickness == 0 && normal.x == 0 && normal.y == 0 && normal.z == 1;
    Values* const made = usual ? nullptr : new Values{normal, thickness}; // before the old normal goes
    delete m_values;
    m_values = made;
}

bool ZrDbExtrusion::transformBy(const ZrGeMatrix3d& matrix, bool& mirrored)
{
    const ZrGeVector3d old = normal(), x = old.perpVector();
    // The images of two directions in the plane give the new normal, so it stays perpendicular
    // even under a shear. A length of 0 means the plane collapsed, and nothing is changed.
    ZrGeVector3d up = (matrix * x).crossProduct(matrix * old.crossProduct(x));
    const ZrGeVector3d rise = matrix * old;
    if (!(up.length() > 0))
        return false;
    up /= up.length();
    mirrored = rise.dotProduct(up) < 0;
    if (mirrored)
        up.negate();
    for (int i = 0; i < 3; ++i) // so that an upright normal stays exactly upright
        if (const double whole = __builtin_round(up[i]); __builtin_fabs(up[i] - whole) < 1e-15)
            up[i] = whole;
    set(up, thickness() * rise.dotProduct(up));
    return true;
}

ZrGeVector3d zr::frontAfter(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal)
{
    constexpr double unseen = 1e-3; // radians that a mirror leans when it was drawn by eye
    const ZrGeVector3d x = normal.perpVector(), front = matrix * normal,
                       written = (matrix * x).crossProduct(matrix * normal.crossProduct(x));
    // Mirroring Z alone leaves the plane facing as before: written is Z and front is -Z, so Z is
    // returned.
    const bool onlyMoves = front.dotProduct(written) < 0 && written.angleTo(normal) < unseen;
    return onlyMoves ? -front : front;
}

bool zr::transformFront(ZrDbExtrusion& plane, const ZrGeMatrix3d& matrix, bool& isMirrored)
{
    // Must come before transformBy, which replaces the old normal. For thickness 5 and a mirrored
    // Z, transformBy gives -Z and 5; the turn below makes that Z and -5, no longer mirrored.
    const ZrGeVector3d front = frontAfter(matrix, plane.normal());
    if (!plane.transformBy(matrix, isMirrored))
        return false;
    if (plane.normal().dotProduct(front) < 0) {
        plane.set(-plane.normal(), -plane.thickness());
        isMirrored = !isMirrored;
    }
    return true;
}

void ZrDbExtrusion::out(ZrDbDwgFiler* filer) const
{
    filer->writeBool(!isUsual());
    if (isUsual())
        return;
    filer->writeVector(normal());
    filer->writeReal(thickness());
}

void ZrDbExtrusion::in(ZrDbDwgFiler* filer)
{
    if (!filer->readBool()) {
        set(ZrGeVector3d::kZAxis, 0);
        return;
    }
    // Read in a statement of its own because the order in which arguments are evaluated is not
    // fixed, while out() writes the normal first.
    const ZrGeVector3d normal = filer->readVector();
    set(normal.isZeroLength() ? ZrGeVector3d::kZAxis : normal, filer->readReal());
}
