// The circle whose radius or diameter a dimension tells, wherever an object has it.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves3d.h"

class ZrDbDimension;
class ZrDbEntity;

namespace zr
{

bool measuresCircle(const ZrDbDimension& dimension);       // its radius or diameter
ZrGePoint3d centreOfMeasured(const ZrDbDimension& circle); // where the dimension has it now

// Of a circle, an arc, or a segment of a polyline, counted from 1 on. None: it is straight there, or has
// none.
std::optional<ZrGeCircArc3d> arcOf(const ZrDbEntity& entity, int segment);
// An arc itself, or what each segment of a polyline is.
std::vector<std::optional<ZrGeCircArc3d>> arcsOf(const ZrDbEntity& entity);
struct RoundRim {
    ZrGeCircArc3d circle;
    std::vector<ZrGePoint3d> gaps; // beside its arcs, unless it is known to be whole but for keyways
};
// All that are whole, or may be but for keyways, also of two arcs, in bodies and blocks as well.
std::vector<RoundRim> rimsOf(const ZrDbEntity& entity);
// On which whoever looks along the sight sees the place; a null sight: the nearest one above or below it.
// It looks the same however it is turned. Null: there is none. Whether it is whole takes long to tell in
// plates with thousands of holes, so only those that are asked for do, once.
const ZrGeCircArc3d* circleThrough(const ZrDbEntity& entity, std::vector<RoundRim>& rims,
                                   const ZrGePoint3d& place, const ZrGeVector3d& sight);
// The segment whose arc goes through that point, the one about that centre if there are two. 0: there is
// none.
int segmentWithArc(const ZrDbEntity& polyline, const ZrGePoint3d& centre, const ZrGePoint3d& point);
// Dimensions may lie above or below what they measure.
bool isOnArc(const ZrGeCircArc3d& arc, const ZrGePoint3d& point);
bool isAbout(const ZrGeCircArc3d& arc, const ZrGePoint3d& centre);
// Where whoever looks along the sight sees the place on the arc, or on one of an object; a null sight: from
// anywhere.
std::optional<ZrGePoint3d> placeOnArc(const ZrGeCircArc3d& arc, const ZrGePoint3d& place,
                                      const ZrGeVector3d& sight);
std::optional<ZrGePoint3d> placeOnArcs(const ZrDbEntity& entity, const ZrGePoint3d& place,
                                       const ZrGeVector3d& sight);

} // namespace zr
