#pragma once

#include "database/ZrDbObject.h"

class ZrDbEntity;

namespace zr
{

// Whoever sees both takes them for one, also by their attributes.
bool areAlike(const ZrDbEntity& one, const ZrDbEntity& other);

// Objects of the same kinds at the same places, with the same texts.
bool showsTheSame(ZrDbObjectId block, ZrDbObjectId other);

} // namespace zr
