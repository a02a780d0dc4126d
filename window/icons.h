#pragma once

#include "imaging/image.h"

#include <QIcon>

class ZrCmColor;

QIcon iconOf(const Imvel::Image& picture);
QIcon swatchOf(const ZrCmColor& colour); // none: clear
