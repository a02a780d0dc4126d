#pragma once

#include <string>

namespace zr
{

// For photographs, which lose nothing that anybody sees. Three bytes for each pixel, the topmost row first.
// Empty: it can't be done.
std::string encodeJpeg(int width, int height, const std::string& redGreenBlue);

// How phones and cameras were held, or sheets lay in the scanner, from 1 to 8 as their files count it: 1 is
// upright, and whatever says nothing.
int turnOfPhoto(const std::string& file);

// Where its pixels lie on the upright picture, which is one wide and one high.
struct PhotoTurn {
    int x, y;                 // the corner where the lowest row begins
    int rowX, rowY, upX, upY; // where rows lead, and where the next one lies

    bool isAcross() const { return rowX == 0; } // what was wide is high
};
const PhotoTurn& photoTurn(int turn);

} // namespace zr
