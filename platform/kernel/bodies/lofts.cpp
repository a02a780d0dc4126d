// Each section is sampled between its corners. Lines across the sections join samples with the same number,
// and the skin goes through these lines; a patch from corner to corner, so that edges stay sharp.
#include "kernel/bodies/lofts.h"

#include <algorithm>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFill_CompatibleWires.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <cmath>
#include <optional>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopoDS.hxx>
#include <TopTools_SequenceOfShape.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/bent_space.h"
#include "kernel/bodies/facing_rings.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/edits/edits.h"
#include "kernel/forms/nearest_order.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/sheets/face_border.h"
#include "kernel/sheets/sheet_spans.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;
// Sections with as many patches get as many places, and so places of the same number can be
// joined.
constexpr int steps = 48; // of a patch along its section

struct Place {
    gp_Pnt point;
    gp_Vec along; // 1 long
};
using Places = std::vector<Place>;

// --- Sections ---

class Section
{
public:
    // The curve's parameter follows its length, so shares of the parameter are shares of the
    // length. The intervals are only candidates for corners, since their ends may differ in speed
    // and not in direction. An open line skips its first end, which breaks() adds; a ring tests
    // it, as it may begin at a corner. The length and closedness have to be set before, because
    // isCorner() reads them through at().
    explicit Section(const TopoDS_Wire& wire)
        : m_curve(wire, true), m_length(m_curve.LastParameter() - m_curve.FirstParameter()),
          m_isClosed(
              m_curve.Value(m_curve.FirstParameter()).Distance(m_curve.Value(m_curve.LastParameter())) <
              tolerance)
    {
        const int count = m_curve.NbIntervals(GeomAbs_C1);
        TColStd_Array1OfReal ends(1, count + 1);
        m_curve.Intervals(ends, GeomAbs_C1);
        for (int i = m_isClosed ? 1 : 2; i <= count; ++i)
            if (const double share = (ends(i) - ends(1)) / m_length; isCorner(share))
                m_corners.push_back(share);
    }

    bool isClosed() const { return m_isClosed; }
    bool isSmoothRing() const { return m_isClosed && m_corners.empty(); }

    // Where its patches begin, and behind them where the last one ends. Shares of its length.
    std::vector<double> breaks() const
    {
        std::vector<double> breaks = m_corners;
        if (!m_isClosed) {
            breaks.insert(breaks.begin(), 0);
            breaks.push_back(1);
        } else {
            // A ring is closed by its first corner one turn later: corners at 0.1 and 0.6 give
            // 0.1, 0.6, 1.1. Without corners this leaves a single 1, before which the 0 is then
            // put, so a smooth ring is one patch from 0 to 1.
            breaks.push_back(breaks.empty() ? 0 : breaks.front());
            breaks.back() += 1;
            if (breaks.size() == 1)
                breaks.insert(breaks.begin(), 0);
        }
        return breaks;
    }

    Place at(double share) const
    {
        // Shares beyond 1 go on round a ring, so 1.1 is 0.1, and 1 is its beginning again. An open
        // line stops at its ends.
        const double turns = m_isClosed ? share - std::floor(share) : std::clamp(share, 0., 1.);
        Place place;
        m_curve.D1(m_curve.FirstParameter() + turns * m_length, place.point, place.along);
        // Where the curve stands still there is no direction, and dividing by that length would
        // fail.
        if (place.along.Magnitude() > 1e-12)
            place.along.Normalize();
        return place;
    }

private:
    bool isCorner(double share) const
    {
        constexpr double beside = 1e-6, bend = 0.01;
        const double before = share - beside, after = share + beside;
        // The directions a millionth of the length before and behind are compared, and more than
        // 0.01 radians, about 0.6 degrees, is a corner. Before the start of a ring means near its
        // end.
        return at(before < 0 ? before + 1 : before).along.Angle(at(after).along) > bend;
    }

    BRepAdaptor_CompCurve m_curve;
    double m_length;
    bool m_isClosed;
    std::vector<double> m_corners;
};

// All patches one behind the other; neighbours share a place, and a ring ends where it begins.
Places sampled(const Section& section, const std::vector<double>& breaks)
{
    // Four patches give 4 * 48 + 1 = 193 places. Place number n * 48 is always a break, which the
    // turning of rings and the cutting into patches rely on.
    Places places{section.at(breaks.front())};
    for (std::size_t patch = 1; patch < breaks.size(); ++patch)
        for (int i = 1; i <= steps; ++i)
            places.push_back(section.at(breaks[patch - 1] + (breaks[patch] - breaks[patch - 1]) * i / steps));
    return places;
}

