// SKETCH draws what the pointer draws.
#pragma once

#include "base/Notice.h"

enum class SketchTool { Pen, Highlighter };

void sketchCmd();

// At the start of SKETCH with a pen, and whenever the user has taken another tool or colour: its number.
extern Notice<SketchTool, short> sketchToolChanged;
