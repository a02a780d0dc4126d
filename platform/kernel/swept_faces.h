// Faces that a line leaves behind when it is pushed or turned. The kernel's quick sums of these are some per
// cent off, and its exact ones take seconds.
#pragma once

#include <GProp_GProps.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
class SweptFace : public GProp_GProps // what lies between it and the origin
{
public:
    static bool isOne(const TopoDS_Face& face);

    explicit SweptFace(const TopoDS_Face& face);
    double area() const { return m_area; }

private:
    double m_area = 0;
};
} // namespace zr::kernel