// The directions are turned as well, or they would point against the new order. A ring still
// begins and ends at the same place.
Places reversed(Places section)
{
    std::ranges::reverse(section);
    for (Place& place : section)
        place.along.Reverse();
    return section;
}

// The mean of the places and not of the area. Patches have equally many places however long they
// are, so short ones weigh more, and the start of a ring counts twice.
gp_Pnt middleOf(const Places& section)
{
    gp_XYZ sum(0, 0, 0);
    for (const Place& place : section)
        sum += place.point.XYZ();
    return gp_Pnt(sum / static_cast<double>(section.size()));
}

// Of a flat section its normal, else null. It has the length of the area.
gp_Vec areaVector(const Places& section)
{
    gp_Vec area;
    // Adds up the triangles from the first place to each pair of neighbours. An open section is
    // thereby closed by its chord, and a straight one gives null, which callers test for.
    for (std::size_t i = 2; i < section.size(); ++i)
        area += gp_Vec(section[0].point, section[i - 1].point)
                    .Crossed(gp_Vec(section[0].point, section[i].point)) /
                2;
    return area;
}

// Above 0: it runs counter-clockwise, seen from where the sections lead to. 0: nobody can tell.
int senseOf(const std::vector<Places>& sections, std::size_t number)
{
    constexpr double clear = 0.1;
    const std::size_t last = sections.size() - 1;
    const gp_Vec area = areaVector(sections[number]), way(middleOf(sections[number == 0 ? 0 : number - 1]),
                                                          middleOf(sections[std::min(number + 1, last)]));
    const double along = area.Dot(way);
    // Less than 0.1 of the full product means that the way lies within about 6 degrees of the
    // section's plane, where the sign would hang on small differences.
    return std::fabs(along) < clear * area.Magnitude() * way.Magnitude() ? 0 : along > 0 ? 1 : -1;
}

// Closed sections run round the same way, or the skin would cross itself; others as they are nearest.
std::vector<Places> alignedSections(std::vector<TopoDS_Wire> wires)
{
    // Has to come before the sections are made, so that these are read from the wires as it leaves
    // them.
    const bool beginAlike = makeFacing(wires);
    std::vector<Section> sections;
    for (const TopoDS_Wire& wire : wires)
        sections.emplace_back(wire);
    const auto cornered =
        std::ranges::find_if(sections, [](const Section& each) { return !each.isSmoothRing(); });
    // The first section with corners, or an open one, sets the breaks for smooth rings: a circle
    // beside a square with corners at 0, 0.25, 0.5 and 0.75 is cut there too. Without such a
    // section each ring is one patch.
    const std::vector<double> usual = (cornered == sections.end() ? sections.front() : *cornered).breaks();
    std::vector<Places> all;
    for (const Section& section : sections) {
        const std::vector<double> breaks = section.isSmoothRing() ? usual : section.breaks();
        // Only the number of breaks has to agree, not their shares. Open and closed sections can't
        // be mixed.
        if (breaks.size() != usual.size() || section.isClosed() != sections.front().isClosed())
            throw Standard_DomainError("the sections have different corners");
        all.push_back(sampled(section, breaks));
    }
    if (beginAlike)
        return all;
    // Senses are taken relative to the first section: 1 runs as it does, -1 against it, 0 is
    // undecided. If the first is open or undecided, so are the others.
    const int first = sections.front().isClosed() ? senseOf(all, 0) : 0;
    std::vector<int> senses;
    for (std::size_t i = 0; i < all.size(); ++i)
        senses.push_back(first == 0 ? 0 : first * senseOf(all, i));
    for (std::size_t i = 1; i < all.size(); ++i) {
        // With a known sense both candidates are the same, which leaves only the place of
        // beginning to choose. Without one both directions are offered. Each section is compared
        // with its neighbour as already turned, so the order of this loop matters.
        const Places there = all[i], back = reversed(there);
        const int step = sections[i].isSmoothRing() ? 1 : steps; // others turn from corner to corner
        all[i] = facing(all[i - 1], senses[i] < 0 ? back : there, senses[i] > 0 ? there : back,
                        sections[i].isClosed(), step);
    }
    return all;
}

// --- Directions in which the skin leaves its sections ---

