// PSOUT: the drawing on a page of PostScript that other programs place.
#pragma once

#include "runtime/ZrString.h"

class CPSConfig;

// Null: asks for the file, and how to write it; else it is written as the last one was. 0, or -1: not
// written.
int psoutCommand(const ZrString* fileName);

// What to plot, preview, units, scale and paper, in this order. False: cancelled.
bool askHowToWrite(CPSConfig& how);
