// A solid is what it says: whatever an operation makes is looked at here before anybody gets it.
#pragma once

#include <cmath>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Faces, edges and corners fit together.
bool isSound(const TopoDS_Shape& body);
void takeAsSound(const TopoDS_Shape& body);   // by who knows it otherwise, until this thread asks for another
double loosenessOf(const TopoDS_Shape& body); // how far off its faces an edge may lie
bool hasLooseEdges(const TopoDS_Shape& body,
                   double most); // farther off their faces than that share of its size
// Edges that end in one corner lie apart by that share of its size: their faces have gaps, though they count
// as closed.
bool hasLooseCorners(const TopoDS_Shape& body, double most);
// Of a cone beyond its tip, and of a ring whose tube is wider than its middle: solids have no such faces.
bool passesAxis(const TopoDS_Face& face);
bool hasRoom(const TopoDS_Shape& solid); // its skin isn't folded flat
// An edge of the body runs through one of its faces, which it doesn't bound. isSound() takes no notice of
// that.
bool isPierced(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces);
// A blend larger than the wall cuts into the room within: the kernel leaves that out, and fills the solid.
bool isFilled(const TopoDS_Shape& now, const TopoDS_Shape& before);

// Its triangles lie side by side. The kernel calls solids valid, too, whose faces can't be cut into
// triangles, as some end twice at their seam.
bool closes(const TopoDS_Shape& solid, double* volume = nullptr); // of the triangles: some per cent off

// Of a sound solid: eOk when its triangles shut in what the formulas of its faces tell, its skin is outside,
// and none of its room counts twice. eNothingThere: it has none.
Zorv::ErrorStatus faultOf(const Shape& solid);

// What an operation tells of the volume beforehand.
struct Promise {
    double least = 0, most = INFINITY;
};
bool keeps(const Promise& promise, const TopoDS_Shape& solid);
// Walls hold about the mean of both their sides times the thickness.
bool isWall(const TopoDS_Shape& walls, double thickness);
std::vector<int> facesBeside(const std::vector<int>& openFaces, const TopoDS_Shape& body);
// Where dents touch the kernel may leave them out, and the room inside runs into them.
bool liesBehindFaces(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                     double thickness);
bool isThickerBehind(const std::vector<int>& faces, const TopoDS_Shape& walls, const TopoDS_Shape& body,
                     double thickness);
// A flat side of the room inside lies as far behind a face as the wall is thick, or near it. Farther ones
// belong to a floor that shuts a part of the room off.
bool hasPartitions(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                   double thickness);
// Nothing but the walls of others stands before the open faces.
bool areOpen(const std::vector<int>& openFaces, const TopoDS_Shape& walls, const TopoDS_Shape& body,
             double thickness);
// Beyond the middle of a body the other side of its walls turns inside out, and comes nearer again. Walls
// outside may stand on an open end, at any distance from its border.
bool isThinner(const TopoDS_Shape& walls, const std::vector<TopoDS_Face>& sides,
               const std::vector<TopoDS_Face>& ends, double thickness);
// A wall outside ends as thick as it is: the kernel may round it towards the border of the open face.
bool isWholeAtRims(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                   double thickness);
// Of a sheet that became a solid, or went so far, along its normals.
bool isAsThick(const TopoDS_Shape& walls, const TopoDS_Shape& sheet, double thickness);
bool isAsFarAway(const TopoDS_Shape& moved, const TopoDS_Shape& sheet, double distance);
// What lies between is a wall, behind all of its faces.
bool isMovedSkin(const TopoDS_Shape& now, const TopoDS_Shape& before, double outwards);
} // namespace zr::kernel