// What lies beside a section that is an edge.
class FacesBeside
{
public:
    // Pairs each edge with the face beside it in its body, from which the skin is to go on.
    explicit FacesBeside(const BlendEnd& end) : m_smoothness(end.smoothness), m_bulge(end.bulge)
    {
        for (const EdgeOfShape& each : end.edges) {
            const TopoDS_Edge edge = edgeAt(*each.shape, each.edge);
            m_borders.emplace_back(edge, faceBeside(bodyOf(*each.shape), edge));
        }
    }

    bool leadsOn() const { return !m_borders.empty() && m_smoothness != Smoothness::Touches; }
    bool bendsOn() const { return leadsOn() && m_smoothness == Smoothness::Curved; }

    struct Way {
        gp_Vec speed, bend;
    };
    // Asks the border nearest to the point. Needs at least one border, so leadsOn() must hold. A
    // bulge of 0.5 makes the speed just the length of the way.
    Way at(const gp_Pnt& point, double length) const
    {
        double least = RealLast();
        FaceBorder::Place nearest;
        for (const FaceBorder& border : m_borders) {
            const FaceBorder::Foot foot = border.footOf(point);
            if (foot.distance >= least)
                continue;
            least = foot.distance;
            nearest = border.at(foot.share);
        }
        const double speed = 2 * m_bulge * length;
        // The bend is a second derivative, which grows with the square of the speed at which a
        // curve is run through.
        return {nearest.outwards * speed, nearest.bend * (speed * speed)};
    }

private:
    std::vector<FaceBorder> m_borders;
    const Smoothness m_smoothness;
    const double m_bulge;
};

// Tells the direction and speed with which the lines leave the sections. It keeps references to
// the sections and wishes, so both have to outlive it.
class Directions
{
public:
    Directions(const std::vector<Places>& sections, const LoftWishes& wishes)
        : m_sections(sections), m_wishes(wishes), m_start(wishes.start), m_end(wishes.end)
    {
        // The way from middle to middle is the measure of all speeds, since the parameter runs
        // from 0 to 1 over the whole of it.
        for (std::size_t i = 1; i < sections.size(); ++i)
            m_length += middleOf(sections[i - 1]).Distance(middleOf(sections[i]));
    }

    bool isGiven(std::size_t section) const
    {
        // A tip decides alone, whatever the normals say; then come faces that are led on, and last
        // the wish for normals.
        if (const BlendEnd* const tip = tipAt(section))
            return tip->smoothness != Smoothness::Touches;
        const bool isFirst = section == 0, isLast = section == m_sections.size() - 1;
        if ((isFirst && m_start.leadsOn()) || (isLast && m_end.leadsOn()))
            return true;
        switch (m_wishes.normals) {
        case LoftWishes::AtStart: return isFirst;
        case LoftWishes::AtEnd: return isLast;
        case LoftWishes::AtEnds:
        case LoftWishes::Draft: return isFirst || isLast;
        case LoftWishes::AtAll: return true;
        default: return false;
        }
    }

    gp_Vec at(std::size_t section, std::size_t place) const
    {
        // Follows the order of isGiven() and is meant for sections where that holds: there would
        // be no sensible answer for others.
        if (const BlendEnd* const tip = tipAt(section))
            return outOfTip(*tip, section, place);
        const gp_Pnt& point = m_sections[section][place].point;
        if (section == 0 && m_start.leadsOn())
            return m_start.at(point, m_length).speed;
        // The face's direction leads away from it, back into the skin, while the line arrives
        // here; hence the minus.
        if (section == m_sections.size() - 1 && m_end.leadsOn())
            return -m_end.at(point, m_length).speed;
        const gp_Vec onwards = onwardsAt(section, place);
        if (m_wishes.normals != LoftWishes::Draft)
            return onwards * m_length;
        const bool isStart = section == 0;
        const double angle = isStart ? m_wishes.startAngle : m_wishes.endAngle;
        const gp_Vec spreads = outwardsAt(section, place) * (isStart ? 1 : -1); // behind the end it comes in
        // An angle of 90 degrees leads straight onwards, as sin is 1 and cos 0; an angle of 0
        // leads flat outwards in the section's plane. In between, both parts mix, and the
        // magnitude scales the whole.
        return (onwards * std::sin(angle) + spreads * std::cos(angle)) *
               (m_length * (isStart ? m_wishes.startMagnitude : m_wishes.endMagnitude));
    }

