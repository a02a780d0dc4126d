/*
 * Turns the body records of a SAT text into shapes of the modelling kernel, with their coloured
 * faces and edges beside them. satBodies makes a Reader for a body, which follows the numbered
 * pointers from lumps through shells, faces, loops and coedges down to edges and vertices, and
 * applies the body's transform last. Edges and vertices are made once per number, so that
 * neighbouring faces share them. A body that comes out invalid is read again with the seams of
 * round surfaces turned; if that is no better, the whole text is refused. colouredParts must
 * follow body, which fills the lists it draws on. Damage is thrown as SatFault from any depth and
 * caught in satBodies.
 */
#include "kernel/exchange/sat_in.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_GTransform.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepGProp.hxx>
#include <BRepLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <gp_GTrsf.hxx>
#include <GProp_GProps.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Edge.hxx>
#include <ShapeFix_Face.hxx>
#include <Standard_Failure.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/exchange/sat_colours.h"
#include "kernel/exchange/sat_records.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/round_faces.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{

// In the text's own lengths, before the body's transform: what edges, vertices and faces are built
// with, and how near the borders of a closed net must lie.
constexpr double tolerance = 1e-6;
// The pointer that leads to no record; it ends lists and stands for absent parts.
constexpr int none = -1;

gp_Pnt pointIn(SatWords& in)
{
    // Each read moves on by a word, so the order of reads is the order in the text; keep them in
    // separate steps.
    const double x = in.number(), y = in.number();
    return {x, y, in.number()};
}
gp_Vec vectorIn(SatWords& in)
{
    return gp_Vec(pointIn(in).XYZ());
}
gp_Dir directionIn(SatWords& in)
{
    const gp_Vec way = vectorIn(in);
    // gp_Dir itself raises on a vector without length, which satBodies would report as a missing
    // body and not as damage.
    if (way.Magnitude() < 1e-12)
        in.fail();
    return gp_Dir(way);
}

// Splines

struct Knots {
    // The distinct knots, and beside each in times how often it counts.
    std::vector<double> values;
    std::vector<int> times;

    int poles(int degree) const // once all knots count
    {
        // For degree 3 and times 4 1 4 the sum is 9, which leaves 9 - 3 - 1 = 5 poles.
        int sum = 0;
        for (const int each : times)
            sum += each;
        return sum - degree - 1;
    }
    // A view on the vector's memory, numbered from 1 and not a copy: the Knots must outlive it and
    // must not be empty.
    TColStd_Array1OfReal valueArray() const { return {values.front(), 1, static_cast<int>(values.size())}; }
    TColStd_Array1OfInteger timeArray() const { return {times.front(), 1, static_cast<int>(times.size())}; }
};

// The upper limit also keeps a damaged count from asking for huge arrays.
int countIn(SatWords& in, int most)
{
    const int count = in.whole();
    if (count < 1 || count > most)
        in.fail();
    return count;
}

// The ends stand there once less often than the kernel counts them; some writers count as it does.
Knots knotsIn(SatWords& in, int count, int degree)
{
    Knots knots;
    for (int i = 0; i < count; ++i) {
        knots.values.push_back(in.number());
        knots.times.push_back(countIn(in, degree + 1));
    }
    if (count < 2)
        in.fail();
    // Whatever stood there is replaced: for degree 3, both 3 1 3 and 4 1 4 become 4 1 4, so that
    // the spline begins and ends in its outermost poles.
    knots.times.front() = knots.times.back() = degree + 1;
    return knots;
}

// 25 is the highest degree that the kernel's splines take.
constexpr int highestDegree = 25, mostKnots = 100000;

// Up to the first "nubs" or "nurbs" that isn't inside of a further definition. False: there is none.
bool findBlock(SatWords& in)
{
    // Stops in front of the word found, which the caller then reads. In "{ a { nurbs } nubs" the
    // inner block stands at depth 2 and is passed over; nubs at depth 1 is taken. A closing brace
    // too many ends the search.
    for (int depth = 0; !in.isAtEnd();) {
        const std::string_view word = in.peek();
        if (depth <= 1 && (word == "nubs" || word == "nurbs"))
            return true;
        depth += word == "{" ? 1 : word == "}" ? -1 : 0;
        if (depth < 0)
            return false;
        in.word();
    }
    return false;
}

Handle(Geom_BSplineCurve) splineIn(SatWords& in)
{
    if (!findBlock(in))
        in.fail(); // what it was made of would have to be worked out anew
    // This takes the word that findBlock stopped at; only after "nurbs" does a weight follow each
    // pole.
    const bool isRational = in.word() == "nurbs";
    const int degree = countIn(in, highestDegree);
    in.word(); // whether it is closed shows
    const Knots knots = knotsIn(in, countIn(in, mostKnots), degree);
    const int count = knots.poles(degree);
    if (count <= degree)
        in.fail();
    TColgp_Array1OfPnt poles(1, count);
    TColStd_Array1OfReal weights(1, count);
    for (int i = 1; i <= count; ++i) {
        poles(i) = pointIn(in);
        weights(i) = isRational ? in.number() : 1;
        // Written as a negation so that a weight that is not a number is refused too.
        if (!(weights(i) > 0))
            in.fail();
    }
    return new Geom_BSplineCurve(poles, weights, knots.valueArray(), knots.timeArray(), degree);
}

