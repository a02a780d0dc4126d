#include "kernel/bodies/facing_rings.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BSplCLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <gp_Elips.hxx>
#include <gp_Quaternion.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/skins.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// The normal of a section, on the side to which the skin goes on, also round a bend.
gp_Vec leadingOn(const gp_Vec& before, const gp_Vec& way, const gp_Vec& normal)
{
    const double turn = way.Dot(normal) * way.Dot(before);
    const bool isBeside = std::abs(turn) < tolerance * way.SquareMagnitude();
    return (isBeside ? normal.Dot(before) : turn) < 0 ? -normal : normal;
}

// From the leader on to both ends, each as the one before it.
template <class Ring, class Facing>
void follow(std::vector<Ring>& rings, typename std::vector<Ring>::iterator leader, const Facing& facing)
{
    for (auto ring = leader; ring != rings.begin(); --ring)
        *std::prev(ring) = facing(*std::prev(ring), *ring);
    for (auto ring = leader; std::next(ring) != rings.end(); ++ring)
        *std::next(ring) = facing(*std::next(ring), *ring);
}

// --- Circles and ellipses ---

struct Ring {
    gp_Elips curve;
    double from = 0; // of a quarter turn: it begins on its shorter axis

    bool isRound() const { return curve.MajorRadius() - curve.MinorRadius() < tolerance; }
    gp_Dir start() const { return from == 0 ? curve.XAxis().Direction() : curve.YAxis().Direction(); }
    TopoDS_Wire wire() const
    {
        return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(curve, from, from + 2 * M_PI)).Wire();
    }
};

std::optional<Ring> ringOf(const TopoDS_Wire& wire)
{
    TopExp_Explorer edge(wire, TopAbs_EDGE);
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
    edge.Next();
    if (edge.More() || !curve.IsClosed())
        return {};
    if (curve.GetType() == GeomAbs_Circle)
        return Ring{gp_Elips(curve.Circle().Position(), curve.Circle().Radius(), curve.Circle().Radius())};
    return curve.GetType() == GeomAbs_Ellipse ? std::optional(Ring{curve.Ellipse()}) : std::nullopt;
}

// Beginning as the other one, and running the same way, also round a bend between them. It begins on the axis
// that leaves the least way between both: flat ones turn with the blade, but beside a tall one the skin would
// be wrung by a quarter turn.
Ring facing(const Ring& ring, const Ring& other)
{
    const gp_Elips &curve = ring.curve, &last = other.curve;
    const gp_Vec before(last.Axis().Direction()),
        upwards = leadingOn(before, gp_Vec(last.Location(), curve.Location()), curve.Axis().Direction());
    const gp_Dir along = gp_Quaternion(before, upwards).Multiply(gp_Vec(other.start()));
    const gp_Dir longer = curve.XAxis().Direction(), shorter = gp_Dir(upwards).Crossed(longer);
    const double major = curve.MajorRadius(), minor = curve.MinorRadius(),
                 first = other.from == 0 ? last.MajorRadius() : last.MinorRadius(),
                 second = other.from == 0 ? last.MinorRadius() : last.MajorRadius();
    const bool isAcross =
        !ring.isRound() && (first * minor + second * major) * std::abs(shorter.Dot(along)) >
                               (first * major + second * minor) * (std::abs(longer.Dot(along)) + tolerance);
    gp_Dir axis = ring.isRound() ? along : longer;
    if ((isAcross ? shorter : axis).Dot(along) < 0)
        axis.Reverse();
    return {{gp_Ax2(curve.Location(), upwards, axis), curve.MajorRadius(), curve.MinorRadius()},
            isAcross ? M_PI / 2 : 0};
}

bool makeRoundFacing(std::vector<TopoDS_Wire>& sections)
{
    std::vector<Ring> rings;
    for (const TopoDS_Wire& section : sections) {
        const std::optional<Ring> ring = ringOf(section);
        if (!ring)
            return false;
        rings.push_back(*ring);
    }
    // A circle may begin anywhere: an ellipse leads.
    const auto leader = std::ranges::find_if_not(rings, &Ring::isRound);
    follow(rings, leader == rings.end() ? rings.begin() : leader, facing);
    std::ranges::transform(rings, sections.begin(), &Ring::wire);
    return true;
}

// --- Splines ---

