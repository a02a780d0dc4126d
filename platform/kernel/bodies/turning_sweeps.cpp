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
#include <BRepTools_WireExplorer.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <gp_Ax3.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Quaternion.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/level_sides.h"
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
    const gp_XYZ way = along.Normalized().XYZ(),
                 normal = (corner.before.Normalized() + corner.after.Normalized()).XYZ();
    const double share = way.Dot(normal);
    gp_Mat project;
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 3; ++column)
            project.SetValue(row, column,
                             (row == column ? 1 : 0) - way.Coord(row) * normal.Coord(column) / share);
    const gp_XYZ at = corner.point.XYZ();
    return gp_GTrsf(project, at - project * at);
}

TopoDS_Wire narrowed(const TopoDS_Wire& section, double distance)
{
    if (distance == 0)
        return section;
    BRepOffsetAPI_MakeOffset offset(section, GeomAbs_Intersection);
    offset.Perform(-distance);
    const TopoDS_Shape result = offset.IsDone() ? offset.Shape() : TopoDS_Shape();
    if (result.IsNull() || result.ShapeType() != TopAbs_WIRE)
        throw Refusal(Zorv::eNoRadiusLeft);
    return TopoDS::Wire(result);
}

// Where the end of a path meets its start, perhaps at a corner.
struct RingJoint : Course {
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
    gp_GTrsf place;
    double inwards = 0;
};

