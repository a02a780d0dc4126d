#include "kernel/bodies/level_sides.h"

#include <algorithm>
#include <cmath>
#include <numbers>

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
    return gp_Vec(gp::DZ()).Crossed(along).Normalized();
}

static bool isSteep(const gp_Vec& along)
{
    return std::abs(along.Z()) > steepestUpright;
}

static std::vector<std::pair<double, gp_Vec>> waysOf(const BRepAdaptor_CompCurve& path)
{
    constexpr double beside = 1e-6, fine = 0.03,
                     most = 1000; // radians from place to place; places in a piece
    std::vector<std::pair<double, gp_Vec>> ways;
    const std::vector<double> joints = jointsOf(path);
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double from = joints[i - 1], to = joints[i];
        const int steps = 1 + static_cast<int>(std::min(turnBetween(path, from, to) / fine, most));
        for (int step = 0; step <= steps; ++step) {
            gp_Pnt point;
            auto& [place, along] = ways.emplace_back(std::lerp(from, to, double(step) / steps), gp_Vec());
            path.D1(std::clamp(place, from + beside, to - beside), point, along);
            along.Normalize();
        }
    }
    return ways;
}

LevelSides::LevelSides(const BRepAdaptor_CompCurve& path)
{
    for (const auto& [place, along] : waysOf(path))
        m_spots.push_back({place, along});
    const auto carry = [](const Spot& from, Spot& to) {
        to.side = gp_Quaternion(from.along, to.along) * from.side;
    };
    const auto start = std::ranges::find_if_not(m_spots, isSteep, &Spot::along);
    if (start == m_spots.end())
        return;
    start->side = levelBeside(start->along);
    start->isLevel = true;
    for (auto spot = start; spot != m_spots.begin(); --spot)
        carry(*spot, *(spot - 1));
    auto last = static_cast<std::size_t>(start - m_spots.begin()); // where it was level
    for (std::size_t i = last + 1; i < m_spots.size(); ++i) {
        Spot& now = m_spots[i];
        carry(m_spots[i - 1], now);
        now.roll = m_spots[last].roll;
        now.isLevel = !isSteep(now.along) && (last == i - 1 || isLevelAgain(last, i));
        if (!now.isLevel)
            continue;
        now.side = rolled(levelBeside(now.along), now.along, now.roll);
        last = i;
    }
}

// Ducts don't twist in their riser, whatever way they leave it. Tracks in a loop are on their back at first.
bool LevelSides::isLevelAgain(std::size_t last, std::size_t again)
{
    constexpr double upright = 1 - 1e-9, half = std::numbers::pi / 2;
    Spot& now = m_spots[again];
    const double roll = levelBeside(now.along).AngleWithRef(now.side, now.along),
                 rest = std::remainder(roll - now.roll, 4 * half);
    for (std::size_t i = last + 1; i < again; ++i)
        if (std::min(std::abs(m_spots[i - 1].along.Z()), std::abs(m_spots[i].along.Z())) > upright) {
            now.roll = roll;
            return true;
        }
    if (std::abs(rest) > half)
        return false;
    for (std::size_t i = last + 1; i < again; ++i) {
        Spot& spot = m_spots[i];
        const double share = (spot.place - m_spots[last].place) / (now.place - m_spots[last].place);
        spot.side = rolled(spot.side, spot.along, -rest * share);
    }
    return true;
}

gp_Vec LevelSides::at(double place, const gp_Vec& along) const
{
    const auto next = std::ranges::lower_bound(m_spots, place, {}, &Spot::place);
    const Spot &after = next == m_spots.end() ? m_spots.back() : *next,
               &before = next == m_spots.begin() ? after : *(next - 1);
    if (before.isLevel && after.isLevel)
        return rolled(levelBeside(along), along, after.roll);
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