class SplineRing
{
public:
    explicit SplineRing(Spline curve, bool hasFirstPoint = true)
        : m_curve(std::move(curve)), m_hasFirstPoint(hasFirstPoint)
    {
        TColStd_Array1OfReal knots = m_curve->Knots();
        BSplCLib::Reparametrize(0, 1, knots);
        m_curve->SetKnots(knots);
        const std::vector<gp_Pnt> places = placesFrom(0);
        gp_XYZ sum(0, 0, 0);
        for (const gp_Pnt& place : places)
            sum += place.XYZ();
        m_middle = gp_Pnt(sum / count);
        for (std::size_t i = 0; i < places.size(); ++i)
            m_area +=
                gp_Vec(m_middle, places[i]).Crossed(gp_Vec(m_middle, places[(i + 1) % places.size()])) / 2;
    }

    // One of a single edge that closes and has an inside.
    static std::optional<SplineRing> of(const TopoDS_Wire& wire)
    {
        TopExp_Explorer each(wire, TopAbs_EDGE);
        const TopoDS_Edge edge = TopoDS::Edge(each.Current());
        each.Next();
        const BRepAdaptor_Curve form(edge);
        if (each.More() || !form.IsClosed())
            return {};
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
        SplineRing ring(
            GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last), Convert_QuasiAngular),
            form.GetType() != GeomAbs_Circle && form.GetType() != GeomAbs_Ellipse);
        if (ring.m_area.Magnitude() < tolerance)
            return {};
        return ring;
    }

    // Circles and ellipses begin on an axis, as nobody has asked for.
    bool hasFirstPoint() const { return m_hasFirstPoint; }

    // A sharp one can begin there alone.
    bool isSmooth() const
    {
        constexpr double bend = 0.01;
        gp_Pnt place;
        gp_Vec start, end;
        m_curve->D1(m_curve->FirstParameter(), place, start);
        m_curve->D1(m_curve->LastParameter(), place, end);
        return start.Magnitude() > tolerance && end.Magnitude() > tolerance && start.Angle(end) < bend;
    }

    // Nothing: it would have to begin elsewhere, and can't.
    std::optional<SplineRing> facing(const SplineRing& other) const
    {
        const gp_Vec before = other.m_area.Normalized(), normal = m_area.Normalized(),
                     upwards = leadingOn(before, gp_Vec(other.m_middle, m_middle), normal);
        if (upwards.Dot(normal) < 0)
            return reversed().facing(other);
        const gp_Quaternion turn(before, upwards);
        std::vector<gp_Vec> wanted;
        for (const gp_Pnt& place : other.placesFrom(0))
            wanted.push_back(turn.Multiply(gp_Vec(other.m_middle, place)));
        const FitFrom fitFrom = [&](double start) {
            return fitWith(wanted, upwards, placesFrom(start), m_middle);
        };
        const double start = startFor(fitFrom);
        if (start == 0)
            return *this;
        return isSmooth() ? std::optional(beginningAt(start)) : std::nullopt;
    }

    // With the knots of the other one, too.
    void learnKnots(const SplineRing& other)
    {
        constexpr double same = 1e-9;
        m_curve->IncreaseDegree(std::max(m_curve->Degree(), other.m_curve->Degree()));
        for (int i = 2; i < other.m_curve->NbKnots(); ++i)
            m_curve->InsertKnot(other.m_curve->Knot(i), other.m_curve->Multiplicity(i), same, false);
    }

    TopoDS_Wire wire() const { return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(m_curve)).Wire(); }

