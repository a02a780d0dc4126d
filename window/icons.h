#pragma once

#include "imaging/image.h"

#include <QIcon>
#include <QImage>

class ZrCmColor;

QImage imageOf(const Imvel::Image& picture);
QIcon iconOf(const Imvel::Image& picture);
QIcon swatchOf(const ZrCmColor& colour); // clear for none, and for that of the layer or the block
