// Corners and edges of a solid beyond a change that has moved some of its sides. Where they are, and how the
// kernel numbers them, doesn't tell which is which: a wall may come to stand where the next one was. What
// they are joined to does.
#pragma once

#include <vector>

#include "modeler/moved_places.h"

namespace zr
{
// By their old numbers. -1: nobody knows. None: some came or went.
struct JoinedParts {
    std::vector<int> edges, corners;
    bool goTogether = false; // all corners that have moved did so as a whole, or were stretched
};
JoinedParts partsJoinedAlike(const Shape& before, const Shape& after, SlopesTell slopes);
} // namespace zr
