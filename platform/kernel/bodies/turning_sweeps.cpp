/*
 * Builds a body or skin by carrying a section along a path, as a row of placed copies with
 * surfaces laid between them. turningBody directs it: the path is split into stretches at its
 * corners, TurningSections turns places along the path into stations, Skins lays faces through the
 * stations, and the faces are sewn together. TurningSections keeps a running frame and length, so
 * its places have to be asked for in rising order; where a walk has to start afresh, a copy of it
 * is walked instead. Rings need extra care, since the last section may come back turned, narrower
 * or wider than the first.
 */
#include "kernel/bodies/turning_sweeps.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_GTransform.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <gp_Ax3.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Quaternion.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{
// Along one of its ways until it lies in the plane that halves the corner: there both sides meet.
gp_GTrsf mitreAt(const Course& corner, const gp_Vec& along)
{
    // The halving plane has the sum of both unit ways as its normal, and a point slides along way
    // until it lies there. With ways (1,0,0) and (0,1,0), share is 1 and a point at (0,1,0) from
    // the corner goes to (-1,1,0), which is on x + y = 0. For a corner, share is 1 plus the cosine
    // of the bend, so it nears zero as the path turns straight back.
    const gp_XYZ way = along.Normalized().XYZ(),
                 normal = (corner.before.Normalized() + corner.after.Normalized()).XYZ();
    const double share = way.Dot(normal);
    gp_Mat project;
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 3; ++column)
            project.SetValue(row, column,
                             (row == column ? 1 : 0) - way.Coord(row) * normal.Coord(column) / share);
    const gp_XYZ at = corner.point.XYZ();
    // This translation keeps the corner itself in place, so the projection works about the corner
    // and not about the origin.
    return gp_GTrsf(project, at - project * at);
}

TopoDS_Wire narrowed(const TopoDS_Wire& section, double distance)
{
    // An untapered section keeps its own edges and their order; an offset would be free to change
    // both.
    if (distance == 0)
        return section;
    // Intersection joins extend the sides until they cross, so sharp corners stay sharp and don't
    // become arcs.
    BRepOffsetAPI_MakeOffset offset(section, GeomAbs_Intersection);
    offset.Perform(-distance);
    const TopoDS_Shape result = offset.IsDone() ? offset.Shape() : TopoDS_Shape();
    // An offset that has vanished or fallen into several outlines is no single wire, and later
    // steps need exactly one.
    if (result.IsNull() || result.ShapeType() != TopAbs_WIRE)
        throw Refusal(Zorv::eNoRadiusLeft);
    return TopoDS::Wire(result);
}

// Where the end of a path meets its start, perhaps at a corner.
struct RingJoint : Course {
    // Starts as the course at the path's begin; for a ring, the way in is then taken from the
    // path's end, so that begin and end are treated as one corner.
    explicit RingJoint(const BRepAdaptor_CompCurve& path) : Course(path, path.FirstParameter())
    {
        if (const Course end(path, path.LastParameter()); end.point.Distance(point) < 1e-6) {
            before = end.before;
            isRing = true;
        }
    }
    // Also by as little as nobody sees: ends that stand askew would leave a slit.
    bool hasKink() const { return isRing && before.Angle(after) > 1e-5; }
    bool isRing = false;
};

// Where a section comes to lie, and how much narrower it is then.
struct Station {
    // Applies to the section as it was given at the path's start, after that has been narrowed by
    // inwards; a negative value widens it.
    gp_GTrsf place;
    double inwards = 0;
};

