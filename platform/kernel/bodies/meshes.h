// Bodies of meshes.
#pragma once

#include "kernel/forms/form_exchange.h"
#include "modeler/mesh_form.h"

namespace zr::kernel
{
// With a flat face for each of the mesh's; bent ones fall into triangles.
TopoDS_Shape facetted(const Mesh& mesh, bool joinsFlatFaces);
TopoDS_Shape rounded(const Mesh& mesh);
} // namespace zr::kernel
