/*
 * Answers for drawings without any content: none is created, counts are 0, ids and locks are
 * empty, and what is handed in to be kept is not stored.
 */
#include "documents/private/drawing_access.h"

ZrDbDatabase* newDrawing()
{
    return nullptr;
}

void deleteDrawing(ZrDbDatabase*) {}

Zorv::ErrorStatus keepEditorValues(ZrDbDatabase*)
{
    return Zorv::eOk;
}

void installEditorValues(ZrDbDatabase*) {}

bool isPartiallyOpened(const ZrDbDatabase*)
{
    return false;
}

long long objectCount(const ZrDbDatabase*)
{
    return 0;
}

ZrDbObjectId namedObjects(const ZrDbDatabase*)
{
    return {};
}

ZrDocImpLock* lockOf(const ZrDbDatabase*)
{
    return nullptr;
}

void setLockOf(ZrDbDatabase*, ZrDocImpLock*) {}
