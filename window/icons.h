#pragma once

#include "imaging/image.h"

#include <QIcon>

QIcon iconOf(const Imvel::Image& picture);
