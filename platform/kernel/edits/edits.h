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
// Where a line of edges is closed: round the foot of a branch the kernel may get from one edge on, but not
// from the next.
enum class Start { AtEdge, AtNextEdge };
void addRounding(BRepFilletAPI_MakeFillet& maker, const TopoDS_Edge& edge, double radius, Start start);
// The kernel may leave out what stands within reach of a blend, such as a small block on its side.
bool keepsOthers(BRepFilletAPI_LocalOperation& maker, const TopoDS_Shape& before);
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