    // A place just behind the first section, or before the last one, through which the skin bends as the face
    // there does.
    static constexpr double little = 0.02; // of the whole way
    bool bendsAt(bool isStart) const { return (isStart ? m_start : m_end).bendsOn(); }
    gp_Pnt bentAt(bool isStart, std::size_t place) const
    {
        const gp_Pnt& point = (isStart ? m_sections.front() : m_sections.back())[place].point;
        const FacesBeside::Way way = (isStart ? m_start : m_end).at(point, m_length);
        // The start of a Taylor series at 0.02: 0.02 of the speed and 0.0002 of the bend. At the
        // end the speed isn't turned as in at(), because the place lies back from the end.
        return point.Translated(way.speed * little + way.bend * (little * little / 2));
    }

private:
    // Null: it is a line.
    const BlendEnd* tipAt(std::size_t section) const
    {
        // Counts on the tips having been added as first and last section before.
        return section == 0 && m_wishes.startTip                     ? &m_wishes.start
               : section + 1 == m_sections.size() && m_wishes.endTip ? &m_wishes.end
                                                                     : nullptr;
    }

    // Square to the way to the next section, so that no point is left. A usual bulge makes nearly an ellipse.
    gp_Vec outOfTip(const BlendEnd& tip, std::size_t section, std::size_t place) const
    {
        const Places& next = m_sections[section == 0 ? 1 : section - 1];
        const bool isRing = next.front().point.Distance(next.back().point) < tolerance;
        // A ring's last place is its first again and would pull the middle towards it.
        const gp_Pnt middle = middleOf({next.begin(), next.end() - (isRing ? 1 : 0)}); // each place once
        const gp_Vec way(m_sections[section][place].point, middle);
        gp_Vec aside(middle, next[place].point);
        aside -= way * (aside.Dot(way) / way.SquareMagnitude());
        // With one section beside the tip the length is about that of the way, and a bulge of 0.5
        // gives a factor of pi / 2 = 1.571 times the radius. That is the speed with which a
        // quarter ellipse, run through as a sine, leaves its tip.
        const double speed = M_PI * tip.bulge * m_length / way.Magnitude();
        return aside * (section == 0 ? speed : -speed);
    }

    // From the section before to the one behind; at the first and last the section itself stands
    // in for the neighbour that it lacks.
    gp_Vec wayAt(std::size_t section) const
    {
        const std::size_t last = m_sections.size() - 1;
        return {middleOf(m_sections[section == 0 ? 0 : section - 1]),
                middleOf(m_sections[std::min(section + 1, last)])};
    }

    // Square to the section. A straight one has many normals: that which leads to the next.
    gp_Vec onwardsAt(std::size_t section, std::size_t place) const
    {
        const gp_Vec way = wayAt(section), along = m_sections[section][place].along;
        gp_Vec normal = areaVector(m_sections[section]);
        if (normal.Magnitude() < tolerance)
            normal = way - along * way.Dot(along);
        if (normal.Magnitude() < tolerance)
            throw Standard_DomainError("the sections lie in each other's direction");
        normal.Normalize();
        return normal.Dot(way) < 0 ? normal.Reversed() : normal;
    }

    gp_Vec outwardsAt(std::size_t section, std::size_t place) const
    {
        gp_Vec normal = areaVector(m_sections[section]);
        if (normal.Magnitude() < tolerance)
            normal = onwardsAt(section, place);
        // The area's normal turns over with the sense of the section, so this points outwards for
        // either sense: at (1,0) of a counter-clockwise circle Y x Z is X. It mustn't be replaced
        // by onwardsAt(), which doesn't follow the sense.
        return m_sections[section][place].along.Crossed(normal.Normalized());
    }

    const std::vector<Places>& m_sections;
    const LoftWishes& m_wishes;
    const FacesBeside m_start, m_end;
    double m_length = 0;
};

// --- Lines across the sections ---

std::vector<double> parametersOf(const std::vector<Places>& sections)
{
    std::vector<double> parameters{0};
    for (std::size_t i = 1; i < sections.size(); ++i)
        parameters.push_back(
            parameters.back() +
            std::max(gapBetween(sections[i - 1], sections[i]) / double(sections[i].size()), tolerance));
    const double length = parameters.back();
    for (double& parameter : parameters)
        parameter /= length;
    return parameters;
}

