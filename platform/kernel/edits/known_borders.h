// To tell where an edge lies in a flat face the kernel goes through all edges of that face, and asks so for
// each edge that is blended some hundred times: the rim of a wheel with 96 teeth took a minute.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include <BRepTopAdaptor_FClass2d.hxx>
#include <TopoDS_Shape.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>

namespace zr::kernel
{
// While this lives, what its large faces reach and where they end is known, as nobody changes them.
class KnownBorders
{
public:
    explicit KnownBorders(const TopoDS_Shape& body);
    ~KnownBorders();
    KnownBorders(const KnownBorders&) = delete;
    KnownBorders& operator=(const KnownBorders&) = delete;

    struct Border {
        std::array<double, 4> reach{};                   // of both parameters, from and to
        std::unique_ptr<BRepTopAdaptor_FClass2d> inside; // tells what lies within it
        double tolerance = 0;                            // of that
    };
    static Border* of(const TopoDS_Shape& face); // null: it isn't known

private:
    TopTools_DataMapOfShapeInteger m_faces;
    std::vector<Border> m_borders;
    KnownBorders* const m_before;
};

// The edges of large flat faces get their lines in these, which the kernel works out each time else. Only for
// a body that nobody shares.
void drawLinesInPlanes(const TopoDS_Shape& body);
} // namespace zr::kernel
