#pragma once

class ZrDbEntity;

namespace zr
{

// Whoever sees both takes them for one, also by their attributes.
bool areAlike(const ZrDbEntity& one, const ZrDbEntity& other);

} // namespace zr