private:
    static constexpr int count = 48;

    // What is missing to the form of another section, from 0 on. The size doesn't matter.
    struct Fit {
        double misses = 0;
        double missesTurned = 0; // when it may turn round its middle until it fits best
    };
    using FitFrom = std::function<Fit(double start)>;

    static Fit fitWith(const std::vector<gp_Vec>& wanted, const gp_Vec& upwards,
                       const std::vector<gp_Pnt>& places, const gp_Pnt& middle)
    {
        double along = 0, across = 0, size = 0, wantedSize = 0;
        for (std::size_t i = 0; i < places.size(); ++i) {
            const gp_Vec place(middle, places[i]);
            along += wanted[i].Dot(place);
            across += wanted[i].Crossed(place).Dot(upwards);
            size += place.SquareMagnitude();
            wantedSize += wanted[i].SquareMagnitude();
        }
        const double whole = std::sqrt(size * wantedSize);
        return {1 - along / whole, 1 - std::hypot(along, across) / whole};
    }

    // The same point of the table may come first in one section and second in the next. One that is turned,
    // such as those of a twisted column, has the same form from its start on, and not from there.
    static bool beginsBeside(const Fit& asItIs, const Fit& there)
    {
        constexpr double clearly = 2, onlyTurned = 10, rounding = 1e-6;
        return clearly * there.misses + rounding < asItIs.misses &&
               there.misses < onlyTurned * asItIs.missesTurned + rounding;
    }

    // Where it had to begin. 0: it may stay as it is.
    double startFor(const FitFrom& fitFrom) const
    {
        const double nearest = nearestStart(fitFrom), knot = m_hasFirstPoint ? nearestKnot(fitFrom) : nearest;
        constexpr double asNear = 0.005; // then it is the other one's first point
        const double start = fitFrom(knot).misses < fitFrom(nearest).misses + asNear ? knot : nearest;
        // Sections of one table begin alike, though each has another form, or is turned as those of blades.
        constexpr double asGood = 0.9;
        const bool mayBeginAlike = 1 - fitFrom(0).misses > asGood * (1 - fitFrom(nearest).misses);
        const bool staysThere = !isSmooth() || knot == 0 || !beginsBeside(fitFrom(0), fitFrom(start));
        return mayBeginAlike && staysThere ? 0 : start;
    }

    double nearestKnot(const FitFrom& fitFrom) const
    {
        const TColStd_Array1OfReal& knots = m_curve->Knots();
        return *std::ranges::min_element(knots, {}, [&](double knot) { return fitFrom(knot).misses; });
    }

    static double nearestStart(const FitFrom& fitFrom)
    {
        double best = 0;
        const auto take = [&](double start) {
            if (fitFrom(start).misses < fitFrom(best).misses)
                best = start;
        };
        for (int i = 1; i < count; ++i)
            take(double(i) / count);
        for (double step = 0.5 / count; step > tolerance; step /= 2)
            for (const double start : {best - step, best + step})
                take(start);
        return best;
    }

    double parameterAt(double share) const { return share - std::floor(share); }

    std::vector<gp_Pnt> placesFrom(double start) const
    {
        std::vector<gp_Pnt> places;
        for (int i = 0; i < count; ++i)
            places.push_back(m_curve->Value(parameterAt(start + double(i) / count)));
        return places;
    }

    SplineRing reversed() const
    {
        const Spline curve = Spline::DownCast(m_curve->Copy());
        curve->Reverse();
        return SplineRing(curve, m_hasFirstPoint);
    }

    SplineRing beginningAt(double share) const
    {
        const Spline curve = Spline::DownCast(m_curve->Copy());
        curve->SetPeriodic();
        curve->SetOrigin(parameterAt(share), tolerance);
        curve->SetNotPeriodic();
        curve->Segment(curve->FirstParameter(), curve->LastParameter()); // it ends where its last knot is
        return SplineRing(curve);
    }

    Spline m_curve;
    bool m_hasFirstPoint;
    gp_Pnt m_middle;
    gp_Vec m_area; // its normal, as long as the area
};

bool makeSplinesFacing(std::vector<TopoDS_Wire>& sections)
{
    std::vector<std::optional<SplineRing>> rings;
    for (const TopoDS_Wire& section : sections)
        rings.push_back(SplineRing::of(section));
    if (!std::ranges::all_of(rings, [](const auto& ring) { return ring.has_value(); }))
        return false;
    auto leader = std::ranges::find_if_not(rings, [](const auto& ring) { return ring->isSmooth(); });
    if (leader == rings.end())
        leader = std::ranges::find_if(rings, [](const auto& ring) { return ring->hasFirstPoint(); });
    follow(rings, leader == rings.end() ? rings.begin() : leader, [](const auto& ring, const auto& other) {
        return ring && other ? ring->facing(*other) : std::nullopt;
    });
    if (!std::ranges::all_of(rings, [](const auto& ring) { return ring.has_value(); }))
        return false;
    // The kernel would move knots that lie near each other together, and so change the sections.
    for (std::size_t i = 1; i < rings.size(); ++i)
        rings[i]->learnKnots(*rings[i - 1]);
    for (std::size_t i = rings.size() - 1; i > 0; --i)
        rings[i - 1]->learnKnots(*rings[i]);
    std::ranges::transform(rings, sections.begin(), [](const auto& ring) { return ring->wire(); });
    return true;
}
} // namespace

bool makeFacing(std::vector<TopoDS_Wire>& sections)
{
    return makeRoundFacing(sections) || makeSplinesFacing(sections);
}
} // namespace zr::kernel
