// Grips that applications add to entities.
#pragma once

#include "grips/ZrEdAppGripService.h"
#include "runtime/ZrDbObjectId.h"

class ZrApDocument;

Zorv::ErrorStatus zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service);
Zorv::ErrorStatus zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service);
// Of which a service moves the grips of a copy; null: of none.
const ZrDbEntity* zredGetOriginalDragEntity();

// All services of the current document are asked, then the entity unless one has answered.
void getGripPoints(const ZrDbEntity& entity, ZrArray<ZrGePoint3d>& points);
void moveGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<int>& indices,
                    const ZrGeVector3d& way);
