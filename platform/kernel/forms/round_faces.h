// Faces on cylinders, cones, spheres and rings. Other modelers border them only where they end; where they go
// all the way round, the kernel wants a seam as well, which every hole on it interrupts.
#pragma once

#include <vector>

#include <Geom_Surface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
// The borders run with the material at their left. Empty: another surface, a border that has
// seams already, or edges that cross the seam wherever it may run.
std::vector<TopoDS_Face> roundFaces(const Handle(Geom_Surface) & surface,
                                    const std::vector<TopoDS_Wire>& borders);

// What borders are made of: without seams and the edges that are but a pole.
std::vector<TopoDS_Edge> realEdgesOf(const TopoDS_Face& face);
std::vector<TopoDS_Wire> bordersOf(const std::vector<TopoDS_Edge>& edges);
} // namespace zr::kernel
