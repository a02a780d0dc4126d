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
// The segment whose arc goes through that point, the one about that centre if there are two. 0: there is
// none.
int segmentWithArc(const ZrDbEntity& polyline, const ZrGePoint3d& centre, const ZrGePoint3d& point);
// Dimensions may lie above or below what they measure.
bool isOnArc(const ZrGeCircArc3d& arc, const ZrGePoint3d& point);
bool isAbout(const ZrGeCircArc3d& arc, const ZrGePoint3d& centre);

} // namespace zr
