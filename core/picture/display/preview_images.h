// Pictures that the display makes for others, as pictures that can be scaled and written to files.
#pragma once

#include "imaging/image.h"

class GenericBmpPreview;

Imvel::Image imageOf(const GenericBmpPreview& preview);
