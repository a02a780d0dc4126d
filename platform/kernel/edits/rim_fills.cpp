/*
 * Sweeps the profile of a sharp corner along a line, or round a circle's axis, to get the solid
 * between the edge and its blend. RimCourse carries the corner to any place on the edge, and endOf
 * finds where an end plane cuts into the profile. fillAlong sweeps the stretch with the full
 * profile and adds the slanted ends, each cut at its plane.
 */
#include "kernel/edits/rim_fills.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include <BRepAdaptor_Curve.hxx>
#include <gp_Circ.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// The edge, on beyond its ends, with the corner between the faces beside it.
class RimCourse
{
public:
    explicit RimCourse(const FlatRim& rim) : m_curve(rim.edge), m_up(rim.up)
    {
        // The cross product lies in the flat face but may point out of it, as the edge runs; the
        // sign turns it inwards.
        m_side = std::copysign(1, m_up.Crossed(alongAt(first())).Dot(rim.start.intoOne));
        // Splits intoOther into a part along the normal and one in the flat face. at() joins them
        // again elsewhere, which needs the same angle between the faces all along.
        m_rise = rim.start.intoOther.Dot(m_up);
        m_lean = rim.start.intoOther.Dot(rim.start.intoOne);
    }

    double first() const { return m_curve.FirstParameter(); }
    double last() const { return m_curve.LastParameter(); }
    gp_Vec alongAt(double place) const { return m_curve.DN(place, 1).Normalized(); }
    double stepOf(double length) const { return length / m_curve.DN(first(), 1).Magnitude(); }

    SharpCorner at(double place) const
    {
        const gp_Vec inFlat = m_up.Crossed(alongAt(place)) * m_side;
        return {m_curve.Value(place), inFlat, m_up * m_rise + inFlat * m_lean};
    }

    TopoDS_Shape fill(double from, double to, const CornerBlend& blend) const
    {
        return m_curve.GetType() == GeomAbs_Circle
                   ? roundFill(at(from), m_curve.Circle().Axis(), to - from, blend)
                   : straightFill(at(from), gp_Vec(m_curve.Value(from), m_curve.Value(to)), blend);
    }

private:
    BRepAdaptor_Curve m_curve;
    gp_Vec m_up;
    double m_side = 1, m_rise = 0, m_lean = 0;
};

// A plane that stands aslant to the edge cuts the corner off little by little.
struct End {
    double before, behind; // the places between which it does
    gp_Pln plane;
    gp_Vec beyond;

    bool isSlanted() const { return before != behind; }
    TopoDS_Shape cutOff(const TopoDS_Shape& fill) const
    {
        return isSlanted() ? withoutBeyond(fill, plane, beyond) : fill;
    }
};

End endOf(const RimCourse& course, double place, const std::optional<gp_Pln>& plane, const CornerBlend& blend)
{
    if (!plane)
        return {place, place, {}, {}};
    // Together ten times the longer reach. A plane so nearly parallel to the edge that this isn't
    // enough brings a refusal.
    constexpr int steps = 200;
    constexpr double share = 0.05; // of the reach
    // Negative at the first end and positive at the last, so a step leads outwards.
    const double step =
        course.stepOf(share * std::max(blend.inOne, blend.inOther)) * (place == course.last() ? 1 : -1);
    gp_Vec beyond(plane->Axis().Direction());
    if (beyond.Dot(course.alongAt(place)) * step < 0)
        beyond.Reverse();
    const auto reaches = [&](double at, const gp_Vec& way) {
        const SharpCorner corner = course.at(at);
        return std::ranges::any_of(
            std::array{corner.place, corner.place.Translated(corner.intoOne * blend.inOne),
                       corner.place.Translated(corner.intoOther * blend.inOther)},
            [&](const gp_Pnt& each) { return gp_Vec(plane->Location(), each).Dot(way) > tolerance; });
    };
    const auto firstWithout = [&](const gp_Vec& way, double by) {
        double at = place;
        for (int i = 0; reaches(at, way); ++i, at += by)
            if (i == steps)
                throw Refusal(Zorv::eNoRoomForRounding);
        return at;
    };
    // before is sought inwards, until none of the three points is beyond the plane, behind
    // outwards, until none is left inside. A square plane stops both at place; one at 45 degrees
    // across a flat blend of 2 sets them 2 apart.
    return {firstWithout(beyond, -step), firstWithout(-beyond, step), *plane, beyond};
}
} // namespace

TopoDS_Shape fillAlong(const FlatRim& rim, const RimSpan& span, const CornerBlend& blend)
{
    return RimCourse(rim).fill(span.from, span.to, blend);
}

TopoDS_Shape fillAlong(const FlatRim& rim, const RimEnds& ends, const CornerBlend& blend)
{
    const RimCourse course(rim);
    End first = endOf(course, course.first(), ends.first, blend),
        last = endOf(course, course.last(), ends.last, blend);
    for (double* const place : {&first.before, &first.behind})
        *place -= ends.beforeFirst;
    for (double* const place : {&last.before, &last.behind})
        *place += ends.behindLast;
    // The slanted ends overlap, so no stretch has the full profile: one fill spans both and each
    // plane cuts it.
    if (first.before >= last.before)
        return first.cutOff(last.cutOff(course.fill(first.behind, last.behind, blend)));
    TopoDS_Shape whole = course.fill(first.before, last.before, blend);
    for (const End& end : {first, last})
        if (end.isSlanted()) {
            // At the first end behind is the smaller place, at the last it is before.
            const auto [from, to] = std::minmax(end.before, end.behind);
            whole = combined(Combination::Unite, whole, end.cutOff(course.fill(from, to, blend)));
        }
    return whole;
}
} // namespace zr::kernel
