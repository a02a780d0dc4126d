// Where bodies end that have no edges there, such as balls.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curves3d.h"

class ZrDbEntity;
struct ZrGeMatrix3d;

// What the level at that height of the plane cuts of a solid or surface, if it reaches beyond the edges, as
// seen from above. Empty: it doesn't, or there is nothing.
std::vector<std::unique_ptr<ZrGeCurve3d>>
sectionBeyondEdges(const ZrDbEntity& entity, const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges,
                   const ZrGeMatrix3d& toPlane, double height);
