/*
 * Builds kernel bodies from the tables of a shape and keeps one with it. BodyBuilder makes
 * vertices, edges and faces in the order of their rows, since later rows refer to earlier ones by
 * number, and then joins them into shells and solids. newNumberedBodyOf completes what the tables
 * leave out, checks the result and throws if it is no sound body. keptBodyOf does this once for a
 * shape and bodyOf hands out that body, while newBodyOf builds another at each call.
 */
#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRepLib.hxx>
#include <cmath>
#include <map>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/kept_body.h"
#include "kernel/forms/points.h"
#include "kernel/forms/slanting_ends.h"
#include "kernel/forms/together.h"
#include "kernel/forms/true_edges.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{

double leastTolerance(const ShapeTables& tables)
{
    // The largest coordinate of any vertex, regardless of sign: a single vertex at (3, -40, 7)
    // gives 40, no vertices give 0.
    double farthest = 0;
    for (const ShapeTables::Vertex& row : tables.vertices)
        farthest =
            std::max({farthest, std::fabs(row.point.x), std::fabs(row.point.y), std::fabs(row.point.z)});
    return leastToleranceAt(farthest);
}

// Holds a reference to the tables, which must outlive it. Numbers in the rows are used as they
// stand, so they must name rows that exist; below 0 means none for curves, vertices and flat
// curves.
class BodyBuilder
{
public:
    explicit BodyBuilder(const ShapeTables& tables) : m_tables(tables), m_least(leastTolerance(tables))
    {
        for (const ShapeTables::Vertex& row : tables.vertices) {
            TopoDS_Vertex vertex;
            m_builder.MakeVertex(vertex, pointOf(row.point), allowed(row.tolerance));
            m_vertices.push_back(vertex);
        }
        for (const ShapeTables::Edge& row : tables.edges)
            m_edges.push_back(edgeOf(row));
        for (const ShapeTables::Face& row : tables.faces)
            m_faces.push_back(faceOf(row));
    }

    TopoDS_Shape body()
    {
        std::vector<TopoDS_Shape> pieces, shells;
        std::vector<bool> isOfLump(m_tables.shells.size());
        for (const ShapeTables::Shell& row : m_tables.shells) {
            TopoDS_Shell shell;
            m_builder.MakeShell(shell);
            for (const int face : row.faces)
                m_builder.Add(shell, m_faces[static_cast<std::size_t>(face)]);
            // Set from the row, since adding faces to a shell doesn't work it out.
            shell.Closed(row.isClosed);
            shells.push_back(shell);
        }
        for (const std::vector<int>& lump : m_tables.lumps) {
            TopoDS_Solid solid;
            m_builder.MakeSolid(solid);
            for (const int shell : lump) {
                m_builder.Add(solid, shells[static_cast<std::size_t>(shell)]);
                isOfLump[static_cast<std::size_t>(shell)] = true;
            }
            pieces.push_back(solid);
        }
        // Shells that no solid has claimed stand on their own. One with a single face becomes that
        // bare face again, which is how the writer stores a face without a shell.
        for (std::size_t i = 0; i < shells.size(); ++i)
            if (!isOfLump[i])
                pieces.push_back(m_tables.shells[i].faces.size() == 1
                                     ? m_faces[static_cast<std::size_t>(m_tables.shells[i].faces[0])]
                                     : shells[i]);
        return together(pieces);
    }
    // In the order of the rows, so that an index here is the number of the edge in the tables.
    const std::vector<TopoDS_Shape>& edges() const { return m_edges; }
    const std::vector<TopoDS_Shape>& corners() const { return m_vertices; }

private:
    // A row may ask for more than the least, never for less: 1e-9 with a least of 1e-7 becomes
    // 1e-7.
    double allowed(double tolerance) const { return std::max(tolerance, m_least); }