// The same way the other way: the point at t is now at -t.
void turnRound(Geom_BSplineCurve& curve)
{
    // Reverse keeps the range and moves the point at t to first + last - t. With the range 2 to 5,
    // the point at 2 goes to 5, and less the sum of 7 it stands at -2.
    const double sum = curve.FirstParameter() + curve.LastParameter();
    curve.Reverse();
    TColStd_Array1OfReal knots = curve.Knots();
    for (double& knot : knots)
        knot -= sum;
    curve.SetKnots(knots);
}

// To the kernel a surface closes only where its borders are the same to the last digit, which turning and
// writing take away. Then the repair of faces leads their border round a wrong part of it.
void closeExactly(TColgp_Array2OfPnt& poles)
{
    const int across = poles.UpperRow(), up = poles.UpperCol();
    // All pairs are compared before any is changed: a single pair too far apart leaves both
    // borders as they were. Otherwise the last border takes over the first one's poles.
    const auto close = [](int count, const auto& first, const auto& last) {
        bool isClosed = true;
        for (int i = 1; i <= count && isClosed; ++i)
            isClosed = first(i).Distance(last(i)) < tolerance;
        for (int i = 1; i <= count && isClosed; ++i)
            last(i) = first(i);
    };
    close(
        up, [&](int i) -> gp_Pnt& { return poles(1, i); },
        [&](int i) -> gp_Pnt& { return poles(across, i); });
    close(
        across, [&](int i) -> gp_Pnt& { return poles(i, 1); },
        [&](int i) -> gp_Pnt& { return poles(i, up); });
}

Handle(Geom_BSplineSurface) netIn(SatWords& in)
{
    if (!findBlock(in))
        in.fail();
    const bool isRational = in.word() == "nurbs";
    const int uDegree = countIn(in, highestDegree), vDegree = countIn(in, highestDegree);
    // This word may be absent. A number or one of the three words on closing shows that it is, and
    // taking it then would shift all that is read after it.
    if (isRational && !in.isNumber() && in.peek() != "open" && in.peek() != "closed" &&
        in.peek() != "periodic")
        in.word(); // in which direction
    in.skip(4);    // closed sides and points show
    // Both counts stand ahead of both lists of knots, so they can't be read together with their
    // own list.
    const int uKnots = countIn(in, mostKnots), vKnots = countIn(in, mostKnots);
    const Knots u = knotsIn(in, uKnots, uDegree), v = knotsIn(in, vKnots, vDegree);
    const int across = u.poles(uDegree), up = v.poles(vDegree);
    // Dividing limits the number of poles without forming a product that could overflow: 400 by
    // 250 still passes, 401 by 250 doesn't.
    if (across <= uDegree || up <= vDegree || across > mostKnots / up)
        in.fail();
    TColgp_Array2OfPnt poles(1, across, 1, up);
    TColStd_Array2OfReal weights(1, across, 1, up);
    // The first direction runs fastest in the text, so it must be the inner loop.
    for (int j = 1; j <= up; ++j)
        for (int i = 1; i <= across; ++i) {
            poles(i, j) = pointIn(in);
            weights(i, j) = isRational ? in.number() : 1;
            if (!(weights(i, j) > 0))
                in.fail();
        }
    closeExactly(poles);
    return new Geom_BSplineSurface(poles, weights, u.valueArray(), v.valueArray(), u.timeArray(),
                                   v.timeArray(), uDegree, vDegree);
}

// The kernel's spheres and tori have no negative radii, so a sign in the text that turns the
// surface inside out is kept here as a flag. borderedSurface joins it with the direction of the
// face.
struct Surface {
    Handle(Geom_Surface) surface;
    bool isTurned = false; // its normal is the opposite of what the text means
};

Handle(Geom_Curve) ellipseIn(SatWords& in)
{
    const gp_Pnt centre = pointIn(in);
    const gp_Dir normal = directionIn(in);
    const gp_Vec major = vectorIn(in);
    const double ratio = in.number(), radius = major.Magnitude();
    // The ratio is that of the smaller radius to the larger: a vector 4 long and 0.5 give radii of
    // 4 and 2. A little over 1 is taken for rounding and cut to 1 below, as Geom_Ellipse raises
    // where the second radius is larger.
    if (radius < 1e-12 || !(std::abs(ratio) > 1e-12) || std::abs(ratio) > 1 + 1e-9)
        in.fail();
    const gp_Ax2 axes(centre, normal, gp_Dir(major));
    // Circles get their own type, by which coneIn tells round cylinders and cones from elliptic
    // ones.
    if (std::abs(ratio - 1) < 1e-12)
        return new Geom_Circle(axes, radius);
    return new Geom_Ellipse(axes, radius, radius * std::min(std::abs(ratio), 1.0));
}

