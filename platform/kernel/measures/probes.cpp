/*
 * Judges the results of combining bodies by shooting lines through the blanks, the tools and the
 * result, and comparing where each line is inside them. Probe lines are chosen first, in the rooms
 * where bodies overlap and at their faces; crossingsOf then gathers the crossings of all lines
 * with each body, by own arithmetic for flat faces with straight sides and by the kernel for
 * others. One of three judges, wrongAlong, wrongAcross or wrongThrough, names the lines that
 * contradict the combination. A suspect line counts only if its neighbours bear it out. Crossings
 * come unsorted, so they must be arranged before anyone asks what is inside.
 */
#include "kernel/measures/probes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <memory>
#include <optional>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <gp_Ax3.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/measures/close_skins.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// Serves as a length throughout: crossings closer than this may be one, boxes grow by it, and
// planes less far apart count as the same.
constexpr double near = 1e-6;

// The direction of a gp_Lin has length one, so "at" is a distance from the line's start, negative
// behind it.
struct Crossing {
    double at;
    bool entersBody;
};

// What one line meets of one body. Hits are added face by face in no order; alternate and
// areInside read neighbours and need arrange first, and areComplete needs it so that doubles don't
// count twice.
class Crossings
{
public:
    void add(const Crossing& crossing) { m_all.push_back(crossing); }
    // Holds for good: arrange doesn't clear it, and areComplete stays false whatever else is
    // added.
    void spoil() { m_isSpoilt = true; } // the kernel can't tell all

    void arrange()
    {
        // Sorting must come first, as unique compares only neighbours. Hits at 2.0 and 2.0000005
        // that both enter become one; if one enters and the other leaves, both stay, since the
        // line then really goes in and out.
        std::ranges::sort(m_all, {}, &Crossing::at);
        const auto isSame = [](const Crossing& a, const Crossing& b) { // on an edge between two faces
            return b.at - a.at < near && a.entersBody == b.entersBody;
        };
        m_all.erase(std::unique(m_all.begin(), m_all.end(), isSame), m_all.end());
    }
    // The kernel misses some where a line only just meets a face.
    bool areComplete() const
    {
        // A line that comes from outside and ends outside enters as often as it leaves. Three
        // crossings can't pass, four pass if two of them enter, and none at all passes too: the
        // line misses the body.
        return !m_isSpoilt && 2 * std::ranges::count(m_all, true, &Crossing::entersBody) == std::ssize(m_all);
    }
    bool alternate() const // else the body lies over itself
    {
        // Looks for two neighbours of the same kind. Enter, enter, leave, leave is complete, yet
        // fails here.
        return std::ranges::adjacent_find(m_all, {}, &Crossing::entersBody) == m_all.end();
    }
    bool areInside(double at) const
    {
        // The next crossing beyond the place tells: if it leaves, the place is inside. With entry
        // at 2 and exit at 5, place 3 is inside; at 7 nothing follows, and the last crossing
        // leaves, so it is outside. A place exactly on a crossing counts as beyond it. Without
        // crossings the answer is outside.
        const auto next = std::ranges::upper_bound(m_all, at, {}, &Crossing::at);
        return next != m_all.end() ? !next->entersBody : !m_all.empty() && m_all.back().entersBody;
    }
    const std::vector<Crossing>& all() const { return m_all; }

private:
    std::vector<Crossing> m_all;
    bool m_isSpoilt = false;
};

