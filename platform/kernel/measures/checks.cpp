/*
 * Tells whether bodies hold together, and whether walls and moved skins have come out as thick and
 * as open as they were wanted. Some answers come from the kernel's own data: tolerances, edges
 * that cut faces, shells. Others come from triangles, whose volume must agree with that of the
 * body and through which lines must enter and leave by turns. Walls are judged at spots on the
 * skin as it was: from there a place some share of the thickness away is asked whether it lies in
 * the new body, or how near it is to a face. The last body found sound is remembered for each
 * thread.
 */
#include "kernel/measures/checks.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <iterator>
#include <numeric>
#include <optional>
#include <utility>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepTools.hxx>
#include <GProp_GProps.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "geometry/closed_skin.h"
#include "kernel/facets/facets.h"
#include "kernel/forms/together.h"
#include "kernel/measures/clearance.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
// Without regard to triangles that the shape may carry, so the answer is the same before and after
// it has been meshed.
static Bnd_Box roomOf(const TopoDS_Shape& part)
{
    Bnd_Box box;
    BRepBndLib::Add(part, box, false);
    return box;
}

// The kernel calls a body valid whose edges lie anywhere, as long as they admit it.
double loosenessOf(const TopoDS_Shape& body)
{
    // The largest tolerance of an edge, as a length; 0 for a body without edges.
    double most = 0;
    for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
        most = std::max(most, BRep_Tool::Tolerance(TopoDS::Edge(edge.Current())));
    return most;
}

bool hasLooseEdges(const TopoDS_Shape& body, double most)
{
    // The limit is a share of the diagonal of the body's box. With 0.02 and a diagonal of 100,
    // tolerances above 2 are too loose.
    return loosenessOf(body) > most * std::sqrt(roomOf(body).SquareExtent());
}

bool hasLooseCorners(const TopoDS_Shape& body, double most)
{
    // Vertices are asked apart from edges, because in a valid body their tolerances may be far
    // wider than those of the edges that end in them.
    double widest = 0;
    for (TopExp_Explorer corner(body, TopAbs_VERTEX); corner.More(); corner.Next())
        widest = std::max(widest, BRep_Tool::Tolerance(TopoDS::Vertex(corner.Current())));
    return widest > most * std::sqrt(roomOf(body).SquareExtent());
}

bool passesAxis(const TopoDS_Face& face)
{
    constexpr int steps = 32;
    constexpr double share = 1e-4; // of the largest radius: tips of bodies from files aren't exact
    // The type is asked without the bounds of the face, which take longer and matter to cones and
    // tori only.
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    const bool isCone = type == GeomAbs_Cone;
    if (!isCone && type != GeomAbs_Torus)
        return false;
    const BRepAdaptor_Surface surface(face);
    // The radius has a sign: past the tip of a cone, or on the inner part of a torus that is
    // thicker than its ring is wide, it is negative.
    const auto radiusAt = [&](double v) {
        return isCone ? surface.Cone().RefRadius() + v * std::sin(surface.Cone().SemiAngle())
                      : surface.Torus().MajorRadius() + surface.Torus().MinorRadius() * std::cos(v);
    };
    // Both start at 0, so a face on one side of the axis leaves one of them there and passes.
    // Radii from -2 to 5 cross the axis; from -0.0001 to 5 they don't, since that is less than
    // 0.0005.
    double least = 0, most = 0;
    for (int i = 0; i <= steps; ++i) {
        const double radius =
            radiusAt(std::lerp(surface.FirstVParameter(), surface.LastVParameter(), double(i) / steps));
        least = std::min(least, radius);
        most = std::max(most, radius);
    }
    return std::min(-least, most) > share * std::max(-least, most);
}

static bool hasCrossedFaces(const TopoDS_Shape& body) // sheets may have them
{
    return TopExp_Explorer(body, TopAbs_SOLID).More() && std::ranges::any_of(facesOf(body), passesAxis);
}

// Checks of plates with many holes take long, and edits ask for the same body more than once.
static thread_local TopoDS_Shape lastSound;

bool isSound(const TopoDS_Shape& body)
{
    constexpr double most = 2e-2;
    // Partners share their geometry wherever they lie, so a body that was merely moved or turned
    // isn't checked again. A body mustn't be changed in place after its check, as the old answer
    // would stand. A failure is kept as a null shape, and the next call checks anew.
    if (lastSound.IsNull() || !body.IsPartner(lastSound))
        lastSound = !hasCrossedFaces(body) && BRepCheck_Analyzer(body).IsValid() && !hasLooseEdges(body, most)
                        ? body
                        : TopoDS_Shape();
    return !lastSound.IsNull();
}

void takeAsSound(const TopoDS_Shape& body)
{
    // No check is made here. A null shape makes the thread forget what it knew.
    lastSound = body;
}

static double roughSkinOf(const TopoDS_Shape& body)
{
    GProp_GProps skin;
    BRepGProp::SurfaceProperties(body, skin);
    return skin.Mass();
}

bool hasRoom(const TopoDS_Shape& solid)
{
    // Volume by area is a length, about half the thickness of a thin plate. With a skin of 200 the
    // volume must exceed 0.00002. Its sign doesn't matter, so a solid that is inside out has room
    // too.
    constexpr double thinnest = 1e-7;
    return std::fabs(roughVolumeOf(solid)) > thinnest * roughSkinOf(solid);
}