class TurningSections
{
public:
    // Keeps references to path and wishes, so both have to outlive this object and its copies. A
    // null section is allowed where only the frame is wanted: it has no vertices and the width
    // stays 0.
    TurningSections(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
        : m_path(path), m_wishes(wishes), m_start(path, path.FirstParameter()), m_point(m_start.point),
          m_along(m_start.after), m_up(wishes.banks ? std::nullopt : uprightOf(path)),
          m_banks(wishes.banks && bendsSteadily(path)), m_joint(path)
    {
        for (TopExp_Explorer corner(section, TopAbs_VERTEX); corner.More(); corner.Next())
            m_width = std::max(m_width, BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Distance(m_point));
    }

    // How far from a corner sections lean over those beside it.
    double reachAt(const Course& corner) const
    {
        // A mitre moves a point at distance w from the path by up to w times the tangent of half
        // the bend; a tenth is added so that neighbours don't touch. With a width of 10, no growth
        // and a right angle this gives 11. Shrinking isn't counted, as a corner near the start
        // still has nearly the full width.
        return 1.1 * m_width * std::max(1., m_wishes.scale) * std::tan(corner.bend() / 2);
    }

    double width() const { return m_width; } // from the path to the section's farthest corner

    // At the ends of a ring both ways, of which the path itself knows one.
    Course courseAt(double place) const { return isAtKink(place) ? Course(m_joint) : Course(m_path, place); }
    bool isRing() const { return m_joint.isRing; }
    bool isSmoothRing() const { return m_joint.isRing && !m_joint.hasKink(); }
    // At a kink the first section leans too, slid along the way that leaves it; otherwise it stays
    // as given.
    Station start() const { return m_joint.hasKink() ? Station{mitreAt(m_joint, m_joint.after)} : Station(); }

    // Turned besides, evenly from begin to end.
    void setTurn(double angle) { m_turn = angle; }

    // The frame turns no more than the path does.
    Station at(double place)
    {
        // Reads and moves on the running state, so places may not go backwards. The frame first
        // arrives along the way before a corner, and only after the section has been placed does
        // it turn into the way behind it.
        const Course course = courseAt(place);
        follow(course.point, course.before);
        // Banking and upright frames are worked out afresh from the start and replace what follow
        // has gathered; without either, the gathered frame stands.
        if (m_banks)
            bank(place);
        else if (m_up)
            m_frame.SetDisplacement(uprightAt(m_start.point, m_start.after),
                                    uprightAt(course.point, course.before));
        // Only the ends of its pieces are measured by length: within one, a scroll goes faster outside.
        m_length += GCPnts_AbscissaPoint::Length(m_path, m_place, place);
        m_place = place;
        // The range of parameters serves as the path's length. At the last place the share is
        // exactly 1, so that rounding in the summed lengths can't leave twist, growth or taper
        // unfinished.
        const double whole = m_path.LastParameter() - m_path.FirstParameter(),
                     share = place < m_path.LastParameter() ? m_length / whole : 1;
        gp_Trsf twist, growth;
        twist.SetRotation(gp_Ax1(m_start.point, gp_Dir(m_start.after)), (m_wishes.twist + m_turn) * share);
        growth.SetScale(m_start.point, 1 + (m_wishes.scale - 1) * share);
        // Read from right to left: the section grows and twists about the path's start, where it
        // was given, and is then carried to its place.
        const gp_Trsf rigid = m_frame * twist * growth;
        gp_GTrsf now(rigid.VectorialPart(), rigid.TranslationPart());
        // The section's own transform is already taken, so this turns only the frame for the
        // places to come.
        follow(course.point, course.after);
        if (course.bend() > 0 || isAtKink(place))
            now.PreMultiply(mitreAt(course, course.before));
        // Taper narrows in proportion to the length covered: halfway along a path of 100, with a
        // taper whose tangent is 0.1, the section is 5 narrower on each side.
        return {now, std::tan(m_wishes.taper) * share * whole};
    }

    const gp_Trsf& frame() const { return m_frame; }                    // at the last place, without twist
    gp_Quaternion orientation() const { return m_frame.GetRotation(); } // at the last place, without twist

    // How far the frame has turned about the path, which runs there as at its start.
    double turnSinceStart() const
    {
        // Any direction square to the path will do, as only its angle to its own image counts. The
        // angle is signed about the start's way, so its negative undoes the turn.
        const gp_Vec before = gp_Ax3(m_start.point, gp_Dir(m_start.after)).XDirection();
        return before.AngleWithRef(before.Transformed(m_frame), m_start.after);
    }

private:
    bool isAtKink(double place) const
    {
        const bool isEnd = place <= m_path.FirstParameter() || place >= m_path.LastParameter();
        return isEnd && m_joint.hasKink();
    }

    void follow(const gp_Pnt& point, const gp_Vec& along)
    {
        // Turns about the last point by the smallest rotation that brings the old way onto the new
        // one, then shifts; no turn about the path itself is added.
        gp_Trsf turn, shift;
        // Parallel ways give no axis, and gp_Dir throws on a vector without length.
        if (const gp_Vec axis = m_along.Crossed(along); axis.Magnitude() > 1e-12)
            turn.SetRotation(gp_Ax1(m_point, gp_Dir(axis)), m_along.Angle(along));
        shift.SetTranslation(m_point, point);
        m_frame = shift * turn * m_frame;
        m_point = point;
        m_along = along;
    }

    // With the path's bend on the same side as at its start; where it runs straight, the frame stays.
    void bank(double place)
    {
        // Where either bend is missing, the frame carried on by follow is kept.
        const auto start = bendAt(m_path.FirstParameter()), here = bendAt(place);
        if (start && here)
            m_frame.SetDisplacement(*start, *here);
    }

    // At a corner that of the way before it.
    std::optional<gp_Ax3> bendAt(double place) const
    {
        constexpr double beside = 1e-6;
        gp_Pnt point;
        gp_Vec along, change;
        // Measured slightly before the place, so a corner gives the bend of the way that leads
        // into it; clamped, because there is nothing before the start.
        m_path.D2(std::max(place - beside, m_path.FirstParameter()), point, along, change);
        if (along.Crossed(change).Magnitude() < 1e-9 * along.SquareMagnitude())
            return {};
        // The X direction is the part of change that is square to the path, which points to the
        // inner side of the bend.
        return gp_Ax3(m_path.Value(place), gp_Dir(along), gp_Dir(change));
    }

    gp_Ax3 uprightAt(const gp_Pnt& point, const gp_Vec& along) const
    {
        // Needs m_up to be set, and a way that isn't parallel to it, or gp_Ax3 throws.
        return gp_Ax3(point, gp_Dir(along), *m_up);
    }

    // Members are initialised in this order, and the later ones read m_path and m_start, so these
    // have to stay first.
    const BRepAdaptor_CompCurve& m_path;
    const SweepWishes& m_wishes;
    const Course m_start;
    gp_Pnt m_point;
    gp_Vec m_along;
    const std::optional<gp_Dir> m_up;
    const bool m_banks;
    const RingJoint m_joint;
    gp_Trsf m_frame; // from the first section to the one before
    double m_width = 0, m_turn = 0, m_place = m_path.FirstParameter(), m_length = 0;
};

bool haveSameForm(const Spline& a, const Spline& b)
{
    constexpr double near = 1e-6;
    // Lines of the same form can be skinned pole by pole. Of the knots, their number and
    // multiplicities are compared, not their values.
    if (a->Degree() != b->Degree() || a->NbPoles() != b->NbPoles() || a->NbKnots() != b->NbKnots())
        return false;
    for (int i = 1; i <= a->NbPoles(); ++i)
        if (std::fabs(a->Weight(i) - b->Weight(i)) > near)
            return false;
    for (int i = 1; i <= a->NbKnots(); ++i)
        if (a->Multiplicity(i) != b->Multiplicity(i))
            return false;
    return true;
}

// Not half of it, which a circle passes in either direction.
gp_Pnt onTheWay(const Spline& line)
{
    // On a circle that begins at 0 degrees, a quarter is at 90 degrees one way and at 270 the
    // other, while half is at 180 in both.
    constexpr double share = 0.25;
    return line->Value(std::lerp(line->FirstParameter(), line->LastParameter(), share));
}

// Those of an offset begin anywhere. None: they have other forms.
std::optional<std::vector<Spline>> facing(const std::vector<Spline>& given, const std::vector<Spline>& before)
{
    // Tries each edge as the first one, in both directions, and keeps the order whose starts and
    // quarter points lie nearest in sum. A section of four edges has eight such orders.
    if (given.size() != before.size())
        return {};
    std::vector<Spline> lines = given, nearest;
    double least = INFINITY;
    for (const bool isReversed : {false, true}) {
        if (isReversed) {
            std::ranges::reverse(lines);
            for (Spline& line : lines) {
                // Splines are shared through handles, so a copy is reversed and the caller's line
                // stays as it was.
                line = Spline::DownCast(line->Copy());
                line->Reverse();
            }
        }
        for (std::size_t turn = 0; turn < lines.size(); ++turn) {
            double gap = 0;
            for (std::size_t i = 0; i < lines.size(); ++i)
                gap += lines[i]->StartPoint().Distance(before[i]->StartPoint()) +
                       onTheWay(lines[i]).Distance(onTheWay(before[i]));
            if (gap < least) {
                least = gap;
                nearest = lines;
            }
            std::ranges::rotate(lines, lines.begin() + 1);
        }
    }
    // Only the nearest order is tested for form; if it doesn't match, the caller has to skin in
    // another way.
    return std::ranges::equal(nearest, before, haveSameForm) ? std::optional(nearest) : std::nullopt;
}

// Sections at their stations, and the skins between them.
class Skins
{
public:
    // Adds have to come in the order of the path: the first one sets the start outline and each
    // one moves the end outline.
    explicit Skins(const TopoDS_Wire& section) : m_section(section), m_lines(linesOf(section, Arcs::Exact)) {}