Surface coneIn(SatWords& in)
{
    const Handle(Geom_Curve) base = ellipseIn(in);
    in.skipEnds(2);
    double sine = in.number(), cosine = in.number();
    // Turning both signs leaves the slope of the side as it is and only swaps the normal: -0.6 and
    // -0.8 become 0.6 and 0.8, a half angle of about 37 degrees.
    const bool isTurned = cosine < 0;
    if (isTurned) {
        sine = -sine;
        cosine = -cosine;
    }
    const auto conic = Handle(Geom_Conic)::DownCast(base);
    const gp_Ax3 frame(conic->Position());
    const auto circle = Handle(Geom_Circle)::DownCast(base);
    constexpr double upright = 1e-9;
    // The kernel has no cone with an angle of zero. Upright sides become a cylinder over a circle,
    // or the ellipse drawn along the axis.
    if (std::abs(sine) < upright)
        return circle ? Surface{new Geom_CylindricalSurface(frame, circle->Radius()), isTurned}
                      : Surface{new Geom_SurfaceOfLinearExtrusion(base, frame.Direction()), isTurned};
    if (circle.IsNull())
        in.fail(); // cones over ellipses
    return {new Geom_ConicalSurface(frame, std::atan2(sine, cosine), circle->Radius()), isTurned};
}

Surface sphereIn(SatWords& in)
{
    const gp_Pnt centre = pointIn(in);
    const double radius = in.number();
    // The text names the direction of the seam before the pole, while gp_Ax3 wants the pole first.
    const gp_Dir x = directionIn(in), pole = directionIn(in);
    if (std::abs(radius) < 1e-12)
        in.fail();
    return {new Geom_SphericalSurface(gp_Ax3(centre, pole, x), std::abs(radius)), radius < 0};
}

Surface torusIn(SatWords& in)
{
    const gp_Pnt centre = pointIn(in);
    const gp_Dir axis = directionIn(in);
    const double major = in.number(), minor = in.number();
    if (major < 0 || std::abs(minor) < 1e-12)
        in.fail(); // of those that cross themselves the inner part
    // A tube of radius -2 becomes one of radius 2 with its normal turned, as with spheres.
    return {new Geom_ToroidalSurface(gp_Ax3(centre, axis, directionIn(in)), major, std::abs(minor)),
            minor < 0};
}

// Takes the words by value, so reading here doesn't move the caller's place. What is none of the
// four simple kinds must hold a spline net, or netIn refuses it.
Surface surfaceIn(const SatRecord& record, SatWords in)
{
    if (record.is("plane")) {
        const gp_Pnt point = pointIn(in);
        return {new Geom_Plane(point, directionIn(in))};
    }
    if (record.is("cone"))
        return coneIn(in);
    if (record.is("sphere"))
        return sphereIn(in);
    if (record.is("torus"))
        return torusIn(in);
    // Has to be read before netIn, which runs past it in search of the block. A net stays as it is
    // and is only marked as turned, while curveIn really turns its curves.
    const bool isTurned = in.isSecond("reversed");
    return {netIn(in), isTurned};
}

Handle(Geom_Curve) curveIn(const SatRecord& record, SatWords in)
{
    if (record.is("straight")) {
        const gp_Pnt root = pointIn(in);
        return new Geom_Line(root, directionIn(in));
    }
    if (record.is("ellipse"))
        return ellipseIn(in);
    const bool isTurned = in.isSecond("reversed");
    Handle(Geom_BSplineCurve) curve = splineIn(in);
    // The parameters of edges count along the turned curve, so a mere mark would not do here.
    if (isTurned)
        turnRound(*curve);
    return Handle(Geom_Curve)(curve);
}

// Balls and bores whose borders touch each other on a seam or at a pole, where the kernel takes none

constexpr int steps = 16; // along an edge or a seam

// Gives 17 points per edge, both ends among them. The edges need curves and ranges already, so the
// borders must be complete.
std::vector<gp_Pnt> placesOn(const std::vector<TopoDS_Wire>& borders)
{
    std::vector<gp_Pnt> places;
    for (const TopoDS_Wire& border : borders)
        for (TopoDS_Iterator each(border); each.More(); each.Next()) {
            const BRepAdaptor_Curve curve(TopoDS::Edge(each.Value()));
            const double first = curve.FirstParameter(), last = curve.LastParameter();
            for (int i = 0; i <= steps; ++i)
                places.push_back(curve.Value(std::lerp(first, last, static_cast<double>(i) / steps)));
        }
    return places;
}