// A flat face with straight sides. To ask the kernel takes a hundred times as long.
class Polygon
{
public:
    explicit Polygon(const TopoDS_Face& face)
    {
        // The cast gives null for a surface that isn't a plane. Each early return leaves m_isOne
        // false, so a half-filled polygon isn't used.
        const auto plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face));
        if (plane.IsNull())
            return;
        const gp_Ax3& axes = plane->Position();
        // Taken from X and Y rather than from the main axis, as the axes may be left-handed, and
        // then the main axis points against the normal of the surface.
        m_normal = gp_Vec(axes.XDirection()) ^ gp_Vec(axes.YDirection());
        if (face.Orientation() == TopAbs_REVERSED)
            m_normal.Reverse();
        // The plane's distance from the origin along the normal: a point lies in the plane if its
        // product with m_normal equals this.
        m_height = m_normal * gp_Vec(axes.Location().XYZ());
        int widest = 1; // seen from there, the face is widest
        for (int axis : {2, 3})
            if (std::abs(m_normal.Coord(axis)) > std::abs(m_normal.Coord(widest)))
                widest = axis;
        // The two axes that remain once the widest is dropped: 1 leaves 2 and 3, 2 leaves 3 and 1,
        // 3 leaves 1 and 2. Dropping the largest part of the normal keeps the flattened face from
        // shrinking to a line.
        m_u = widest % 3 + 1;
        m_v = m_u % 3 + 1;
        // Sides of holes are gathered with those of the outline, in any order; the counting in
        // holds needs no more.
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
            const TopoDS_Edge& side = TopoDS::Edge(edge.Current());
            double first = 0, last = 0;
            const auto line = Handle(Geom_Line)::DownCast(BRep_Tool::Curve(side, first, last));
            if (line.IsNull())
                return;
            m_sides.push_back({line->Value(first), line->Value(last)});
        }
        m_isOne = !m_sides.empty();
    }
    bool isOne() const { return m_isOne; }

    void cross(const gp_Lin& line, Crossings& crossings) const
    {
        const double ahead = m_normal * gp_Vec(line.Direction());
        // A line parallel to the plane gives no crossing, and the division below would fail.
        if (ahead == 0)
            return;
        // With the plane at height 5, a start at height 1 and 0.5 gained per unit, the line gets
        // there after 8. Ahead is positive, so it runs with the normal and leaves the body.
        const double way = (m_height - m_normal * gp_Vec(line.Location().XYZ())) / ahead;
        if (holds(line.Location().Translated(gp_Vec(line.Direction()) * way)))
            crossings.add({way, ahead < 0});
    }

private:
    bool holds(const gp_Pnt& point) const
    {
        // Counts the sides that lie on one way out from the point; an odd count means inside, so
        // holes fall out by themselves. One end is compared with "greater" just as the other, so a
        // corner at the point's height isn't counted for both sides that pass through it. A side
        // of constant v divides by zero, but the first condition then fails and the part isn't
        // used.
        bool isInside = false;
        for (const auto& [from, to] : m_sides) {
            const double v = point.Coord(m_v),
                         part = (v - from.Coord(m_v)) / (to.Coord(m_v) - from.Coord(m_v));
            if ((from.Coord(m_v) > v) != (to.Coord(m_v) > v) &&
                point.Coord(m_u) < std::lerp(from.Coord(m_u), to.Coord(m_u), part))
                isInside = !isInside;
        }
        return isInside;
    }

    struct Side {
        gp_Pnt from, to;
    };
    std::vector<Side> m_sides;
    gp_Vec m_normal;
    double m_height = 0;
    int m_u = 1, m_v = 2;
    bool m_isOne = false;
};

// Most lines miss most faces, and to ask the kernel about one takes long.
std::vector<std::size_t> linesNear(const TopoDS_Face& face, const std::vector<gp_Lin>& lines)
{
    // Gives indices into lines, not the lines, so that the caller can file each hit under the
    // right one. The box is widened because that of a flat face may have no thickness.
    Bnd_Box room = roomAround(face);
    room.Enlarge(near);
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (!room.IsOut(lines[i]))
            found.push_back(i);
    return found;
}

struct Range {
    double from, to;
};

// Between knots, as many of them as the kernel tells apart at once.
std::vector<Range> shortRanges(const TColStd_Array1OfReal& knots, const Range& whole)
{
    // Cuts at every 16th knot strictly inside the range. With knots at 1 to 40 in a range from 0
    // to 41, the ranges are 0 to 16, 16 to 32 and 32 to 41. Knots at the ends are passed over, so
    // no range is empty.
    constexpr int most = 16;
    std::vector<Range> ranges{whole};
    int spans = 0;
    for (const double knot : knots)
        if (knot > whole.from && knot < whole.to && ++spans % most == 0) {
            ranges.back().to = knot;
            ranges.push_back({knot, whole.to});
        }
    return ranges;
}

