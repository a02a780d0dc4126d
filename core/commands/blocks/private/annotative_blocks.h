// Blocks whose references are as large on the sheet at every annotation scale.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbDatabase;

// Its references get the present scale, or lose all. What it shows is as large as on the sheet itself, since
// the block as a whole grows.
void makeAnnotative(ZrDbObjectId block, bool annotative, bool followsPaper);
bool followsPaper(ZrDbObjectId block); // its references keep their direction on the sheet
// So that the block is in other drawings what it is here. The file holds it alone.
Zorv::ErrorStatus markFileOfBlock(ZrDbDatabase& file, ZrDbObjectId block);

double enlargementAt(ZrDbObjectId scale);            // of what is annotative, from the sheet to the drawing
void addCurrentScale(ZrDbBlockReference& reference); // if it is annotative
void showAtScale(ZrDbEntity& text, ZrDbObjectId scale); // alone; if it is annotative
