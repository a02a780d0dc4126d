#pragma once

class ZrDbIdMapping;

namespace zr
{
// Copies of constrained objects keep to the same among themselves.
void copyConstraints(const ZrDbIdMapping& map);
} // namespace zr