    TopoDS_Wire wireAt(const Station& station) const
    {
        return TopoDS::Wire(
            BRepBuilderAPI_GTransform(narrowed(m_section, station.inwards), station.place, true).Shape());
    }

    void add(const std::vector<Station>& stations, const std::vector<double>& places, bool isRing)
    {
        // One row for each edge of the section, holding that edge at each station; a row becomes
        // one face.
        std::vector<std::vector<Spline>> rows(m_lines.size());
        for (const Station& station : stations) {
            const auto own =
                station.inwards == 0
                    ? std::optional(m_lines)
                    : facing(linesOf(narrowed(m_section, station.inwards), Arcs::Exact), m_lines);
            // No face has been added yet at this point, so the whole part can still change over to
            // wires without leaving pieces behind.
            if (!own)
                return addThroughWires(stations);
            for (std::size_t i = 0; i < rows.size(); ++i)
                rows[i].push_back(moved((*own)[i], station.place));
        }
        BRepBuilderAPI_MakeWire first, last;
        for (const std::vector<Spline>& row : rows) {
            const Handle(Geom_BSplineSurface) patch = patchThrough(row, places, isRing);
            m_faces.push_back(BRepBuilderAPI_MakeFace(patch, 1e-6).Face());
            // The places run from 0 to 1, so these two lines are the face's borders at the first
            // and last station. Taking the ends from the faces themselves lets lids fit them.
            first.Add(BRepBuilderAPI_MakeEdge(patch->UIso(0)).Edge());
            last.Add(BRepBuilderAPI_MakeEdge(patch->UIso(1)).Edge());
        }
        setEnds(first.Wire(), last.Wire());
    }

