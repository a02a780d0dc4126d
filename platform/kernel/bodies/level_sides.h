// Which way is level beside a path that climbs and turns, and has posts or risers: there it only follows the
// path, and goes on as it came out.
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
        double place = 0;
        gp_Vec along, side;
        double roll = 0; // out of level, where a riser was left in another direction
        bool isLevel = false;
    };
    static std::vector<Spot> spotsOf(const BRepAdaptor_CompCurve& path);

    std::vector<Spot> m_spots;
};
// None: it has one upright all along, or none at all, or what only follows it stays level by itself.
std::optional<LevelSides> levelSidesOf(const BRepAdaptor_CompCurve& path);
} // namespace zr::kernel
