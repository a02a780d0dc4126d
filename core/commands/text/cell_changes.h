// Texts in the cells of tables, edited one after the other.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

void changeCells(ZrDbObjectId table, const ZrGePoint3d& point); // from the one in the world's place on
