// Blocks that are longer in one direction than in another. Some entities, such as solids, can't be stretched
// so by themselves: when the rest is taken apart, they stay in a block.
#pragma once

#include <memory>

class ZrDbBlockReference;

// Shows those alone, in the same place; the caller puts it into the drawing. Null: there are none.
std::unique_ptr<ZrDbBlockReference> zrdbUnstretchablePart(const ZrDbBlockReference& whole);