// Makes one line for each place number, through that place of every section. The parameters are a
// copy because the bent places add theirs.
std::vector<Spline> linesAcross(const std::vector<Places>& sections, const LoftWishes& wishes,
                                std::vector<double> parameters)
{
    const Directions directions(sections, wishes);
    // Points, tangents and parameters have to stay equally many and in the same order, so each
    // bent place goes into all three: behind the first, and before the last.
    const bool bendsAtStart = directions.bendsAt(true), bendsAtEnd = directions.bendsAt(false);
    if (bendsAtStart)
        parameters.insert(parameters.begin() + 1, Directions::little);
    if (bendsAtEnd)
        parameters.insert(parameters.end() - 1, 1 - Directions::little);
    std::vector<Spline> lines;
    for (std::size_t place = 0; place < sections.front().size(); ++place) {
        std::vector<gp_Pnt> points;
        std::vector<Tangent> tangents;
        for (std::size_t section = 0; section < sections.size(); ++section) {
            points.push_back(sections[section][place].point);
            tangents.push_back(directions.isGiven(section) ? Tangent{directions.at(section, place), true}
                                                           : Tangent{gp_Vec(1, 0, 0)});
        }
        if (bendsAtStart) {
            points.insert(points.begin() + 1, directions.bentAt(true, place));
            tangents.insert(tangents.begin() + 1, Tangent{gp_Vec(1, 0, 0)});
        }
        if (bendsAtEnd) {
            points.insert(points.end() - 1, directions.bentAt(false, place));
            tangents.insert(tangents.end() - 1, Tangent{gp_Vec(1, 0, 0)});
        }
        // A closed loft takes no tangents, as its lines have no ends from which they could lead.
        lines.push_back(wishes.isClosed ? ringThrough(points, parameters)
                                        : interpolated(points, parameters, tangents));
    }
    return lines;
}

// --- Guides ---

// How a guide leaves the shortest line through the places where it meets the sections.
class Guide
{
public:
    Guide(const Curves& line, const std::vector<Places>& sections, const std::vector<TopoDS_Wire>& wires)
        : m_curve(wireOf(line), true), m_nodes(parametersOf(sections))
    {
        constexpr double farthest = 1e-3;
        std::vector<gp_Pnt> met;
        for (const TopoDS_Wire& wire : wires) {
            // The guide is the second shape, so the second point of the pair lies on it, even if
            // it passes the section by up to 0.001.
            const BRepExtrema_DistShapeShape gap(wire, wireOf(line));
            if (!gap.IsDone() || gap.Value() > farthest)
                throw Standard_DomainError("a guide misses a section");
            met.push_back(gap.PointOnShape2(1));
            m_meetings.push_back(lengthAt(met.back()));
        }
        // A line through the meeting places alone, with the parameters of the sections. What the
        // guide departs from it is what the skin is moved by.
        m_usual = interpolated(met, m_nodes);
        const auto near = std::ranges::min_element(
            sections.front(), {}, [&](const Place& place) { return place.point.Distance(met.front()); });
        // Number 48 of 193 places is 48 / 192 = 0.25, the same measure by which followGuides()
        // numbers its lines.
        m_place = static_cast<double>(near - sections.front().begin()) /
                  static_cast<double>(sections.front().size() - 1);
    }

    double place() const { return m_place; } // along the first section, from 0 to 1

    // Between two sections the guide is run through evenly by its length. At the sections both
    // lines are at the meeting place, but for the coarseness of lengthAt(), so the sections stay
    // where they are.
    gp_Vec offsetAt(double parameter) const
    {
        std::size_t span = 0;
        // Stops at the last span, so a parameter of 1 doesn't run past the end.
        while (span + 2 < m_nodes.size() && parameter > m_nodes[span + 1])
            ++span;
        const double share = (parameter - m_nodes[span]) / (m_nodes[span + 1] - m_nodes[span]);
        const double at = m_meetings[span] + (m_meetings[span + 1] - m_meetings[span]) * share;
        return {m_usual->Value(parameter), m_curve.Value(at)};
    }

private:
    // Tries 2001 places, so the result is exact to 1/4000 of the guide's length. Of places equally
    // near the first is taken.
    double lengthAt(const gp_Pnt& point) const
    {
        constexpr int tries = 2000;
        const double first = m_curve.FirstParameter(), length = m_curve.LastParameter() - first;
        double nearest = first, least = INFINITY;
        for (int i = 0; i <= tries; ++i)
            if (const double gap = m_curve.Value(first + length * i / tries).Distance(point); gap < least) {
                least = gap;
                nearest = first + length * i / tries;
            }
        return nearest;
    }

    BRepAdaptor_CompCurve m_curve;
    std::vector<double> m_nodes, m_meetings;
    Spline m_usual;
    double m_place = 0;
};

double smoothStep(double share)
{
    return share * share * (3 - 2 * share);
}

