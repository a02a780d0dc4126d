// Places on lines, circles and arcs that picks and snaps ask for. Points are three doubles.
#pragma once

#include <functional>

#include "geometry/lines_circles.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"

class ZrDbEntity;
class ZrViewport;

double ga2p(In3 from, In3 to);             // direction in XY, 0 <= a < 2 pi
double gdpl(In3 point, const lineq& line); // distance
bool gl2p(In3 a, In3 b, lineq& line);      // false when the points are equal

// Directions of the two tangents from the point; false when it lies inside.
bool g2atpcs(In3 point, const CircleEquation& circle, double (&angles)[2]);

// The foot of the perpendicular onto the endless line through a and b: seen from above, or in space.
bool gpqpls(In3 point, In3 a, In3 b, Out3 foot);
bool g3dpqpls(In3 point, In3 a, In3 b, Out3 foot);

int fintcirc(const int_ent* first, const int_ent* second);
int fintlcirc(const lineq& line, const CircleEquation& circle);

// Of several ways the shortest: the callback gives the two ends of its part, or false when the way ends
// there. −1: none has so many parts.
using CGpselCallback = std::function<bool(int way, int part, ZrGePoint3d& from, ZrGePoint3d& to)>;
int gpsel(int ways, int parts, const CGpselCallback& callback);

struct SeenArc {
    ZrGePoint3d centre; // world coordinates
    ZrGeVector3d normal{0, 0, 1};
    double radius = 0;
    double start = 0;
    double end = 0; // a full circle when both are equal
};
// The point of the arc that looks nearest from the given direction; false when it lies on the missing part.
bool dNearCircle(const ZrGePoint3d& pick, const SeenArc& arc, const ZrGeVector3d& viewDirection,
                 ZrGePoint3d& nearest);

// The same for a circle or an arc in the drawing, as the current viewport shows it; the user's coordinates.
// 1, or 0 on the missing part; −1: it is neither of them.
int dnearcir(const ZrDbEntity* entity, const ZrGePoint3d& pick, ZrGePoint3d& nearest);

struct PixelSegment {
    int x1, y1, x2, y2;
};
struct PixelWindow { // corners belong to it
    int left, bottom, right, top;
};
// False: nothing of the segment is inside.
bool iclip(PixelSegment& segment, const PixelWindow& window);

// The nearest surface there; the origin where there is none.
ZrGePoint3d zrediGetFirstHitPoint(const ZrViewport& viewport, const ZrPoint<int>& pixel);

bool zrediGetDUCSPlane(const ZrGePoint3d& local, ZrDbObjectId& entity, ZrGePlane& plane); // false: none
