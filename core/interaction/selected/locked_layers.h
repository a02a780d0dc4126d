#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;

bool isOnLockedLayer(const ZrDbEntity& entity); // nobody may change it, so nothing invites to that

// Its own, or that of the block reference whose attribute it is. Null: it may be changed.
ZrDbObjectId lockedLayerOf(const ZrDbEntity& entity);
