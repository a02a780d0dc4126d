#pragma once

#include "imaging/image.h"

struct fbgpdata;

// One of the nine gradients, in colours, angle and place of the given one: for lists to choose from.
Imvel::Image gradientPicture(int index, const fbgpdata& look, int pixels);
