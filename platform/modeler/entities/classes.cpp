// Makes the kinds of entities known as soon as the layer is loaded.
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/spline_surface.h"

[[maybe_unused]] static const bool registered = [] {
    ZrDb3dSolid::rxInit();
    ZrDbRegion::rxInit();
    ZrDbSurface::rxInit();
    ZrDbNurbSurface::rxInit();
    ZrDbSubDMesh::rxInit();
    return true;
}();