class TurningSections
{
public:
    TurningSections(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
        : m_path(path), m_wishes(wishes), m_start(path, path.FirstParameter()), m_point(m_start.point),
          m_along(m_start.after), m_up(wishes.banks ? std::nullopt : uprightOf(path)),
          m_sides(wishes.banks ? std::nullopt : levelSidesOf(path)),
          m_banks(wishes.banks && bendsSteadily(path)), m_runsInChords(m_up && isCurveInChords(path)),
          m_joint(path)
    {
        for (TopExp_Explorer corner(section, TopAbs_VERTEX); corner.More(); corner.Next())
            m_width = std::max(m_width, BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Distance(m_point));
    }

    // How far from a corner sections lean over those beside it.
    double reachAt(const Course& corner) const
    {
        return 1.1 * m_width * std::max(1., m_wishes.scale) * std::tan(corner.bend() / 2);
    }

    double width() const { return m_width; } // from the path to the section's farthest corner

    // At the ends of a ring both ways, of which the path itself knows one.
    Course courseAt(double place) const { return isAtKink(place) ? Course(m_joint) : Course(m_path, place); }
    bool isRing() const { return m_joint.isRing; }
    bool isSmoothRing() const { return m_joint.isRing && !m_joint.hasKink(); }
    bool runsInChords() const { return m_runsInChords; }
    Station start() const
    {
        if (!m_joint.hasKink())
            return {};
        return {m_runsInChords ? levelMitreAt(m_joint, gp_Trsf()) : mitreAt(m_joint, m_joint.after)};
    }

    // Turned besides, evenly from begin to end.
    void setTurn(double angle) { m_turn = angle; }

    // The frame turns no more than the path does.
    Station at(double place)
    {
        const Course course = courseAt(place);
        follow(course.point, course.before);
        if (m_banks)
            bank(place);
        else if (m_up)
            m_frame.SetDisplacement(uprightAt(m_start.point, m_start.after),
                                    uprightAt(course.point, course.before));
        else if (m_sides)
            m_frame.SetDisplacement(levelAt(m_path.FirstParameter(), m_start.after),
                                    levelAt(place, course.before));
        // Only the ends of its pieces are measured by length: within one, a scroll goes faster outside.
        m_length += GCPnts_AbscissaPoint::Length(m_path, m_place, place);
        m_place = place;
        const double whole = m_path.LastParameter() - m_path.FirstParameter(),
                     share = place < m_path.LastParameter() ? m_length / whole : 1;
        gp_Trsf twist, growth;
        twist.SetRotation(gp_Ax1(m_start.point, gp_Dir(m_start.after)), (m_wishes.twist + m_turn) * share);
        growth.SetScale(m_start.point, 1 + (m_wishes.scale - 1) * share);
        const gp_Trsf rigid = m_frame * twist * growth;
        gp_GTrsf now(rigid.VectorialPart(), rigid.TranslationPart());
        follow(course.point, course.after);
        if (const bool isCorner = course.bend() > 0 || isAtKink(place); isCorner && m_runsInChords)
            now = levelMitreAt(course, twist * growth);
        else if (isCorner)
            now.PreMultiply(mitreAt(course, course.before));
        return {now, std::tan(m_wishes.taper) * share * whole};
    }

    const gp_Trsf& frame() const { return m_frame; }                    // at the last place, without twist
    gp_Quaternion orientation() const { return m_frame.GetRotation(); } // at the last place, without twist

    // How far the frame has turned about the path, which runs there as at its start.
    double turnSinceStart() const
    {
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
        gp_Trsf turn, shift;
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
        m_path.D2(std::max(place - beside, m_path.FirstParameter()), point, along, change);
        if (along.Crossed(change).Magnitude() < 1e-9 * along.SquareMagnitude())
            return {};
        return gp_Ax3(m_path.Value(place), gp_Dir(along), gp_Dir(change));
    }

    gp_Ax3 uprightAt(const gp_Pnt& point, const gp_Vec& along) const
    {
        return gp_Ax3(point, gp_Dir(along), *m_up);
    }

    // Where a path climbs and turns, what is level on its one side doesn't meet what is level on the other:
    // the section lies half way between.
    gp_GTrsf levelMitreAt(const Course& corner, const gp_Trsf& own) const
    {
        gp_Mat matrix(0, 0, 0, 0, 0, 0, 0, 0, 0);
        gp_XYZ shift;
        for (const gp_Vec& along : {corner.before, corner.after}) {
            gp_Trsf square;
            square.SetDisplacement(uprightAt(m_start.point, m_start.after), uprightAt(corner.point, along));
            const gp_Trsf rigid = square * own;
            gp_GTrsf side(rigid.VectorialPart(), rigid.TranslationPart());
            side.PreMultiply(mitreAt(corner, along));
            matrix += side.VectorialPart() * 0.5;
            shift += side.TranslationPart() * 0.5;
        }
        const double growth = growthAt(corner);
        return gp_GTrsf(matrix * growth, corner.point.XYZ() * (1 - growth) + shift * growth);
    }

    // Half way between both sides a section is smaller than either, and again half way to the next corner. So
    // much larger, the whole has its volume.
    double growthAt(const Course& corner) const
    {
        const auto upAt = [&](const gp_Vec& along) {
            return gp_Vec(uprightAt(corner.point, along).XDirection());
        };
        const gp_Vec up = gp_Quaternion(corner.before, corner.after).Multiply(upAt(corner.before));
        const double share = (1 + up.Dot(upAt(corner.after))) / 2; // the squared cosine of half their angle
        return std::sqrt(3 / (share * (1 + 2 * share)));
    }

    gp_Ax3 levelAt(double place, const gp_Vec& along) const
    {
        return gp_Ax3(m_path.Value(place), gp_Dir(along), gp_Dir(m_sides->at(place, along)));
    }

    const BRepAdaptor_CompCurve& m_path;
    const SweepWishes& m_wishes;
    const Course m_start;
    gp_Pnt m_point;
    gp_Vec m_along;
    const std::optional<gp_Dir> m_up;
    const std::optional<LevelSides> m_sides;
    const bool m_banks, m_runsInChords;
    const RingJoint m_joint;
    gp_Trsf m_frame; // from the first section to the one before
    double m_width = 0, m_turn = 0, m_place = m_path.FirstParameter(), m_length = 0;
};

bool haveSameForm(const Spline& a, const Spline& b)
{
    constexpr double near = 1e-6;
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
    constexpr double share = 0.25;
    return line->Value(std::lerp(line->FirstParameter(), line->LastParameter(), share));
}

// Those of an offset begin anywhere. None: they have other forms.
std::optional<std::vector<Spline>> facing(const std::vector<Spline>& given, const std::vector<Spline>& before)
{
    if (given.size() != before.size())
        return {};
    std::vector<Spline> lines = given, nearest;
    double least = INFINITY;
    for (const bool isReversed : {false, true}) {
        if (isReversed) {
            std::ranges::reverse(lines);
            for (Spline& line : lines) {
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
    return std::ranges::equal(nearest, before, haveSameForm) ? std::optional(nearest) : std::nullopt;
}

// Sections at their stations, and the skins between them.
class Skins
{
public:
    explicit Skins(const TopoDS_Wire& section) : m_section(section), m_lines(linesOf(section, Arcs::Exact)) {}

    TopoDS_Wire wireAt(const Station& station) const
    {
        return TopoDS::Wire(
            BRepBuilderAPI_GTransform(narrowed(m_section, station.inwards), station.place, true).Shape());
    }

    void add(const std::vector<Station>& stations, const std::vector<double>& places, bool isRing)
    {
        std::vector<std::vector<Spline>> rows(m_lines.size());
        for (const Station& station : stations) {
            const auto own =
                station.inwards == 0
                    ? std::optional(m_lines)
                    : facing(linesOf(narrowed(m_section, station.inwards), Arcs::Exact), m_lines);
            if (!own)
                return addThroughWires(stations);
            for (std::size_t i = 0; i < rows.size(); ++i)
                rows[i].push_back(moved((*own)[i], station.place));
        }
        BRepBuilderAPI_MakeWire first, last;
        for (const std::vector<Spline>& row : rows) {
            const Handle(Geom_BSplineSurface) patch = patchThrough(row, places, isRing);
            m_faces.push_back(BRepBuilderAPI_MakeFace(patch, 1e-6).Face());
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
    TopoDS_Wire m_start, m_end; // as the faces have them
};

bool liesOn(const TopoDS_Wire& wire, const TopoDS_Wire& other)
{
    constexpr int places = 5;
    const double near = 1e-6;
    for (const Spline& line : linesOf(wire, Arcs::Exact))
        for (int i = 0; i <= places; ++i) {
            const gp_Pnt place =
                line->Value(std::lerp(line->FirstParameter(), line->LastParameter(), double(i) / places));
            if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), other).Value() > near)
                return false;
        }
    return true;
}

// From corner to corner, or a part of it.
struct Stretch {
    std::vector<double> places; // along the path
    bool leavesCorner = false, meetsCorner = false;
    std::vector<Station> stations = {};
};
using Stretches = std::vector<Stretch>;

// A skin that goes on smoothly over a joint swings on both sides of it: by less than is seen where its
// sections stand close to each other.
struct Pace {
    double step, bend; // from section to section; by the length
};
void standCloserAt(double joint, const Pace& before, const Pace& after, std::vector<double>& places)
{
    constexpr double unseen = 0.02;
    const double least = std::min(before.step, after.step), closest = least / 4;
    if (std::fabs(before.bend - after.bend) * least < unseen)
        return;
    for (const auto& [step, side] : {std::pair(before.step, -1), {after.step, 1}})
        for (double away = closest; away * 1.5 < step; away *= 2)
            places.push_back(joint + side * away);
    std::ranges::sort(places);
}

// Places in a piece of the path, both ends among them: they stand closer where the section turns faster, such
// as in the wreath of a long handrail.
std::vector<double> placesBetween(double from, double to, int count, double length, TurningSections sections)
{
    constexpr int samplesOfEach = 4;
    constexpr double perLength = 12, perTurn = 3 / (std::numbers::pi / 4);
    const int samples = count < 3 ? 1 : samplesOfEach * count;
    std::vector<double> weights{0};
    sections.at(from);
    gp_Quaternion before = sections.orientation();
    for (int i = 1; i <= samples; ++i) {
        sections.at(std::lerp(from, to, double(i) / samples));
        const gp_Quaternion now = sections.orientation();
        const double turn = 2 * std::acos(std::min(1., std::fabs(before.Dot(now))));
        weights.push_back(weights.back() + perLength * (to - from) / samples / length + perTurn * turn);
        before = now;
    }
    std::vector<double> places{from};
    for (int part = 1; part < count; ++part) {
        const double weight = weights.back() * part / count;
        const auto above = std::ranges::upper_bound(weights, weight);
        const double low = *(above - 1), high = *above, whole = double(above - 1 - weights.begin());
        places.push_back(std::lerp(from, to, (whole + (weight - low) / (high - low)) / samples));
    }
    places.push_back(to);
    return places;
}

constexpr double unseenShare = 0.01; // of the width

// A smooth skin swings where sections that stand far apart meet others that stand close, as in a spline that
// runs straight for long before it bends.
void standWhereSkinLeaves(const BRepAdaptor_CompCurve& path, double near, std::vector<double>& places)
{
    constexpr std::size_t most = 400;
    for (std::vector<double> more{0}; !more.empty() && places.size() < most;) {
        more.clear();
        std::vector<gp_Pnt> points;
        for (const double place : places)
            points.push_back(path.Value(place));
        const Spline line = interpolated(points, places);
        for (std::size_t i = 1; i < places.size(); ++i)
            if (const double middle = std::midpoint(places[i - 1], places[i]);
                line->Value(middle).Distance(path.Value(middle)) > near)
                more.push_back(middle);
        places.insert(places.end(), more.begin(), more.end());
        std::ranges::sort(places);
    }
}

// A road that turns by less than 6 degrees at each point goes on smoothly: its sides can be moved and
// hollowed then. Others run from corner to corner.
Stretches alongChords(const BRepAdaptor_CompCurve& path, const TurningSections& sections, double twist)
{
    constexpr double smooth = 0.1, eighth = std::numbers::pi / 4;
    const double length = path.LastParameter() - path.FirstParameter();
    const std::vector<double> joints = jointsOf(path);
    Stretches all;
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const int count = 1 + static_cast<int>(twist * (joints[i] - joints[i - 1]) / length / eighth * 3);
        all.push_back({placesBetween(joints[i - 1], joints[i], count, length, sections)});
    }
    if (std::ranges::any_of(joints, [&](double joint) { return sections.courseAt(joint).bend() > smooth; }))
        return all;
    Stretch whole{joints};
    for (const Stretch& each : all)
        whole.places.insert(whole.places.end(), each.places.begin() + 1, each.places.end() - 1);
    std::ranges::sort(whole.places);
    standWhereSkinLeaves(path, unseenShare * sections.width(), whole.places);
    return {whole};
}

Stretches stretchesOf(const BRepAdaptor_CompCurve& path, const TurningSections& sections, double twist)
{
    constexpr double eighth = std::numbers::pi / 4, unbent = 0.02;
    const double length = path.LastParameter() - path.FirstParameter();
    const std::vector<double> joints = jointsOf(path);
    Stretches all;
    if (sections.runsInChords())
        return alongChords(path, sections, twist);
    Pace last{};
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double before = joints[i - 1], end = joints[i],
                     from = before + sections.reachAt(sections.courseAt(before)),
                     to = end - sections.reachAt(sections.courseAt(end));
        if (from >= to)
            throw Refusal(Zorv::eBlendTooLarge);
        const bool begins = i == 1 || Course(path, before).bend() > 0;
        if (begins)
            all.push_back({{before}, from > before});
        Stretch& stretch = all.back();
        stretch.meetsCorner = to < end;
        const double share = (to - from) / length, bend = turnBetween(path, before, end);
        const int least = bend > unbent || joints.size() == 2 || from > before || to < end ? 3 : 1,
                  count = std::max(static_cast<int>(12 * share) +
                                       static_cast<int>((twist * share + bend) / eighth * 3),
                                   least);
        const std::vector<double> within = placesBetween(from, to, count, length, sections);
        stretch.places.insert(stretch.places.end(), within.begin() + (from > before ? 0 : 1),
                              within.end() - (stretch.meetsCorner ? 0 : 1));
        stretch.places.push_back(end);
        const Pace pace{(to - from) / count, bend / (end - before)};
        if (!begins)
            standCloserAt(before, last, pace, stretch.places);
        last = pace;
    }
    for (Stretch& each : all)
        if (!each.leavesCorner && !each.meetsCorner && sections.width() > 0)
            standWhereSkinLeaves(path, unseenShare * sections.width(), each.places);
    return all;
}

void setStations(Stretches& stretches, TurningSections sections)
{
    Station last = sections.start();
    for (Stretch& each : stretches) {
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
        for (double& place : places)
            place = (place - start) / length;
        skins.add(part(stretch.stations), places, isRing);
    };
    const std::size_t count = stretch.places.size(), first = stretch.leavesCorner ? 1 : 0,
                      last = stretch.meetsCorner ? count - 2 : count - 1;
    if (stretch.leavesCorner)
        add(0, 2);
    add(first, last + 1);
    if (stretch.meetsCorner)
        add(last, count);
}

enum class Ends { Open, Lids, Step, Meet, MeetSmoothly };
TopoDS_Shape sweptOver(const Stretches& stretches, const TopoDS_Wire& section, Ends ends, bool isSolid)
{
    Skins skins(section);
    for (const Stretch& each : stretches)
        addSkins(each, ends == Ends::MeetSmoothly, skins);
    if (ends == Ends::Lids)
        skins.close();
    if (ends == Ends::Step && !skins.closeBetweenEnds())
        return {};
    return sewn(skins.faces(), isSolid);
}
} // namespace