// Between two guides the skin goes over from one to the other.
gp_Vec offsetBetween(const std::vector<Guide>& guides, double place, double parameter, bool isRing)
{
    const auto after =
        std::ranges::find_if(guides, [=](const Guide& guide) { return guide.place() >= place; });
    // Before the first guide or behind the last. On an open section the nearest guide then rules
    // alone; a single guide moves everything alike.
    const bool isOutside = after == guides.begin() || after == guides.end();
    if (guides.size() == 1 || (isOutside && !isRing))
        return (after == guides.end() ? guides.back() : *after).offsetAt(parameter);
    const Guide &next = after == guides.end() ? guides.front() : *after,
                &last = after == guides.begin() ? guides.back() : *std::prev(after);
    // On a ring the way from the last guide to the first leads over the beginning, so a turn is
    // added. With guides at 0.2 and 0.7 the span is 0.5. Place 0.9 lies 0.2 on that way, a share
    // of 0.4, and place 0.1 lies 0.1 - 0.7 + 1 = 0.4, a share of 0.8.
    const double span = next.place() - last.place() + (isOutside ? 1 : 0);
    const double way = place - last.place() + (after == guides.begin() ? 1 : 0);
    const double share = span > 0 ? smoothStep(std::clamp(way / span, 0., 1.)) : 0;
    return last.offsetAt(parameter) * (1 - share) + next.offsetAt(parameter) * share;
}

void followGuides(std::vector<Spline>& lines, std::vector<Guide> guides, bool isRing,
                  std::size_t sectionCount)
{
    // offsetBetween() looks for the first guide at or behind a place, which only works in this
    // order.
    std::ranges::sort(guides, {}, &Guide::place);
    const int count = static_cast<int>(sectionCount - 1) * steps;
    std::vector<double> parameters;
    for (int i = 0; i <= count; ++i)
        parameters.push_back(static_cast<double>(i) / count);
    for (std::size_t line = 0; line < lines.size(); ++line) {
        const double place = static_cast<double>(line) / static_cast<double>(lines.size() - 1);
        std::vector<gp_Pnt> points;
        for (const double parameter : parameters)
            points.push_back(
                lines[line]->Value(parameter).Translated(offsetBetween(guides, place, parameter, isRing)));
        // The moved places are joined anew, without the tangents that the line had before. Between
        // two sections these are 49 points.
        lines[line] = interpolated(points, parameters);
    }
}

// --- The skin ---

using Patch = Handle(Geom_BSplineSurface);

// The border is taken from the patches and not from the section, so that the lid meets the skin
// along the same curves. Along v the patches run from section to section, so the ends of v are the
// first and last one.
TopoDS_Face lidOf(const std::vector<Patch>& patches, bool isStart)
{
    BRepBuilderAPI_MakeWire border;
    for (const auto& patch : patches) {
        double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
        patch->Bounds(u1, u2, v1, v2);
        border.Add(BRepBuilderAPI_MakeEdge(patch->VIso(isStart ? v1 : v2)).Edge());
    }
    BRepBuilderAPI_MakeFace lid(border.Wire(), true);
    if (!lid.IsDone())
        throw Standard_DomainError("a section isn't flat");
    return lid.Face();
}

// Takes a count of at least 2, or it would divide by 0.
std::vector<double> evenPlaces(std::size_t count)
{
    std::vector<double> places;
    for (std::size_t i = 0; i < count; ++i)
        places.push_back(static_cast<double>(i) / static_cast<double>(count - 1));
    return places;
}

std::vector<Patch> patchesThrough(const std::vector<Spline>& lines, bool isSmoothRing)
{
    std::vector<Patch> patches;
    // Each patch takes 49 lines and the next begins with the last of them, so neighbours share
    // their border: 193 lines make four patches.
    for (std::size_t from = 0; from + steps < lines.size(); from += steps) {
        const auto begin = lines.begin() + static_cast<std::ptrdiff_t>(from);
        patches.push_back(patchThrough({begin, begin + steps + 1}, evenPlaces(steps + 1), isSmoothRing));
    }
    return patches;
}

std::vector<TopoDS_Shape> facesWith(const std::vector<Patch>& patches)
{
    std::vector<TopoDS_Shape> faces;
    for (const Patch& patch : patches)
        faces.push_back(BRepBuilderAPI_MakeFace(patch, tolerance).Face());
    return faces;
}

