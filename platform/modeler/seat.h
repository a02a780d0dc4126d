// Where flat sections lie on the path along which they become solids and surfaces.
#pragma once

#include <optional>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr
{

struct UsersPlane { // in which they were drawn
    ZrGeVector3d right = ZrGeVector3d::kXAxis, up = ZrGeVector3d::kYAxis;

    ZrGeVector3d normal() const { return right.crossProduct(up).normal(); }
};

// One for all that go together, so a frame and its seal keep their places to each other.
struct SectionSeat {
    ZrGePoint3d base;      // what of them lies on the path
    bool isOnPath = false; // it leads through them there, and they stay; else this is their middle
};
// base: as the user wants it; null: as they lie.
SectionSeat seatOf(const std::vector<Curves>& sections, const ZrGeCurve3d& path, const UsersPlane& plane,
                   const ZrGePoint3d* base = nullptr);

// Takes a section that doesn't stand on the path to its start, with the base on it: X of the user's plane
// lies to the right of the path then, and Y up.
ZrGeMatrix3d placing(const Curves& section, const ZrGePoint3d& base, const ZrGeCurve3d& path,
                     const UsersPlane& plane);

// Of the plane in which a line lies. None: it runs straight, or winds in space.
std::optional<ZrGeVector3d> normalOf(const Curves& line);

// A section that stays where it is: an open path comes to it with its start. False: a ring leads through it.
bool comesTo(const SectionSeat& seat, ZrGeCurve3d& path);

} // namespace zr
