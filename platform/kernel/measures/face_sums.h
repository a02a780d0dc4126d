// The area of a face, and the volume and moments of what lies between it and the origin. The kernel's quick
// sums are some per cent off, and its exact ones take up to a minute.
#pragma once

#include <GProp_GProps.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
class FaceSums : public GProp_GProps
{
public:
    explicit FaceSums(const TopoDS_Face& face);
    double area() const { return m_area; }

private:
    void takeFromKernel(const TopoDS_Face& face);

    double m_area = 0;
};
} // namespace zr::kernel