TopoDS_Shape closedWithLids(const std::vector<Patch>& patches, const LoftWishes& wishes, bool isSolid)
{
    std::vector<TopoDS_Shape> faces = facesWith(patches);
    // A skin that returns to its first section has no ends, and at a tip the patches have shrunk
    // to a point: neither leaves an opening for a lid.
    for (const bool isStart : {true, false})
        if (isSolid && !wishes.isClosed && !(isStart ? wishes.startTip : wishes.endTip))
            faces.push_back(lidOf(patches, isStart));
    return sewn(faces, isSolid);
}
} // namespace

bool needsOwnSkin(const LoftWishes& wishes)
{
    const auto leadsOn = [](const BlendEnd& end) {
        return !end.edges.empty() && end.smoothness != Smoothness::Touches;
    };
    const auto isRound = [](const std::optional<ZrGePoint3d>& tip, const BlendEnd& end) {
        return tip && end.smoothness != Smoothness::Touches;
    };
    // Guides need it even for a ruled loft. Apart from them a ruled loft is left to plainSkin(),
    // whatever else was wished.
    return !wishes.guides.empty() ||
           (!wishes.isRuled &&
            (wishes.normals != LoftWishes::Smooth || wishes.isClosed || leadsOn(wishes.start) ||
             leadsOn(wishes.end) || isRound(wishes.startTip, wishes.start) ||
             isRound(wishes.endTip, wishes.end)));
}

// Between them there is no room for a skin, and the kernel would crash.
static bool liesOn(const TopoDS_Wire& section, const TopoDS_Wire& other)
{
    constexpr int places = 7;
    const Section curve(section);
    // Tries eight places from end to end; a single one off the other section is enough to clear
    // it. It tells only that this section lies on the other, not the reverse: a short line lies on
    // a long one, so callers ask both ways.
    for (int i = 0; i <= places; ++i) {
        const TopoDS_Vertex place = BRepBuilderAPI_MakeVertex(curve.at(double(i) / places).point);
        if (BRepExtrema_DistShapeShape(place, other).Value() > tolerance)
            return false;
    }
    return true;
}

// A skin that leaves a section on the side from which it came lies over itself: they were selected in another
// order than they stand.
static void demandOneWay(const std::vector<TopoDS_Wire>& wires)
{
    constexpr double clear = 0.1;
    std::vector<Places> sections;
    for (const TopoDS_Wire& wire : wires) {
        const Section section(wire);
        sections.push_back(sampled(section, section.breaks()));
    }
    for (std::size_t i = 1; i + 1 < sections.size(); ++i) {
        const gp_Vec normal = areaVector(sections[i]),
                     before(middleOf(sections[i - 1]), middleOf(sections[i])),
                     after(middleOf(sections[i]), middleOf(sections[i + 1]));
        // For sections at heights 0, 10 and 5 the one at 10 is entered by 10 and left by -5, which
        // is refused. Only the product counts, so the sense of the normal doesn't matter. A
        // straight section has a null normal and passes, as does a way nearly within the section's
        // plane.
        const double in = before.Dot(normal), out = after.Dot(normal);
        if (in * out < 0 && std::fabs(in) > clear * before.Magnitude() * normal.Magnitude() &&
            std::fabs(out) > clear * after.Magnitude() * normal.Magnitude())
            throw Refusal(Zorv::eOutlineCrosses);
    }
}

// Corner to corner. With a tip among them the kernel would cut them at shares of their length.
static void makeCornersMeet(std::vector<TopoDS_Wire>& sections)
{
    // Nothing is to be matched for a single section, or if makeFacing() has already made them
    // begin alike.
    if (sections.size() < 2 || makeFacing(sections))
        return;
    TopTools_SequenceOfShape wires;
    for (const TopoDS_Wire& section : sections)
        wires.Append(section);
    BRepFill_CompatibleWires matched(wires);
    matched.Perform();
    if (!matched.IsDone())
        throw Standard_DomainError("the sections have different corners");
    std::ranges::transform(matched.Shape(), sections.begin(),
                           [](const TopoDS_Shape& wire) { return TopoDS::Wire(wire); });
}

// As a section that has shrunk to it.
static Places tipBeside(const ZrGePoint3d& tip, const Places& next)
{
    // Keeps the number of places, so that each line gets its own end there, though all these ends
    // are one point.
    Places places = next;
    for (Place& each : places)
        each.point = pointOf(tip);
    return places;
}

// Comes after the sections are aligned, as a point has neither a sense nor corners to compare.
static void addTips(std::vector<Places>& sections, const LoftWishes& wishes)
{
    if (wishes.startTip)
        sections.insert(sections.begin(), tipBeside(*wishes.startTip, sections.front()));
    if (wishes.endTip)
        sections.push_back(tipBeside(*wishes.endTip, sections.back()));
}

