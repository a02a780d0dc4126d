/*
 * Writes kernel bodies as tables. shapeOf is the way in: it takes off needless wrapping, prepares
 * the body and tries up to three forms of it until one can be written. TablesWriter numbers the
 * shared vertices and edges first, so that faces can refer to them, and then walks solids, loose
 * shells and loose faces. The finished shape gets both the tables and the body they were written
 * from, numbered alike, so that the body needn't be built again.
 */
#include <BRep_Tool.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepTools.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Plane.hxx>
#include <ShapeCustom.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "geometry/points.h"
#include "kernel/facets/isolines.h"
#include "kernel/forms/as_splines.h"
#include "kernel/forms/flat_faces.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/kept_body.h"
#include "kernel/forms/slanting_ends.h"
#include "kernel/forms/true_edges.h"
#include "kernel/guard/patience.h"

namespace zr::kernel
{
namespace
{

// For one body only: its maps and tables grow and are never emptied, which is why each attempt in
// shapeOf makes a new one.
class TablesWriter
{
public:
    // False: something has no form.
    bool write(const TopoDS_Shape& body)
    {
        // The maps hold a shared part once, whichever way it is turned. They count from 1 and the
        // rows from 0, hence the - 1 wherever a number is looked up.
        TopExp::MapShapes(body, TopAbs_VERTEX, m_vertices);
        TopExp::MapShapes(body, TopAbs_EDGE, m_edges);
        for (int i = 1; i <= m_vertices.Extent(); ++i) {
            const TopoDS_Vertex& vertex = TopoDS::Vertex(m_vertices(i));
            const gp_Pnt at = BRep_Tool::Pnt(vertex);
            tables.vertices.push_back({{at.X(), at.Y(), at.Z()}, BRep_Tool::Tolerance(vertex)});
        }
        // The map keeps an edge as it was first met, perhaps reversed. Turned forward, its first
        // vertex is the one where its curve starts.
        for (int i = 1; i <= m_edges.Extent(); ++i)
            if (!writeEdge(TopoDS::Edge(m_edges(i).Oriented(TopAbs_FORWARD))))
                return false;
        // Solids, then shells outside of them, then faces outside of shells. facesOf goes in the
        // same order, so its faces match the rows one to one; a change here needs the same change
        // there.
        for (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More(); solid.Next()) {
            std::vector<int>& lump = tables.lumps.emplace_back();
            for (TopExp_Explorer shell(solid.Current(), TopAbs_SHELL); shell.More(); shell.Next()) {
                lump.push_back(static_cast<int>(tables.shells.size()));
                // Shells of a solid are written as closed whatever their own flag says.
                writeShell(shell.Current(), true);
            }
        }
        for (TopExp_Explorer shell(body, TopAbs_SHELL, TopAbs_SOLID); shell.More(); shell.Next())
            writeShell(shell.Current(), shell.Current().Closed());
        // A loose face gets an open shell of its own, since faces are reached through shells.
        for (TopExp_Explorer face(body, TopAbs_FACE, TopAbs_SHELL); face.More(); face.Next())
            writeShell(face.Current(), false);
        // A face or flat curve without a form doesn't stop the walk; it shows here.
        return m_isFine;
    }

    ShapeTables tables;

    NumberedBody numbered(const TopoDS_Shape& body) const
    {
        // The lists come straight from the maps, so that entry i belongs to row i.
        return {body, {m_edges.cbegin(), m_edges.cend()}, {m_vertices.cbegin(), m_vertices.cend()}};
    }

private:
    bool writeEdge(const TopoDS_Edge& edge)
    {
        ShapeTables::Edge row;
        // Edges without a curve in space keep this range. For the others that of the curve
        // replaces it below.
        BRep_Tool::Range(edge, row.first, row.last);
        const auto numberOf = [&](const TopoDS_Vertex& vertex) {
            // A vertex that isn't in the map has index 0 and so also gives -1, like a missing one.
            return vertex.IsNull() ? -1 : m_vertices.FindIndex(vertex) - 1;
        };
        row.start = numberOf(TopExp::FirstVertex(edge));
        row.end = numberOf(TopExp::LastVertex(edge));
        row.tolerance = BRep_Tool::Tolerance(edge);
        double first = 0, last = 0;
        if (const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last); !curve.IsNull()) {
            const auto form = formOf(curve, first, last);
            if (!form)
                return false;
            row.curve = static_cast<int>(tables.curves.size());
            row.first = first;
            row.last = last;
            tables.curves.push_back(*form);
        }
        tables.edges.push_back(row);
        return true;
    }