    // Where both ends lie in one plane, one within the other, perhaps at its border. False: they cross.
    bool closeBetweenEnds()
    {
        constexpr double near = 1e-6; // of the area
        const TopoDS_Face start = BRepBuilderAPI_MakeFace(m_start, true),
                          end = BRepBuilderAPI_MakeFace(m_end, true);
        const double atStart = areaOf(start).area, atEnd = areaOf(end).area;
        const bool isStartLarger = atStart > atEnd;
        // Cutting the smaller from the larger leaves just the difference of their areas if the
        // smaller lies wholly within. With 100 and 64 that is 36; if they share only 50, then 50
        // is left and the ends cross.
        const TopoDS_Shape step =
            BRepAlgoAPI_Cut(isStartLarger ? start : end, isStartLarger ? end : start).Shape();
        double left = 0;
        for (const TopoDS_Face& face : facesOf(step))
            left += areaOf(face).area;
        if (std::abs(left - std::abs(atStart - atEnd)) > near * left || !isSound(step))
            return false;
        m_faces.push_back(step);
        return true;
    }

    void close()
    {
        for (const TopoDS_Wire& end : {m_start, m_end})
            m_faces.push_back(BRepBuilderAPI_MakeFace(end, true).Face());
    }

    bool meet(const Station& start, const Station& end) const
    {
        constexpr double near = 1e-6;
        // Compares pole with pole of the same edge, so a square that comes back a quarter turned
        // doesn't count as meeting, although it covers the same outline. A narrowed end is ruled
        // out, since m_lines have the full size.
        return end.inwards == 0 && std::ranges::all_of(m_lines, [&](const Spline& line) {
                   const Spline first = moved(line, start.place), last = moved(line, end.place);
                   for (int i = 1; i <= line->NbPoles(); ++i)
                       if (last->Pole(i).Distance(first->Pole(i)) > near)
                           return false;
                   return true;
               });
    }

