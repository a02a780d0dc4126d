// How sharp shapes are at their edges.
#pragma once

#include <optional>

#include "modeler/shape.h"

namespace zr
{
// At a place on the surface, or on the face, and then out of the body. Nothing: splines and the like would
// have to be searched for it.
std::optional<ZrGeVector3d> normalAt(const Form& surface, const ZrGePoint3d& place);
std::optional<ZrGeVector3d> outwardsAt(const Shape& shape, int face, const ZrGePoint3d& place);

// For each face a number: those have the same that go on into each other without a crease.
std::vector<int> smoothPartsOf(const SharedShape& shape);

// For who draws edges: a visual style may leave out those where faces hardly turn.
constexpr unsigned creaseFlag(int degrees)
{
    return static_cast<unsigned>(degrees) << 12;
}
constexpr int creaseIn(unsigned drawFlags)
{
    return static_cast<int>(drawFlags >> 12 & 0xFF);
}
} // namespace zr