// The sides of threads and springs are long: along them the kernel searches everywhere for each line.
class FaceInPieces
{
public:
    // Starts with the whole face as the only piece. Whatever stops the cutting leaves that as it
    // is, and pieces and outline are set together only at the end.
    explicit FaceInPieces(const TopoDS_Face& face) : m_pieces{face}
    {
        const auto net = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face));
        // On a periodic surface a face may reach past the knots, which span one period, so it
        // stays whole.
        if (net.IsNull() || net->IsUPeriodic() || net->IsVPeriodic())
            return;
        Range u, v;
        BRepTools::UVBounds(face, u.from, u.to, v.from, v.to);
        std::vector<TopoDS_Face> pieces;
        for (const Range& ofU : shortRanges(net->UKnots(), u))
            for (const Range& ofV : shortRanges(net->VKnots(), v)) {
                BRepBuilderAPI_MakeFace piece(net, ofU.from, ofU.to, ofV.from, ofV.to, near);
                if (!piece.IsDone())
                    return;
                // Turned as the face is, so that entering and leaving mean the same on a piece as
                // on the whole.
                pieces.push_back(TopoDS::Face(piece.Face().Oriented(face.Orientation())));
            }
        // A single piece would be just the untrimmed rectangle about the face, so the face itself
        // serves better and needs no outline.
        if (pieces.size() == 1)
            return;
        m_pieces = std::move(pieces);
        m_outline = std::make_unique<BRepTopAdaptor_FClass2d>(face, near);
    }
    const std::vector<TopoDS_Face>& all() const { return m_pieces; }
    // The pieces are rectangles in u and v and ignore the trimming, so a hit on one may lie in a
    // hole or past the rim. A hit on the outline itself is kept.
    bool hold(double u, double v) const { return !m_outline || m_outline->Perform({u, v}) != TopAbs_OUT; }

private:
    std::vector<TopoDS_Face> m_pieces;
    std::unique_ptr<BRepTopAdaptor_FClass2d> m_outline; // none: it is one piece
};

// Gives one Crossings for each line, at the same index, not yet arranged. All lines come in one
// call because preparing a face for the kernel costs much, and that is done once for all of them.
std::vector<Crossings> crossingsOf(const TopoDS_Shape& body, const std::vector<gp_Lin>& lines)
{
    // The search runs both ways from the start, so crossings behind it are found too, with
    // negative distances. areInside(0) relies on that.
    constexpr double farthest = 1e6;
    std::vector<Crossings> all(lines.size());
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next()) {
        if (const Polygon polygon(TopoDS::Face(face.Current())); polygon.isOne()) {
            for (std::size_t i = 0; i < lines.size(); ++i)
                polygon.cross(lines[i], all[i]);
            continue;
        }
        // Asked before the face is cut, since cutting is wasted on a face that no line comes near.
        if (linesNear(TopoDS::Face(face.Current()), lines).empty())
            continue;
        const FaceInPieces pieces(TopoDS::Face(face.Current()));
        for (const TopoDS_Face& piece : pieces.all()) {
            const std::vector<std::size_t> hitting = linesNear(piece, lines);
            if (hitting.empty())
                continue;
            // With the tolerance of the edges it would gather all holes anew for each line that goes through
            // one.
            constexpr bool asFarAsSurface = true, withEdgeTolerance = false;
            IntCurvesFace_Intersector search(piece, near / 10, asFarAsSurface, withEdgeTolerance);
            for (const std::size_t i : hitting) {
                try {
                    search.Perform(lines[i], -farthest, farthest);
                } catch (const Standard_Failure&) {
                    // Only this line is given up for the body; the others go on with the same
                    // search.
                    all[i].spoil();
                    continue;
                }
                // Hits are numbered from 1. One that only touches is left out, as it neither
                // enters nor leaves and would upset the count. A hit on the seam of two pieces may
                // come twice; arrange merges the two.
                for (int hit = 1; search.IsDone() && hit <= search.NbPnt(); ++hit)
                    if (search.Transition(hit) != IntCurveSurface_Tangent &&
                        pieces.hold(search.UParameter(hit), search.VParameter(hit)))
                        all[i].add({search.WParameter(hit), search.Transition(hit) == IntCurveSurface_In});
            }
        }
    }
    return all;
}

// The boxes must overlap, which commonRooms checks first. From 0 to 10 and from 6 to 20 along an
// axis leave 6 to 10.
Bnd_Box commonRoom(const Bnd_Box& one, const Bnd_Box& other)
{
    const gp_Pnt low = one.CornerMin(), high = one.CornerMax(), from = other.CornerMin(),
                 to = other.CornerMax();
    return Bnd_Box(
        gp_Pnt(std::max(low.X(), from.X()), std::max(low.Y(), from.Y()), std::max(low.Z(), from.Z())),
        gp_Pnt(std::min(high.X(), to.X()), std::min(high.Y(), to.Y()), std::min(high.Z(), to.Z())));
}

