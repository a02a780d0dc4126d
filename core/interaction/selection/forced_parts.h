// Kinds of objects of which users always pick parts, never the whole. Those derived from them are other
// kinds.
#pragma once

#include <set>

class ZrRxClass;

std::set<const ZrRxClass*>& classesPickedInParts();
