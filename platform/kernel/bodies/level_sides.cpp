/*
 * Finds a sideways direction for places along a path, level where the path isn't too steep. The
 * path is cut at its joints into pieces, and these into spots with a direction each; a piece with
 * one steep spot counts as not level throughout. From the first level spot the side is carried to
 * both ends, and level spots ahead replace what was carried by the level side plus a constant
 * roll. Then at() reads between the spots.
 */
#include "kernel/bodies/level_sides.h"

#include <algorithm>
#include <cmath>
#include <span>

#include <gp.hxx>
#include <gp_Quaternion.hxx>

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
static gp_Vec rolled(const gp_Vec& side, const gp_Vec& along, double angle)
{
    return side.Rotated(gp_Ax1(gp::Origin(), gp_Dir(along)), angle);
}

static gp_Vec levelBeside(const gp_Vec& along)
{
    // Z x along is horizontal and points left: X gives Y. It vanishes for a vertical direction, so
    // steep ones mustn't come here.
    return gp_Vec(gp::DZ()).Crossed(along).Normalized();
}

static bool isSteep(const gp_Vec& along)
{
    return std::abs(along.Z()) > steepestUpright;
}

// As the two pieces of an arc of more than 90 degrees do.
static bool bendAlike(const BRepAdaptor_CompCurve& path, double joint)
{
    constexpr double beside = 1e-6, near = 1e-3;
    const auto bendAt = [&](double place) {
        gp_Pnt point;
        gp_Vec along, change;
        path.D2(place, point, along, change);
        // The bend divided by the speed cubed is the curvature, whatever the parameter's pace on
        // either side of the joint.
        return along.Crossed(change) / std::pow(along.Magnitude(), 3);
    };
    const gp_Vec before = bendAt(joint - beside), after = bendAt(joint + beside);
    // Between two straight pieces both are 0, and 0 < 0 fails, so that joint stays.
    return (after - before).Magnitude() < near * after.Magnitude();
}

// A bend into a riser belongs to that: a duct would turn within it if a part stayed level.
std::vector<LevelSides::Spot> LevelSides::spotsOf(const BRepAdaptor_CompCurve& path)
{
    constexpr double beside = 1e-6, fine = 0.03,
                     most = 1000; // radians from place to place; places in a piece
    std::vector<Spot> spots;
    std::vector<double> joints = jointsOf(path);
    joints.erase(std::remove_if(joints.begin() + 1, joints.end() - 1,
                                [&](double joint) { return bendAlike(path, joint); }),
                 joints.end() - 1);
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double from = joints[i - 1], to = joints[i];
        // A quarter turn is 1.571 / 0.03 = 52.4, so 53 steps and 54 spots; a straight piece gets
        // one step.
        const int steps = 1 + static_cast<int>(std::min(turnBetween(path, from, to) / fine, most));
        const std::size_t first = spots.size();
        for (int step = 0; step <= steps; ++step) {
            gp_Pnt point;
            Spot& spot = spots.emplace_back();
            spot.place = std::lerp(from, to, double(step) / steps);
            // The direction is taken just within the piece. At a joint two spots share a place,
            // one with the direction before it and one with that behind it.
            path.D1(std::clamp(spot.place, from + beside, to - beside), point, spot.along);
            spot.along.Normalize();
        }
        const std::span piece(spots.begin() + first, spots.end());
        const bool isLevel = std::ranges::none_of(piece, isSteep, &Spot::along);
        for (Spot& spot : piece)
            spot.isLevel = isLevel;
    }
    return spots;
}

LevelSides::LevelSides(const BRepAdaptor_CompCurve& path) : m_spots(spotsOf(path))
{
    const auto carry = [](const Spot& from, Spot& to) {
        to.side = gp_Quaternion(from.along, to.along) * from.side;
    };
    const auto start = std::ranges::find_if(m_spots, &Spot::isLevel);
    // Without a level spot the sides stay null.
    if (start == m_spots.end())
        return;
    start->side = levelBeside(start->along);
    // What lies before the first level spot isn't level, so here the side is only carried.
    for (auto spot = start; spot != m_spots.begin(); --spot)
        carry(*spot, *(spot - 1));
    for (auto now = start + 1; now != m_spots.end(); ++now) {
        const Spot& before = *(now - 1);
        carry(before, *now);
        if (!now->isLevel)
            continue;
        const gp_Vec level = levelBeside(now->along);
        // Measured once, on leaving a riser, and kept while the path stays level. Along X, up, and
        // out along Y the side arrives as -Z where level is -X: a roll of -90 degrees.
        now->roll = before.isLevel ? before.roll : level.AngleWithRef(now->side, now->along);
        now->side = rolled(level, now->along, now->roll);
    }
}

gp_Vec LevelSides::at(double place, const gp_Vec& along) const
{
    const auto next = std::ranges::lower_bound(m_spots, place, {}, &Spot::place);
    const Spot &after = next == m_spots.end() ? m_spots.back() : *next,
               &before = next == m_spots.begin() ? after : *(next - 1);
    if (before.isLevel && after.isLevel)
        return rolled(levelBeside(along), along, after.roll);
    // Before the first spot and behind the last both are the same one, the length is 0 and that
    // spot's side is taken. The blend isn't 1 long in general.
    const double length = after.place - before.place,
                 share = length > 0 ? std::clamp((place - before.place) / length, 0., 1.) : 1;
    return before.side * (1 - share) + after.side * share;
}

// Where a path climbs and turns at once, what only follows it leans.
bool LevelSides::areNeeded() const
{
    constexpr double seen = 0.01; // radians
    double lean = 0;
    for (std::size_t i = 1; i < m_spots.size(); ++i) {
        const Spot &before = m_spots[i - 1], &now = m_spots[i];
        if (before.isLevel && now.isLevel)
            lean += std::abs(now.along.Z()) * levelBeside(before.along).Angle(levelBeside(now.along));
    }
    return lean > seen;
}
} // namespace zr::kernel
