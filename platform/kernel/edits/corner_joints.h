// Faces that lie in one plane may be parted, as at the mitres of a frame, or by a mark. Where such a joint
// ends in the corner of an edge that gets a blend, the kernel counts it as an edge of the corner, and draws
// that lopsided or not at all.
#pragma once

#include <functional>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
struct EdgesToBlend {
    std::vector<int> edges;
    int face = -1; // that chamfers are measured in; -1: none
};

using Blending = std::function<TopoDS_Shape(const Shape& solid, const EdgesToBlend& there)>;
// The joints are away meanwhile, and part what is left of their faces again.
TopoDS_Shape blendedUnderJoints(const Shape& solid, const EdgesToBlend& wanted, const Blending& blend);
} // namespace zr::kernel
