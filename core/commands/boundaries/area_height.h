// At which height an area lies whose edges are seen from above.
#pragma once

#include <optional>

class ZrDbHatchLoop;
class ZrGeVector3d;
struct TracedArea;
struct TracedLoop;

// Of a plate that a line on the ground parts, the plate's. The user's plane comes first where it has a closed
// outline round the area, too. Nothing: its edges slope, belong to solids or blocks, or nobody knows which of
// their heights is meant.
std::optional<double> heightOfArea(const ZrDbHatchLoop& outline, const ZrGeVector3d& normal,
                                   double ofUserPlane);
std::optional<double> heightOfArea(const TracedLoop& outline); // in the user's plane
std::optional<double> heightOfArea(const TracedArea& area);    // or on top of what was clicked
bool isHeightDoubtful(const TracedLoop& outline); // all its edges are level, but at several heights
