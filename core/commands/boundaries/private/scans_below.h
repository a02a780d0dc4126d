// Scans that one draws on.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "geometry/points.h"

class ZrDbImage;

// The corners of what it shows, as the user's plane has them, or another one.
std::vector<ZrGePoint2d> frameOfScan(ZrDbObjectId scan);
std::vector<ZrGePoint2d> frameOfPicture(const ZrDbImage& picture, const ZrGeMatrix3d& toPlane);
