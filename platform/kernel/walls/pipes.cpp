/*
 * Hollows a solid round bar by cutting a second bar with the same middle out of it, or it out of
 * the second. A Bar notes which faces touch and walks from one flat end to the other, past the
 * round sides. Radius and middle line are read by the order of that walk, so it must come first.
 * Solids that form no such chain end in an exception.
 */
#include "kernel/walls/pipes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <gp_Cylinder.hxx>
#include <gp_Pln.hxx>
#include <gp_Torus.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/bodies/sweeps.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("that is no round bar");
}

struct Side {
    BRepAdaptor_Surface surface;
    std::map<std::size_t, TopoDS_Edge> beside = {}; // faces that share an edge with it

    explicit Side(const TopoDS_Face& face) : surface(face) {}
    bool isEnd() const { return surface.GetType() == GeomAbs_Plane; }
    bool isStraight() const { return surface.GetType() == GeomAbs_Cylinder; }
    // In a bend this is the radius of the bar, not that of the bend. As walk() asks it of the
    // sides that aren't flat, cones and free surfaces are refused here.
    double radius() const
    {
        if (!isStraight() && surface.GetType() != GeomAbs_Torus)
            refuse();
        return isStraight() ? surface.Cylinder().Radius() : surface.Torus().MinorRadius();
    }
};

class Bar
{
public:
    explicit Bar(const TopoDS_Shape& body)
    {
        // The map counts from 1 and m_sides from 0, so face n of the map is side n - 1. Both are
        // filled in the same order, and openFaces is read in the numbers of m_sides.
        TopTools_IndexedMapOfShape faces;
        for (const TopoDS_Face& face : facesOf(body)) {
            faces.Add(face);
            m_sides.emplace_back(face);
        }
        if (m_sides.size() < 3 || std::ranges::count_if(m_sides, &Side::isEnd) != 2)
            refuse();
        TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
        TopExp::MapShapesAndUniqueAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
        for (int i = 1; i <= facesOfEdge.Extent(); ++i)
            if (facesOfEdge(i).Extent() == 2) // else a seam
                join(faces.FindIndex(facesOfEdge(i).First()), faces.FindIndex(facesOfEdge(i).Last()),
                     TopoDS::Edge(facesOfEdge.FindKey(i)));
        walk();
    }

    double radius() const { return m_sides[m_way[1]].radius(); }

    // A closed end lies farther inside by the wall.
    TopoDS_Wire middle(const std::set<int>& openFaces, double thickness) const
    {
        std::vector<gp_Pnt> joints;
        for (std::size_t i = 1; i < m_way.size(); ++i)
            joints.push_back(jointOf(m_way[i - 1], m_way[i]));
        const auto shorten = [&](std::size_t end, std::size_t side, gp_Pnt& joint, const gp_Pnt& next) {
            const gp_Vec inwards(joint, next);
            if (openFaces.contains(static_cast<int>(end)))
                return;
            // The joint moves along the line to the next one, which is the middle only in a
            // straight side. A negative thickness moves it outwards, and no length is too short
            // for that.
            if (!m_sides[side].isStraight() || inwards.Magnitude() <= thickness)
                refuse();
            joint.Translate(inwards.Normalized() * thickness);
        };
        shorten(m_way.front(), m_way[1], joints.front(), joints[1]);
        // If both ends share one side, this sees what the first call left: of a length of 3 with
        // walls of 2, 1 is left, and the second call refuses.
        shorten(m_way.back(), m_way[m_way.size() - 2], joints.back(), joints[joints.size() - 2]);
        BRepBuilderAPI_MakeWire middle;
        for (std::size_t i = 1; i < joints.size(); ++i)
            middle.Add(pieceOf(m_sides[m_way[i]], joints[i - 1], joints[i]));
        return middle.Wire();
    }

private:
    void join(int one, int other, const TopoDS_Edge& edge)
    {
        const auto side = [](int number) { return static_cast<std::size_t>(number - 1); };
        m_sides[side(one)].beside.try_emplace(side(other), edge);
        m_sides[side(other)].beside.try_emplace(side(one), edge);
    }

    // From one end to the other, past all sides.
    void walk()
    {
        const auto end = std::ranges::find_if(m_sides, &Side::isEnd);
        m_way = {static_cast<std::size_t>(end - m_sides.begin())};
        // The first end must touch one face and a side two, of which the way takes the one it
        // didn't come from. So it can't run in circles, and stops at the second end.
        while (m_way.size() == 1 || !m_sides[m_way.back()].isEnd()) {
            const auto& beside = m_sides[m_way.back()].beside;
            const bool isFirst = m_way.size() == 1;
            if (beside.size() != (isFirst ? 1 : 2))
                refuse();
            const std::size_t next = beside.begin()->first;
            m_way.push_back(!isFirst && next == m_way[m_way.size() - 2] ? beside.rbegin()->first : next);
        }
        const auto hasOtherRadius = [&](std::size_t side) {
            return !m_sides[side].isEnd() && std::fabs(m_sides[side].radius() - radius()) > near;
        };
        // Faces that the way never reached, such as those of a hollow inside, make the counts
        // differ.
        if (m_way.size() != m_sides.size() || std::ranges::any_of(m_way, hasOtherRadius))
            refuse();
    }

    // Where the middle passes from one face to the next. Edges lie in a plane there.
    gp_Pnt jointOf(std::size_t one, std::size_t other) const
    {
        // Cut square, a round side ends in a circle about its middle. A mitre between two straight
        // ones gives an ellipse, whose centre lies on both middles.
        const BRepAdaptor_Curve edge(m_sides[one].beside.at(other));
        if (edge.GetType() == GeomAbs_Circle)
            return edge.Circle().Location();
        if (edge.GetType() == GeomAbs_Ellipse && !m_sides[one].isEnd() && !m_sides[other].isEnd())
            return edge.Ellipse().Location();
        refuse(); // an end that leans, or a mitre in a bend
    }

    static TopoDS_Edge pieceOf(const Side& side, const gp_Pnt& from, const gp_Pnt& to)
    {
        if (side.isStraight())
            return BRepBuilderAPI_MakeEdge(from, to);
        const gp_Torus bend = side.surface.Torus();
        const gp_Dir up = bend.Axis().Direction();
        // Two points leave open which way round the arc runs, so one of the face decides. With a
        // bend of radius 30 about the z axis, (36, 0, 8) is flattened to (36, 0, 0) and pulled in
        // to (30, 0, 0).
        gp_Vec out(bend.Location(), middleOfFace(side.surface.Face()).point);
        out -= gp_Vec(up) * out.Dot(gp_Vec(up));
        const gp_Pnt between = bend.Location().Translated(out.Normalized() * bend.MajorRadius());
        return BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(from, between, to).Value());
    }

    std::vector<Side> m_sides;
    std::vector<std::size_t> m_way; // both ends, and the sides between them
};
} // namespace

TopoDS_Shape hollowPipe(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness)
{
    const Bar given(bar);
    const double radius = given.radius() - thickness;
    if (radius < near)
        refuse();
    // At an open end both bars stop in the same plane, so no floor is left there. A closed end
    // gets one as thick as the wall.
    const TopoDS_Shape other = roundBar(given.middle(openFaces, thickness), radius);
    const ShapeResult walls = thickness > 0 ? combine(Combination::Subtract, bar, other)
                                            : combine(Combination::Subtract, other, bar);
    if (!walls.shape)
        throw Refusal(walls.status);
    return bodyOf(*walls.shape);
}
} // namespace zr::kernel
