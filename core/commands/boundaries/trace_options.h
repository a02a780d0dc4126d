// Which objects may bound the areas that a command traces, and whether islands count.
#pragma once

#include "boundaries/traced_area.h"

// Each answers false when it was cancelled; then nothing has changed.
bool askBoundarySet(TraceChoice& choice);
bool askIslands(TraceChoice& choice);      // without them: in which direction the outline lies
bool askTraceOptions(TraceChoice& choice); // of BOUNDARY
