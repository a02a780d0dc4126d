// Bodies that stand straight on a flat foot, as plates do. What is done with the foot is done with the body.
#pragma once

#include <gp_Vec.hxx>
#include <TopoDS_Face.hxx>
#include <vector>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
struct StandingBody {
    TopoDS_Face foot;
    gp_Vec height; // from the foot to the other end
};

// A box stands on each of its sides, most bodies on none.
std::vector<StandingBody> waysToStand(const TopoDS_Shape& body);
} // namespace zr::kernel
