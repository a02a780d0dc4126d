// Texts in areas: hatches leave room for them.
#pragma once

#include "boundaries/private/traced_edges.h"

std::vector<ZrGeLineSeg2d> sidesOf(const std::vector<ZrGePoint2d>& frame);
// A hair within them: what hides a text may end at its frame.
std::vector<ZrGeLineSeg2d> sidesWithin(const std::vector<ZrGePoint2d>& frame);
bool canHaveText(ZrDbObjectId id);
// The corners of each text that the object shows; at that height alone, if one is given.
std::vector<std::vector<ZrGePoint2d>> framesIn(ZrDbObjectId object, const ZrGeVector3d& normal,
                                               std::optional<double> height, Depths depths,
                                               const LeftOut& isLeftOut = {});
void addTextsInside(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                    std::vector<TracedLoop>& loops, std::optional<double> height, Depths depths,
                    const LeftOut& isLeftOut = {});
