/*
 * Remembers the parameter bounds and a point classifier for faces with 24 edges or more, and puts
 * its own versions of three Open CASCADE functions in place so that the library's algorithms
 * profit from them. The objects form a stack for each thread, linked by m_before, and a lookup
 * goes from the newest to the oldest. Bounds are worked out in the constructor, a classifier at
 * the first question about its face. Objects have to go in the reverse order of their making, on
 * the same thread, as the destructor just puts the previous one back.
 */
#include "kernel/edits/known_borders.h"

#include <dlfcn.h>
#include <numbers>

#include <Bnd_Box2d.hxx>
#include <BRep_Tool.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_TopolTool.hxx>
#include <ChFi3d.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/measures/measures.h"

namespace zr::kernel
{
static thread_local KnownBorders* newest = nullptr;

static std::vector<TopoDS_Face> largeFacesOf(const TopoDS_Shape& body)
{
    constexpr int large = 24; // edges
    std::vector<TopoDS_Face> faces;
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next()) {
        int edges = 0;
        // The count stops at the limit: a face with 2000 edges costs no more here than one with
        // 24.
        for (TopExp_Explorer edge(each.Current(), TopAbs_EDGE); edge.More() && edges < large; edge.Next())
            ++edges;
        if (edges == large)
            faces.push_back(TopoDS::Face(each.Current()));
    }
    return faces;
}

static TopoDS_Shape asStored(const TopoDS_Shape& face) // wherever it lies, and whichever side is its front
{
    // The map tells shapes apart by their location, so without this a face of a moved body would
    // not be found.
    return face.Located(TopLoc_Location()).Oriented(TopAbs_FORWARD);
}

static std::array<double, 4> reachOf(const TopoDS_Face& face)
{
    Bnd_Box2d room;
    BRepTools::AddUVBounds(face, room);
    std::array<double, 4> reach{};
    // Get hands out both lower bounds first, then both upper ones; the indices sort them into u
    // from, u to, v from, v to. A face without bounds keeps four zeros.
    if (!room.IsVoid())
        room.Get(reach[0], reach[2], reach[1], reach[3]);
    return reach;
}

KnownBorders::KnownBorders(const TopoDS_Shape& body) : m_before(newest)
{
    for (const TopoDS_Face& face : largeFacesOf(body))
        if (!of(face) && m_faces.Bind(asStored(face), static_cast<int>(m_borders.size())))
            m_borders.push_back({reachOf(face), nullptr, 0});
    // Set after the loop, so that the lookups in it search the older objects only.
    newest = this;
}

KnownBorders::~KnownBorders()
{
    newest = m_before;
}

KnownBorders::Border* KnownBorders::of(const TopoDS_Shape& face)
{
    // The pointer holds as long as the object that owns it: m_borders grows in the constructor
    // only.
    for (KnownBorders* known = newest; known; known = known->m_before)
        if (const int* const place = known->m_faces.IsEmpty() ? nullptr : known->m_faces.Seek(asStored(face)))
            return &known->m_borders[static_cast<std::size_t>(*place)];
    return nullptr;
}

void drawLinesInPlanes(const TopoDS_Shape& body)
{
    // The lines are stored in the edges themselves, so the body changes although it is const here.
    for (const TopoDS_Face& face : largeFacesOf(body))
        if (isFlat(face))
            for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
                BRepLib::BuildPCurveForEdgeOnPlane(TopoDS::Edge(edge.Current()), face);
}

// In the middle of the edge. No length: it isn't known there.
static gp_Vec normalAtMiddle(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face, first, last);
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    if (line.IsNull() || surface.IsNull())
        return {};
    const gp_Pnt2d place = line->Value((first + last) / 2);
    gp_Pnt point;
    gp_Vec u, v;
    surface->D1(place.X(), place.Y(), point, u, v);
    const gp_Vec normal = u.Crossed(v);
    // Measured against both lengths, so the scale of the parameters doesn't matter. At a pole one
    // of them vanishes, and the answer is no normal.
    return normal.Magnitude() > 1e-9 * u.Magnitude() * v.Magnitude() ? normal : gp_Vec();
}

static bool isSharpAtMiddle(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other)
{
    constexpr double surely = 0.2; // the kernel takes up to 0.1 for smooth
    const gp_Vec a = normalAtMiddle(edge, one), b = normalAtMiddle(edge, other);
    if (a.Magnitude() == 0 || b.Magnitude() == 0)
        return false;
    // These normals ignore which side of a face is its front, so smooth neighbours may show a turn
    // near 0 or near pi. The edge of a box gives 1.57 and is sharp; 0.15 is left to the kernel to
    // judge.
    const double turn = a.Angle(b);
    return turn > surely && turn < std::numbers::pi - surely;
}
} // namespace zr::kernel

// These stand in place of the kernel's own functions, which all of it comes by.
void BRepTools::UVBounds(const TopoDS_Face& face, double& uFirst, double& uLast, double& vFirst,
                         double& vLast)
{
    const zr::kernel::KnownBorders::Border* const known = zr::kernel::KnownBorders::of(face);
    const std::array<double, 4> reach = known ? known->reach : zr::kernel::reachOf(face);
    uFirst = reach[0];
    uLast = reach[1];
    vFirst = reach[2];
    vLast = reach[3];
}

TopAbs_State BRepTopAdaptor_TopolTool::Classify(const gp_Pnt2d& place, const double tolerance,
                                                const bool isPeriodic)
{
    using Own = TopAbs_State (*)(BRepTopAdaptor_TopolTool*, const gp_Pnt2d&, double, bool);
    // RTLD_NEXT finds the function that this one hides; a plain call would come back here. The
    // object goes along as the first argument, as the pointer is one to an ordinary function.
    static const auto classify =
        reinterpret_cast<Own>(dlsym(RTLD_NEXT, "_ZN24BRepTopAdaptor_TopolTool8ClassifyERK8gp_Pnt2ddb"));
    auto* const known = myFace.IsNull() ? nullptr : zr::kernel::KnownBorders::of(myFace);
    // The first question settles the tolerance of the classifier. One with another tolerance goes
    // to the kernel's own function: what was made for 1e-7 doesn't answer for 1e-4.
    if (known && !known->inside) {
        known->inside = std::make_unique<BRepTopAdaptor_FClass2d>(myFace, tolerance);
        known->tolerance = tolerance;
    }
    return known && known->tolerance == tolerance ? known->inside->Perform(place, isPeriodic)
                                                  : classify(this, place, tolerance, isPeriodic);
}

Standard_Boolean ChFi3d::IsTangentFaces(const TopoDS_Edge& edge, const TopoDS_Face& one,
                                        const TopoDS_Face& other, const GeomAbs_Shape order)
{
    static const auto tell = reinterpret_cast<decltype(&ChFi3d::IsTangentFaces)>(
        dlsym(RTLD_NEXT, "_ZN6ChFi3d14IsTangentFacesERK11TopoDS_EdgeRK11TopoDS_FaceS5_13GeomAbs_Shape"));
    // An edge that is clearly sharp in its middle can't be smooth along its length, so the slower
    // test is spared. Edges marked as smooth skip the shortcut and go to the kernel's test.
    const bool isMarked = BRep_Tool::Continuity(edge, one, other) != GeomAbs_C0;
    return (isMarked || !zr::kernel::isSharpAtMiddle(edge, one, other)) && tell(edge, one, other, order);
}
