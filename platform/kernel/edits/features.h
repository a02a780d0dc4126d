// Holes, bosses and their like: parts of a solid that a few of its faces shut in.
#pragma once

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
// What the faces cut out of the solid, or add to it.
struct Feature {
    ChangedSolid plain; // without it
    SharedShape body;
    std::vector<int> faces; // the same ones, of the body
    bool isHole = false;
};
Feature featureOf(const SharedShape& solid, const std::vector<int>& faces); // or a Refusal
} // namespace zr::kernel
