// Polylines that have a width.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;

// Whether it is one, light or with vertices of its own.
bool zrdbIsWide(const ZrDbEntity& entity);
bool zrdbIsWide(ZrDbObjectId id);
// Whether it has arcs, too: these become curves without a width when they are stretched in one direction.
bool zrdbIsWideAndBent(const ZrDbEntity& entity);
