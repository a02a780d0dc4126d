// Outlines of clipped references, for modules that take blocks apart. Points are local.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbSpatialFilter;

namespace HatchCmd
{
// Appends the corners of what is seen of it. False: it isn't clipped, or the clipping is off.
bool getClipBoundaryVertices(const ZrDbBlockReference* reference, std::vector<ZrGePoint3d>& vertices);
// What lies in the polygon becomes the selection of the document. False: it is no polygon.
bool ssGetEntsWinPolygon(const std::vector<ZrGePoint3d>& points);
// The number of the point among the others, to which it comes unless one of them lies there.
std::size_t vertexFromGeom(std::vector<ZrGePoint3d>& vertices, const ZrGePoint3d& point);
} // namespace HatchCmd

// Whether a reference hides what lies in its outline. Null: no.
bool isInvertedClip(const ZrDbSpatialFilter* clip);
void setInvertedClip(ZrDbSpatialFilter* clip, bool inverted);
// The same in one polygon that shows what lies in it: from the outline to a box around the reference. A null
// clip or a bad reference: eBadArgument.
Zorv::ErrorStatus decomposeInvertedClip(ZrDbSpatialFilter* clip, ZrDbObjectId reference);

// Of the objects those that lie in the outline stay; all others are erased.
void removeClippedEntities(const ZrDbBlockReference* reference, ZrDbObjectIdArray& entities);
