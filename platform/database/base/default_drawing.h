#pragma once

#include "runtime/status.h"

class ZrDbDatabase;

namespace zr
{

// The tables, layers, linetypes, styles and spaces that every drawing has.
void buildDefaultDrawing(ZrDbDatabase& database);
// Adds what a drawing from a file lacks of them, and counts it. On failure the drawing is of no use.
Zorv::ErrorStatus completeDrawing(ZrDbDatabase& database, int& made);

void addUsualScales(ZrDbDatabase& database); // of the user's list, for MEASUREMENT, beside 1:1

} // namespace zr