// Where a part of one body may meet a part of the other.
std::vector<Bnd_Box> commonRooms(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    constexpr std::size_t most = 10; // more would take longer than to combine the bodies
    std::vector<Bnd_Box> reaches, rooms;
    // Sheets in one plane are paired face by face, all else solid by solid. If either body has no
    // solid and they share no plane, there are no rooms, and only the lines at the faces probe
    // them.
    const TopAbs_ShapeEnum part = shareAPlane(blank, tool) ? TopAbs_FACE : TopAbs_SOLID;
    for (TopExp_Explorer other(tool, part); other.More(); other.Next())
        reaches.push_back(roomAround(other.Current()));
    for (TopExp_Explorer one(blank, part); one.More() && rooms.size() < most; one.Next()) {
        const Bnd_Box room = roomAround(one.Current());
        for (const Bnd_Box& reach : reaches)
            if (rooms.size() < most && !room.IsOut(reach))
                rooms.push_back(commonRoom(room, reach));
    }
    return rooms;
}

// Divisible by three, so each way of wayOf gets eight lines.
constexpr int probesOfEach = 24; // room, and body

// Odd ways, as most faces are square to each other.
gp_Dir wayOf(int probe)
{
    static const std::array<gp_Dir, 3> ways{gp_Dir(1, 0.37, 0.23), gp_Dir(0.29, 1, -0.41),
                                            gp_Dir(-0.31, 0.19, 1)};
    return ways[static_cast<std::size_t>(probe) % ways.size()];
}

// Spread evenly.
double partOf(int probe, double step)
{
    // The fraction left after whole turns, from 0 up to but not including 1. With step
    // 0.8191725134, probes 0, 1 and 2 give 0.37, about 0.189 and about 0.008. No chance is
    // involved: the same bodies get the same lines each time.
    return std::fmod(0.37 + probe * step, 1.0);
}

std::vector<ProbeLine> probesThrough(const Bnd_Box& room)
{
    // Neighbours stand off by a fiftieth of the room's diagonal: about 2 in a room whose diagonal
    // is 100. SquareExtent gives the square, hence the root.
    const double aside = 0.02 * std::sqrt(room.SquareExtent());
    const gp_Pnt low = room.CornerMin(), high = room.CornerMax();
    std::vector<ProbeLine> probes;
    for (int i = 0; i < probesOfEach; ++i) {
        // Each axis has its own step; with a common one all the points would lie on the room's
        // diagonal.
        const gp_Lin line(gp_Pnt(std::lerp(low.X(), high.X(), partOf(i, 0.8191725134)),
                                 std::lerp(low.Y(), high.Y(), partOf(i, 0.6710436067)),
                                 std::lerp(low.Z(), high.Z(), partOf(i, 0.5497004779))),
                          wayOf(i));
        const auto beside = [&](double x, double y, double z) {
            return line.Translated(gp_Vec(x, y, z) * aside);
        };
        probes.push_back({line,
                          {beside(0.7, 0.4, 0.6), beside(-0.7, 0.6, 0.4), beside(0.4, -0.7, 0.6),
                           beside(0.6, 0.4, -0.7)}});
    }
    return probes;
}

// Thin bodies that run aslant, such as rods and wires, are missed by what is spread in the room about them.
std::vector<ProbeLine> probesAt(const TopoDS_Shape& body, int most = probesOfEach)
{
    // A share of the face's range in u and v, not a length, so neighbours keep in proportion on
    // small faces and large.
    constexpr double aside = 0.02; // of the face
    std::vector<TopoDS_Face> faces;
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
        faces.push_back(TopoDS::Face(face.Current()));
    std::vector<ProbeLine> probes;
    for (int i = 0; i < most && !faces.empty(); ++i) {
        const auto count = static_cast<int>(faces.size());
        // With 6 faces and 24 probes each face gets 4. With 240 faces they are spread: probe 1
        // falls on face 45, as 0.189 times 240 is 45.4. partOf stays below 1, so the number stays
        // below count.
        const int number = count > most ? static_cast<int>(partOf(i, 0.8191725134) * count) : i % count;
        const BRepAdaptor_Surface surface(faces[static_cast<std::size_t>(number)]);
        const auto lineAt = [&](double u, double v) {
            // The range of u and v may cover holes, so the point may lie off the trimmed face. For
            // neighbours u or v may pass 0 or 1 a little, and lerp then runs on beyond the range.
            return gp_Lin(surface.Value(std::lerp(surface.FirstUParameter(), surface.LastUParameter(), u),
                                        std::lerp(surface.FirstVParameter(), surface.LastVParameter(), v)),
                          wayOf(i));
        };
        const double u = partOf(i, 0.6710436067), v = partOf(i, 0.5497004779);
        probes.push_back(
            {lineAt(u, v),
             {lineAt(u + aside, v), lineAt(u - aside, v), lineAt(u, v + aside), lineAt(u, v - aside)}});
    }
    return probes;
}

