/*
 * Tells whether faces of different bodies seem to coincide, judging by their bounding boxes alone.
 * Each face yields a box with the index of its body; the boxes are sorted by their ends, and
 * neighbours in that order are compared.
 */
#include "kernel/bodies/common_faces.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <Bnd_Box.hxx>
#include <BRepBndLib.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{
struct FaceRoom {
    std::array<double, 6> ends; // of its box
    std::size_t body;

    bool isAt(const FaceRoom& other) const
    {
        // Applies to each of the six ends: 10.000001 and 10.000004 agree, 10 and 10.0001 don't.
        constexpr double near = 1e-5;
        return std::ranges::equal(ends, other.ends,
                                  [](double one, double two) { return std::fabs(one - two) < near; });
    }
};

std::vector<FaceRoom> roomsOfFaces(const std::vector<TopoDS_Shape>& bodies)
{
    std::vector<FaceRoom> rooms;
    for (std::size_t body = 0; body < bodies.size(); ++body)
        for (const TopoDS_Face& face : facesOf(bodies[body])) {
            Bnd_Box box;
            BRepBndLib::Add(face, box, false);
            FaceRoom& room = rooms.emplace_back();
            room.body = body;
            box.Get(room.ends[0], room.ends[1], room.ends[2], room.ends[3], room.ends[4], room.ends[5]);
        }
    return rooms;
}
} // namespace

bool lieFaceToFace(const std::vector<TopoDS_Shape>& bodies)
{
    std::vector<FaceRoom> rooms = roomsOfFaces(bodies);
    std::ranges::sort(rooms, {}, &FaceRoom::ends);
    // Two faces of the same body don't count, even if their boxes are equal.
    const auto areCommon = [](const FaceRoom& one, const FaceRoom& next) {
        return one.body != next.body && one.isAt(next);
    };
    return std::ranges::adjacent_find(rooms, areCommon) != rooms.end();
}
} // namespace zr::kernel
