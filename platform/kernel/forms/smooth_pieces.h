// The kernel takes closed splines for one piece where the last digit of their end differs: sums over them,
// boxes and triangles would pass over their creases.
#pragma once

#include <vector>

#include <Adaptor3d_Surface.hxx>

namespace zr::kernel
{
// Where a surface bends on as smoothly as is asked along one of its parameters, with both ends.
std::vector<double> endsOfSmoothPieces(const Adaptor3d_Surface& surface, bool ofV, GeomAbs_Shape smoothness);
// From first to last, four to each piece of the surface, so that every bend has one near its top.
std::vector<double> placesAcross(const Adaptor3d_Surface& surface, bool ofV, double first, double last);
} // namespace zr::kernel