bool isPierced(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces)
{
    TopTools_IndexedMapOfShape edges, own;
    TopExp::MapShapes(body, TopAbs_EDGE, edges);
    // Takes in the faces themselves with their edges and vertices, so one map answers for faces
    // and for edges.
    for (const TopoDS_Face& face : faces)
        TopExp::MapShapes(face, own);
    std::vector<Bnd_Box> rooms;
    std::vector<int> all, ofFaces; // edges
    for (int i = 1; i <= edges.Extent(); ++i) {
        // A void box stands for an edge without a curve and is skipped below. Boxes are stored
        // from 0 but edges are numbered from 1, hence the 1 that is taken off there.
        rooms.push_back(BRep_Tool::Degenerated(TopoDS::Edge(edges(i))) ? Bnd_Box() : roomOf(edges(i)));
        all.push_back(i);
        if (own.Contains(edges(i)))
            ofFaces.push_back(i);
    }
    return std::ranges::any_of(facesOf(body), [&](const TopoDS_Face& face) {
        const Bnd_Box room = roomOf(face);
        const BRepAdaptor_Surface surface(face);
        const bool isSpline = surface.GetType() == GeomAbs_BSplineSurface;
        std::optional<Patches> patches;
        TopTools_IndexedMapOfShape corners;
        TopExp::MapShapes(face, TopAbs_VERTEX, corners);
        std::optional<IntCurvesFace_Intersector> search;
        // The given faces are tried against the edges of the whole body, other faces only against
        // edges of the given ones. Pairs that have nothing to do with the given faces are left
        // out.
        for (const int i : own.Contains(face) ? all : ofFaces) {
            const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
            const Bnd_Box& reach = rooms[static_cast<std::size_t>(i) - 1];
            // An edge that shares a corner with the face touches it there, which is no piercing.
            // That also leaves out the edges that bound the face.
            if (reach.IsVoid() || reach.IsOut(room) || corners.Contains(TopExp::FirstVertex(edge)) ||
                corners.Contains(TopExp::LastVertex(edge)))
                continue;
            const Handle(BRepAdaptor_Curve) curve = new BRepAdaptor_Curve(edge);
            // Spares the search, which takes long on splines, where the patches show that curve
            // and surface stay apart.
            if (isSpline) {
                if (!patches)
                    patches.emplace(surface);
                if (areApart(*patches, Patches(*curve)))
                    continue;
            }
            // Made once for a face, and not at all if no edge comes near it.
            if (!search)
                search.emplace(face, 1e-7);
            search->Perform(curve, curve->FirstParameter(), curve->LastParameter());
            if (search->IsDone() && search->NbPnt() > 0)
                return true;
        }
        return false;
    });
}

static int skinsOf(const TopoDS_Shape& body) // the outer one, and one round each room within
{
    TopTools_IndexedMapOfShape skins;
    TopExp::MapShapes(body, TopAbs_SHELL, skins);
    return skins.Extent();
}

bool isFilled(const TopoDS_Shape& now, const TopoDS_Shape& before)
{
    // A ball with a room inside has two shells; once the room is filled one is left. Two separate
    // solids that become one count as filled as well.
    return skinsOf(now) < skinsOf(before);
}

namespace
{
// Corners run counterclockwise as seen from outside; the signs of outwards() and volumeFrom() rest
// on that. From (0, 0, 0) the corners (1, 0, 0), (0, 1, 0) and (0, 0, 1) give a volume of 1/6 and
// look along (1, 1, 1), away from the point.
struct Triangle {
    gp_XYZ corners[3];
    gp_XYZ middle() const { return (corners[0] + corners[1] + corners[2]) / 3; }
    gp_XYZ outwards() const
    {
        return (corners[1] - corners[0]) ^ (corners[2] - corners[0]);
    } // twice its area
    double volumeFrom(const gp_XYZ& point) const
    {
        return (corners[0] - point).DotCross(corners[1] - point, corners[2] - point) / 6;
    }
};

std::vector<Triangle> trianglesOf(const Facets::Face& face)
{
    std::vector<Triangle> triangles;
    // Three numbers in a row make a triangle; they count the points of this face from 0.
    for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
        Triangle& triangle = triangles.emplace_back();
        for (std::size_t corner = 0; corner < 3; ++corner) {
            const ZrGePoint3d& point = face.points[static_cast<std::size_t>(face.triangles[i + corner])];
            triangle.corners[corner] = {point.x, point.y, point.z};
        }
    }
    return triangles;
}

std::vector<ZrGePoint3d> cornersOf(const Facets& facets) // three for each triangle
{
    std::vector<ZrGePoint3d> corners;
    for (const Facets::Face& face : facets.faces)
        for (const int corner : face.triangles)
            corners.push_back(face.points[static_cast<std::size_t>(corner)]);
    return corners;
}

std::vector<Triangle> trianglesOf(const Facets& facets)
{
    std::vector<Triangle> triangles;
    for (const Facets::Face& face : facets.faces)
        std::ranges::copy(trianglesOf(face), std::back_inserter(triangles));
    return triangles;
}

double volumeWithin(const std::vector<Triangle>& triangles)
{
    // Adds up pyramids from one point to the triangles; those that look towards the point are
    // taken off. For a closed skin the point makes no difference, and one on the body keeps the
    // numbers small when it lies far from the origin. If the skin has gaps the sum is off, which
    // faultOf() makes use of. Without triangles it is 0.
    double volume = 0;
    for (const Triangle& triangle : triangles)
        volume += triangle.volumeFrom(triangles.front().corners[0]);
    return volume;
}