// What isn't Unite or Intersect is treated as a subtraction.
bool isWanted(Combination how, bool inBlank, bool inTool)
{
    return how == Combination::Unite       ? inBlank || inTool
           : how == Combination::Intersect ? inBlank && inTool
                                           : inBlank && !inTool;
}

using Shapes = std::vector<TopoDS_Shape>;

// A union has all its parts as blanks and no tools; a subtraction may have many tools. Blanks are
// taken as joined, and so are tools: to be inside one of them is enough.
struct Combined {
    Shapes blanks, tools;
    TopoDS_Shape result;
};

// The first index is the body, the second the line.
std::vector<std::vector<Crossings>> crossingsOf(const Shapes& bodies, const std::vector<gp_Lin>& lines)
{
    std::vector<std::vector<Crossings>> all;
    for (const TopoDS_Shape& body : bodies)
        all.push_back(crossingsOf(body, lines));
    return all;
}

// Flat sheets in one plane are crossed once where they are.
std::vector<std::size_t> wrongAcross(const std::vector<gp_Lin>& lines, Combination how,
                                     const Combined& sheets)
{
    const auto blanks = crossingsOf(sheets.blanks, lines), tools = crossingsOf(sheets.tools, lines);
    std::vector<Crossings> result = crossingsOf(sheets.result, lines);
    std::vector<std::size_t> wrong;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const auto isCrossed = [i](const std::vector<Crossings>& sheet) { return !sheet[i].all().empty(); };
        result[i].arrange();
        // The result must be crossed just where the combination wants it, and once: two crossings
        // mean that sheets lie on each other. It is arranged first so that a hit on an edge shared
        // by two faces counts once. For blanks and tools only whether there is a crossing matters,
        // so theirs stay as they came.
        if (isWanted(how, std::ranges::any_of(blanks, isCrossed), std::ranges::any_of(tools, isCrossed)) !=
                isCrossed(result) ||
            result[i].all().size() > 1)
            wrong.push_back(i);
    }
    return wrong;
}

// Stretches shorter than this aren't judged, and crossings closer than this count as the same
// place.
constexpr double longestFault = 1e-4;

bool isAmong(const Crossings& crossings, double at)
{
    return std::ranges::any_of(crossings.all(), [at](const Crossing& crossing) {
        return std::abs(crossing.at - at) < longestFault;
    });
}

// Where a line runs beside a bent face, the kernel misses some crossings, but not how far a point is away.
bool meetsAt(double at, const gp_Lin& line, const TopoDS_Shape& sheet, const Crossings& known)
{
    // The crossings already found are looked at first, because measuring a distance costs far
    // more. A measurement that fails counts as not met.
    if (isAmong(known, at))
        return true;
    const gp_Pnt place = line.Location().Translated(gp_Vec(line.Direction()) * at);
    const BRepExtrema_DistShapeShape distance(BRepBuilderAPI_MakeVertex(place).Vertex(), sheet);
    return distance.IsDone() && distance.Value() < longestFault;
}

// Open sheets have no inside: where a line meets one that a solid has cut, it met it before, too, within the
// solid or outside.
std::vector<std::size_t> wrongThrough(const std::vector<gp_Lin>& lines, Combination how,
                                      const Combined& bodies)
{
    // Only the first blank is read, so callers pass a single sheet here.
    const TopoDS_Shape& sheet = bodies.blanks.front();
    const std::vector<Crossings> before = crossingsOf(sheet, lines), now = crossingsOf(bodies.result, lines);
    std::vector<std::vector<Crossings>> solids = crossingsOf(bodies.tools, lines);
    std::vector<std::size_t> wrong;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        for (std::vector<Crossings>& solid : solids)
            solid[i].arrange();
        const auto isClear = [i](const std::vector<Crossings>& solid) {
            return solid[i].areComplete() && solid[i].alternate();
        };
        // If a solid's crossings don't add up, nothing can be said about what is inside it, and
        // the line counts as neither right nor wrong.
        if (!std::ranges::all_of(solids, isClear))
            continue;
        // When a solid from 2 to 8 is subtracted, a sheet met at 5 must be gone from the result,
        // and one met at 9 must still be there.
        const auto isRight = [&](const Crossing& crossing) {
            const double at = crossing.at;
            const auto endsThere = [&](const std::vector<Crossings>& solid) { return isAmong(solid[i], at); };
            const auto isInside = [&](const std::vector<Crossings>& solid) { return solid[i].areInside(at); };
            return std::ranges::any_of(solids, endsThere) || // there the sheet may end, too
                   isWanted(how, meetsAt(at, lines[i], sheet, before[i]),
                            std::ranges::any_of(solids, isInside)) ==
                       meetsAt(at, lines[i], bodies.result, now[i]);
        };
        // Both lists are needed: those from before show what was lost, those of now what is there
        // without cause.
        if (!std::ranges::all_of(before[i].all(), isRight) || !std::ranges::all_of(now[i].all(), isRight))
            wrong.push_back(i);
    }
    return wrong;
}

