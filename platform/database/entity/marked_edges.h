// The edges of an entity, one by one, as they are drawn.
#pragma once

#include <memory>
#include <vector>

class ZrDbEntity;
class ZrGeCurve3d;

namespace zr
{

// The one that is drawn with the marker, without building the others; all where no edge has it.
std::vector<std::unique_ptr<ZrGeCurve3d>> edgesAt(const ZrDbEntity& entity, long long marker);

bool drawsEdgesApart(const ZrDbEntity& entity); // else each marker means all of them

} // namespace zr
