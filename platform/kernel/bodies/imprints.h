// Faces that curves part.
#pragma once

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// The solid with the edges on its faces, where they part them.
TopoDS_Shape imprint(const Shape& solid, const Curves& curves);
// Of a flat area the part round the place.
TopoDS_Face partRound(const gp_Pnt& place, const Shape& area, const Curves& curves);
} // namespace zr::kernel
