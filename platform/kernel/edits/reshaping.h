// Faces come to lie on other surfaces, and whatever stands beside them goes exactly as far as these. Nothing
// else is touched, and each face and edge keeps its number.
#pragma once

#include <map>

#include <Geom_Surface.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
class SurfaceField;

// Each has the parameters of the surface that it replaces: what was at one pair of them is there again.
using NewSurfaces = std::map<int, Handle(Geom_Surface)>;

// Throws where the faces wouldn't meet any more as they do now.
ShapeTables reshaped(const Shape& solid, const NewSurfaces& surfaces);

Handle(Geom_Surface) surfaceOfFace(const Shape& shape, int face);
// The faces go on into each other there without a corner.
bool isSmooth(const Shape& shape, int edge, int face, int other);
// The same for whoever asks for many edges: making a field of a surface that bends takes long.
bool isSmooth(const Shape& shape, int edge, const SurfaceField& face, const SurfaceField& other);
} // namespace zr::kernel