TopoDS_Shape plainSkin(std::vector<TopoDS_Wire> sections, const LoftWishes& wishes, bool isSolid)
{
    // Asked before anything is built, and both ways, as liesOn() looks from one side.
    for (std::size_t i = 1; i < sections.size(); ++i)
        if (liesOn(sections[i - 1], sections[i]) || liesOn(sections[i], sections[i - 1]))
            throw Standard_DomainError("two sections lie on each other");
    demandOneWay(sections);
    makeCornersMeet(sections);
    BRepOffsetAPI_ThruSections skin(isSolid, wishes.isRuled);
    // The sections were matched above, and the kernel's own matching would cut them again.
    skin.CheckCompatibility(false);
    skin.SetMaxDegree(3); // one curve through many sections would swing from end to end
    // The kernel takes the tips and sections in the order in which they are added, so the first
    // tip goes before the wires and the last behind them.
    if (wishes.startTip)
        skin.AddVertex(BRepBuilderAPI_MakeVertex(pointOf(*wishes.startTip)));
    for (const TopoDS_Wire& section : sections)
        skin.AddWire(section);
    if (wishes.endTip)
        skin.AddVertex(BRepBuilderAPI_MakeVertex(pointOf(*wishes.endTip)));
    skin.Build();
    if (!skin.IsDone())
        throw Standard_DomainError("no result");
    return skin.Shape();
}

TopoDS_Shape loftThrough(const std::vector<TopoDS_Wire>& wires, const LoftWishes& wishes, bool isSolid)
{
    if ((wishes.startTip || wishes.endTip) && (wishes.isClosed || !wishes.guides.empty()))
        throw Standard_DomainError("no such skin leads to a tip");
    if (wishes.isClosed && wires.size() < 3)
        throw Standard_DomainError("a ring needs three sections");
    // In a ring the way has to turn back, so there the sections may be left on the side from which
    // they came.
    if (!wishes.isClosed)
        demandOneWay(wires);
    std::vector<Places> sections = alignedSections(wires);
    const Section first(wires.front());
    const bool isSmoothRing =
        std::ranges::all_of(wires, [](const TopoDS_Wire& wire) { return Section(wire).isSmoothRing(); });
    // Made while there is still one section for each wire: a guide has a parameter and a meeting
    // place for each, and sections added below would part the two.
    std::vector<Guide> guides;
    for (const Curves& guide : wishes.guides)
        guides.emplace_back(guide, sections, wires);
    // The first section is repeated at the end, so that the lines lead back to it and the last gap
    // gets its share of the parameter.
    if (wishes.isClosed)
        sections.push_back(Places(sections.front()));
    addTips(sections, wishes);
    // The parameters are measured only now, with the repeated section and the tips among them,
    // since each section needs one.
    std::vector<Spline> lines = linesAcross(sections, wishes, parametersOf(sections));
    if (!guides.empty())
        followGuides(lines, std::move(guides), first.isClosed(), sections.size());
    return closedWithLids(patchesThrough(lines, isSmoothRing), wishes, isSolid);
}

TopoDS_Shape loftAlong(const BentSpace& space, const std::vector<TopoDS_Wire>& wires, bool isSolid)
{
    // The skin is made in straightened space, with plain wishes, and its lines are bent back
    // afterwards. The sections keep the places that the space gives them along the path rather
    // than those of parametersOf().
    const std::vector<Places> sections = alignedSections(space.straightened(wires));
    const bool isSmoothRing =
        std::ranges::all_of(wires, [](const TopoDS_Wire& wire) { return Section(wire).isSmoothRing(); });
    const std::vector<Spline> lines = linesAcross(sections, {}, space.sectionPlaces());
    std::vector<std::vector<Patch>> lengths; // from corner to corner of the path
    std::vector<TopoDS_Shape> faces;
    // Each round yields the lines for one length of the path, and so a row of patches of its own,
    // which keeps the path's corners sharp.
    for (const std::vector<Spline>& bent : space.bent(lines)) {
        lengths.push_back(patchesThrough(bent, isSmoothRing));
        std::ranges::copy(facesWith(lengths.back()), std::back_inserter(faces));
    }
    if (isSolid) {
        // The lids close the start of the first length and the end of the last; the borders
        // between lengths stay open to each other.
        faces.push_back(lidOf(lengths.front(), true));
        faces.push_back(lidOf(lengths.back(), false));
    }
    return sewn(faces, isSolid);
}
} // namespace zr::kernel
