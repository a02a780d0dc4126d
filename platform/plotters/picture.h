// Plots as pictures.
#pragma once

class HardVrel;

// A bitmap where the path ends in .bmp, else PNG. False: interrupted, too large or not written. Then the old
// file is still there.
bool writePicturePlot(const HardVrel& page, const wchar_t* path, bool isUpsideDown = false,
                      double dotsPerMetre = 0); // 0: the picture has no size on paper
