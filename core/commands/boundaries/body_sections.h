// Where solids and surfaces end, seen from above a plane; also balls, which have no edges there.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curve_net.h"
#include "geometry/curves3d.h"

class ZrDbEntity;
struct ZrGeMatrix3d;

// What the level at that height of the plane cuts of a solid or surface, if it reaches beyond the edges, as
// seen from above. Empty: it doesn't, or there is nothing.
std::vector<std::unique_ptr<ZrGeCurve3d>>
sectionBeyondEdges(const ZrDbEntity& entity, const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges,
                   const ZrGeMatrix3d& toPlane, double height);

// Of what it covers, with the holes through it. Empty: it is no body.
std::vector<zr::CurveNet::Loop> outlinesOfBody(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane,
                                               double height);