// A line through a body: it enters and leaves by turns.
class Probe
{
public:
    Probe(const gp_XYZ& start, const gp_XYZ& way) : m_start(start), m_way(way.Normalized()) {}

    void cross(const Triangle& triangle)
    {
        const gp_XYZ a = triangle.corners[0] - m_start, b = triangle.corners[1] - m_start,
                     c = triangle.corners[2] - m_start;
        // The line passes through the triangle if it has the three sides on the same hand, so that
        // the products share their sign. Their sum is positive when the line runs the way the
        // triangle looks, which means that it leaves the body. A triangle along the line has a sum
        // of 0 and isn't met.
        const double ab = m_way.DotCross(a, b), bc = m_way.DotCross(b, c), ca = m_way.DotCross(c, a),
                     sum = ab + bc + ca;
        if ((ab >= 0 && bc >= 0 && ca >= 0 && sum > 0) || (ab <= 0 && bc <= 0 && ca <= 0 && sum < 0))
            m_crossings.push_back({m_way.Dot(a * bc + b * ca + c * ab) / sum, sum > 0 ? -1 : 1});
    }

    // Parts that are shorter count for nothing: they are what triangles leave out.
    bool isFolded(double shortest)
    {
        // Needs the crossings from the whole skin, sorted along the line. Entering at 0 and 3 and
        // leaving at 5 and 9 counts 1, 2, 1, 0: from 3 to 5 the line is inside twice, so the
        // folded part is 2 long. A count of -1 tells of a skin that is inside out.
        std::ranges::sort(m_crossings, {}, &Crossing::at);
        int inside = 0;
        double folded = 0;
        for (std::size_t i = 0; i < m_crossings.size(); ++i) {
            inside += m_crossings[i].enters;
            const bool isRight = inside == 0 || inside == 1;
            if (!isRight && i + 1 < m_crossings.size())
                folded = std::max(folded, m_crossings[i + 1].at - m_crossings[i].at);
        }
        return inside == 0 && folded > shortest; // else it has met the border of a triangle
    }

private:
    struct Crossing {
        double at;
        int enters; // 1; -1: leaves
    };
    const gp_XYZ m_start, m_way;
    std::vector<Crossing> m_crossings;
};

bool runsThroughItself(const std::vector<Triangle>& triangles, double shortest)
{
    constexpr std::size_t least = 32, quick = 1000000; // triangles that are asked: some milliseconds
    // Each line is tried against the whole skin, so the number of lines falls as triangles grow in
    // number. 500 triangles are asked from 500 places; 100000 would allow 10 but get 32. There
    // must be at least one triangle, or this divides by 0.
    const std::size_t count = std::max(least, std::min(quick / triangles.size(), triangles.size()));
    // Aslant to the axes and to each other, so that lines seldom run along the sides and edges of
    // square bodies.
    static const std::array<gp_XYZ, 3> ways{gp_XYZ(1, 0.37, 0.23), gp_XYZ(0.29, 1, -0.41),
                                            gp_XYZ(-0.31, 0.19, 1)};
    int folded = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Probe probe(triangles[i * triangles.size() / count].middle(), ways[i % ways.size()]);
        for (const Triangle& triangle : triangles)
            probe.cross(triangle);
        folded += probe.isFolded(shortest) ? 1 : 0;
    }
    // A single folded line may come from triangles that it barely touches; two are taken for a
    // real fold.
    return folded > 1;
}
} // namespace

namespace
{
// Shares of how large a body is, and of how thick its walls are.
struct Fineness {
    double coarse, fine, ofWall;
};

// Triangles that suit the length of a twisted bar would cut it to pieces: they are as fine as it is thin.
class SkinInTriangles
{
public:
    SkinInTriangles(const TopoDS_Shape& body, double volume, const Fineness& wanted)
        : m_deviation(wanted.coarse * std::sqrt(roomOf(body).SquareExtent())),
          m_all(trianglesOf(facetsOf(body, m_deviation))), m_area(areaOf(m_all))
    {
        // Volume by area is about half the thickness of a wall. For a body 1000 across with 2e-3,
        // 1e-4 and 0.1 the first deviation is 2. If volume by area is 3, the second is 0.3, and it
        // can't fall below 0.1.
        const double fine =
            std::max(wanted.ofWall * std::fabs(volume) / m_area, wanted.fine / wanted.coarse * m_deviation);
        // Written with a negation so that a skin without area, for which fine is no number, stops
        // here as well.
        if (!(fine < m_deviation) || isFlat(volume))
            return;
        m_deviation = fine;
        m_all = trianglesOf(facetsOf(body, fine));
    }
    const std::vector<Triangle>& all() const { return m_all; }
    double deviation() const { return m_deviation; }
    double area() const { return m_area; }
    bool isFlat(double volume) const // folded, with no room inside
    {
        constexpr double thinnest = 1e-7;
        // With <= a skin that has neither area nor volume counts as flat too.
        return std::fabs(volume) <= thinnest * m_area;
    }

private:
    static double areaOf(const std::vector<Triangle>& triangles)
    {
        double area = 0;
        for (const Triangle& triangle : triangles)
            area += triangle.outwards().Modulus() / 2;
        return area;
    }

    // The order of these three matters: the triangles are made with the deviation, and the area is
    // added up from the triangles. The area stays that of the first, coarse ones.
    double m_deviation;
    std::vector<Triangle> m_all;
    const double m_area;
};
} // namespace

