// The places that facets have along the edges of a body: those that the kernel chose for a face beside, or
// else our own. All faces at an edge get the same.
#pragma once

#include <vector>

#include <gp_Pnt.hxx>
#include <IMeshTools_Parameters.hxx>
#include <TopoDS_Edge.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

namespace zr::kernel
{
class BorderLines
{
public:
    struct Line {
        std::vector<double> parameters; // of the edge, growing
        std::vector<gp_Pnt> points;
    };

    BorderLines(const TopoDS_Shape& body, const IMeshTools_Parameters& fineness);
    const Line& along(const TopoDS_Edge& edge);

private:
    Line known(const TopoDS_Edge& edge) const;
    Line own(const TopoDS_Edge& edge) const;

    TopTools_IndexedDataMapOfShapeListOfShape m_facesAt;
    const IMeshTools_Parameters m_fineness;
    TopTools_DataMapOfShapeInteger m_numbers;
    std::vector<Line> m_lines;
};
} // namespace zr::kernel