    const std::vector<TopoDS_Shape>& faces() const { return m_faces; }

private:
    static Spline moved(const Spline& line, const gp_GTrsf& place)
    {
        // The lines are shared by all stations, so a copy is moved. Moving the poles moves the
        // curve exactly, as these transforms are affine.
        const Spline now = Spline::DownCast(line->Copy());
        for (int i = 1; i <= now->NbPoles(); ++i) {
            gp_XYZ pole = now->Pole(i).XYZ();
            place.Transforms(pole);
            now->SetPole(i, pole);
        }
        return now;
    }

    void setEnds(const TopoDS_Wire& first, const TopoDS_Wire& last)
    {
        if (m_start.IsNull())
            m_start = first;
        m_end = last;
    }

    // Such as splines that have lost a corner as they became narrower.
    void addThroughWires(const std::vector<Station>& stations)
    {
        // Two stations are joined by straight rulings, more by a smooth skin.
        BRepOffsetAPI_ThruSections skin(false, stations.size() == 2);
        for (const Station& station : stations)
            skin.AddWire(wireAt(station));
        skin.Build();
        if (!skin.IsDone())
            throw Standard_DomainError("no result");
        m_faces.push_back(skin.Shape());
        setEnds(wireAt(stations.front()), wireAt(stations.back()));
    }

    const TopoDS_Wire m_section;
    const std::vector<Spline> m_lines;
    std::vector<TopoDS_Shape> m_faces;
    // The start stays as first set, while the end moves on with each part added.
    TopoDS_Wire m_start, m_end; // as the faces have them
};

bool liesOn(const TopoDS_Wire& wire, const TopoDS_Wire& other)
{
    constexpr int places = 5;
    const double near = 1e-6;
    for (const Spline& line : linesOf(wire, Arcs::Exact))
        for (int i = 0; i <= places; ++i) {
            // Samples six points on each edge. This shows that the wire runs on the other one,
            // whichever edge comes first, and so accepts a square that has come back a quarter
            // turned.
            const gp_Pnt place =
                line->Value(std::lerp(line->FirstParameter(), line->LastParameter(), double(i) / places));
            if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), other).Value() > near)
                return false;
        }
    return true;
}

