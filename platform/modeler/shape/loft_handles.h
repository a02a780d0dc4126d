// Where the skin of a loft can be taken hold of, to turn and stretch the direction in which it leaves its
// first and its last section.
#pragma once

#include "modeler/history.h"

namespace zr
{

double lengthOf(const std::vector<Curves>& sections); // from the first to the last, past their middles

// Of each section its border, along the skin. Empty: it has no such directions.
std::vector<SizeHandle> draftHandles(const LoftWishes& wishes, const std::vector<Curves>& sections);
LoftWishes withDraftMoved(const LoftWishes& wishes, const std::vector<Curves>& sections, int handle,
                          const ZrGeVector3d& way);

} // namespace zr
