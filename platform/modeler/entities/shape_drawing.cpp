/*
 * Draws shapes as filled facets or as lines, adds the lines that depend on a viewport, and moves
 * shapes. drawShape fills the faces or strokes edges and isolines; it sets marker, flags and
 * colour on the shared traits before each part and puts flags and colour back at the end.
 * drawOutline and drawCuts give each facet corner a signed value, and drawZeroLine strokes where
 * that value passes 0. Facets, edges and looks are matched by their numbers in the shape's tables,
 * so those orders must agree. transformShape and boxOnceMoved deal with moved shapes and draw
 * nothing.
 */
#include "modeler/shape_drawing.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "geometry/corners.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiPolyline.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"
#include "modeler/drawn_facets.h"
#include "modeler/mesh_form.h"
#include "modeler/shape/creases.h"
#include "modeler/shape/facet_normals.h"
#include "modeler/shape/line_of_solid.h"
#include "modeler/shape/plain_facets.h"
#include "modeler/shape_kernel.h"

namespace zr
{

// Leaves out seams and edges without a curve. The order matters: drawShape numbers its selection
// markers by it.
std::vector<int> visibleEdges(const Shape& shape)
{
    std::vector<int> edges;
    for (int i = 0; i < static_cast<int>(shape.tables().edges.size()); ++i)
        if (shape.tables().edges[static_cast<std::size_t>(i)].curve >= 0 && !shape.isSeam(i))
            edges.push_back(i);
    return edges;
}

// Parts that have a colour of their own; the next ones have that of the whole again.
class PartColours
{
public:
    // The usual colour is read here, so this must be made before the traits get the colour of a
    // part. It keeps references, and both the traits and the looks must outlive it.
    PartColours(ZrGiWorldDraw& draw, const PartLooks& looks)
        : m_traits(draw.subEntityTraits()), m_looks(looks), m_usual(m_traits.trueColor())
    {
    }
    ~PartColours() { use(m_usual); }
    PartColours(const PartColours&) = delete;
    PartColours& operator=(const PartColours&) = delete;

    // Call it before each part is drawn. A part without a look, or with a colour by layer, gets
    // the colour of the whole. The material is put back only if the part before had one of its
    // own.
    void begin(PartLook::Kind kind, int number)
    {
        const PartLook* const look = m_looks.empty() ? nullptr : findLook(m_looks, kind, number);
        use(look && !look->colour.isByLayer() ? look->colour : m_usual);
        if (look && !look->material.isNull())
            m_traits.setMaterial(look->material);
        else if (m_hasMaterial)
            m_traits.setMaterial(m_material);
        m_hasMaterial = look && !look->material.isNull();
    }

private:
    void use(const ZrCmEntityColor& colour)
    {
        // Without any looks the colour is left alone, which spares a call for each part.
        if (!m_looks.empty())
            m_traits.setTrueColor(colour);
    }

