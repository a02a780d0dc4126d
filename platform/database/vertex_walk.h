// From vertex to vertex of an old polyline or mesh.
#pragma once

#include "runtime/status.h"

class ZrDbEntity;
class ZrDbVertex;

namespace VertexWalk
{
inline constexpr int Backwards = 1;
inline constexpr int Drawn = 4;        // not the frame of a fitted curve; also without this bit
inline constexpr int Frame = 8;        // the frame; with Drawn both
inline constexpr int Round = 16;       // after the last vertex of a closed polyline comes the first
inline constexpr int AlwaysRound = 32; // also of an open one
} // namespace VertexWalk

// From a polyline to its first vertex, from a vertex to the next. It is open for reading, and the caller
// closes it; so he does the one before. Flag 1: the walk has come round. eNoMoreVertices: there is none.
Zorv::ErrorStatus getNextVertex(const ZrDbEntity* from, ZrDbVertex*& next, int mode, int* flags = nullptr);