// Measures from sample to sample, so the answer is an estimate. The seam is the half circle
// through the X direction: the angle 0 is one pole, 180 degrees the other. Without places the
// answer is HUGE_VAL.
double wayToSeam(const gp_Ax3& axes, double radius, const std::vector<gp_Pnt>& places)
{
    double nearest = HUGE_VAL;
    for (int i = 0; i <= steps; ++i) { // from pole to pole
        const double angle = std::numbers::pi * i / steps;
        const gp_Vec out =
            gp_Vec(axes.XDirection()) * std::sin(angle) + gp_Vec(axes.Direction()) * std::cos(angle);
        for (const gp_Pnt& place : places)
            nearest = std::min(nearest, place.Distance(axes.Location().Translated(out * radius)));
    }
    return nearest;
}

Handle(Geom_Surface)
    withSeamElsewhere(const Handle(Geom_Surface) & surface, const std::vector<TopoDS_Wire>& borders)
{
    // In radians, about 143 degrees.
    constexpr double someway = 2.5;
    // A cylinder turned about its own axis is the same surface with the seam elsewhere, so the
    // borders still lie on it.
    if (const auto bore = Handle(Geom_CylindricalSurface)::DownCast(surface); !bore.IsNull())
        return Handle(Geom_Surface)::DownCast(bore->Rotated(bore->Axis(), someway));
    const auto ball = Handle(Geom_SphericalSurface)::DownCast(surface);
    if (ball.IsNull() || borders.empty())
        return surface;
    const std::vector<gp_Pnt> places = placesOn(borders);
    gp_Ax3 best = ball->Position();
    // Of 5 axes with 16 turns each, the frame whose seam and poles keep farthest from the borders
    // wins. Equal ones don't replace an earlier one, and the ball's own frame stays if all others
    // touch.
    double farthest = 0;
    for (const gp_Dir& up :
         {gp_Dir(0, 0, 1), gp_Dir(0, 1, 0), gp_Dir(1, 0, 0), gp_Dir(1, 1, 1), gp_Dir(-1, 1, 1)})
        for (int turn = 0; turn < steps; ++turn) {
            gp_Ax3 axes(ball->Location(), up);
            axes.Rotate(axes.Axis(), 2 * std::numbers::pi * turn / steps);
            if (const double way = wayToSeam(axes, ball->Radius(), places); way > farthest) {
                farthest = way;
                best = axes;
            }
        }
    // The normal of a sphere depends on the handedness of its frame. It must stay as it was,
    // because the faces' directions were worked out before.
    if (best.Direct() != ball->Position().Direct())
        best.YReverse();
    return new Geom_SphericalSurface(best, ball->Radius());
}

// Serves for one body: the maps, the coloured parts and the transform gather up while it is read.
// The file and the colours are held by reference and must outlive it.
class Reader
{
public:
    Reader(const SatFile& file, const SatColours& colours, bool turnsSeams)
        : m_file(file), m_colours(colours), m_turnsSeams(turnsSeams)
    {
    }

    TopoDS_Shape body(const SatRecord& record)
    {
        SatWords in = m_file.data(record);
        // The pointers are read by their order alone, so even those not needed have to be taken.
        const int first = in.pointer();
        in.pointer(); // edges without faces
        m_transform = in.pointer();
        std::vector<TopoDS_Shape> pieces;
        forEach(first, "lump", [&](const SatRecord&, SatWords& data) {
            const int next = data.pointer();
            for (const TopoDS_Shape& piece : lump(data.pointer()))
                pieces.push_back(piece);
            return next;
        });
        if (pieces.empty())
            throw SatFault{record.line};
        // Moved only as a whole at the end. The edges and faces kept in the members stay unmoved,
        // so colouredParts has to place its own set.
        return placed(together(pieces));
    }

    // Of the body that was read.
    DressedShape colouredParts()
    {
        // Coloured faces were already noted by shell; the edges are added behind them here, so a
        // second call would add them twice. Mere points have null edges and are left out.
        for (const auto& [number, edge] : m_edges)
            if (const auto colour = m_colours.find(m_file.find(number));
                colour != m_colours.end() && !edge.IsNull())
                m_coloured.emplace_back(edge, colour->second);
        std::vector<TopoDS_Shape> parts;
        for (const auto& [part, colour] : m_coloured)
            parts.push_back(part);
        if (parts.empty())
            return {};
        const TopoDS_Shape all = together(parts);
        TopTools_IndexedMapOfShape edges;
        // Takes in all edges of the coloured faces as well, so an edge's number is its place among
        // all of these. It is looked up before placing, since a moved copy has edges of its own.
        TopExp::MapShapes(all, TopAbs_EDGE, edges);
        DressedShape made{shapeOf(placed(all)).shape, {}};
        int faces = 0;
        // FindIndex counts from 1 and the looks from 0. Faces are simply counted in the order in
        // which they went into the compound.
        for (const auto& [part, colour] : m_coloured)
            if (part.ShapeType() == TopAbs_EDGE)
                made.looks.push_back({PartLook::Edge, edges.FindIndex(part) - 1, colour, {}});
            else
                made.looks.push_back({PartLook::Face, faces++, colour, {}});
        return made.shape ? made : DressedShape();
    }

private:
    // The line is that of the record pointing here, because a missing record has none to report.
    const SatRecord& at(int number, std::string_view kind, int line) const
    {
        const SatRecord* const record = m_file.find(number);
        if (!record || !record->is(kind))
            throw SatFault{line};
        return *record;
    }