    ZrGiSubEntityTraits& m_traits;
    const PartLooks& m_looks;
    const ZrCmEntityColor m_usual;
    // Read through m_traits, which must therefore be declared above it.
    const ZrDbObjectId m_material = m_traits.materialId();
    bool m_hasMaterial = false; // of the part that was drawn last
};

// The face counts as plane if each normal is within about 0.00004 radians of the first. One
// without normals counts as plane, too; one with a normal of length 0 doesn't.
static bool isPlane(const Facets::Face& face)
{
    constexpr double same = 1 - 1e-9; // cosine
    return std::ranges::all_of(
        face.normals, [&](const ZrGeVector3d& each) { return each.dotProduct(face.normals[0]) > same; });
}

static bool drawFaces(ZrGiWorldDraw& draw, const SharedShape& shape, const PartLooks& looks)
{
    const std::shared_ptr<const Facets> facets = drawnFacets(shape);
    PartColours colours(draw, looks);
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const unsigned flags = traits.drawFlags();
    // With fewer than two curved faces the smooth parts aren't worked out. The list then stays
    // empty, and the check of its size below adds no flag.
    const bool mayHaveCreases = std::ranges::count_if(facets->faces, std::not_fn(isPlane)) > 1;
    const std::vector<int> parts = mayHaveCreases ? smoothPartsOf(shape) : std::vector<int>();
    int number = 0;
    for (const Facets::Face& face : facets->faces) {
        const auto place = static_cast<std::size_t>(number);
        colours.begin(PartLook::Face, number++);
        // Built from the flags at the start, so that nothing of the face before is carried over.
        traits.setDrawFlags(flags | (isPlane(face) ? partOfPlaneFace : 0) |
                            (place < parts.size() ? smoothPartFlag(parts[place]) : 0));
        // An abort ends the triangles but not the function, so the flags still get put back below.
        for (std::size_t i = 0; i + 2 < face.triangles.size() && !draw.regenAbort(); i += 3) {
            const auto corner = [&](std::size_t at) {
                return face.points[static_cast<std::size_t>(face.triangles[i + at])];
            };
            const ZrGePoint3d corners[] = {corner(0), corner(1), corner(2)};
            draw.geometry().polygon(3, corners);
        }
    }
    traits.setDrawFlags(flags);
    return true;
}

// Nothing to draw counts as done. Filled faces replace the lines altogether: edges and isolines
// are drawn only when fillsFaces says no.
bool drawShape(ZrGiWorldDraw& draw, const SharedShape& shape, const PartLooks& looks)
{
    if (!shape)
        return true;
    if (fillsFaces(draw))
        return drawFaces(draw, shape, looks);
    PartColours colours(draw, looks);
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const unsigned flags = traits.drawFlags();
    const bool mayHideEdges =
        draw.context() && !draw.context()->supportsFillTrait(); // as a style of faces says
    // Lines are hidden by the faces beside them just for solids. Creases are flagged for open
    // shapes as well, since that hangs on mayHideEdges alone.
    const bool hidesLines = mayHideEdges && shape->isSolid();
    const std::vector<std::vector<int>> beside =
        hidesLines ? facesBesideEdges(*shape) : std::vector<std::vector<int>>();
    FacetNormals ofSplines(shape);
    // The loop over the edges returns early in two places; the destructor puts the flags back
    // there, too.
    struct PutBack {
        ~PutBack() { traits.setDrawFlags(flags); }
        ZrGiSubEntityTraits& traits;
        const unsigned flags;
    } const putBack{traits, flags};
    long long marker = 0;
    for (const int edge : visibleEdges(*shape)) {
        // Markers count the edges drawn, from 1, not the edges of the tables: if edge 0 is a seam,
        // edge 1 gets marker 1.
        traits.setSelectionMarker(++marker);
        if (mayHideEdges)
            traits.setDrawFlags(flags | creaseFlag(shape->creases()[static_cast<std::size_t>(edge)]));
        colours.begin(PartLook::Edge, edge);
        // Lives until the curve is drawn and ends before the next edge begins its own.
        std::optional<LineOfSolid> ofSolid;
        if (hidesLines)
            ofSolid.emplace(*shape, beside[static_cast<std::size_t>(edge)], ofSplines);
        // True from the geometry means stop, so the remaining edges and the isolines are skipped.
        // An edge that yields no curve is passed over but has used up its marker.
        if (const auto curve = shape->edgeCurve(edge); curve && draw.geometry().curve(curve.get()))
            return true;
        if (draw.regenAbort())
            return true;
    }
    // Usually those that are kept with the shape; another number of them is made for this once.
    const int wanted = static_cast<int>(draw.numberOfIsolines());
    // Declared out here because lines may point to it until the last isoline is drawn. Without a
    // kernel it stays empty, and no isolines are drawn.
    std::vector<ShapeTables::Isoline> made;
    const std::vector<ShapeTables::Isoline>* lines = &shape->tables().isolines;
    if (wanted != shape->tables().isolineCount) {
        if (ShapeKernel* const kernel = shapeKernel())
            made = kernel->isolines(shape, wanted);
        lines = &made;
    }
    // Edges count from 1, so 0 keeps the isolines apart from them. They take the look of the face
    // they lie on.
    traits.setSelectionMarker(0);
    traits.setDrawFlags(flags | ZrGiDrawFlag::LineOnFace);
    for (const ShapeTables::Isoline& line : *lines) {
        colours.begin(PartLook::Face, line.face);
        std::optional<LineOfSolid> ofSolid;
        if (hidesLines)
            ofSolid.emplace(*shape, std::vector{line.face}, ofSplines);
        draw.geometry().polyline(static_cast<unsigned>(line.points.size()), line.points.data());
    }
    return true;
}

namespace
{
// From where a viewport shows a shape, in the shape's coordinates.
struct Viewer {
    explicit Viewer(const ZrGiViewportDraw& draw) : isPerspective(draw.viewport().isPerspective())
    {
        // Eye and direction are brought into the shape's coordinates once, which spares moving
        // each point of the facets into the world.
        ZrGeMatrix3d toModel;
        draw.geometry().getModelToWorldTransform(toModel);
        toModel = toModel.inverse();
        draw.viewport().getCameraLocation(eye);
        eye = toModel * eye;
        direction = toModel * draw.viewport().viewDir();
    }
    // In perspective the line of sight differs from place to place, otherwise it is the same
    // everywhere. Its length isn't 1, which drawOutline allows for.
    ZrGeVector3d from(const ZrGePoint3d& place) const { return isPerspective ? eye - place : direction; }

