// Grips that applications add to entities. There are none before entities show grips.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

Zorv::ErrorStatus zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service);
Zorv::ErrorStatus zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service);
const ZrDbEntity* zredGetOriginalDragEntity(); // of which a copy is dragged by its grips; null: none