    // Follows a list, whose members answer the next one.
    template <class Visit> void forEach(int first, std::string_view kind, const Visit& visit)
    {
        // A list can't have more members than the file has records. With three records, a fourth
        // step proves that one came twice.
        std::size_t left = m_file.records().size();
        int line = 0;
        for (int number = first; number != none; --left) {
            const SatRecord& record = at(number, kind, line);
            line = record.line;
            if (!left)
                throw SatFault{line}; // it runs in a circle
            SatWords data = m_file.data(record);
            number = visit(record, data);
        }
    }

    // A solid, or sheets.
    std::vector<TopoDS_Shape> lump(int firstShell)
    {
        std::vector<TopoDS_Shell> shells;
        // One double-sided face in any shell clears this, and then all shells of the lump are
        // handed out as sheets.
        bool isSolid = true;
        forEach(firstShell, "shell", [&](const SatRecord& record, SatWords& data) {
            const int next = data.pointer();
            if (data.pointer() != none)
                throw SatFault{record.line}; // faces in groups
            shells.push_back(shell(data.pointer(), isSolid));
            return next;
        });
        if (!isSolid)
            return {shells.begin(), shells.end()};
        TopoDS_Solid solid;
        m_builder.MakeSolid(solid);
        for (TopoDS_Shell& each : shells) {
            // The builder doesn't set this flag by itself. Whether the shell really shuts in a
            // volume is checked only later, in isPossible.
            each.Closed(true);
            m_builder.Add(solid, each);
        }
        return {solid};
    }

    TopoDS_Shell shell(int firstFace, bool& isSolid)
    {
        // All faces are gathered before the first is built, since the order of building below
        // differs from that of the text. The colours run beside them under the same index.
        std::vector<BorderedSurface> all;
        std::vector<SatColours::const_iterator> colours;
        forEach(firstFace, "face", [&](const SatRecord& record, SatWords& data) {
            const int next = data.pointer(), loop = data.pointer();
            data.skip(2);
            const int surface = data.pointer();
            const bool isReversed = data.isSecond("reversed");
            // Once isSolid is false, this word is no longer read. That shifts nothing, because it
            // is the last one read here.
            isSolid = isSolid && !data.isSecond("double");
            all.push_back(borderedSurface(loop, surface, isReversed));
            colours.push_back(m_colours.find(&record));
            return next;
        });
        // Round faces first: the repair of others parts edges, which then take along how they run on these.
        for (BorderedSurface& each : all)
            each.faces = each.isWhole ? std::vector{BRepBuilderAPI_MakeFace(each.surface, tolerance).Face()}
                                      : roundFaces(each.surface, each.borders);
        // Shared by all repairs of the shell: it remembers which edges were replaced, so that the
        // next face gets the same new ones and stays joined to its neighbours.
        const Handle(ShapeBuild_ReShape) context = new ShapeBuild_ReShape;
        for (BorderedSurface& each : all)
            if (each.faces.empty())
                each.faces = repairedFaces(each, context);
        // Only after the repair, which works on the borders alone and gets to see no such lines.
        for (BorderedSurface& each : all)
            for (const TopoDS_Edge& line : each.touchedAlong)
                addLine(each.faces.front(), line);
        // A face that was parted gives its colour to each of its pieces.
        for (std::size_t i = 0; i < all.size(); ++i)
            for (const TopoDS_Face& face : all[i].faces)
                if (colours[i] != m_colours.end())
                    m_coloured.emplace_back(face, colours[i]->second);
        TopoDS_Shell made;
        m_builder.MakeShell(made);
        for (const BorderedSurface& each : all)
            for (const TopoDS_Face& face : each.faces)
                m_builder.Add(made, each.isTurned ? face.Reversed() : TopoDS_Shape(face));
        // Faces built before a repair still hold the old edges; this puts the replacements into
        // them too.
        return TopoDS::Shell(context->Apply(made));
    }

    // borderedSurface fills everything but the faces, which shell adds. isWhole means that nothing
    // bounds the surface but its own seams.
    struct BorderedSurface {
        Handle(Geom_Surface) surface;
        bool isTurned = false, isWhole = false;
        std::vector<TopoDS_Wire> borders;
        std::vector<TopoDS_Edge> touchedAlong; // by other parts of the solid
        std::vector<TopoDS_Face> faces;        // one, or more where a seam parts it
    };

