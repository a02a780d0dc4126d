// Sizes that stand beside what is dragged.
#pragma once

class ZrDbDimData;
class ZrDbDimension;

void keepTextInView(ZrDbDimension& dimension);               // of a length that leaves the window
bool isSizeWanted(const ZrDbDimData* data, unsigned wanted); // DYNDIGRIP
