// Bodies that stand straight on a flat foot, as walls, plates and pieces of a puzzle do. What is done with
// the feet of those that are equally high is done with the bodies, and takes the kernel a hundredth of the
// time.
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
bool areLevel(const StandingBody& one, const StandingBody& other); // at the foot and at the other end

// Of bodies that are level. Where it fails another way may work.
ShapeResult unitedOnFeet(const std::vector<StandingBody>& bodies);
} // namespace zr::kernel
