/*
 * Finds the arc of a rounding at one place of an edge in two steps. First a ball is moved until it
 * touches both faces, which also tells whether there is room for it. From its feet the search goes
 * on in the plane square to the edge, where the middle, and both places it touches, must lie. If
 * that search fails the ball's own places are given back. Distances and normals of both surfaces
 * are multiplied by the sense of the side, so that one signed height serves for rims and hollow
 * edges.
 */
#include "kernel/edits/rounding_arcs.h"

#include <cmath>

#include <BRep_Tool.hxx>
#include <math_Gauss.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

namespace zr::kernel
{
// At a square corner this is the radius itself, as the tangent of 45 degrees is 1; at 60 degrees a
// radius of 10 reaches 17.3.
double SharpCorner::reach(double radius) const
{
    return radius / std::tan(intoOne.Angle(intoOther) / 2);
}

TouchedSide::TouchedSide(const FaceBorder& border)
    : field(BRep_Tool::Surface(border.face())), sense(border.isReversed() ? -1 : 1)
{
}

// The sense isn't needed here: normal and distance would both change their sign, and the step
// stays the same.
gp_Pnt TouchedSide::footOf(const gp_Pnt& point) const
{
    const SurfaceField::Value value = field.at(point);
    return point.Translated(value.normal * -value.distance);
}

namespace
{
std::optional<gp_Pnt> middleOfBall(const SharpCorner& corner, const TouchedSide& one,
                                   const TouchedSide& other, double above)
{
    constexpr int steps = 16;
    constexpr double blur = 1e-3;     // of the radius
    constexpr double farAlong = 0.12; // the edge: there is room only farther on
    double beside = HUGE_VAL;
    const double reach = corner.reach(std::fabs(above));
    // Between two planes this is the exact middle: 14.1 from a square edge with radius 10. Bent
    // faces need the steps below.
    gp_Pnt middle =
        corner.place.Translated((corner.intoOne + corner.intoOther).Normalized() * std::hypot(reach, above));
    // Asked this way round, a distance that is no number counts as not there yet.
    for (int i = 0; i < steps && !(beside <= blur * std::fabs(above)); ++i) {
        const SurfaceField::Value a = one.field.at(middle), b = other.field.at(middle);
        const gp_Vec up = a.normal * one.sense, upOther = b.normal * other.sense;
        const double ofOne = above - a.distance * one.sense, ofOther = above - b.distance * other.sense,
                     common = up.Dot(upOther), square = 1 - common * common;
        beside = std::fabs(ofOne) + std::fabs(ofOther);
        // Each move changes both distances, unless the normals are square to each other; the two
        // shares solve for both at once. If 1 is missing above one side, none above the other, and
        // common is 0.5, they are 1.33 and -0.67.
        middle.Translate(up * ((ofOne - common * ofOther) / square) +
                         upOther * ((ofOther - common * ofOne) / square));
    }
    const gp_Vec way(corner.place, middle);
    // With radius 10 at a square corner the middle may slide about 1.7 along the edge. If it went
    // farther, it has found room somewhere else.
    const double along = std::fabs(way.Dot(corner.intoOne.Crossed(corner.intoOther).Normalized()));
    const bool isBeside = along <= farAlong * way.Magnitude();
    return isBeside && beside <= blur * std::fabs(above) ? std::optional(middle) : std::nullopt;
}

// The places in a plane where an arc touches the lines in which it cuts both sides.
class SquareArc
{
public:
    SquareArc(const SharpCorner& corner, const TouchedSide& one, const TouchedSide& other, double above)
        : m_place(corner.place), m_along(corner.intoOne.Crossed(corner.intoOther).Normalized()),
          m_across(corner.intoOne), m_up(m_along.Crossed(m_across)), m_one(one), m_other(other),
          m_above(above)
    {
    }

    // Nothing: it isn't found from there.
    std::optional<RoundingArc> from(const gp_Pnt& onOne, const gp_Pnt& onOther) const
    {
        constexpr int steps = 12;
        constexpr double exact = 1e-5; // of the radius
        // The first two are the place on one side, across and up from the corner, the last two
        // that on the other.
        math_Vector places(1, 4);
        for (int i = 0; const gp_Pnt& each : {onOne, onOther})
            for (const gp_Vec& way : {m_across, m_up})
                places(++i) = gp_Vec(m_place, each).Dot(way);
        for (int i = 0; i < steps; ++i) {
            const math_Vector missing = missingAt(places);
            if (missing.Norm() < exact * std::fabs(m_above))
                return RoundingArc{middleAbove(at(places, 1), m_one), at(places, 1), at(places, 3)};
            // The changes may depend on each other, as where both sides run alike; then there is
            // no step to take.
            const math_Gauss change(changesAt(places, missing));
            if (!change.IsDone())
                break;
            math_Vector step(1, 4);
            change.Solve(missing, step);
            places -= step;
        }
        return {};
    }

private:
    gp_Pnt at(const math_Vector& places, int first) const
    {
        return m_place.Translated(m_across * places(first) + m_up * places(first + 1));
    }

    // The normal of a side may lean along the edge. That part is taken out, and the rest made 1
    // long again, or the middle would leave the plane.
    gp_Pnt middleAbove(const gp_Pnt& point, const TouchedSide& side) const
    {
        const gp_Vec normal = side.field.at(point).normal * side.sense;
        return point.Translated((normal - m_along * normal.Dot(m_along)).Normalized() * m_above);
    }

    // All four are 0 when both places lie on their surfaces and the middles above them are one and
    // the same point.
    math_Vector missingAt(const math_Vector& places) const
    {
        const gp_Pnt onOne = at(places, 1), onOther = at(places, 3);
        const gp_Vec between(middleAbove(onOther, m_other), middleAbove(onOne, m_one));
        math_Vector missing(1, 4);
        missing(1) = m_one.field.at(onOne).distance;
        missing(2) = m_other.field.at(onOther).distance;
        missing(3) = between.Dot(m_across);
        missing(4) = between.Dot(m_up);
        return missing;
    }

    math_Matrix changesAt(const math_Vector& places, const math_Vector& missing) const
    {
        // Tried out by small moves, one place at a time: 0.0001 for a radius of 10.
        const double little = 1e-5 * std::fabs(m_above);
        math_Matrix changes(1, 4, 1, 4);
        for (int i = 1; i <= 4; ++i) {
            math_Vector beside = places;
            beside(i) += little;
            changes.SetCol(i, (missingAt(beside) - missing) / little);
        }
        return changes;
    }

    gp_Pnt m_place;
    // Kept in this order, as the last is made from the two before it.
    gp_Vec m_along, m_across, m_up;
    const TouchedSide &m_one, &m_other;
    double m_above;
};
} // namespace

std::optional<RoundingArc> arcIn(const SharpCorner& corner, const TouchedSide& one, const TouchedSide& other,
                                 double above)
{
    const std::optional<gp_Pnt> ball = middleOfBall(corner, one, other, above);
    if (!ball)
        return {};
    constexpr double little = 1e-3; // its middle may lie on the axis of a side
    // On a shaft as thick as the rounding, the ball's middle is on the axis, and every place
    // around is equally near. A thousandth of the way back to the corner settles which foot is
    // meant.
    const gp_Pnt offAxis = ball->Translated(gp_Vec(*ball, corner.place) * little),
                 onOne = one.footOf(offAxis), onOther = other.footOf(offAxis);
    const auto square = SquareArc(corner, one, other, above).from(onOne, onOther);
    return square ? square : RoundingArc{*ball, onOne, onOther};
}
} // namespace zr::kernel
