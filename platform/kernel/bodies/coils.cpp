/*
 * Cuts a long coiled body into shorter lengths along its run, and joins neighbouring faces of one
 * surface into one. For cutting, the constructor of Coil measures the body and decides whether it
 * qualifies; inLengths relies on those findings to build new side faces and two end faces, and
 * sews them into a solid. For joining, FacesInPieces first gathers the edges that part two faces
 * of one surface, then merges across them. Failures are thrown inside guarded, which is handed a
 * null shape for cutting and the body itself for joining.
 */
#include "kernel/bodies/coils.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include <Bnd_Box.hxx>
#include <BOPAlgo_BuilderFace.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <GProp_PEquation.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
struct Range {
    double from = 0, to = 0;
};

struct Side {
    Handle(Geom_BSplineSurface) surface;
    std::array<Range, 2> used; // along u, and v
};

// A flat section that was swept, between two flat ends.
class Coil
{
public:
    // Only a body with exactly two planes, at least one B-spline side and no other face counts. If
    // these first tests fail, m_turns stays 0 and inLengths gives null.
    explicit Coil(const TopoDS_Shape& body)
    {
        constexpr double ofSize = 1e-5;
        Bnd_Box room;
        BRepBndLib::Add(body, room, false);
        // Grows with the diagonal of the box, so a larger body may have wider gaps: a diagonal of
        // 200 allows 0.002.
        m_gap = ofSize * std::sqrt(room.SquareExtent());
        int ends = 0;
        for (const TopoDS_Face& face : facesOf(body)) {
            const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
            const auto net = Handle(Geom_BSplineSurface)::DownCast(surface);
            ends += surface->IsKind(STANDARD_TYPE(Geom_Plane));
            if (net.IsNull())
                continue;
            Side& side = m_sides.emplace_back(net);
            BRepTools::UVBounds(face, side.used[0].from, side.used[0].to, side.used[1].from, side.used[1].to);
            // Lengths are rebuilt as plain rectangles in u and v, so a side with another outline
            // would lose it. Four edges are the sign of a rectangle; a seam is visited twice and
            // counts as two.
            m_isWhole = m_isWhole && edgesOf(face) == 4;
        }
        m_isWhole = m_isWhole && !m_sides.empty() && ends == 2 && facesOf(body).size() == m_sides.size() + 2;
        if (!m_isWhole)
            return;
        const auto turns = [&](int way) { return turningAlong(way) / (2 * std::numbers::pi); };
        // It runs along the parameter in which its tangent turns more. Measuring needs a first
        // side, hence only after the test above.
        m_way = turns(0) > turns(1) ? 0 : 1;
        m_turns = turns(m_way);
        const Range& all = m_sides.front().used[static_cast<std::size_t>(m_way)];
        // Each cut goes through all sides at the same parameter, which fits only if they start and
        // end alike along the run.
        m_isWhole = std::ranges::all_of(m_sides, [&](const Side& side) {
            constexpr double same = 1e-6;
            const Range& own = side.used[static_cast<std::size_t>(m_way)];
            return std::fabs(own.from - all.from) + std::fabs(own.to - all.to) < same;
        });
    }

    // Null: it isn't one, or a short one.
    TopoDS_Shape inLengths(double mostTurns) const
    {
        // Rounded up: 10.5 turns at no more than 3 make 3.5, thus 4 lengths of about 2.6 turns,
        // before the cuts move to knots.
        const int count = static_cast<int>(std::ceil(m_turns / mostTurns));
        if (!m_isWhole || count < 2)
            return {};
        BRepBuilderAPI_Sewing sewing(m_gap);
        const Range& whole = m_sides.front().used[static_cast<std::size_t>(m_way)];
        double from = whole.from;
        for (int i = 1; i <= count; ++i) {
            // The even share only picks a knot, so lengths can differ somewhat. The last one takes
            // the true end, so that nothing of the run is left over.
            const double to =
                i == count ? whole.to : nearestKnot(std::lerp(whole.from, whole.to, double(i) / count));
            for (const Side& side : m_sides)
                sewing.Add(length(side, {from, to}));
            from = to;
        }
        sewing.Add(end(whole.from));
        sewing.Add(end(whole.to));
        sewing.Perform();
        TopoDS_Shell shell = TopoDS::Shell(TopExp_Explorer(sewing.SewedShape(), TopAbs_SHELL).Current());
        if (sewing.NbFreeEdges() > 0)
            throw Standard_DomainError("it isn't closed");
        shell.Closed(true);
        TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(shell);
        // Sewing doesn't settle which side is the inside. This turns the solid so that it encloses
        // a finite room, and fails on an open one.
        if (!BRepLib::OrientClosedSolid(solid))
            throw Standard_DomainError("it isn't closed");
        return solid;
    }

private:
    static int edgesOf(const TopoDS_Face& face)
    {
        int count = 0;
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            ++count;
        return count;
    }