Zorv::ErrorStatus faultOf(const Shape& solid)
{
    const TopoDS_Shape body = newBodyOf(solid);
    const double volume = roughVolumeOf(body);
    const SkinInTriangles skin(body, volume, {.coarse = 2e-3, .fine = 1e-4, .ofWall = 0.1});
    // Has to come before the lines are drawn, because runsThroughItself() divides by the number of
    // triangles.
    if (skin.all().empty())
        return Zorv::eNoSuchShape;
    if (skin.isFlat(volume))
        return Zorv::eNothingThere;
    // Where triangles stand in for curves, neighbouring skins may overlap by about the deviation.
    // Only overlaps ten times as long are taken for crossings.
    if (runsThroughItself(skin.all(), 10 * skin.deviation()))
        return Zorv::eOutlineCrosses;
    // A skin with a gap encloses another volume than the body has. A whole that is 0 or negative,
    // as that of a body turned inside out, doesn't pass.
    const auto isShutIn = [&](double whole, const std::vector<Triangle>& by, double leftOut) {
        return whole > 0 && std::fabs(volumeWithin(by) - whole) < leftOut;
    };
    constexpr double usual = 0.04, accuracy = 0.01, finer = 0.25, mostLeftOut = 0.6;
    if (isShutIn(volume, skin.all(), usual * volume))
        return Zorv::eOk;
    // Of thin walls round much room the rough volume may be off by a part of that room. The exact one takes
    // longer, and so do triangles that leave less out.
    const double exact = massOf(body).volume, deviation = finer * skin.deviation();
    // The finer triangles are made only if the coarse ones don't fit the exact volume. They may
    // miss 1% of it and a layer 0.6 deviations thick over the skin: for a volume of 1000, an area
    // of 600 and a deviation of 0.1 that is 10 + 36 = 46.
    return isShutIn(exact, skin.all(), usual * exact) ||
                   isShutIn(exact, trianglesOf(facetsOf(newBodyOf(solid), deviation)),
                            accuracy * exact + mostLeftOut * deviation * skin.area())
               ? Zorv::eOk
               : Zorv::eNoSuchShape;
}

bool closes(const TopoDS_Shape& solid, double* volume)
{
    constexpr double coarse = 2e-3;
    const Facets facets = facetsOf(solid, coarse * std::sqrt(roomOf(solid).SquareExtent()));
    // Takes the coarse triangles off the caller's shape again, along with any it had before. The
    // facets have their own points and are used after this.
    BRepTools::Clean(solid);
    const std::vector<ZrGePoint3d> corners = cornersOf(facets);
    // The volume is optional, and 0 if the shape gives no triangles. For a skin that isn't closed
    // it means little, so the answer should be looked at first.
    if (volume)
        *volume = corners.empty() ? 0 : volumeWithin(trianglesOf(facets));
    return areClosed(corners);
}

static double volumeOf(const TopoDS_Shape& body, double ofWall = 0.02)
{
    const double rough = roughVolumeOf(body);
    // For plain faces the quick volume is enough. Others are measured by triangles that are fine
    // in relation to the wall, ofWall being the share of it; a smaller share takes longer.
    if (hasPlainFaces(body))
        return rough;
    const SkinInTriangles skin(body, rough, {.coarse = 1e-3, .fine = 2e-5, .ofWall = ofWall});
    BRepTools::Clean(body);
    return volumeWithin(skin.all());
}

bool keeps(const Promise& promise, const TopoDS_Shape& solid)
{
    const double volume = volumeOf(solid);
    return volume >= promise.least && volume <= promise.most;
}

static bool isWallOf(double volume, double bothSides, double thickness)
{
    constexpr double least = 0.6, most = 1.25; // of thick ones, whose sides differ much
    // A plate of 100 by 100, 2 thick, has a skin of 20800, so 2 * 20800 / 2 = 20800 is usual. Its
    // true volume of 20000 lies well between 12480 and 26000.
    const double usual = std::fabs(thickness) * bothSides / 2;
    return volume > least * usual && volume < most * usual;
}

bool isWall(const TopoDS_Shape& walls, double thickness)
{
    constexpr double ofWall = 0.1; // as much as the answer needs: of long hulls finer triangles take minutes
    // The skin of the walls holds their inner and outer sides, so it goes in whole as both sides.
    return isWallOf(volumeOf(walls, ofWall), roughSkinOf(walls), thickness);
}

struct Spot { // on the skin
    gp_XYZ place, outwards;
};