gp_Trsf wayBack(const BRepAdaptor_CompCurve& path, double place, bool banks)
{
    constexpr double widest = 1; // radians from step to step: beyond half a turn it would go the other way
    const SweepWishes plain{.banks = banks};
    TurningSections sections(path, TopoDS_Wire(), plain);
    double done = path.FirstParameter();
    for (const double joint : jointsOf(path)) {
        const double next = std::min(joint, place);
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
    return 1 + static_cast<int>(std::max(std::min(turn / fine, double(most)), turn / coarse));
}

bool turnsInsideOut(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double beside = 1e-5, straight = 1e-3, slightly = 1e-3;
    const gp_XYZ middle = path.Value(path.FirstParameter()).XYZ(),
                 normal = vectorOf(areaOf(BRepBuilderAPI_MakeFace(section, true).Face()).normal).XYZ();
    const auto movedBy = [](const gp_GTrsf& place, gp_XYZ point) {
        place.Transforms(point);
        return point;
    };
    const auto goesBack = [&](const Station& before, const Station& now) {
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
    if (isRing && !sections.runsInChords()) { // not flat, nor level: the section would come back turned
        TurningSections once = sections;
        for (const Stretch& each : stretches)
            for (const double place : each.places)
                once.at(place);
        sections.setTurn(-once.turnSinceStart());
    }
    setStations(stretches, sections);
    if (!isRing)
        return sweptOver(stretches, section, isSolid ? Ends::Lids : Ends::Open, isSolid);
    const Skins skins(section);
    const Station start = sections.start();
    if (const Station& end = stretches.back().stations.back(); skins.meet(start, end)) {
        stretches.back().stations.back() = start;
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
    const ShapeResult whole = combine(Combination::Unite, sweptOver(first, section, Ends::Lids, true),
                                      sweptOver(second, section, Ends::Lids, true));
    if (!whole.shape)
        throw Refusal(whole.status);
    return bodyOf(*whole.shape);
}
} // namespace zr::kernel
