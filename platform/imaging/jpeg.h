#pragma once

#include <string>

namespace zr
{

// For photographs, which lose nothing that anybody sees. Three bytes for each pixel, the topmost row first.
// Empty: it can't be done.
std::string encodeJpeg(int width, int height, const std::string& redGreenBlue);

} // namespace zr