// In the middle of the largest triangle of each of the faces, or of as many as nobody waits long for, and of
// others all over it: walls may be wrong behind a part of a face.
static std::vector<Spot> spotsOn(const TopoDS_Shape& body, const std::vector<int>& faces, double depth,
                                 std::size_t onEach = 8)
{
    constexpr std::size_t most = 200;
    constexpr double finest = 2e-5; // of the body's size: more triangles than that take long
    // Spots lie on triangles and not on the skin itself. They must be much nearer to it than the
    // depth at which the caller asks, or the answer would be chance.
    const double deviation = std::max(std::fabs(depth) / 5, finest * std::sqrt(roomOf(body).SquareExtent()));
    // For a body 100000 across the deviation can't go below 2, too coarse for a depth of 1.
    // Callers find nothing wrong when there are no spots, so an empty answer means that nothing
    // was checked.
    if (deviation > std::fabs(depth) / 2) // they would lie anywhere
        return {};
    const Facets facets = facetsOf(body, deviation);
    BRepTools::Clean(body);
    std::vector<Spot> spots;
    const auto add = [&](const Triangle& triangle) {
        // A triangle without area has no direction, and Normalized() would fail on it.
        if (triangle.outwards().SquareModulus() > 0)
            spots.push_back({triangle.middle(), triangle.outwards().Normalized()});
    };
    // Takes some of the faces, evenly spread, if there are more than 200: of 450 each third. The
    // numbers count faces as facesOf() does.
    for (std::size_t i = 0; i < faces.size(); i += 1 + faces.size() / most) {
        const std::vector<Triangle> triangles =
            trianglesOf(facets.faces.at(static_cast<std::size_t>(faces[i])));
        if (triangles.empty())
            continue;
        add(*std::ranges::max_element(triangles, {},
                                      [](const Triangle& each) { return each.outwards().SquareModulus(); }));
        // Spread over the list of triangles: of 100 with 8 spots these are numbers 12, 25, 37 and
        // so on.
        for (std::size_t each = 1; each < std::min(onEach, triangles.size()); ++each)
            add(triangles[each * triangles.size() / onEach]);
    }
    return spots;
}

static bool isIn(BRepClass3d_SolidClassifier& solid, const gp_XYZ& place)
{
    constexpr double near = 1e-6;
    solid.Perform(place, near);
    // A place on the skin, within 1e-6, counts as outside.
    return solid.State() == TopAbs_IN;
}

// Where two walls meet at a right angle, the far corner lies 1.41 thicknesses away from the edge;
// 1.5 leaves a little room above that.
constexpr double asFarAsMitres = 1.5; // walls that meet in a corner, in thicknesses

std::vector<int> facesBeside(const std::vector<int>& openFaces, const TopoDS_Shape& body)
{
    // With no open faces this gives the numbers of the whole body, which other checks use.
    std::vector<int> closed;
    for (int face = 0; face < std::ssize(facesOf(body)); ++face)
        if (std::ranges::find(openFaces, face) == openFaces.end())
            closed.push_back(face);
    return closed;
}

namespace
{
// Walls, or what lies between a skin and where it was before.
class Wall
{
public:
    explicit Wall(const TopoDS_Shape& walls) : m_skins(1) { m_skins[0].Load(walls); }
    // The body before and the body after, in either order: it works for skins that have grown and
    // for those that have shrunk.
    Wall(const TopoDS_Shape& skin, const TopoDS_Shape& before) : m_skins(2)
    {
        m_skins[0].Load(skin);
        m_skins[1].Load(before);
    }

    bool contains(const gp_XYZ& place)
    {
        // In one of two solids but not in both means between the two skins. With a single solid it
        // is simply inside. Asking changes the classifiers, so this can't be const.
        return std::ranges::count_if(m_skins, [&](auto& skin) { return isIn(skin, place); }) == 1;
    }

private:
    std::vector<BRepClass3d_SolidClassifier> m_skins;
};

bool liesBehindFaces(Wall wall, const TopoDS_Shape& body, const std::vector<int>& openFaces, double thickness)
{
    // Halfway into the wall. A positive thickness lies inside the skin, a negative one outside,
    // and the depth takes over the sign.
    const double depth = thickness / 2;
    // Walls outside the body end at the open faces. A spot beside such an end may look past it,
    // where no wall is due; inside the body this isn't asked.
    const std::vector<Spot> ends = thickness < 0 ? spotsOn(body, openFaces, depth) : std::vector<Spot>();
    const auto leansOverEnd = [&](const Spot& spot, const gp_XYZ& place) {
        return std::ranges::any_of(ends, [&](const Spot& end) {
            return (place - end.place).Dot(end.outwards) > 0 &&
                   (spot.place - end.place).Dot(end.outwards) <= 0;
        });
    };
    BRepClass3d_SolidClassifier before(body);
    return std::ranges::all_of(spotsOn(body, facesBeside(openFaces, body), depth), [&](const Spot& spot) {
        const gp_XYZ place = spot.place - spot.outwards * depth;
        // A place is excused if it has left the body although the wall lies inside, as behind a
        // thin part, or if it is in the body although the wall lies outside, as across a narrow
        // gap. Otherwise the wall must be there.
        return isIn(before, place) != (thickness > 0) || leansOverEnd(spot, place) || wall.contains(place);
    });
}
} // namespace

bool liesBehindFaces(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                     double thickness)
{
    return liesBehindFaces(Wall(walls), body, openFaces, thickness);
}

namespace
{
class Skin
{
public:
    explicit Skin(std::vector<TopoDS_Face> faces) : m_faces(std::move(faces))
    {
        std::ranges::transform(m_faces, std::back_inserter(m_rooms), roomOf);
    }

    bool isWithin(const gp_XYZ& place, double distance) const // of one of its faces
    {
        Bnd_Box reach;
        reach.Add(gp_Pnt(place));
        reach.Enlarge(distance);
        const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(place);
        // The box sorts out most faces before the exact distance, which takes long, is measured.
        // Without faces nothing is near.
        for (std::size_t face = 0; face < m_faces.size(); ++face)
            if (!m_rooms[face].IsOut(reach) &&
                BRepExtrema_DistShapeShape(point, m_faces[face]).Value() <= distance)
                return true;
        return false;
    }

private:
    const std::vector<TopoDS_Face> m_faces;
    std::vector<Bnd_Box> m_rooms;
};
} // namespace