// Those along which the result doesn't follow from the others.
std::vector<std::size_t> wrongAlong(const std::vector<gp_Lin>& lines, Combination how, const Combined& bodies)
{
    auto blanks = crossingsOf(bodies.blanks, lines), tools = crossingsOf(bodies.tools, lines),
         results = crossingsOf(Shapes{bodies.result}, lines);
    std::vector<std::size_t> wrong;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        std::vector<double> ends;
        bool isClear = true;
        for (auto* const group : {&blanks, &tools, &results})
            for (std::vector<Crossings>& body : *group) {
                body[i].arrange();
                // A blank or tool that doesn't alternate makes the line useless as a witness. In
                // the result that is a fault in itself, so it doesn't excuse the line and is
                // judged below.
                isClear = isClear && body[i].areComplete() && (group == &results || body[i].alternate());
                std::ranges::transform(body[i].all(), std::back_inserter(ends), &Crossing::at);
            }
        if (!isClear)
            continue;
        const Crossings& result = results.front()[i];
        bool follows = result.alternate();
        std::ranges::sort(ends);
        // Between neighbouring ends no body changes from inside to outside, so one point in the
        // middle speaks for the stretch. With a blank from 0 to 10 less a tool from 4 to 6, the
        // points 2, 5 and 8 must be inside, outside and inside the result. Ends shared by several
        // bodies give stretches of no length, which pass.
        for (std::size_t end = 1; end < ends.size() && follows; ++end) {
            const double middle = (ends[end - 1] + ends[end]) / 2;
            const auto isInside = [=](const std::vector<Crossings>& body) {
                return body[i].areInside(middle);
            };
            follows = ends[end] - ends[end - 1] < longestFault ||
                      isWanted(how, std::ranges::any_of(blanks, isInside),
                               std::ranges::any_of(tools, isInside)) == result.areInside(middle);
        }
        if (!follows)
            wrong.push_back(i);
    }
    return wrong;
}

using WrongAmong = decltype(wrongAlong);

// The judge is handed in, so that the same double check serves solids and sheets. Without probes
// the answer is true.
bool follows(Combination how, const Combined& bodies, WrongAmong wrongAmong,
             const std::vector<ProbeLine>& probes)
{
    std::vector<gp_Lin> lines; // all at once: each face is prepared for them
    std::ranges::transform(probes, std::back_inserter(lines), &ProbeLine::line);
    // A line beside an edge may see what isn't there. Most of its neighbours don't.
    const auto isWrong = [&](std::size_t number) {
        const auto& neighbours = probes[number].neighbours;
        // At least two of the four neighbours must be wrong as well. The numbers that the judge
        // gives match those of the probes, as the lines were copied in the same order.
        return wrongAmong({neighbours.begin(), neighbours.end()}, how, bodies).size() > 1;
    };
    return lines.empty() || std::ranges::none_of(wrongAmong(lines, how, bodies), isWrong);
}

// Spread along the edges, as many as nobody waits long for.
std::vector<gp_Pnt> edgePointsIn(const Bnd_Box& room, const TopoDS_Shape& body)
{
    constexpr int ofEach = 48;
    constexpr std::size_t most = 500;
    TopTools_IndexedMapOfShape edges;
    // The map holds an edge once, though two faces share it; an explorer would give it twice. Its
    // numbers start at 1.
    TopExp::MapShapes(body, TopAbs_EDGE, edges);
    std::vector<gp_Pnt> all, some;
    for (int i = 1; i <= edges.Extent(); ++i) {
        const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
        // A degenerated edge has no curve in space to take points from.
        if (BRep_Tool::Degenerated(edge) || room.IsOut(roomAround(edge)))
            continue;
        const BRepAdaptor_Curve curve(edge);
        for (int k = 0; k < ofEach; ++k) {
            // Takes the middle of each of 48 equal parts of the parameter range, so the ends of an
            // edge, where others meet it, are left out.
            const gp_Pnt point =
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), (k + 0.5) / ofEach));
            if (!room.IsOut(point))
                all.push_back(point);
        }
    }
    // Keeps at most 500: 1200 points give step 3 and leave 400, while 499 give step 1 and all
    // stay.
    const std::size_t step = all.size() / most + 1;
    for (std::size_t i = 0; i < all.size(); i += step)
        some.push_back(all[i]);
    return some;
}

