// Makes the picture of the drawing anew.
#pragma once

#include "base/forward.h"

void tregenall(bool rebuildIndex, bool bothSpaces, bool throughRegenall);