namespace
{
// Where faces meet in an edge the other side of the wall is sharp, and the wall reaches farther than it is
// thick, but no farther from either of them.
class Mitres
{
public:
    Mitres(const TopoDS_Shape& body, double thickness) : m_thickness(thickness)
    {
        constexpr double clearly = 0.1;
        TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
        // A face that meets itself in a seam is listed once here, so the seam doesn't pass for an
        // edge between two faces.
        TopExp::MapShapesAndUniqueAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
        for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
            const TopoDS_Edge& edge = TopoDS::Edge(facesOfEdge.FindKey(i));
            if (facesOfEdge(i).Extent() != 2 || BRep_Tool::Degenerated(edge))
                continue;
            const FaceBorder one(edge, TopoDS::Face(facesOfEdge(i).First())),
                other(edge, TopoDS::Face(facesOfEdge(i).Last()));
            // Positive where the other face turns away from the side on which the wall lies. At
            // the edge of a box that is so for a wall outside, with 1, but not for one inside,
            // with -1, where the walls overlap and leave no mitre.
            if (towardsWall(one, 0.5) * other.at(0.5).outwards > clearly)
                m_edges.push_back({one, other, reachOf(towardsWall(one, 0.5), towardsWall(other, 0.5))});
        }
    }

    bool reach(const gp_XYZ& place) const
    {
        return std::ranges::any_of(m_edges, [&](const Edge& edge) {
            const FaceBorder::Foot foot = edge.one.footOf(place);
            // Both borders are made from the same edge, so a share found on one is the same place
            // on the other.
            return foot.distance < edge.reach && isBeside(edge.one, foot.share, place) &&
                   isBeside(edge.other, foot.share, place);
        });
    }

private:
    struct Edge {
        FaceBorder one, other;
        double reach;
    };

    double reachOf(const gp_Vec& one, const gp_Vec& other) const
    {
        constexpr double amply = 1.1;
        // The sharp corner lies at the thickness divided by the cosine of half the angle between
        // the walls' directions. At 90 degrees that is 1.1 / 0.707 = 1.56 thicknesses; at 60
        // degrees it is 1.27, and 1.5 is taken.
        return std::fabs(m_thickness) * std::max(asFarAsMitres, amply / std::cos(one.Angle(other) / 2));
    }

    gp_Vec towardsWall(const FaceBorder& border, double share) const
    {
        const gp_Vec normal = border.at(share).normal;
        return (border.isReversed() ? -normal : normal) * (m_thickness > 0 ? -1 : 1);
    }

    bool isBeside(const FaceBorder& border, double share, const gp_XYZ& place) const
    {
        constexpr double slightly = 1.02;
        // The height above the face at the foot, measured towards the wall. Places on the other
        // side are negative and pass.
        return gp_Vec(border.at(share).point, place) * towardsWall(border, share) <
               slightly * std::fabs(m_thickness);
    }

    const double m_thickness;
    std::vector<Edge> m_edges;
};
} // namespace

static bool isThickerBehind(const std::vector<int>& faces, Wall wall, const TopoDS_Shape& body,
                            double thickness)
{
    constexpr double slightly = 1.02, clearly = 1.05;
    const Skin skin(facesOf(body));
    // Just past the far side of the wall, where there should be none. For a thickness of 2 the
    // place is 2.1 deep.
    const double depth = clearly * thickness;
    std::optional<Mitres> mitres; // only looked for where they matter
    const auto isInMitre = [&](const gp_XYZ& place) {
        if (!mitres)
            mitres.emplace(body, thickness);
        return mitres->reach(place);
    };
    return std::ranges::any_of(spotsOn(body, faces, depth), [&](const Spot& spot) {
        const gp_XYZ place = spot.place - spot.outwards * depth;
        // Wall at that depth may belong to another face: then that face is within 2.04 of it for a
        // thickness of 2, or the place is in a mitre. The cheap question comes first, the search
        // along the edges last.
        return wall.contains(place) && !skin.isWithin(place, slightly * std::fabs(thickness)) &&
               !isInMitre(place);
    });
}

bool isThickerBehind(const std::vector<int>& faces, const TopoDS_Shape& walls, const TopoDS_Shape& body,
                     double thickness)
{
    return isThickerBehind(faces, Wall(walls), body, thickness);
}

bool hasPartitions(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                   double thickness)
{
    constexpr double slightly = 0.02, sameWay = 0.9999;
    const auto isFlat = [](const TopoDS_Face& face) {
        return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane;
    };
    std::vector<TopoDS_Face> closed;
    std::vector<SkinPoint> expected; // flat sides of the room, and rims
    const std::vector<TopoDS_Face> before = facesOf(body), now = facesOf(walls);
    for (int face = 0; face < std::ssize(before); ++face) {
        const TopoDS_Face& each = before[static_cast<std::size_t>(face)];
        const bool isOpen = std::ranges::find(openFaces, face) != openFaces.end();
        if (!isOpen)
            closed.push_back(each);
        if (!isFlat(each))
            continue;
        const auto [point, normal] = middleOfFace(each);
        // The inner side of a flat face lies one thickness in and looks the other way. The limits
        // below are products with the thickness, so it must be positive here.
        expected.push_back({point.Translated(-normal * thickness), -normal});
        if (isOpen)
            expected.push_back({point, normal});
    }
    const auto isExpected = [&](const SkinPoint& middle) {
        return std::ranges::any_of(expected, [&](const SkinPoint& each) {
            // The same direction within about 0.8 degrees, and the same plane within 2% of the
            // thickness.
            return each.normal.Dot(middle.normal) > sameWay &&
                   std::fabs(gp_Vec(each.point, middle.point).Dot(each.normal)) < slightly * thickness;
        });
    };
    std::vector<int> others;
    // Flat faces that nobody expects. The outer faces of the body are among them, but they lie on
    // the closed skin and drop out below.
    for (int face = 0; face < std::ssize(now); ++face)
        if (const TopoDS_Face& each = now[static_cast<std::size_t>(face)];
            isFlat(each) && !isExpected(middleOfFace(each)))
            others.push_back(face);
    const Skin skin(closed);
    return std::ranges::any_of(spotsOn(walls, others, thickness), [&](const Spot& spot) {
        // A face of a wall stays near the closed skin behind which the wall lies. One that is
        // farther off than a mitre reaches stands free in the room.
        return !skin.isWithin(spot.place, asFarAsMitres * thickness);
    });
}

