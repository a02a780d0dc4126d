// Meshes of basic shapes.
#include <numbers>

#include "geometry/matrices.h"
#include "modeler/basic_meshes.h"
#include "modeler/mesh.h"

using Status = Zorv::ErrorStatus;

// All basic shapes end here. No shape, a negative level, or a matrix with determinant 0, which
// would flatten the mesh, gives eBadArgument before anything changes.
Status ZrDbSubDMesh::setShape(const zr::SharedMesh& shape, const ZrGeMatrix3d& place, int smoothLevel)
{
    const zr::SharedMesh placed = shape && place.det() != 0 ? zr::movedMesh(*shape, place) : nullptr;
    if (!placed || smoothLevel < 0)
        return Zorv::eBadArgument;
    ZrDbSubDMesh trial; // a failure leaves the mesh as it is
    // Both steps that can be refused, taking the mesh and smoothing it, are tried out on another
    // object first.
    Status status = trial.setMesh(placed);
    if (status == Zorv::eOk)
        status = trial.setSmoothLevel(smoothLevel);
    // The level goes down before the mesh comes in: the old level was chosen for the old mesh, and
    // with the new one it might be too much. The wanted level follows last.
    if (status == Zorv::eOk)
        status = setSmoothLevel(0);
    if (status == Zorv::eOk)
        status = setMesh(placed);
    return status == Zorv::eOk ? setSmoothLevel(smoothLevel) : status;
}

// A null from boxMesh isn't checked here, as setShape answers it with eBadArgument; the same holds
// for the other shapes below.
Status ZrDbSubDMesh::setBox(const ZrGeMatrix3d& place, int length, int width, int height, int smoothLevel)
{
    return setShape(zr::boxMesh(length, width, height), place, smoothLevel);
}

Status ZrDbSubDMesh::setWedge(const ZrGeMatrix3d& place, int length, int width, int height, int slope,
                              int base, int smoothLevel)
{
    return setShape(zr::wedgeMesh(length, width, height, slope, base), place, smoothLevel);
}

Status ZrDbSubDMesh::setCylinder(const ZrGeMatrix3d& place, int axis, int height, int base, int smoothLevel)
{
    return setShape(zr::cylinderMesh(axis, height, base), place, smoothLevel);
}

Status ZrDbSubDMesh::setCone(const ZrGeMatrix3d& place, int axis, int height, int base, double topRatio,
                             int smoothLevel)
{
    return setShape(zr::coneMesh(axis, height, base, topRatio), place, smoothLevel);
}

Status ZrDbSubDMesh::setPyramid(const ZrGeMatrix3d& place, int length, int height, int base, int sides,
                                double topRatio, int smoothLevel)
{
    return setShape(zr::pyramidMesh(length, height, base, sides, topRatio), place, smoothLevel);
}

Status ZrDbSubDMesh::setSphere(const ZrGeMatrix3d& place, int axis, int height, int smoothLevel)
{
    return setShape(zr::sphereMesh(axis, height), place, smoothLevel);
}

Status ZrDbSubDMesh::setTorus(const ZrGeMatrix3d& place, int section, int path, double tubeRatio,
                              double sweep, int smoothLevel)
{
    // The sweep comes in degrees and is handed on in radians: 180 becomes about 3.1416.
    return setShape(zr::torusMesh(section, path, tubeRatio, sweep / 180 * std::numbers::pi), place,
                    smoothLevel);
}
