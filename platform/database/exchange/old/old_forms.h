// What became of entities before their class came up: polylines with vertices of their own, plain texts,
// lines.
#pragma once

#include <memory>
#include <vector>

#include "runtime/forward.h"

class ZrDbMText;
class ZrDbTaggedText;
class ZrRxClass;

namespace zr
{

using OldForms = std::vector<std::unique_ptr<ZrDbEntity>>;

// In no drawing, with the properties of the entity; none: nothing old looks like it. `isOld` tells which
// classes need no other form.
OldForms oldFormsOf(const ZrDbEntity& entity, bool (*isOld)(const ZrRxClass* aClass));
// Attributes had a single line. Further ones that are seen get tags of their own, such as NOTE_2.
std::vector<std::unique_ptr<ZrDbTaggedText>> oldLinesOf(const ZrDbTaggedText& text);
bool isSeenInLines(const ZrDbTaggedText& text);
bool isOneLine(const ZrDbMText& text);
bool becomesEdges(const ZrDbEntity& entity); // as solids do

} // namespace zr
