// Questions for the visual styles of the current drawing.
#pragma once

#include "runtime/ZrDbObjectId.h"

ZrDbObjectId askVisualStyle(); // by its name, with a list for who wants one; null: the user gave up
