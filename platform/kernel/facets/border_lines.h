// The places that facets have along the edges of a body: those that the kernel chose for a face beside, or
// else our own. All faces at an edge get the same.
#pragma once

#include <vector>

#include <gp_Pnt.hxx>
#include <IMeshTools_Parameters.hxx>
#include <NCollection_DataMap.hxx>
#include <TopoDS_Edge.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>

#include "kernel/facets/step_grid.h"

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
    const StepGrid& gridOn(const TopoDS_Face& face);

    // It is straight, but a face beside it bends or twists: triangles from end to end would lie off that.
    bool needsSteps(const TopoDS_Edge& edge) { return stepsBeside(edge) > 1; }

private:
    Line known(const TopoDS_Edge& edge) const;
    Line own(const TopoDS_Edge& edge);
    int stepsBeside(const TopoDS_Edge& edge);

    TopTools_IndexedDataMapOfShapeListOfShape m_facesAt;
    NCollection_DataMap<TopoDS_Shape, StepGrid, TopTools_ShapeMapHasher> m_grids;
    const IMeshTools_Parameters m_fineness;
    TopTools_DataMapOfShapeInteger m_numbers;
    std::vector<Line> m_lines;
};
} // namespace zr::kernel
