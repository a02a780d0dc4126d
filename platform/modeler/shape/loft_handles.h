// Where the skin of a loft can be taken hold of, to turn and stretch the direction in which it leaves its
// first and its last section.
#pragma once

#include "modeler/history.h"

namespace zr
{

ZrGePoint3d middleOf(const ZrGeCurve3d& curve);       // by its parameters
double lengthOf(const std::vector<Curves>& sections); // from the first to the last, past their middles

// Of each section its border, along the skin. Empty: it has no such directions.
std::vector<SizeHandle> draftHandles(const LoftWishes& wishes, const std::vector<Curves>& sections);
LoftWishes withDraftMoved(const LoftWishes& wishes, const std::vector<Curves>& sections, int handle,
                          const ZrGeVector3d& way);

// `reach` is that of a bulge of 1.
double bulgeMoved(double bulge, const ZrGeVector3d& reach, const ZrGeVector3d& way);

// From a tip aside, as far as a bulge of 1. Empty: the skin runs straight to them, or there are none.
struct TipWay {
    bool isStart;
    Sight way;
};
std::vector<TipWay> tipWays(const LoftWishes& wishes, const std::vector<Curves>& sections);

} // namespace zr