    BorderedSurface borderedSurface(int firstLoop, int surfaceNumber, bool isReversed)
    {
        const SatRecord& record = at(surfaceNumber, "surface", 0);
        const Surface surface = surfaceIn(record, m_file.data(record));
        // Two turns cancel out: a reversed face on a surface that is itself turned keeps the
        // kernel's normal. Without loops the face covers the whole surface.
        BorderedSurface made{surface.surface, isReversed != surface.isTurned, firstLoop == none, {}, {}, {}};
        // On a spline, an edge run there and back may be a seam, so such loops remain borders for
        // hasOnlySeams to judge. Elsewhere they mark a line of touch.
        const bool hasSeams = surface.surface->IsKind(STANDARD_TYPE(Geom_BSplineSurface)); // only these
        forEach(firstLoop, "loop", [&](const SatRecord&, SatWords& data) {
            const int next = data.pointer();
            // Comes back empty for a loop that is a mere point; such a border is dropped below.
            const TopoDS_Wire border = wire(data.pointer(), made.isTurned);
            if (const TopoDS_Edge line = hasSeams ? TopoDS_Edge() : lineOf(border); !line.IsNull())
                made.touchedAlong.push_back(line);
            else if (border.NbChildren())
                made.borders.push_back(border);
            return next;
        });
        // Must wait for the borders, from which the distance to a new seam is measured.
        if (m_turnsSeams)
            made.surface = withSeamElsewhere(made.surface, made.borders);
        made.isWhole = made.isWhole || hasOnlySeams(made);
        return made;
    }

    // Of a loop that runs along one edge and back; some writers leave out the way back. Null: it shuts in an
    // area.
    static TopoDS_Edge lineOf(const TopoDS_Wire& border)
    {
        TopoDS_Edge line;
        for (TopoDS_Iterator edge(border); edge.More(); edge.Next()) {
            // IsSame disregards direction, so the way back counts as the same edge. Any second
            // edge means that the loop is a real border.
            if (!line.IsNull() && !line.IsSame(edge.Value()))
                return {};
            line = TopoDS::Edge(edge.Value());
        }
        // An edge that ends in its own starting vertex, such as a full circle, does shut in an
        // area. The test for null comes first, for wires without edges.
        const bool isClosed = line.IsNull() || TopExp::FirstVertex(line).IsSame(TopExp::LastVertex(line));
        return isClosed ? TopoDS_Edge() : line;
    }

    void addLine(TopoDS_Face& face, const TopoDS_Edge& line) const
    {
        TopoDS_Wire wire;
        m_builder.MakeWire(wire);
        // INTERNAL tells the kernel that the face goes on at both sides of the line.
        m_builder.Add(wire, line.Oriented(TopAbs_INTERNAL));
        m_builder.Add(face, wire);
        // The edge also needs a curve in the parameters of this surface; false says that it is no
        // seam.
        ShapeFix_Edge().FixAddPCurve(line, face, false);
    }

    // As a ring of splines, where the surface closes both ways.
    static bool hasOnlySeams(const BorderedSurface& of)
    {
        const auto spline = Handle(Geom_BSplineSurface)::DownCast(of.surface);
        if (spline.IsNull() || !spline->IsUClosed() || !spline->IsVClosed() || of.borders.size() != 1)
            return false;
        std::vector<TopoDS_Shape> loose;
        for (TopoDS_Iterator edge(of.borders.front()); edge.More(); edge.Next()) {
            const auto other = std::ranges::find_if(
                loose, [&](const TopoDS_Shape& each) { return each.IsSame(edge.Value()); });
            // The first meeting puts an edge in, the second takes it out: a, b, a, b leaves
            // nothing, so each border part is a seam. An edge met only once remains and makes it a
            // true border.
            other == loose.end() ? loose.push_back(edge.Value()) : void(loose.erase(other));
        }
        return loose.empty();
    }

    std::vector<TopoDS_Face> repairedFaces(const BorderedSurface& of,
                                           const Handle(ShapeBuild_ReShape) & context) const
    {
        TopoDS_Face whole;
        m_builder.MakeFace(whole, of.surface, tolerance);
        for (const TopoDS_Wire& border : of.borders)
            m_builder.Add(whole, border);
        ShapeFix_Face fix(whole);
        // Has to be set before Perform, or the replaced edges would be unknown to the other faces.
        fix.SetContext(context);
        // Both are switched off, so that the repair neither turns the borders round against the
        // text nor adds the surface's natural ones.
        fix.FixOrientationMode() = 0;
        fix.FixAddNaturalBoundMode() = 0;
        fix.Perform();
        return facesOf(fix.Result());
    }

