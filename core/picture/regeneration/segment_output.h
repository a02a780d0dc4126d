// Straight pieces on their way into all viewports that are being drawn.
#pragma once

#include <vector>

#include "base/old_globals.h"
#include "geometry/edge_records.h"

class ViewProjection;
struct DisplayRect;
struct spoint;

// What `pwseg` usually is. World coordinates; thickness is added.
void wseg(glineseg* segment);

// Through the model transform in force, to `pwseg`.
void mseg(const ZrGePoint3d& from, const ZrGePoint3d& to);

// The same for a run of pieces. Where nothing cuts it, a viewport keeps it as one, in less than half the
// room.
void mpath(unsigned count, const ZrGePoint3d* points, bool closed);

// Cuts a piece in display coordinates to what the viewport keeps. False: nothing of it is left.
bool clipvec(glineseg& segment, const ZrViewport& viewport);

// The same for what lies too near to the eye or too far away; display coordinates without perspective.
bool zclipseg(glineseg& segment, const ViewProjection& projection);
void zoutseg(glineseg segment, ZrViewport& viewport); // and on, as the viewport sees it

// Which part of a piece lies in the rectangle: shares of its way, which narrow what they come with.
bool findPartIn(const DisplayRect& sheet, const glineseg& seen, double& from, double& to);

// To whoever takes vectors now, in display coordinates.
void fnewvec(const glineseg& segment, ZrViewport& viewport);
void fnewfill(const std::vector<int>& xy, ZrViewport& viewport); // corners in logical ones

void updextents(const ZrGePoint3d& a, const ZrGePoint3d& b); // what the object being drawn covers
void noteEndless();                                          // it has no end: every search finds it

// Takes vectors in place of the display, for as long as it lives: logical coordinates of the viewport. The
// edges of a filled polygon come between its begin and its end, which name their number instead of places.
namespace VectorKind
{
inline constexpr int Line = 1, FillBegin = 2, FillEdge = 3, FillEnd = 4;
}
using VectorTaker = void (*)(int kind, int x1, int y1, int x2, int y2);
class VectorTakerScope
{
public:
    explicit VectorTakerScope(VectorTaker taker);
    ~VectorTakerScope();
    VectorTakerScope(const VectorTakerScope&) = delete;
    VectorTakerScope& operator=(const VectorTakerScope&) = delete;
};
void rfvtake(int, int, int, int, int); // the display itself