    void writeShell(const TopoDS_Shape& shell, bool isClosed)
    {
        ShapeTables::Shell row;
        row.isClosed = isClosed;
        for (TopExp_Explorer face(shell, TopAbs_FACE); face.More(); face.Next()) {
            // The number is taken before the face is written, so writeFace must add exactly one
            // row. The same holds for the shells of a lump above.
            row.faces.push_back(static_cast<int>(tables.faces.size()));
            writeFace(TopoDS::Face(face.Current()));
        }
        tables.shells.push_back(std::move(row));
    }

    // Loops are walked as the surface lies, also where the solid is on its other side.
    void writeFace(const TopoDS_Face& oriented)
    {
        const TopoDS_Face face = TopoDS::Face(oriented.Oriented(TopAbs_FORWARD));
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        FaceSpan used;
        // The part that the border takes up, for surfaces that have no end of their own.
        BRepTools::UVBounds(face, used.u.first, used.u.last, used.v.first, used.v.last);
        const auto form = formOf(surface, used);
        m_isFine = m_isFine && form;
        ShapeTables::Face row;
        // A face without a form still gets its row, so that the count of faces stays right. Its
        // tables are never used, as write returns false then.
        row.surface = static_cast<int>(tables.surfaces.size());
        row.isReversed = oriented.Orientation() == TopAbs_REVERSED;
        row.tolerance = BRep_Tool::Tolerance(face);
        if (form)
            tables.surfaces.push_back(*form);
        const bool isPlane = form && form->kind == Form::Plane;
        for (TopExp_Explorer wire(face, TopAbs_WIRE); wire.More(); wire.Next()) {
            auto& loop = row.loops.emplace_back();
            for (TopExp_Explorer edge(wire.Current(), TopAbs_EDGE); edge.More(); edge.Next())
                loop.push_back(useOf(TopoDS::Edge(edge.Current()), face, isPlane));
        }
        tables.faces.push_back(std::move(row));
    }

    ShapeTables::Use useOf(const TopoDS_Edge& edge, const TopoDS_Face& face, bool isPlane)
    {
        ShapeTables::Use use;
        use.edge = m_edges.FindIndex(edge) - 1;
        use.turn = static_cast<std::uint8_t>(edge.Orientation());
        if (isPlane) // the kernel finds curves on planes
            return use;
        double first = 0, last = 0;
        // On a seam the orientation of the edge picks one of its two curves, so its two uses write
        // different ones. This needs the face to be forward, as writeFace passes it.
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
        const auto form = curve.IsNull() ? std::nullopt : formOf(curve, first, last);
        m_isFine = m_isFine && form;
        if (form) {
            use.flatCurve = static_cast<int>(tables.flatCurves.size());
            tables.flatCurves.push_back(*form);
        }
        return use;
    }

    TopTools_IndexedMapOfShape m_vertices, m_edges;
    bool m_isFine = true;
};

} // namespace

