// How a box and a cone look in a visual style, for lists of styles.
#pragma once

#include "imaging/image.h"

class ZrGiVisualStyle;

Imvel::Image sampleOf(const ZrGiVisualStyle& style, int width, int height);
