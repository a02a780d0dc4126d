// What documents ask of a drawing's inside.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

class ZrDocImpLock;

ZrDbDatabase* newDrawing(); // with layers, spaces and styles, and nothing in it
void deleteDrawing(ZrDbDatabase* database);

// What the editor changes while a drawing is current is kept outside it.
Zorv::ErrorStatus keepEditorValues(ZrDbDatabase* database);
void installEditorValues(ZrDbDatabase* database);

bool isPartiallyOpened(const ZrDbDatabase* database);
long long objectCount(const ZrDbDatabase* database);
ZrDbObjectId namedObjects(const ZrDbDatabase* database);

// The document that a drawing was built for.
ZrDocImpLock* lockOf(const ZrDbDatabase* database);
void setLockOf(ZrDbDatabase* database, ZrDocImpLock* lock);
