// Blocks whose references are as large on the sheet at every annotation scale.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbBlockReference;

// Its references get the present scale, or lose all. What it shows is as large as on the sheet itself, since
// the block as a whole grows.
void makeAnnotative(ZrDbObjectId block, bool annotative, bool followsPaper);
bool followsPaper(ZrDbObjectId block); // its references keep their direction on the sheet

void addCurrentScale(ZrDbBlockReference& reference); // if it is annotative
void showAtCurrentScale(ZrDbEntity& text);           // alone; if it is annotative
