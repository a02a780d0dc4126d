// Edges that are to be rounded, and the borders that their roundings reach.
#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/edits/edits.h"
#include "kernel/edits/rounding_arcs.h"

namespace zr::kernel
{
// Each edge with those that it goes on into without a corner: they are rounded as one.
class ChosenLines
{
public:
    struct Line {
        std::vector<TopoDS_Edge> edges;
        std::vector<TopoDS_Vertex> ends; // none: it is closed
        double radius = 0;
    };

    ChosenLines(const Shape& solid, const std::vector<EdgeRadius>& edges);

    const std::vector<Line>& all() const { return m_lines; }
    const Line* lineOf(const TopoDS_Edge& edge) const; // null: it isn't chosen
    const TopTools_ListOfShape& facesAt(const TopoDS_Edge& edge) const;

private:
    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge;
    std::vector<Line> m_lines;
    TopTools_DataMapOfShapeInteger m_lineOfEdge;
};

// Of roundings that end that far from their edges, where these begin. One that can't be told gets the
// distance.
std::vector<EdgeRadius> radiiReaching(const Shape& solid, const std::vector<int>& edges, double distance);

// An edge of a line, seen from a flat face beside it.
struct FlatRim {
    FlatRim(const TopoDS_Edge& edge, const TopoDS_Face& flat, const TopoDS_Face& side, double radius);

    // What a rounding meets at another border of one of both faces. Stop: a foot is filled up to a wall, a
    // rim is cut away at the part's side. Gap: a foot would hang there, and a rim be cut under a wall.
    enum class Border { OutOfReach, Stop, Gap, Unknown };
    Border borderAt(const TopoDS_Edge& border, const TopoDS_Face& face, const ChosenLines& lines) const;

    TopoDS_Edge edge;
    TopoDS_Face flat, side;
    gp_Vec up;         // out of the flat face
    SharpCorner start; // the first way leads into the flat face
    bool isHollow;     // it is filled
    double reach = 0;  // where it is longest

private:
    Border beyond(const TopoDS_Edge& border, const TopoDS_Face& face, const ChosenLines& lines) const;
    bool reachesBeyondCorner(const TopoDS_Edge& border, const ChosenLines& lines) const;

    Bnd_Box m_room;
};
} // namespace zr::kernel
