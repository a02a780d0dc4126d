// Which way is level beside a path that climbs and turns, and runs vertically in places: there it keeps the
// one with which it came, as a handrail does on its post, or a track in a loop.
#pragma once

#include <optional>
#include <vector>

#include <BRepAdaptor_CompCurve.hxx>
#include <gp_Vec.hxx>

namespace zr::kernel
{
class LevelSides
{
public:
    explicit LevelSides(const BRepAdaptor_CompCurve& path);

    gp_Vec at(double place, const gp_Vec& along) const;
    bool areNeeded() const; // else what only follows the path stays level by itself, or nothing is level

private:
    struct Spot {
        double place;
        gp_Vec along, side = {};
        double roll = 0; // out of level, where a vertical piece was left in another direction
        bool isLevel = false;
    };
    bool isLevelAgain(std::size_t last, std::size_t now);

    std::vector<Spot> m_spots;
};
// None: it has one upright all along, or none at all, or what only follows it stays level by itself.
std::optional<LevelSides> levelSidesOf(const BRepAdaptor_CompCurve& path);
} // namespace zr::kernel
