// Texts in the cells of tables, edited one after the other.
#pragma once

#include "database/ZrDbTable.h"

void changeCells(ZrDbObjectId table, const ZrGePoint3d& point); // from the one in the world's place on
void changeCells(ZrDbObjectId table, ZrCell first, int content = 0);