    Handle(Geom_Curve) lineAcross(const Side& side, double at) const // where the section has come to
    {
        return m_way == 0 ? side.surface->UIso(at) : side.surface->VIso(at);
    }

    // Adds up the angles between tangents at neighbouring steps, in radians. They have no sign, so
    // bends to either side don't cancel. None can exceed half a turn, so the steps must be fine:
    // 10 turns over 2000 steps make 1.8 degrees each.
    double turningAlong(int way) const
    {
        constexpr int steps = 2000;
        const Side& side = m_sides.front();
        const Handle(Geom_Curve) line =
            way == 0 ? side.surface->VIso(side.used[1].from) : side.surface->UIso(side.used[0].from);
        const Range& range = side.used[static_cast<std::size_t>(way)];
        double turning = 0;
        gp_Vec before = line->DN(range.from, 1);
        for (int i = 1; i <= steps; ++i) {
            const gp_Vec now = line->DN(std::lerp(range.from, range.to, double(i) / steps), 1);
            turning += std::atan2(before.Crossed(now).Magnitude(), before.Dot(now));
            before = now;
        }
        return turning;
    }

    // There all sides meet exactly.
    double nearestKnot(double wished) const
    {
        const Geom_BSplineSurface& net = *m_sides.front().surface;
        const TColStd_Array1OfReal& knots = m_way == 0 ? net.UKnots() : net.VKnots();
        return *std::ranges::min_element(knots, {}, [&](double knot) { return std::fabs(knot - wished); });
    }

    // Built anew from the section lines at that parameter, not taken from the body. Throws where
    // they don't lie in one plane or don't connect into a single outline.
    TopoDS_Face end(double at) const
    {
        constexpr int places = 5; // of each line
        constexpr double flat = 1e-3;
        Handle(TopTools_HSequenceOfShape) edges = new TopTools_HSequenceOfShape, outlines;
        TColgp_Array1OfPnt points(1, places * static_cast<int>(m_sides.size()));
        int next = 0;
        for (const Side& side : m_sides) {
            const Handle(Geom_Curve) line = lineAcross(side, at);
            const Range& range = side.used[static_cast<std::size_t>(1 - m_way)];
            edges->Append(BRepBuilderAPI_MakeEdge(line, range.from, range.to).Edge());
            // Starts at one end of the line and stops short of the other: a range from 0 to 10
            // gives 0, 2, 4, 6 and 8.
            for (int i = 0; i < places; ++i)
                points(++next) = line->Value(std::lerp(range.from, range.to, double(i) / places));
        }
        ShapeAnalysis_FreeBounds::ConnectEdgesToWires(edges, m_gap, false, outlines);
        const GProp_PEquation plane(points, flat);
        if (!plane.IsPlanar() || outlines->Length() != 1)
            throw Standard_DomainError("it isn't flat there");
        return BRepBuilderAPI_MakeFace(plane.Plane(), TopoDS::Wire(outlines->First()), true).Face();
    }

    TopoDS_Face length(const Side& side, const Range& part) const
    {
        constexpr double tip = 1e-6;
        std::array<Range, 2> used = side.used;
        used[static_cast<std::size_t>(m_way)] = part;
        return BRepBuilderAPI_MakeFace(side.surface, used[0].from, used[0].to, used[1].from, used[1].to, tip);
    }