// From corner to corner, or a part of it.
struct Stretch {
    // Holds both ends of the stretch. Next to a corner, the first or last two places enclose the
    // zone in which the mitred section leans over.
    std::vector<double> places; // along the path
    bool leavesCorner = false, meetsCorner = false;
    std::vector<Station> stations = {};
};
using Stretches = std::vector<Stretch>;

// Chooses the places only; the stations are filled in by setStations once the turn of a ring is
// known.
Stretches stretchesOf(const BRepAdaptor_CompCurve& path, const TurningSections& sections, double twist)
{
    constexpr double perLength = 12, perTurn = 3 / (std::numbers::pi / 4); // sections
    const double length = path.LastParameter() - path.FirstParameter();
    const std::vector<double> joints = jointsOf(path);
    Stretches all;
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double before = joints[i - 1], end = joints[i],
                     from = before + sections.reachAt(sections.courseAt(before)),
                     to = end - sections.reachAt(sections.courseAt(end));
        // The leaning zones of both corners use up the whole piece, so no room is left for an
        // upright section between them.
        if (from >= to)
            throw Refusal(Zorv::eBlendTooLarge);
        // A smooth joint carries on the same stretch, whose last place already is that joint.
        if (i == 1 || Course(path, before).bend() > 0)
            all.push_back({{before}, from > before});
        Stretch& stretch = all.back();
        stretch.meetsCorner = to < end;
        const double share = (to - from) / length, turn = twist * share + turnBetween(path, before, end);
        // More sections for longer and more strongly turning pieces: a quarter of the path that
        // turns by 1 radian gets 3 + 6 = 9 parts.
        const int count = 3 + static_cast<int>(perLength * share + perTurn * turn);
        // Part 0 is left out where it would repeat the joint already held, and a place at the end
        // is skipped because the end is added once below.
        for (int part = from > before ? 0 : 1; part <= count; ++part)
            if (const double place = std::lerp(from, to, double(part) / count); place < end)
                stretch.places.push_back(place);
        stretch.places.push_back(end);
    }
    return all;
}

// Takes the sections by value, so the caller's frame stays at the path's start.
void setStations(Stretches& stretches, TurningSections sections)
{
    Station last = sections.start();
    for (Stretch& each : stretches) {
        // Neighbouring stretches share the mitred section of their corner, so their skins meet
        // there; that place isn't computed a second time.
        each.stations = {last};
        for (std::size_t i = 1; i < each.places.size(); ++i)
            each.stations.push_back(sections.at(each.places[i]));
        last = each.stations.back();
    }
}

// The first and last of them share a section in the middle of the path.
std::pair<Stretches, Stretches> halves(Stretches whole)
{
    const auto cut = whole.begin() + static_cast<std::ptrdiff_t>(whole.size() / 2);
    Stretches second(cut, whole.end());
    whole.erase(cut, whole.end());
    // Copied before the reference below is used to shorten the original. With nine places, one
    // half keeps 0 to 4 and the other 4 to 8.
    Stretch before = second.front();
    const auto middle = static_cast<std::ptrdiff_t>(before.places.size() / 2);
    Stretch& after = second.front();
    after.leavesCorner = false;
    after.places.erase(after.places.begin(), after.places.begin() + middle);
    after.stations.erase(after.stations.begin(), after.stations.begin() + middle);
    before.meetsCorner = false;
    before.places.resize(static_cast<std::size_t>(middle) + 1);
    before.stations.resize(static_cast<std::size_t>(middle) + 1);
    whole.push_back(std::move(before));
    return {std::move(whole), std::move(second)};
}

