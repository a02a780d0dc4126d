// What documents ask of a drawing's inside.
#pragma once

#include "base/forward.h"

class ZrDocImpLock;

ZrDbDatabase* newDrawing(); // with layers, spaces and styles, and nothing in it
void deleteDrawing(ZrDbDatabase* database);

ZrDbObjectId namedObjects(const ZrDbDatabase* database);
ZrDbObjectId modelSpaceOf(const ZrDbDatabase* database); // null without a drawing
ZrDbObjectId paperSpaceOf(const ZrDbDatabase* database);

// The document that a drawing was built for.
ZrDocImpLock* lockOf(const ZrDbDatabase* database);
void setLockOf(ZrDbDatabase* database, ZrDocImpLock* lock);
