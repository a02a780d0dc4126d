// What opening and closing ask of external references.
#pragma once

#include "runtime/status.h"

class ZrDbXrefGraph;

bool zorvRegenXref(); // draws them anew; false: there is no drawing
// Which drawings the current one shows, and these in turn. eNothingThere: there is none.
Zorv::ErrorStatus zredGetCurDwgXrefGraph(ZrDbXrefGraph& graph);