    std::vector<Side> m_sides;
    bool m_isWhole = true;
    int m_way = 0;                 // along which it runs: 0 for u, 1 for v
    double m_turns = 0, m_gap = 0; // that may be between its sides
};
} // namespace

TopoDS_Shape inShortLengths(const TopoDS_Shape& body, double mostTurns)
{
    return guarded([&] { return Coil(body).inLengths(mostTurns); }, TopoDS_Shape());
}

namespace
{
// Of one surface, side by side.
class FacesInPieces
{
public:
    explicit FacesInPieces(const TopoDS_Shape& body) : m_body(body)
    {
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
        for (int i = 1; i <= m_facesOfEdge.Extent(); ++i)
            if (areOfOneSurface(m_facesOfEdge(i)) &&
                !isSeam(m_facesOfEdge.FindKey(i), m_facesOfEdge(i).First()))
                m_cuts.Add(m_facesOfEdge.FindKey(i));
    }

    // Spreads from a face over its cut edges to the neighbours and on to theirs: with A, B and C
    // in a row, A brings in B, and B then C. The first is replaced by the whole and the others are
    // removed; known keeps a face from being merged twice.
    TopoDS_Shape joined() const
    {
        BRepTools_ReShape change;
        TopTools_MapOfShape known;
        for (const TopoDS_Face& first : facesOf(m_body)) {
            if (!known.Add(first))
                continue;
            std::vector<TopoDS_Face> pieces{first};
            for (std::size_t i = 0; i < pieces.size(); ++i)
                for (TopExp_Explorer edge(pieces[i], TopAbs_EDGE); edge.More(); edge.Next())
                    if (m_cuts.Contains(edge.Current()))
                        for (const TopoDS_Shape& next : m_facesOfEdge.FindFromKey(edge.Current()))
                            if (known.Add(next))
                                pieces.push_back(TopoDS::Face(next));
            if (pieces.size() < 2)
                continue;
            change.Replace(first, whole(pieces));
            for (std::size_t i = 1; i < pieces.size(); ++i)
                change.Remove(pieces[i]);
        }
        return change.Apply(m_body);
    }

private:
    // Compares handles, so two equal surfaces held apart don't count. One face listed twice at an
    // edge, as at its own seam, isn't a pair.
    static bool areOfOneSurface(const TopTools_ListOfShape& faces)
    {
        if (faces.Extent() != 2 || faces.First().IsSame(faces.Last()))
            return false;
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(faces.First()));
        return surface->IsKind(STANDARD_TYPE(Geom_BSplineSurface)) &&
               surface == BRep_Tool::Surface(TopoDS::Face(faces.Last()));
    }

    // A round thread closes there, and its surface ends.
    static bool isSeam(const TopoDS_Shape& edge, const TopoDS_Shape& face)
    {
        return BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face));
    }

    // The edges that aren't cuts make up the outline. Pieces are taken forward, so that their
    // edges run to suit the surface itself; the orientation of the first piece is put back at the
    // end. If no area comes out, or more than one, it throws.
    TopoDS_Face whole(const std::vector<TopoDS_Face>& pieces) const
    {
        TopTools_ListOfShape outline;
        for (const TopoDS_Face& piece : pieces)
            for (TopExp_Explorer edge(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
                if (!m_cuts.Contains(edge.Current()))
                    outline.Append(edge.Current());
        BOPAlgo_BuilderFace builder;
        builder.SetFace(TopoDS::Face(pieces.front().Oriented(TopAbs_FORWARD)));
        builder.SetShapes(outline);
        builder.Perform();
        if (builder.HasErrors() || builder.Areas().Extent() != 1)
            throw Standard_DomainError("they aren't one");
        return TopoDS::Face(builder.Areas().First().Oriented(pieces.front().Orientation()));
    }

    const TopoDS_Shape m_body;
    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge;
    TopTools_MapOfShape m_cuts; // edges between them
};
} // namespace

TopoDS_Shape withLengthsJoined(const TopoDS_Shape& body)
{
    return guarded([&] { return FacesInPieces(body).joined(); }, body);
}
} // namespace zr::kernel