    TopoDS_Wire wire(int firstUse, bool isTurned)
    {
        TopoDS_Wire border;
        m_builder.MakeWire(border);
        // forEach won't do here, as loops usually end by coming back to their first coedge and not
        // with an empty pointer. The count stops rings that never return to it.
        std::size_t left = m_file.records().size();
        for (int number = firstUse; number != none; --left) {
            const SatRecord& record = at(number, "coedge", 0);
            if (!left)
                throw SatFault{record.line};
            SatWords data = m_file.data(record);
            const int next = data.pointer();
            data.skip(2);
            const TopoDS_Edge& used = edge(data.pointer(), record.line);
            const bool isReversed = data.isSecond("reversed");
            // On a turned surface all edges run the other way, since the border goes round the
            // opposite normal. A reversed coedge there is used forwards again.
            if (!used.IsNull())
                m_builder.Add(border, isReversed != isTurned ? used.Reversed() : TopoDS_Shape(used));
            number = next == firstUse ? none : next;
        }
        return border;
    }

    // Null for a mere point.
    const TopoDS_Edge& edge(int number, int line)
    {
        // Made at the first use and then shared, null ones included. References into the map stay
        // good while more edges are added.
        const auto [place, isNew] = m_edges.try_emplace(number);
        if (isNew)
            place->second = makeEdge(at(number, "edge", line));
        return place->second;
    }

    TopoDS_Edge makeEdge(const SatRecord& record)
    {
        SatWords in = m_file.data(record);
        // Takes a number only where one stands; in texts without parameters the next word is a
        // pointer and is left for the following read.
        const auto parameter = [&]() -> std::optional<double> {
            return in.isNumber() ? std::optional(in.number()) : std::nullopt;
        };
        const int start = in.pointer();
        const std::optional<double> from = parameter();
        const int end = in.pointer();
        const std::optional<double> to = parameter();
        in.pointer();
        const int curveNumber = in.pointer();
        const bool isReversed = in.isSecond("reversed");
        if (curveNumber == none)
            return {};
        const SatRecord& curveRecord = at(curveNumber, "curve", record.line);
        const Handle(Geom_Curve) curve = curveIn(curveRecord, m_file.data(curveRecord));
        TopoDS_Vertex first = vertex(start, record.line), last = vertex(end, record.line);
        double low = 0, high = 0;
        if (from && to) {
            // The numbers count along the edge, which here runs against its curve: -5 to -2 become
            // 2 to 5 on the curve. The vertices are swapped to match, and the edge is turned back
            // on return.
            low = isReversed ? -*to : *from;
            high = isReversed ? -*from : *to;
        }
        if (isReversed)
            std::swap(first, last);
        if (!from || !to)
            findEnds(*curve, first, last, low, high);
        // Also refuses ranges that are not numbers, and ends found in the wrong order on a curve
        // that doesn't repeat.
        if (!(high > low))
            in.fail();
        TopoDS_Edge made;
        m_builder.MakeEdge(made, curve, tolerance);
        m_builder.Add(made, first.Oriented(TopAbs_FORWARD));
        m_builder.Add(made, last.Oriented(TopAbs_REVERSED));
        m_builder.Range(made, low, high);
        // The points in the text may lie farther from the curve's ends than the tolerance; this
        // widens the vertices until they reach them.
        ShapeFix_Edge().FixVertexTolerance(made);
        return isReversed ? TopoDS::Edge(made.Reversed()) : made;
    }

    // Old texts don't say where edges begin on their curves.
    static void findEnds(const Geom_Curve& curve, const TopoDS_Vertex& first, const TopoDS_Vertex& last,
                         double& low, double& high)
    {
        // The count of owners lives in the curve itself, so a second handle is possible as long as
        // the caller holds one. The curve isn't changed.
        const Handle(Geom_Curve) whole(const_cast<Geom_Curve*>(&curve));
        const auto at = [&](const TopoDS_Vertex& vertex) {
            // Raises a Standard_Failure where the point has no foot on the curve, which ends in
            // NoBody.
            return GeomAPI_ProjectPointOnCurve(BRep_Tool::Pnt(vertex), whole).LowerDistanceParameter();
        };
        low = at(first);
        high = first.IsSame(last) ? low : at(last);
        // On a circle, from 6 to 1 becomes 6 to about 7.28. With one vertex for both ends it makes
        // a full turn.
        if (high <= low && curve.IsPeriodic())
            high += curve.Period();
        else if (first.IsSame(last)) {
            // A closed curve that doesn't repeat: one vertex at both ends can only mean all of it.
            low = curve.FirstParameter();
            high = curve.LastParameter();
        }
    }

