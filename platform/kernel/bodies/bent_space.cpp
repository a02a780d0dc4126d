/*
 * Samples the path at stations, each with a rigid move from the straight room to that spot, and
 * carries wires and splines through these moves. The constructor walks the path once, in rising
 * order, because each station's axes are turned on from those of the one before. It opens a new
 * length at each corner and keeps the stations at the crossings apart, for straightened() and
 * sectionPlaces(). In bent() a line is sampled at the stations of each length, and near corners
 * its points are shifted along the path so that neighbouring lengths end in the same plane.
 */
#include "kernel/bodies/bent_space.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <BRepBuilderAPI_Transform.hxx>
#include <gp.hxx>
#include <gp_Ax3.hxx>
#include <Standard_DomainError.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

bool isAmong(const std::vector<double>& places, double place)
{
    return std::ranges::any_of(places, [=](double each) { return std::fabs(each - place) < near; });
}

double widthAbout(const gp_Pnt& middle, const TopoDS_Wire& section)
{
    // The last parameter itself is left out: on a closed section it would give the first point
    // again.
    constexpr int samples = 64;
    const BRepAdaptor_CompCurve line(section);
    double width = 0;
    for (int i = 0; i < samples; ++i)
        width = std::max(width, middle.Distance(line.Value(std::lerp(
                                    line.FirstParameter(), line.LastParameter(), double(i) / samples))));
    return width;
}

// Such as a road that is surveyed point by point: sides that ended there would miss the next ones.
bool turnsUnseen(const Course& joint)
{
    constexpr double smooth = 1e-5; // radians
    return joint.bend() == 0 && joint.before.Angle(joint.after) > smooth;
}

// Turns no more than the path does.
class Frame
{
public:
    explicit Frame(const Course& start) : m_axes(start.point, gp_Dir(start.after)) {}

    // Turns the axes by the smallest rotation that takes the old direction to the new one, so they
    // don't spin about the path. The result depends on all earlier calls, which must therefore
    // come in the order of the path.
    void follow(const gp_Pnt& point, const gp_Vec& along)
    {
        const gp_Vec before(m_axes.Direction()), axis = before.Crossed(along);
        // Directions that agree give no axis to turn about, and gp_Dir throws on a vector without
        // length.
        if (axis.Magnitude() > 1e-12)
            m_axes.Rotate(gp_Ax1(m_axes.Location(), gp_Dir(axis)), before.Angle(along));
        m_axes.SetLocation(point);
    }
    gp_Trsf bendAt(double height) const
    {
        gp_Trsf bend;
        // Takes the point at this height on the Z axis to the frame's place on the path, and Z to
        // its direction.
        bend.SetDisplacement(gp_Ax3(gp_Pnt(0, 0, height), gp::DZ(), gp::DX()),
                             gp_Ax3(m_axes.Location(), m_axes.Direction(), m_axes.XDirection()));
        return bend;
    }

private:
    gp_Ax3 m_axes;
};

// The last one is the end.
std::vector<double> placesBetween(const BRepAdaptor_CompCurve& path, double from, double to, int least)
{
    constexpr double mostTurn = std::numbers::pi / 48;
    // A turn of 1 radian asks for 15 chords, as 1 / (pi / 48) is 15.3. The start isn't among the
    // places, since the caller has a station there already.
    const int count = std::max(least, static_cast<int>(turnBetween(path, from, to) / mostTurn));
    std::vector<double> places;
    for (int i = 1; i < count; ++i)
        places.push_back(std::lerp(from, to, double(i) / count));
    places.push_back(to);
    return places;
}
} // namespace

BentSpace::Corner BentSpace::cornerAt(const Course& course, double width, double room)
{
    constexpr double usual = 2.1, least = 1.1; // the sides must still lead on where sections lean
    if (course.bend() == 0)
        return {};
    // How far a point at the full width must go to reach the halving plane: at a right angle, as
    // far as the width. A width of 2 then needs room for 2.2 and leans over 4.2 if there is so
    // much.
    const double lead = width * std::tan(course.bend() / 2);
    if (room < least * lead)
        throw Standard_DomainError("too near to a corner");
    const double reach = std::min(usual * lead, room);
    // With this power the lean grows at the corner by lead * power / reach = 1 / 1.1, about 0.91
    // for each unit of path. Below one, so points that stay behind still move forwards from
    // station to station.
    return {course.before.Normalized() + course.after.Normalized(), reach, reach / lead / least};
}

