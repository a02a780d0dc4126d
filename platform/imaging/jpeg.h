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

} // namespace zr