// Beside a corner the sides run straight; a smooth skin would swing out there.
void addSkins(const Stretch& stretch, bool isRing, Skins& skins)
{
    const auto add = [&](std::size_t first, std::size_t behind) {
        const auto part = [&](const auto& all) {
            return std::vector(all.begin() + static_cast<std::ptrdiff_t>(first),
                               all.begin() + static_cast<std::ptrdiff_t>(behind));
        };
        std::vector<double> places = part(stretch.places);
        const double start = places.front(), length = places.back() - start;
        // Skins reads the borders at 0 and 1, so each part is scaled to that range.
        for (double& place : places)
            place = (place - start) / length;
        skins.add(part(stretch.stations), places, isRing);
    };
    // With corners at both ends and six places, the parts are 0 to 1, 1 to 4 and 4 to 5; each
    // shares a station with the next.
    const std::size_t count = stretch.places.size(), first = stretch.leavesCorner ? 1 : 0,
                      last = stretch.meetsCorner ? count - 2 : count - 1;
    if (stretch.leavesCorner)
        add(0, 2);
    add(first, last + 1);
    if (stretch.meetsCorner)
        add(last, count);
}

// Lids close both ends, Step fills the area between two ends in one plane, and Meet adds nothing
// because the ends already touch. MeetSmoothly also makes the skins run on across the seam.
enum class Ends { Open, Lids, Step, Meet, MeetSmoothly };
TopoDS_Shape sweptOver(const Stretches& stretches, const TopoDS_Wire& section, Ends ends, bool isSolid)
{
    Skins skins(section);
    for (const Stretch& each : stretches)
        addSkins(each, ends == Ends::MeetSmoothly, skins);
    if (ends == Ends::Lids)
        skins.close();
    // A null shape tells the caller that the ends cross and no step fits.
    if (ends == Ends::Step && !skins.closeBetweenEnds())
        return {};
    return sewn(skins.faces(), isSolid);
}
} // namespace

// Gives the move from a place on the path back to its start, without twist. The walk visits each
// joint before the place, so that the frame turns at corners as it does for a sweep.
gp_Trsf wayBack(const BRepAdaptor_CompCurve& path, double place, bool banks)
{
    constexpr double widest = 1; // radians from step to step: beyond half a turn it would go the other way
    const SweepWishes plain{.banks = banks};
    TurningSections sections(path, TopoDS_Wire(), plain);
    double done = path.FirstParameter();
    for (const double joint : jointsOf(path)) {
        const double next = std::min(joint, place);
        // Each step stays below 1 radian: a half circle is walked in 1 + 3 = 4 steps. Once the
        // place is reached, next equals done and the remaining joints add nothing.
        const int steps = 1 + static_cast<int>(turnBetween(path, done, next) / widest);
        for (int i = 1; i <= steps && next > done; ++i)
            sections.at(std::lerp(done, next, double(i) / steps));
        done = next;
    }
    return sections.frame().Inverted();
}

static std::vector<gp_XYZ> pointsOf(const TopoDS_Wire& section)
{
    constexpr int samples = 16; // of each edge
    std::vector<gp_XYZ> points;
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
        for (int i = 0; i <= samples; ++i)
            points.push_back(
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / samples))
                    .XYZ());
    }
    return points;
}

// Enough of them to meet the tightest bend of a spline; a long spring bends alike all along.
static int stepsOfBend(double turn)
{
    constexpr double fine = 0.03, coarse = 1; // radians
    constexpr int most = 256;
    // A turn of 1 radian gives 34 steps and one of 20 gives 257; beyond 256 radians the coarse
    // limit takes over, so that 1000 radians give 1001.
    return 1 + static_cast<int>(std::max(std::min(turn / fine, double(most)), turn / coarse));
}

