// Hundreds of holes are taken off a body at once where they don't cross within it. In a pipe most of them
// meet at its axis, where nothing is of it.
#pragma once

#include <cstddef>
#include <TopoDS_Shape.hxx>
#include <vector>

namespace zr::kernel
{
// The numbers of the tools. Only those of one group may cross within the blank. Escape throws a refusal.
std::vector<std::vector<std::size_t>> groupsOfCrossing(const std::vector<TopoDS_Shape>& tools,
                                                       const TopoDS_Shape& blank);
} // namespace zr::kernel
