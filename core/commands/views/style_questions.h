// Questions for the visual styles of the current drawing.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrGiVisualStyle;

ZrDbObjectId askVisualStyle(); // by its name, with a list for who wants one; null: the user gave up
bool askStyleOfView(ZrDbObjectId& style); // beginning with the one that it has, or null; false: it stays

// What SHADEMODE shows: hidden, flat, round, and the last two with edges.
inline constexpr int firstShadeMode = 2, lastShadeMode = 6;
ZrGiVisualStyle lookOfShadeMode(int mode);