// The faces in the order in which TablesWriter numbers them, so that an index here is the number
// of a face row.
std::vector<TopoDS_Face> facesOf(const TopoDS_Shape& body)
{
    std::vector<TopoDS_Face> faces;
    const auto take = [&](const TopoDS_Shape& of, TopAbs_ShapeEnum butNotIn) {
        for (TopExp_Explorer face(of, TopAbs_FACE, butNotIn); face.More(); face.Next())
            faces.push_back(TopoDS::Face(face.Current()));
    };
    take(body, TopAbs_SHELL);
    // Loose faces are collected first but belong at the end, so they are set aside until the
    // others are in.
    std::vector<TopoDS_Face> single;
    single.swap(faces);
    for (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More(); solid.Next())
        take(solid.Current(), TopAbs_SHAPE);
    for (TopExp_Explorer shell(body, TopAbs_SHELL, TopAbs_SOLID); shell.More(); shell.Next())
        take(shell.Current(), TopAbs_SHAPE);
    faces.insert(faces.end(), single.begin(), single.end());
    return faces;
}

// Cuts and unions leave a single solid in a compound, which the kernel neither hollows nor thickens.
static TopoDS_Shape unwrapped(TopoDS_Shape shape)
{
    // Takes off compounds within compounds, too. One with several children, or with none, stays as
    // it is.
    while (!shape.IsNull() && shape.ShapeType() == TopAbs_COMPOUND && shape.NbChildren() == 1)
        shape = TopoDS_Iterator(shape).Value();
    return shape;
}

// Right to a millionth of a unit. For the walls of a long hull the kernel looks for that without end.
static TopoDS_Shape finelyConverted(const TopoDS_Shape& body)
{
    constexpr std::chrono::seconds most(3);
    const auto splines = std::make_shared<TopoDS_Shape>();
    // The job works on a copy and shares the result, so neither the given body nor a variable of
    // this function is touched by it if it goes on after the wait.
    const bool isDone = isDoneWithin(most, [splines, own = copyOf(body)] {
        *splines = ShapeCustom::ConvertToBSpline(own, true, true, true);
    });
    // The result is read only if the job is done; a null shape makes shapeOf go on to its next
    // form.
    return isDone ? *splines : TopoDS_Shape();
}

ShapeResult shapeOf(const TopoDS_Shape& wrapped)
{
    constexpr int usualIsolines = 4;
    const TopoDS_Shape whole = unwrapped(wrapped);
    const bool isSolid = TopExp_Explorer(whole, TopAbs_SOLID).More(); // sheets may be splines on purpose
    const TopoDS_Shape given = isSolid ? withOutlinesApart(withPlanes(whole)) : whole;
    // Works in place and before the attempts, so that the converted forms start from the refined
    // ends, too.
    refineSlantingEnds(given);
    measureEdges(given);
    TopoDS_Shape body = given;
    // First the body as it is, then the kernel's conversion, then our own splines. Both
    // conversions start from the given body, not from what failed before.
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (attempt == 1)
            body = finelyConverted(given);
        if (attempt == 2)
            body = asSplines(given);
        TablesWriter writer;
        // Only converted bodies are checked here, since a conversion can spoil a body that was
        // fine. The order matters: a conversion that ran out of time has left a null body, which
        // must not reach the writer.
        if (body.IsNull() || !writer.write(body) || (attempt > 0 && !BRepCheck_Analyzer(body).IsValid()))
            continue;
        writer.tables.box = boxOf(body);
        writer.tables.isolines = isolinesOf(body, usualIsolines);
        writer.tables.isolineCount = usualIsolines;
        // Ends it at once: other forms of a body without a box aren't tried. An empty body, which
        // has nothing that could fail to be written, gets as far as this.
        if (!writer.tables.box.isValid())
            return {Zorv::eNoSuchShape, nullptr};
        // The order in which the two arguments are made isn't fixed. That does no harm, as
        // numbered reads the maps of the writer and not the tables that are moved away.
        return {Zorv::eOk, std::make_shared<Shape>(std::move(writer.tables),
                                                   std::make_shared<KeptBody>(writer.numbered(body)))};
    }
    return {Zorv::eNoSuchShape, nullptr};
}

} // namespace zr::kernel
