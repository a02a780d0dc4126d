// What an installed client may know of a drawing that has opened. Without one nothing is gathered.
#pragma once

#include <chrono>

#include "base/forward.h"

void recordOpenedDrawing(const ZrApDocument& document, std::chrono::duration<double> time);