BentSpace::BentSpace(const BRepAdaptor_CompCurve& path, const std::vector<double>& crossings,
                     const std::vector<TopoDS_Wire>& sections)
{
    double width = 0;
    for (std::size_t i = 0; i < sections.size(); ++i)
        width = std::max(width, widthAbout(path.Value(crossings[i]), sections[i]));
    const std::vector<double> joints = jointsOf(path);
    std::vector<double> fixed = crossings;
    std::ranges::copy_if(joints, std::back_inserter(fixed), [&](double joint) {
        // Joints that all but coincide with a crossing are dropped, or a length of almost nothing
        // would lie between the two.
        return joint > crossings.front() && joint < crossings.back() && !isAmong(crossings, joint);
    });
    std::ranges::sort(fixed);
    // 4 fixed places give 12 chords to each stretch, 10 give 4, and from 24 on it is 2.
    const int few = std::clamp(static_cast<int>(48 / fixed.size()), 2, 12); // of many chords
    Frame frame(Course(path, fixed.front()));
    const auto add = [&](double place, const gp_Vec& along) {
        frame.follow(path.Value(place), along.Normalized());
        m_lengths.back().stations.push_back({place, frame.bendAt(place), along.Normalized()});
    };
    m_lengths.emplace_back();
    add(fixed.front(), Course(path, fixed.front()).after);
    m_sections.push_back(m_lengths.back().stations.back());
    for (std::size_t i = 1; i < fixed.size(); ++i) {
        const Course joint(path, fixed[i]);
        const bool goesOn = i + 1 < fixed.size() && turnsUnseen(joint);
        // At a slight turn the station faces halfway between both directions, and the length runs
        // on through it.
        for (const double place : placesBetween(path, fixed[i - 1], fixed[i], goesOn ? few : 12))
            add(place, place == fixed[i] && goesOn ? joint.before.Normalized() + joint.after.Normalized()
                                                   : Course(path, place).before);
        if (isAmong(crossings, fixed[i]))
            m_sections.push_back(m_lengths.back().stations.back());
        if (i + 1 == fixed.size() || !isAmong(joints, fixed[i]) || goesOn)
            continue;
        // Room ends at the next fixed place on either side, so the lean has faded to nothing where
        // a section is crossed.
        m_lengths.back().end = cornerAt(joint, width, fixed[i] - fixed[i - 1]);
        m_lengths.emplace_back().start = cornerAt(joint, width, fixed[i + 1] - fixed[i]);
        // The corner gets a second station at the same place, facing the way the path leaves it.
        add(fixed[i], joint.after);
    }
}

std::vector<TopoDS_Wire> BentSpace::straightened(const std::vector<TopoDS_Wire>& sections) const
{
    std::vector<TopoDS_Wire> all;
    // Sections pair with the crossings by index, so they must come in the order the constructor
    // had them.
    for (std::size_t i = 0; i < sections.size(); ++i)
        all.push_back(
            TopoDS::Wire(BRepBuilderAPI_Transform(sections[i], m_sections[i].bend.Inverted(), true).Shape()));
    return all;
}

std::vector<double> BentSpace::sectionPlaces() const
{
    std::vector<double> places;
    std::ranges::transform(m_sections, std::back_inserter(places), &Station::place);
    return places;
}

// How far a place goes ahead, or stays behind, so that the next length of the path can go on from there.
double BentSpace::leanAt(const gp_Pnt& straight, const Station& station, const Corner& corner,
                         const Station& there)
{
    const double share = corner.reach > 0 ? 1 - std::fabs(station.place - there.place) / corner.reach : 0;
    if (share <= 0)
        return 0;
    const gp_Vec aside = gp_Vec(straight.X(), straight.Y(), 0).Transformed(there.bend);
    // Solves (aside + ahead * along) . plane = 0. Where the path turns from X to Y, a point 2
    // towards Y gets -2 and stays behind.
    const double ahead = -aside.Dot(corner.plane) / there.along.Dot(corner.plane);
    // The bend has already carried the point's own height above its station, so that is taken off;
    // at the corner, where share is 1, it lands in the plane.
    return (ahead - (straight.Z() - station.place)) * std::pow(share, corner.power);
}

std::vector<std::vector<Spline>> BentSpace::bent(const std::vector<Spline>& lines) const
{
    std::vector<std::vector<Spline>> all;
    for (const Length& length : m_lengths) {
        std::vector<double> places;
        std::ranges::transform(length.stations, std::back_inserter(places), &Station::place);
        std::vector<Spline>& bent = all.emplace_back();
        for (const Spline& line : lines) {
            std::vector<gp_Pnt> points;
            for (const Station& station : length.stations) {
                const gp_Pnt straight = line->Value(station.place);
                const double lean = leanAt(straight, station, length.start, length.stations.front()) +
                                    leanAt(straight, station, length.end, length.stations.back());
                points.push_back(straight.Transformed(station.bend).Translated(station.along * lean));
            }
            bent.push_back(interpolated(points, places));
        }
    }
    return all;
}
} // namespace zr::kernel