bool areOpen(const std::vector<int>& openFaces, const TopoDS_Shape& walls, const TopoDS_Shape& body,
             double thickness)
{
    constexpr double slightly = 1.02;
    const std::vector<TopoDS_Face> all = facesOf(body);
    std::vector<TopoDS_Face> closed;
    for (const int face : facesBeside(openFaces, body))
        closed.push_back(all[static_cast<std::size_t>(face)]);
    const Skin skin(closed);
    BRepClass3d_SolidClassifier now(walls);
    const double depth = thickness / 2;
    const std::vector<Spot> spots = spotsOn(body, openFaces, depth, 1); // walls may lean in over their border
    return std::ranges::none_of(
        std::array{1., 0.25}, [&](double share) { // a lid may be thinner than the wall
            return std::ranges::any_of(spots, [&](const Spot& spot) {
                // For a thickness of 2 it asks 1 and 0.25 behind the open face. Material there is
                // a lid, unless a closed face is near enough for it to be that face's wall.
                const gp_XYZ place = spot.place - spot.outwards * (share * depth);
                return isIn(now, place) && !skin.isWithin(place, slightly * std::fabs(thickness));
            });
        });
}

static bool isSpline(const TopoDS_Face& face)
{
    return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_BSplineSurface;
}

bool isThinner(const TopoDS_Shape& walls, const std::vector<TopoDS_Face>& sides,
               const std::vector<TopoDS_Face>& ends, double thickness)
{
    // Together with slightly this makes a band. For a thickness of 2 a place up to 0.1 from the
    // sides lies on them, and from 1.96 on it is on the far side of the wall; between these the
    // wall is too thin.
    constexpr double barely = 0.05; // nearer ones belong to the faces themselves
    constexpr int most = 200;       // or nobody waits for it
    // Splines that wind, as those of springs, are moved a little less where they end.
    const double slightly = std::ranges::any_of(sides, isSpline) ? 0.95 : 0.98;
    const Skin skin(sides), open(ends);
    BRepClass3d_SolidClassifier now(walls);
    const Skin both(facesOf(walls));
    // Walls that stand on an open face end there, and others may run below them.
    const auto isBelowFoot = [&](const gp_XYZ& place) {
        // The place must lie in the plane of a flat end, with material just above it whose skin
        // isn't close by. Then the place is where a wall stands on others, and not its true
        // border.
        const double little = barely * thickness;
        return std::ranges::any_of(ends, [&](const TopoDS_Face& end) {
            const SkinPoint middle = middleOfFace(end);
            const gp_XYZ above = place + middle.normal.XYZ() * little;
            return BRepAdaptor_Surface(end, false).GetType() == GeomAbs_Plane &&
                   std::fabs(gp_Vec(middle.point, place) * middle.normal) < little && isIn(now, above) &&
                   !both.isWithin(above, 0.9 * little);
        });
    };
    const auto mayEndAt = [&](const gp_XYZ& place) {
        return thickness > 0 ? isBelowFoot(place) : open.isWithin(place, barely * -thickness);
    };
    const auto isTooNear = [&](const gp_XYZ& place) {
        return skin.isWithin(place, slightly * std::fabs(thickness)) &&
               !skin.isWithin(place, barely * std::fabs(thickness)) && !mayEndAt(place);
    };
    const auto placeOf = [](const TopoDS_Vertex& corner) { return BRep_Tool::Pnt(corner).XYZ(); };
    TopTools_IndexedMapOfShape corners, edges;
    TopExp::MapShapes(walls, TopAbs_VERTEX, corners);
    // Looks at some of the corners, evenly spread, if there are more than 200; the edges below are
    // thinned out in the same way.
    for (int i = 1; i <= corners.Extent(); i += 1 + corners.Extent() / most)
        if (isTooNear(placeOf(TopoDS::Vertex(corners(i)))))
            return true;
    // Where the other side has an edge, it may come nearer between two corners. Others lead through the wall,
    // or along a rim, which may pass a rib that stands on the open face.
    TopExp::MapShapes(walls, TopAbs_EDGE, edges);
    for (int i = 1; i <= edges.Extent(); i += 1 + edges.Extent() / most) {
        const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
        // An edge with an end on the sides, or nearer than the thickness, is left out here: its
        // corners have been judged above.
        if (BRep_Tool::Degenerated(edge) ||
            skin.isWithin(placeOf(TopExp::FirstVertex(edge)), slightly * std::fabs(thickness)) ||
            skin.isWithin(placeOf(TopExp::LastVertex(edge)), slightly * std::fabs(thickness)))
            continue;
        const BRepAdaptor_Curve curve(edge);
        const gp_XYZ middle = curve.Value(std::midpoint(curve.FirstParameter(), curve.LastParameter())).XYZ();
        if (isTooNear(middle) && !open.isWithin(middle, barely * std::fabs(thickness)))
            return true;
    }
    return false;
}

