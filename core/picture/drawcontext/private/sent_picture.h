// Pictures on their way into all viewports that are being drawn.
#pragma once

#include "regeneration/Output.h"

class ZrGiImageBGRA32;

// Seen within the outline, which lies in its plane.
void sendPicture(const ZrGiImageBGRA32& image, const PictureFrame& frame,
                 const std::vector<ZrGePoint3d>& outline, int transparencyMode, bool isSmooth);
