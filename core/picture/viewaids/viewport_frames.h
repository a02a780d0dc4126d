// Lines between tiles, and a frame in or around the viewport that the user works in.
#pragma once

#include "base/forward.h"

void showViewportFrames(ZrDisplay& display); // before a picture is painted