    bool isPerspective;
    ZrGePoint3d eye;
    ZrGeVector3d direction;
};

// Draws where the value, which changes evenly on each triangle, is 0.
template <class Value> void drawZeroLine(ZrGiViewportDraw& draw, const Facets::Face& face, const Value& value)
{
    for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
        const auto corner = [&](std::size_t number) {
            return static_cast<std::size_t>(face.triangles[i + number % 3]);
        };
        // If the values differ in sign, exactly one corner is alone on its side, and the line
        // crosses the two edges that meet there. With 1, -1 and -3 the first is alone: the line
        // runs from 1/2 of the way to the second to 1/4 of the way to the third.
        const double values[] = {value(corner(0)), value(corner(1)), value(corner(2))};
        for (std::size_t alone = 0; alone < 3; ++alone) { // on its side of the line
            const double own = values[alone], next = values[(alone + 1) % 3], last = values[(alone + 2) % 3];
            // 0 counts as positive. Past this check own and the other two differ in sign, so
            // neither division below is by 0.
            if ((own < 0) == (next < 0) || (own < 0) == (last < 0))
                continue;
            const ZrGePoint3d& from = face.points[corner(alone)];
            const ZrGePoint3d ends[] = {
                from + (face.points[corner(alone + 1)] - from) * (own / (own - next)),
                from + (face.points[corner(alone + 2)] - from) * (own / (own - last)),
            };
            if (own != 0) // else it only touches the corner
                draw.geometry().polyline(2, ends);
        }
    }
}

std::shared_ptr<const Facets> facetsForLines(const SharedShape& shape)
{
    constexpr double fineness = 1e-4; // of the shape's size
    // The diagonal of the box, so that the fineness follows the shape: 500 across gives 0.05.
    const double size = (shape->box().maxPoint() - shape->box().minPoint()).length();
    std::optional<Facets> plain = plainFacets(*shape, size * fineness);
    return plain ? std::make_shared<const Facets>(*std::move(plain)) : drawnFacets(shape); // others take long
}
} // namespace

void drawOutline(ZrGiViewportDraw& draw, const SharedShape& shape)
{
    const std::shared_ptr<const Facets> facets = facetsForLines(shape);
    const ShapeTables& tables = shape->tables();
    const Viewer viewer(draw);
    // Along a seam the points exist twice: rounding must not give each copy the sign of its own neighbours.
    constexpr double slightly = 1e-6; // radians
    // Facets and tables list the faces in the same order; one number serves both.
    for (std::size_t number = 0; number < facets->faces.size(); ++number) {
        const Facets::Face& face = facets->faces[number];
        // On a plane the normal is the same everywhere, so the value can't change sign within it.
        if (tables.surfaces[static_cast<std::size_t>(tables.faces[number].surface)].kind != Form::Plane)
            drawZeroLine(draw, face, [&](std::size_t at) { // the normals stand across the line of sight
                const ZrGeVector3d sight = viewer.from(face.points[at]);
                const bool isTip = face.normals[at].isZeroLength(); // where lines may end
                // Taking off a little, scaled by the length of sight, puts points that are exactly
                // side-on below 0, and both copies along a seam get the same sign. A tip gives 0,
                // which drawZeroLine counts as positive.
                return isTip ? 0 : face.normals[at].dotProduct(sight) - slightly * sight.length();
            });
    }
}

// Filled drawing gets no such lines, and neither does drawing without a context.
bool isCutInDepth(ZrGiCommonDraw& draw)
{
    const ZrGiContext* const context = draw.context();
    return context && context->isCutInDepth() && !fillsFaces(draw);
}