bool turnsInsideOut(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    // Staying slightly beside the joints keeps mitred sections out of the test, which is about
    // bends within a piece.
    constexpr double beside = 1e-5, straight = 1e-3, slightly = 1e-3;
    const gp_XYZ middle = path.Value(path.FirstParameter()).XYZ(),
                 normal = vectorOf(areaOf(BRepBuilderAPI_MakeFace(section, true).Face()).normal).XYZ();
    const auto movedBy = [](const gp_GTrsf& place, gp_XYZ point) {
        place.Transforms(point);
        return point;
    };
    const auto goesBack = [&](const Station& before, const Station& now) {
        // Compares the progress of each outline point with that of the path's own point, both
        // along the mean normal of two neighbouring sections. On a bend of radius 5, a point 7
        // towards the centre moves at -2/5 of the path's pace, so the body would fold into itself
        // there. Dividing by ahead makes the normal's sign irrelevant.
        const gp_XYZ way = movedBy(now.place, middle) - movedBy(before.place, middle),
                     square = (before.place.VectorialPart() + now.place.VectorialPart()) * normal;
        const double ahead = square.Dot(way);
        return std::ranges::any_of(pointsOf(narrowed(section, now.inwards)), [&](const gp_XYZ& point) {
            const gp_XYZ own = movedBy(now.place, point) - movedBy(before.place, point);
            return square.Dot(own) / ahead < -slightly;
        });
    };
    TurningSections sections(path, section, wishes);
    const std::vector<double> joints = jointsOf(path);
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double from = joints[i - 1] + beside, to = joints[i] - beside,
                     turn = turnBetween(path, from, to);
        const int steps = turn < straight ? 1 : stepsOfBend(turn);
        Station before = sections.at(from);
        for (int step = 1; step <= steps; ++step) {
            const Station now = sections.at(std::lerp(from, to, double(step) / steps));
            // Straight pieces aren't tested, but are still walked, because frame and length have
            // to be carried on to the next piece.
            if (turn >= straight && goesBack(before, now))
                return true;
            before = now;
        }
    }
    return false;
}

TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid)
{
    TurningSections sections(path, section, wishes);
    Stretches stretches = stretchesOf(path, sections, std::abs(wishes.twist));
    const bool isRing = sections.isRing();
    if (isRing) { // not flat, nor level: the section would come back turned
        // A trial walk on a copy finds how far the frame comes back turned; the opposite turn is
        // then spread along the path. If it came back by 30 degrees, the section halfway gets -15.
        // A wished twist stays, since the frame doesn't include it.
        TurningSections once = sections;
        for (const Stretch& each : stretches)
            for (const double place : each.places)
                once.at(place);
        sections.setTurn(-once.turnSinceStart());
    }
    setStations(stretches, sections);
    if (!isRing)
        return sweptOver(stretches, section, isSolid ? Ends::Lids : Ends::Open, isSolid);
    // Used only to compare the ends; sweptOver builds its own skins.
    const Skins skins(section);
    const Station start = sections.start();
    if (const Station& end = stretches.back().stations.back(); skins.meet(start, end)) {
        // Puts the very same station at both ends, so that the seam has no gap left from rounding.
        stretches.back().stations.back() = start;
        // With more than one stretch there is a corner on the way, and no single skin runs around
        // the whole ring.
        const bool isSmooth = stretches.size() == 1 && sections.isSmoothRing();
        return sweptOver(stretches, section, isSmooth ? Ends::MeetSmoothly : Ends::Meet, isSolid);
    } else if (!isSolid || liesOn(skins.wireAt(end), skins.wireAt(start))) {
        return sweptOver(stretches, section, Ends::Meet, isSolid);
    }
    const auto withStep = [&] { return sweptOver(stretches, section, Ends::Step, isSolid); };
    if (const TopoDS_Shape body = guarded(withStep, TopoDS_Shape()); !body.IsNull() && isSound(body))
        return body;
    // The ends cross.
    const auto [first, second] = halves(std::move(stretches));
    // Each half is a closed solid of its own, so the crossing ends belong to two bodies and the
    // union resolves where they overlap.
    const ShapeResult whole = combine(Combination::Unite, sweptOver(first, section, Ends::Lids, true),
                                      sweptOver(second, section, Ends::Lids, true));
    if (!whole.shape)
        throw Refusal(whole.status);
    return bodyOf(*whole.shape);
}
} // namespace zr::kernel
