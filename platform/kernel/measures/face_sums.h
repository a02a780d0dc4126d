// The area of a face, and the volume and moments of what lies between it and the origin. The kernel's quick
// sums are some per cent off, and its exact ones take up to a minute.
#pragma once

#include <gp_Mat.hxx>
#include <gp_XYZ.hxx>
#include <GProp_GProps.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
struct FaceSums {
    double area = 0, volume = 0;
    gp_XYZ moments; // of first order
    gp_Mat inertia; // about the origin
};
FaceSums sumsOf(const TopoDS_Face& face);

// What lies between the faces of a body. The kernel's own sum loses the moments when the volume is 0 in
// between, as it is among the faces of bodies that look the same from two sides.
class RoomWithin : public GProp_GProps
{
public:
    void add(const FaceSums& sums);
    void finish(); // nothing can be asked before

private:
    gp_XYZ m_moments;
};
} // namespace zr::kernel