// The facets of what lies in the box are made only where they are needed.
template <class MakeFacets>
static void drawCuts(ZrGiViewportDraw& draw, const ZrDbExtents& box, const MakeFacets& makeFacets)
{
    constexpr double slightly = 1e-7; // of the size: on the plane itself lines may be cut off, too
    ZrGeMatrix3d toWorld;
    draw.geometry().getModelToWorldTransform(toWorld);
    draw.subEntityTraits().setSelectionMarker(0);
    // Made at the first cut that reaches the box and used again for the later ones; if none does,
    // the cost is saved.
    std::shared_ptr<const Facets> facets;
    for (const ZrGiViewport::DepthCut& cut : draw.viewport().depthCuts()) {
        // Positive on the side that is seen, 0 on the plane of the cut.
        const auto depth = [&](const ZrGePoint3d& place) {
            return (toWorld * place - cut.point).dotProduct(cut.towardsSeen);
        };
        // Depth changes evenly through space, so its extremes over the box lie at corners.
        const auto corners = cornersOf(box.minPoint(), box.maxPoint());
        const auto [nearest, farthest] = std::ranges::minmax(corners | std::views::transform(depth));
        // The box lies wholly on one side, and the plane can't meet what is in it.
        if (nearest > 0 || farthest < 0)
            continue;
        if (!facets)
            facets = makeFacets();
        for (const Facets::Face& face : facets->faces)
            drawZeroLine(draw, face, [&](std::size_t at) {
                // Moves the line a little to the seen side: with depths from -2 to 8 it is drawn
                // at 0.000001 instead of 0.
                return depth(face.points[at]) - slightly * (farthest - nearest);
            });
    }
}

void drawCuts(ZrGiViewportDraw& draw, const SharedShape& shape)
{
    drawCuts(draw, shape->box(), [&] { return facetsForLines(shape); });
}

void drawCuts(ZrGiViewportDraw& draw, const Mesh& mesh, const ZrDbExtents& box)
{
    drawCuts(draw, box, [&] {
        const MeshTables& tables = mesh.tables();
        // The whole mesh becomes one face that shares its points. The normals stay empty, as
        // drawCuts needs just points and triangles.
        Facets::Face all{tables.points, {}, {}};
        for (int face = 0; face < tables.faceCount(); ++face) {
            const std::span<const int> corners = tables.face(face);
            // Each face is cut into a fan from its first corner, so four corners give two
            // triangles.
            for (std::size_t i = 2; i < corners.size(); ++i)
                all.triangles.insert(all.triangles.end(), {corners[0], corners[i - 1], corners[i]});
        }
        return std::make_shared<const Facets>(Facets{{std::move(all)}});
    });
}

// The cheap cases come first, and the kernel is asked just for turns and scales. Uneven scaling
// and skewing are refused. On failure the shape stays as it was; a null shape is fine and stays
// null.
Zorv::ErrorStatus transformShape(SharedShape& shape, const ZrGeMatrix3d& matrix)
{
    if (!shape || matrix.isEqualTo(ZrGeMatrix3d::kIdentity))
        return Zorv::eOk;
    if (!matrix.isUniScaledOrtho())
        return Zorv::eNotApplicable;
    // With the shift taken out, what remains of a pure move is the identity. movedShape does that
    // without a kernel.
    ZrGeMatrix3d turn = matrix;
    if (turn.setTranslation({}).isEqualTo(ZrGeMatrix3d::kIdentity)) {
        shape = movedShape(*shape, matrix.translation());
        return Zorv::eOk;
    }
    ShapeKernel* const kernel = shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const ShapeResult result = kernel->transformed(shape, matrix);
    if (result.status == Zorv::eOk)
        shape = result.shape;
    return result.status;
}

// A face that is straight one way ends farthest on its border.
static bool isStraightOneWay(const Form& surface)
{
    return surface.kind == Form::Plane || surface.kind == Form::Cylinder || surface.kind == Form::Cone ||
           surface.kind == Form::Extruded;
}

// Works from the border alone, without facets or a kernel. An empty box means that it can't be
// told this way.
ZrDbExtents boxOnceMoved(const Shape& shape, const ZrGeMatrix3d& matrix)
{
    const ShapeTables& tables = shape.tables();
    ZrGeBoundBlock3d box;
    // One surface that may bulge beyond its border, such as a sphere, rules the method out for the
    // whole shape.
    if (!std::ranges::all_of(tables.surfaces, isStraightOneWay))
        return {};
    for (const ShapeTables::Vertex& vertex : tables.vertices)
        box.extend(matrix * vertex.point);
    // Straight edges are covered by their vertices, while an arc can reach farther than its ends.
    // The curve is moved before it is boxed, as a box that is turned and boxed again would come
    // out too large.
    for (int edge = 0; edge < std::ssize(tables.edges); ++edge)
        if (const auto curve = shape.edgeCurve(edge); curve && curve->type() != ZrGe::kLineSeg3d)
            box.extend(curve->transformedCopy(matrix)->orthoBoundBlock());
    return box.isEmpty() ? ZrDbExtents() : ZrDbExtents(box.minPoint(), box.maxPoint());
}

} // namespace zr
