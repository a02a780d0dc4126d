// Arcs of polylines: the bulge is the tangent of a quarter of the included angle, negative clockwise.
#pragma once

#include <optional>

#include "geometry/classic_vectors.h"

// Edges with less are straight: nobody sees them bend.
inline constexpr double leastBulge = 1e-6;

// Counter-clockwise from start to end, so the angles change places for a negative bulge. False for a
// straight edge, and nothing changes.
bool bulge_to_arc(In3 p1, In3 p2, double bulge, Out3 centre, double& radius, double& start, double& end);
// The ends of an arc and its bulge, counter-clockwise.
void arc_to_bulge(In3 centre, double radius, double start, double end, Out3 p1, Out3 p2, double& bulge);
// Of the arc that passes through a point between its ends. Nothing where no circle does.
std::optional<double> bulgeThrough(const ZrGePoint2d& from, const ZrGePoint2d& point, const ZrGePoint2d& to);
// The bulge of the part of a circle between two of its points.
double g_new_bulge(In3 from, In3 to, double radius, In3 centre, bool counterClockwise);
double newbulge(In3 from, In3 to, double radius, double cx, double cy,
                double oldBulge); // turns as the old one