bool isWholeAtRims(const TopoDS_Shape& walls, const TopoDS_Shape& body, const std::vector<int>& openFaces,
                   double thickness)
{
    constexpr double barely = 0.05, upright = 0.5; // others end on the open face, or lie down beside it
    constexpr int most = 200;                      // or nobody waits for it
    const std::vector<TopoDS_Face> faces = facesOf(body);
    const auto isOpen = [&](const TopoDS_Shape& face) {
        return std::ranges::any_of(
            openFaces, [&](int open) { return faces[static_cast<std::size_t>(open)].IsSame(face); });
    };
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndUniqueAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    BRepClass3d_SolidClassifier now(walls);
    for (int i = 1; i <= facesOfEdge.Extent(); i += 1 + facesOfEdge.Extent() / most) {
        const TopTools_ListOfShape& beside = facesOfEdge(i);
        // Only edges between an open face and a closed one have a rim. Between two open or two
        // closed ones there is nothing to ask.
        if (beside.Extent() != 2 || isOpen(beside.First()) == isOpen(beside.Last()))
            continue;
        const bool isFirstOpen = isOpen(beside.First());
        const TopoDS_Face &open = TopoDS::Face(isFirstOpen ? beside.First() : beside.Last()),
                          &side = TopoDS::Face(isFirstOpen ? beside.Last() : beside.First());
        const TopoDS_Edge& edge = TopoDS::Edge(facesOfEdge.FindKey(i));
        const FaceBorder::Place end = FaceBorder(edge, open).at(0.5), wall = FaceBorder(edge, side).at(0.5);
        const gp_Vec beyond = open.Orientation() == TopAbs_REVERSED ? -end.normal : end.normal;
        // For a thickness of -2, walls outside the body, this goes 1 out from the edge along the
        // open face and 0.1 back beside the wall's face, so the place is just within the rim.
        const gp_Vec into = end.outwards * (-thickness / 2) + wall.outwards * (barely * thickness);
        // The side must run up to the open face at less than 60 degrees from its normal; otherwise
        // the rim isn't asked.
        if (wall.outwards.Dot(beyond) > upright && !isIn(now, end.point.Translated(into).XYZ()))
            return false;
    }
    return true;
}

// Beside a fold another part of the sheet may be nearer, and decide.
template <class IsRight>
static bool isRightAbove(const TopoDS_Shape& sheet, double distance, std::initializer_list<double> shares,
                         const IsRight& isRight)
{
    constexpr double nearer = 0.95, finely = 0.2;
    const Skin skin(facesOf(sheet));
    return std::ranges::all_of(
        spotsOn(sheet, facesBeside({}, sheet), finely * distance), [&](const Spot& spot) {
            return std::ranges::all_of(shares, [&](double share) {
                const gp_XYZ place = spot.place + spot.outwards * (share * distance);
                // The spot's own distance is the share itself, so 0.95 of it keeps the spot from
                // excusing itself. With a distance of 2 and a share of 0.5 another part must come
                // within 0.95 of the place. Shares above 1 count as 1, because the wall reaches no
                // farther.
                return isRight(place, share) ||
                       skin.isWithin(place, nearer * std::min(share, 1.) * std::fabs(distance));
            });
        });
}

bool isAsThick(const TopoDS_Shape& walls, const TopoDS_Shape& sheet, double thickness)
{
    BRepClass3d_SolidClassifier now(walls);
    // With a thickness of 2, places 1 and 1.8 above the sheet must be in the walls, and one 2.2
    // above it must not.
    return isRightAbove(sheet, thickness, {0.5, 0.9, 1.1},
                        [&](const gp_XYZ& place, double share) { return isIn(now, place) == (share < 1); });
}

bool isAsFarAway(const TopoDS_Shape& moved, const TopoDS_Shape& sheet, double distance)
{
    constexpr double closely = 0.1;
    const Skin now(facesOf(moved));
    return isRightAbove(sheet, distance, {1}, [&](const gp_XYZ& place, double) {
        // A sheet moved by 5 must pass within 0.5 of the place 5 above each spot. The sign of the
        // distance tells on which side that is.
        return now.isWithin(place, closely * std::fabs(distance));
    });
}

bool isMovedSkin(const TopoDS_Shape& now, const TopoDS_Shape& before, double outwards)
{
    // A cube of 10 whose skin moves out by 1 grows by 1728 - 1000 = 728. Both skins together have
    // 600 + 864 = 1464, so 732 is usual.
    const double grown = volumeOf(now) - volumeOf(before);
    // The volumes are compared first, since the spots take longer. What was added outside counts
    // as a wall of negative thickness, hence the turned sign. A distance of 0 gives false.
    return grown * outwards > 0 &&
           isWallOf(std::fabs(grown), roughSkinOf(now) + roughSkinOf(before), outwards) &&
           liesBehindFaces(Wall(now, before), before, {}, -outwards) &&
           !isThickerBehind(facesBeside({}, before), Wall(now, before), before, -outwards);
}
} // namespace zr::kernel
