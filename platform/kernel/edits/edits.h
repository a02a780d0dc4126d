// Changes of single edges and faces of a solid. All throw when the kernel finds no result.
#pragma once

#include <gp_Vec.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/forms/form_exchange.h"

class BRepFilletAPI_LocalOperation;
class BRepFilletAPI_MakeFillet;

namespace zr::kernel
{
TopoDS_Edge edgeAt(const Shape& shape, int number); // by its place in the tables
Sight intoFace(const Shape& solid, int edge, int face);
TopoDS_Shape roundEdges(const Shape& solid, const std::vector<EdgeRadius>& edges);
// Round the foot of a branch the kernel may get from one edge on, but not from another. Adds the closed line
// of the edge so that it begins so many edges further on, and returns how many it has; 1: it is open.
int beginFurtherOn(BRepFilletAPI_LocalOperation& maker, const TopoDS_Edge& edge, int further);
// Between bent faces roundings are splines, which may lie as far off as much of a small radius.
void fitFinely(BRepFilletAPI_MakeFillet& maker, double radius);
// The first distance is measured in the face, where the edge belongs to it.
TopoDS_Shape bevelEdges(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                        double beside);

// A body whose sides lean inwards by the taper.
TopoDS_Shape standingOn(const TopoDS_Face& face, const gp_Vec& way, double taper);
// Out along their normals; below 0: into the solid. Flat faces only.
ShapeResult extrudeFaces(const Shape& solid, const std::vector<int>& faces, double height, double taper);

TopoDS_Shape cleaned(const Shape& solid); // without edges that part nothing
std::vector<SharedShape> piecesOf(const Shape& solid);
} // namespace zr::kernel
