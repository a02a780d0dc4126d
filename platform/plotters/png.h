// Plots as pictures.
#pragma once

class HardVrel;

// False: interrupted, too large or not written. Then the old file is still there.
bool writePngPlot(const HardVrel& page, const wchar_t* path, bool isUpsideDown = false);