    TopoDS_Vertex vertex(int number, int line)
    {
        // One vertex per number, since the kernel takes edges as joined only where they share it.
        const auto [place, isNew] = m_vertices.try_emplace(number);
        if (isNew) {
            const SatRecord& record = at(number, "vertex", line);
            SatWords in = m_file.data(record);
            in.pointer();
            int point = in.pointer();
            if (!m_file.find(point) || !m_file.find(point)->is("point"))
                point = in.pointer(); // some writers count their edges between them
            SatWords place3d = m_file.data(at(point, "point", record.line));
            m_builder.MakeVertex(place->second, pointIn(place3d), tolerance);
        }
        return place->second;
    }

    TopoDS_Shape placed(const TopoDS_Shape& body) const
    {
        gp_GTrsf place;
        if (m_transform != none) {
            SatWords in = m_file.data(at(m_transform, "transform", 0));
            // Three rows for the directions and a fourth for the shift, with the scale behind
            // them.
            double rows[4][3];
            for (auto& row : rows)
                for (double& value : row)
                    value = in.number();
            const double scale = in.number();
            for (int axis = 0; axis < 3; ++axis) {
                // The text multiplies points from the left, the kernel from the right, so rows
                // become columns. With a first row of 0 1 0 and a scale of 2, the point 1 0 0 goes
                // to 0 2 0. The shift isn't scaled.
                for (int i = 0; i < 3; ++i)
                    place.SetValue(axis + 1, i + 1, rows[i][axis] * scale);
                place.SetValue(axis + 1, 4, rows[3][axis]);
            }
        }
        // Works out from the values what kind of transform this is; Trsf() below raises on
        // gp_Other.
        place.SetForm();
        if (place.Form() == gp_Identity)
            return body;
        // Skewed or unevenly scaled, which gp_Trsf can't hold.
        if (place.Form() == gp_Other)
            return BRepBuilderAPI_GTransform(body, place, true).Shape();
        return BRepBuilderAPI_Transform(body, place.Trsf(), true).Shape();
    }

    const SatFile& m_file;
    // Its keys are addresses of records, so it must come from the same SatFile as m_file.
    const SatColours& m_colours;
    const bool m_turnsSeams;
    // Set by body and read by placed.
    int m_transform = none;
    // Not yet placed: faces in the order of building, then the edges from colouredParts.
    std::vector<std::pair<TopoDS_Shape, ZrCmEntityColor>> m_coloured;
    BRep_Builder m_builder;
    std::map<int, TopoDS_Edge> m_edges;
    std::map<int, TopoDS_Vertex> m_vertices;
};

bool isPossible(const TopoDS_Shape& body)
{
    if (!BRepCheck_Analyzer(body).IsValid())
        return false;
    // Sheets shut in no volume, so being valid is enough for them.
    if (!TopExp_Explorer(body, TopAbs_SOLID).More())
        return true;
    GProp_GProps volume;
    BRepGProp::VolumeProperties(body, volume);
    // A solid whose faces look inwards has a negative volume and is refused.
    return volume.Mass() > 0;
}

} // namespace

// All or nothing: one body that can't be made clears those before it and leaves a fault with a
// line.
ExchangedBodies satBodies(std::string_view text)
{
    ExchangedBodies all;
    if (!SatFile::isOne(text)) {
        all.fault = ExchangedBodies::OtherFormat;
        return all;
    }
    // The record being worked on, for failures that bring no line of their own.
    int line = 1;
    const auto refuse = [&](ExchangedBodies::Fault fault) {
        all.bodies.clear();
        all.fault = fault;
        all.line = line;
    };
    try {
        const SatFile file(text);
        all.unit = file.unit();
        if (file.isNewer()) {
            refuse(ExchangedBodies::OtherFormat);
            return all;
        }
        const SatColours colours = coloursIn(file);
        for (const SatRecord& record : file.records()) {
            if (!record.is("body"))
                continue;
            line = record.line;
            const auto read = [&](bool turnsSeams) {
                // A fresh Reader for each try, so nothing of the first, such as its edges, gets
                // into the second.
                Reader reader(file, colours, turnsSeams);
                const TopoDS_Shape body = reader.body(record);
                BRepLib::SameParameter(body, tolerance); // still open where a hole touches a face's border
                if (!isPossible(body))
                    return ExchangedBody();
                return ExchangedBody{shapeOf(body).shape,
                                     guarded([&] { return reader.colouredParts(); }, {})};
            };
            // Only a body that was read but is invalid gets the second try; a throw goes straight
            // to the handlers below.
            ExchangedBody made = read(false);
            if (!made.shape)
                made = read(true);
            if (!made.shape) {
                refuse(ExchangedBodies::NoBody);
                return all;
            }
            all.bodies.push_back(std::move(made));
        }
    } catch (const SatFault& fault) {
        // The fault knows its line better than the loop, which knows only that of the body.
        line = fault.line;
        refuse(ExchangedBodies::Damaged);
    } catch (const Standard_Failure&) {
        refuse(ExchangedBodies::NoBody);
    }
    return all;
}

} // namespace zr::kernel