    TopoDS_Edge edgeOf(const ShapeTables::Edge& row)
    {
        TopoDS_Edge edge;
        if (row.curve >= 0) {
            m_builder.MakeEdge(edge, curveOf(m_tables.curves[static_cast<std::size_t>(row.curve)]),
                               allowed(row.tolerance));
        } else {
            // An edge without a curve in space is one shrunk to a point, like that at the tip of a
            // cone. It still has a range and flat curves.
            m_builder.MakeEdge(edge);
            m_builder.UpdateEdge(edge, allowed(row.tolerance));
            m_builder.Degenerated(edge, true);
        }
        // The orientation tells the start from the end. A closed edge gets the same vertex twice,
        // once each way.
        if (row.start >= 0)
            m_builder.Add(edge, m_vertices[static_cast<std::size_t>(row.start)].Oriented(TopAbs_FORWARD));
        if (row.end >= 0)
            m_builder.Add(edge, m_vertices[static_cast<std::size_t>(row.end)].Oriented(TopAbs_REVERSED));
        // Edges without a curve get their range later, together with their flat curves in
        // putCurvesOn.
        if (row.curve >= 0)
            m_builder.Range(edge, row.first, row.last);
        return edge;
    }

    TopoDS_Face faceOf(const ShapeTables::Face& row)
    {
        const Handle(Geom_Surface) surface =
            surfaceOf(m_tables.surfaces[static_cast<std::size_t>(row.surface)]);
        TopoDS_Face face;
        m_builder.MakeFace(face, surface, allowed(row.tolerance));
        putCurvesOn(face, row);
        for (const auto& loop : row.loops) {
            TopoDS_Wire wire;
            m_builder.MakeWire(wire);
            // The turn is the number of the kernel's own orientation, written that way by the
            // tables' writer, so it is cast back unchanged.
            for (const ShapeTables::Use& use : loop)
                m_builder.Add(wire, m_edges[static_cast<std::size_t>(use.edge)].Oriented(
                                        static_cast<TopAbs_Orientation>(use.turn)));
            wire.Closed(true);
            m_builder.Add(face, wire);
        }
        // Last, because the builder turns whatever is added to a reversed shape: loops added after
        // this would run the wrong way.
        if (row.isReversed)
            face.Reverse();
        return face;
    }

    // A seam has two: the one for the way along the edge comes first.
    void putCurvesOn(const TopoDS_Face& face, const ShapeTables::Face& row)
    {
        // For each edge the curve for its forward use, then the one for its reversed use. The
        // handles start out null, which is how a missing one is known below.
        std::map<int, Handle(Geom2d_Curve)[2]> curves;
        for (const auto& loop : row.loops)
            for (const ShapeTables::Use& use : loop)
                if (use.flatCurve >= 0)
                    curves[use.edge][use.turn == TopAbs_REVERSED] =
                        flatCurveOf(m_tables.flatCurves[static_cast<std::size_t>(use.flatCurve)]);
        for (auto& [index, both] : curves) {
            const TopoDS_Edge& edge = TopoDS::Edge(m_edges[static_cast<std::size_t>(index)]);
            const ShapeTables::Edge& values = m_tables.edges[static_cast<std::size_t>(index)];
            // Both are there only if the face uses the edge in both directions. They must go in
            // with one call, as that is what marks the edge as a seam; two calls would leave just
            // the later curve.
            if (!both[0].IsNull() && !both[1].IsNull())
                m_builder.UpdateEdge(edge, both[0], both[1], face, allowed(values.tolerance));
            else
                m_builder.UpdateEdge(edge, both[0].IsNull() ? both[1] : both[0], face,
                                     allowed(values.tolerance));
            // The flat curve runs over the same range as the edge, so equal parameters mean the
            // same point on both.
            m_builder.Range(edge, face, values.first, values.last);
        }
    }

    const ShapeTables& m_tables;
    const double m_least; // tolerance
    BRep_Builder m_builder;
    std::vector<TopoDS_Shape> m_vertices, m_edges;
    std::vector<TopoDS_Face> m_faces;
};

