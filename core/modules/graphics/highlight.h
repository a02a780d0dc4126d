// Highlights of objects by their names.
#pragma once

#include "base/forward.h"
#include "base/old_globals.h"
#include "gi/codes.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

void menthilit(ZrDbStub* entity);

void entpathhilit(int count, ZrDbStub* const* path);
void entpathdehilit(int count, ZrDbStub* const* path);

// Regenerates the current entity of the scanner; `multiple`: with those that belong to it.
void zrgiRegenerate(bool multiple, ZrDbGlobals* unused = nullptr);
// For objects that look different though nothing of them has changed: they are drawn anew, now. The flag has
// no effect: what they had drawn goes in any case. Else the reason why it can't be opened.
Zorv::ErrorStatus zrgiRegen(ZrDbObjectId entity, bool unused = true);
int zrgiRegenerateNewStyle(ZrDbEntity* entity); // as it is now, while it is open; 0
bool zrgiPushState();
bool zrgiPopState();
