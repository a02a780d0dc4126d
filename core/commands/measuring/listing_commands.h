// What objects say about themselves.
#pragma once

#include "runtime/ZrDbObjectId.h"

void lst();    // LIST: the selected ones
void dblist(); // DBLIST: all of the drawing
void listBlockTableRecord(ZrDbObjectId block);
