/*
 * Finds the edges between cylindrical faces that lie on one cylinder and together go round it by
 * more than a full turn. The constructor of Strips does all the work: it numbers the cylindrical
 * faces, then follows each that no strip has reached yet over its edges to its neighbours. Angles
 * are counted on from face to face, so that a strip can reach beyond 2 pi. A strip that closes on
 * itself gives no edges.
 */
#include "kernel/bodies/winding_seams.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <gp_Cylinder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

struct RoundFace {
    TopoDS_Face face;
    gp_Cylinder form;
    // A way of 0 means that no strip has reached the face yet; afterwards it is 1 or -1.
    double way = 0, start = 0; // its angles as counted all along the strip: start + way * angle

    bool isKnown() const { return way != 0; }
    double along(double angle) const { return start + way * angle; }
    std::pair<double, double> reach() const
    {
        double from = 0, to = 0, bottom = 0, top = 0;
        BRepTools::UVBounds(face, from, to, bottom, top);
        // With a way of -1 the ends change places, hence the sorting.
        return std::minmax({along(from), along(to)});
    }
};

bool areOne(const gp_Cylinder& one, const gp_Cylinder& other)
{
    // An axis that points the other way still describes the same cylinder.
    return std::fabs(one.Radius() - other.Radius()) < near &&
           (one.Axis().IsCoaxial(other.Axis(), near, near) ||
            one.Axis().IsCoaxial(other.Axis().Reversed(), near, near));
}

bool turnAlike(const gp_Cylinder& one, const gp_Cylinder& other)
{
    // Turning the axis over reverses the way in which angles grow, and so does a left-handed
    // frame. Both together cancel out.
    return (one.Axis().Direction() * other.Axis().Direction() > 0) == (one.Direct() == other.Direct());
}

double angleOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face, first, last);
    // On a cylinder, the first coordinate of the surface is the angle.
    return line->Value((first + last) / 2).X();
}

class Strips
{
public:
    explicit Strips(const TopoDS_Shape& body)
    {
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesAt);
        for (const TopoDS_Face& face : facesOf(body))
            if (const BRepAdaptor_Surface surface(face, false); surface.GetType() == GeomAbs_Cylinder) {
                m_numbers.Bind(face, static_cast<int>(m_faces.size()));
                m_faces.push_back({face, surface.Cylinder()});
            }
        // From here on m_faces mustn't grow, as follow keeps pointers into it.
        for (RoundFace& face : m_faces)
            if (!face.isKnown())
                follow(face);
    }
    const std::vector<TopoDS_Shape>& seams() const { return m_seams; }

private:
    void follow(RoundFace& first)
    {
        first.way = 1;
        std::vector<RoundFace*> strip{&first};
        std::vector<TopoDS_Shape> seams;
        bool isClosed = false;
        // The strip grows while it is gone through, which is why this counts places and holds no
        // iterators.
        for (std::size_t i = 0; i < strip.size(); ++i) {
            const RoundFace& face = *strip[i];
            for (TopExp_Explorer each(face.face, TopAbs_EDGE); each.More(); each.Next()) {
                const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
                RoundFace* const next = beyond(edge, face);
                if (!next)
                    continue;
                // An edge is met from both of its faces, so it can be in the list twice.
                seams.emplace_back(edge);
                // Chosen so that both faces count the same at their edge. If it lies at 6 on this
                // face (way 1, start 0) and at 1 on the next, which turns alike, then start is 5,
                // and 5 + 1 is 6 again.
                const double way = turnAlike(face.form, next->form) ? face.way : -face.way,
                             start = face.along(angleOf(edge, face.face)) - way * angleOf(edge, next->face);
                if (!next->isKnown()) {
                    next->way = way;
                    next->start = start;
                    strip.push_back(next);
                }
                // Either the face meets itself, or a known face would now get another start. Four
                // quarters of a full ring all start at 0, but the last edge asks for 2 pi. The
                // bound of 1 lies well between rounding and a whole turn.
                isClosed = isClosed || next == &face || std::fabs(next->start - start) > 1;
            }
        }
        if (!isClosed && goesRoundMore(strip))
            m_seams.insert(m_seams.end(), seams.begin(), seams.end());
    }

    static bool goesRoundMore(const std::vector<RoundFace*>& strip)
    {
        double low = INFINITY, high = -INFINITY;
        for (const RoundFace* const face : strip) {
            const auto [from, to] = face->reach();
            low = std::min(low, from);
            high = std::max(high, to);
        }
        // Just one full turn isn't enough, since such a face doesn't yet lie over itself.
        return high - low > 2 * std::numbers::pi + near;
    }

    // Null: another surface begins there.
    RoundFace* beyond(const TopoDS_Edge& edge, const RoundFace& face)
    {
        const TopTools_ListOfShape& both = m_facesAt.FindFromKey(edge);
        // At an open border, or where more than two faces meet, the strip ends.
        if (both.Extent() != 2)
            return nullptr;
        const TopoDS_Shape& other = both.First().IsSame(face.face) ? both.Last() : both.First();
        RoundFace* const next =
            m_numbers.IsBound(other) ? &m_faces[static_cast<std::size_t>(m_numbers.Find(other))] : nullptr;
        return next && areOne(face.form, next->form) ? next : nullptr;
    }

    TopTools_IndexedDataMapOfShapeListOfShape m_facesAt;
    TopTools_DataMapOfShapeInteger m_numbers;
    std::vector<RoundFace> m_faces;
    std::vector<TopoDS_Shape> m_seams;
};
} // namespace

std::vector<TopoDS_Shape> windingSeamsOf(const TopoDS_Shape& body)
{
    return Strips(body).seams();
}
} // namespace zr::kernel