// Tables leave out the curves of edges on planes. The kernel would work them out at each question.
void keepCurvesOnPlanes(const TopoDS_Shape& body)
{
    // Changes the edges in place. Faces on other surfaces are left as they are; their flat curves
    // come from the tables.
    for (TopExp_Explorer faces(body, TopAbs_FACE); faces.More(); faces.Next())
        for (TopExp_Explorer edges(faces.Current(), TopAbs_EDGE); edges.More(); edges.Next())
            BRepLib::BuildPCurveForEdgeOnPlane(TopoDS::Edge(edges.Current()), TopoDS::Face(faces.Current()));
}

// Tables don't tell which seams are smooth. The kernel would look along them at each question, and takes them
// for sharp where they end in a tip: what is rounded or moved there would fail.
void keepSmoothSeams(const TopoDS_Shape& body)
{
    constexpr double smooth = 1e-4; // radians
    for (TopExp_Explorer faces(body, TopAbs_FACE); faces.More(); faces.Next()) {
        const TopoDS_Face& face = TopoDS::Face(faces.Current());
        TopoDS_Edge seam;
        bool hasTip = false;
        for (TopExp_Explorer edges(face, TopAbs_EDGE); edges.More(); edges.Next()) {
            const TopoDS_Edge& edge = TopoDS::Edge(edges.Current());
            if (BRep_Tool::Degenerated(edge))
                hasTip = true;
            else if (BRep_Tool::IsClosed(edge, face))
                seam = edge;
        }
        // The face is given twice since it lies on both sides of its seam. The seam is marked only
        // where the two sides agree to within the angle, so a real crease stays sharp.
        if (hasTip && !seam.IsNull())
            BRepLib::EncodeRegularity(seam, face, face, smooth);
    }
}

} // namespace

// Edges that lie further from their faces than they tell.
static bool isSoundWithWiderEdges(const TopoDS_Shape& body)
{
    constexpr double usual = 1e-7;
    // Measures the edges anew even where they are marked as fitting, and widens their tolerances
    // to what is found. This changes the body itself, so the check after it sees the wider edges.
    BRepLib::SameParameter(body, usual, true);
    return isSound(body);
}

NumberedBody newNumberedBodyOf(const Shape& shape)
{
    BodyBuilder builder(shape.tables());
    const TopoDS_Shape body = builder.body();
    // These change the body in place, and before the check, so that what is judged is what will be
    // used.
    if (!body.IsNull()) {
        keepCurvesOnPlanes(body);
        keepSmoothSeams(body);
        refineSlantingEnds(body); // of drawings from before they were
        measureEdges(body);
    }
    // A proven shape is spared the check, which is why setProven below must be called only after a
    // body has passed it.
    const bool isWhole = !body.IsNull() && (shape.isProven() || isSound(body));
    // Of damaged records that have passed all other checks some still make no body.
    if (!isWhole && (body.IsNull() || !isSoundWithWiderEdges(body)))
        throw Standard_Failure("no body");
    if (isWhole) // else the next body that is made of these tables needs wider edges, too
        shape.setProven();
    // The lists share their edges and vertices with the body, so the changes made above show in
    // them as well.
    NumberedBody made{body, builder.edges(), builder.corners()};
    // Told only when a body is kept already. While keptBodyOf makes the first one its slot is
    // still empty; without this test the two would call each other without end.
    if (shape.kernelForm())
        Journal::tell(keptBodyOf(shape).parts(), made);
    return made;
}

TopoDS_Shape newBodyOf(const Shape& shape)
{
    return newNumberedBodyOf(shape).body;
}

const KeptBody& keptBodyOf(const Shape& shape)
{
    // A reference to the slot in the shape itself: what is assigned below stays there for later
    // calls.
    std::shared_ptr<const void>& kept = shape.kernelForm();
    if (!kept)
        kept = std::make_shared<KeptBody>(newNumberedBodyOf(shape));
    // The slot has lost its type, so nothing but a KeptBody may ever be put into it. The reference
    // returned is good as long as the slot holds that body.
    return *static_cast<const KeptBody*>(kept.get());
}

TopoDS_Shape bodyOf(const Shape& shape)
{
    return keptBodyOf(shape).body();
}

} // namespace zr::kernel
