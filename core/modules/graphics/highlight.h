// Highlights of objects by their names.
#pragma once

#include "base/forward.h"
#include "base/old_globals.h"
#include "gi/codes.h"
#include "runtime/ZrArray.h"

void menthilit(ZrDbStub* entity);

void entpathhilit(int count, ZrDbStub* const* path);
void entpathdehilit(int count, ZrDbStub* const* path);

// Regenerates the current entity of the scanner; `multiple`: with those that belong to it.
void zrgiRegenerate(bool multiple, ZrDbGlobals* unused = nullptr);
bool zrgiPushState();
bool zrgiPopState();
