// An edge, seen from one of its faces.
#pragma once

#include <Geom2d_Curve.hxx>
#include <gp_Pnt.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
class FaceBorder
{
public:
    FaceBorder(const TopoDS_Edge& edge, const TopoDS_Face& face);

    struct Place {
        gp_Pnt point;
        gp_Vec outwards; // 1 long, in the face's tangent plane, square to the edge
        gp_Vec bend;     // of the face in that direction: what a step of 1 turns it by
        gp_Vec normal;   // 1 long
    };
    Place at(double share) const; // 0 to 1 along the edge
    gp_Pnt2d flatAt(double share) const;

    struct Foot {
        double share, distance;
    };
    Foot footOf(const gp_Pnt& point) const; // the nearest place

    const TopoDS_Edge& edge() const { return m_edge; }
    const TopoDS_Face& face() const { return m_face; }
    bool isReversed() const { return m_isReversed; } // its normal points into the body

private:
    double parameterAt(double share) const { return m_first + share * (m_last - m_first); }

    TopoDS_Face m_face;
    bool m_isReversed;
    TopoDS_Edge m_edge; // as it runs in the face
    Handle(Geom2d_Curve) m_flat;
    double m_first = 0, m_last = 0;
};

TopoDS_Face faceBeside(const TopoDS_Shape& body, const TopoDS_Edge& edge); // the first one
} // namespace zr::kernel
