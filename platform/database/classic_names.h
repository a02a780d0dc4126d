// Names of objects and selection sets in lists of typed values. The first word tells which one; the second is
// a stamp, which keeps numbers that a program made up from being taken for a name.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

void zrdbSetKey(zds_name& name);                    // stamps it, once its first word stands
Zorv::ErrorStatus zrdbValKey(const zds_name& name); // eStaleName: the stamp is wrong

Zorv::ErrorStatus zrdbGetZdsName(zds_name& name, ZrDbObjectId id);
Zorv::ErrorStatus zrdbGetObjectId(ZrDbObjectId& id, const zds_name& name); // null for a foreign name