bool isNearSkin(const gp_Pnt& place, const TopoDS_Shape& solid, double distance)
{
    const TopoDS_Shape spot = BRepBuilderAPI_MakeVertex(place).Vertex();
    for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
        Bnd_Box room = roomAround(face.Current());
        room.Enlarge(distance);
        if (room.IsOut(place))
            continue;
        const BRepExtrema_DistShapeShape search(spot, face.Current());
        // A search that fails counts as near, so that hasEdgesWithin doesn't take a doubtful point
        // for proof.
        if (!search.IsDone() || search.Value() < distance)
            return true;
    }
    return false;
}

// Thin walls that cross share too little for the lines that are spread over long bodies.
bool hasEdgesWithin(const TopoDS_Shape& body, const TopoDS_Shape& solid)
{
    constexpr double clearly = 1e-3; // bodies that touch may reach into each other by less
    const std::vector<gp_Pnt> points = edgePointsIn(roomAround(solid), body);
    std::vector<gp_Lin> lines;
    // Each line starts at its point, so the point lies at 0 along it.
    for (const gp_Pnt& point : points)
        lines.emplace_back(point, wayOf(static_cast<int>(lines.size())));
    std::vector<Crossings> all = crossingsOf(solid, lines);
    for (std::size_t i = 0; i < all.size(); ++i) {
        all[i].arrange();
        // The cheap questions come first. A point that passes is asked about again through
        // isWithin, which tries other ways, since a single true here makes follows reject the
        // result.
        if (all[i].areComplete() && all[i].alternate() && all[i].areInside(0) &&
            !isNearSkin(points[i], solid, clearly) && isWithin(solid, points[i]))
            return true;
    }
    return false;
}
} // namespace

// Stops at the first face that doesn't fit. A body without faces passes.
bool isPolyhedron(const TopoDS_Shape& body)
{
    TopExp_Explorer face(body, TopAbs_FACE);
    while (face.More() && Polygon(TopoDS::Face(face.Current())).isOne())
        face.Next();
    return !face.More();
}

// The first of three lines whose crossings add up decides. Only if none does is the kernel's
// classifier asked, and there a place on the skin counts as within. A solid without faces gives no
// crossings and holds nothing.
bool isWithin(const TopoDS_Shape& solid, const gp_Pnt& place)
{
    constexpr int ways = 3;
    for (int i = 0; i < ways; ++i) {
        Crossings crossings = crossingsOf(solid, {gp_Lin(place, wayOf(i))}).front();
        crossings.arrange();
        if (crossings.areComplete() && crossings.alternate())
            return crossings.areInside(0);
    }
    return BRepClass3d_SolidClassifier(solid, place, near).State() != TopAbs_OUT;
}

// The first face found sets the plane, and the others are measured against it. Parallel includes
// opposite normals, so sheets may face either way. Without a single face the answer is false.
bool shareAPlane(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
    constexpr double sameWay = 1e-9;
    std::optional<gp_Pln> plane;
    for (const TopoDS_Shape& sheet : {one, other})
        for (TopExp_Explorer face(sheet, TopAbs_FACE); face.More(); face.Next()) {
            const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()));
            if (surface.GetType() != GeomAbs_Plane)
                return false;
            if (!plane)
                plane = surface.Plane();
            if (!plane->Axis().IsParallel(surface.Plane().Axis(), sameWay) ||
                plane->Distance(surface.Plane().Location()) > near)
                return false;
        }
    return plane.has_value();
}

static bool hasSolids(const TopoDS_Shape& body)
{
    return TopExp_Explorer(body, TopAbs_SOLID).More();
}

// A sheet cut by solids must be asked about first, since an open sheet has no inside for
// wrongAlong to compare.
static WrongAmong* wrongAmong(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    const bool isCutSheet = how != Combination::Unite && !hasSolids(blank) && hasSolids(tool);
    return isCutSheet ? wrongThrough : shareAPlane(blank, tool) ? wrongAcross : wrongAlong;
}

bool follows(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const TopoDS_Shape& result)
{
    const bool areSolids = hasSolids(blank) && hasSolids(tool);
    // An empty result is right only if the bodies share nothing. An edge of one that lies clearly
    // inside the other disproves that, even where all spread lines would miss the small common
    // part.
    if (how == Combination::Intersect && areSolids && !TopExp_Explorer(result, TopAbs_FACE).More() &&
        (hasEdgesWithin(blank, tool) || hasEdgesWithin(tool, blank)))
        return false;
    std::vector<ProbeLine> probes;
    for (const Bnd_Box& room : commonRooms(blank, tool))
        std::ranges::copy(probesThrough(room), std::back_inserter(probes));
    for (const TopoDS_Shape& body : {blank, tool})
        std::ranges::copy(probesAt(body), std::back_inserter(probes));
    if (areSolids)
        std::ranges::copy(probesThroughCaps({blank}, {tool}), std::back_inserter(probes));
    return follows(how, {{blank}, {tool}, result}, wrongAmong(how, blank, tool), probes);
}

bool isPartOf(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const TopoDS_Shape& part)
{
    std::vector<gp_Lin> lines;
    std::ranges::transform(probesAt(part), std::back_inserter(lines), &ProbeLine::line);
    std::array<std::vector<Crossings>, 3> all{crossingsOf(part, lines), crossingsOf(blank, lines),
                                              crossingsOf(tool, lines)};
    // A vote by length, so that a few short stretches at the rim don't decide. With 3 that belongs
    // and 1 that doesn't, the sum is 2 and the part is kept.
    double length = 0; // of what belongs to it, less what doesn't
    for (std::size_t i = 0; i < lines.size(); ++i) {
        for (std::vector<Crossings>& body : all)
            body[i].arrange();
        if (!std::ranges::all_of(all, [=](const std::vector<Crossings>& body) {
                return body[i].areComplete() && body[i].alternate();
            }))
            continue;
        const std::vector<Crossing>& own = all[0][i].all();
        // Crossings are even in number and alternate here, so they are taken in pairs, each pair
        // one stretch within the part.
        for (std::size_t end = 1; end < own.size(); end += 2) {
            const double from = own[end - 1].at, to = own[end].at, middle = (from + to) / 2;
            const bool belongs = isWanted(how, all[1][i].areInside(middle), all[2][i].areInside(middle));
            length += belongs ? to - from : from - to;
        }
    }
    // If no line was clear the sum is 0, and the part counts as belonging.
    return length >= 0;
}

bool isLeftOutside(const TopoDS_Shape& blank, const std::vector<TopoDS_Shape>& tools,
                   const TopoDS_Shape& left, int most)
{
    // There must be at least one tool, as tools.front() is read below. With more tools than most,
    // only most of them get lines of their own, but all are still judged.
    const auto count = static_cast<int>(tools.size()), number = std::min(most, count);
    std::vector<ProbeLine> probes = probesAt(blank);
    std::ranges::copy(probesAt(left), std::back_inserter(probes));
    if (hasSolids(blank))
        std::ranges::copy(probesThroughCaps({blank}, tools), std::back_inserter(probes));
    // Spreads the choice over the list: of 1000 tools with most at 300, the second taken is number
    // 3 and the last number 996. Each then gets one line, while 10 tools would get 24 each.
    for (int i = 0; i < number; ++i)
        std::ranges::copy(
            probesAt(tools[static_cast<std::size_t>(i) * tools.size() / static_cast<std::size_t>(number)],
                     std::clamp(most / count, 1, probesOfEach)),
            std::back_inserter(probes));
    return follows(Combination::Subtract, {{blank}, tools, left},
                   wrongAmong(Combination::Subtract, blank, tools.front()), probes);
}

bool isUnionOf(const std::vector<TopoDS_Shape>& parts, const TopoDS_Shape& whole, int most)
{
    constexpr int leastOfEach = 4;
    const auto count = static_cast<int>(parts.size());
    // There must be at least one part, as most is divided by their count. 100 parts get 10 lines
    // each by default; 1000 parts get 4 each, so the total may exceed most.
    const int ofEach = std::clamp(most / count, leastOfEach, probesOfEach);
    std::vector<ProbeLine> probes = probesAt(whole);
    for (const TopoDS_Shape& part : parts)
        std::ranges::copy(probesAt(part, ofEach), std::back_inserter(probes));
    // Only the first and last part are compared, which is enough as long as the parts are all
    // solids or all sheets in one plane.
    return follows(Combination::Unite, {parts, {}, whole},
                   shareAPlane(parts.front(), parts.back()) ? wrongAcross : wrongAlong, probes);
}
} // namespace zr::kernel
