// Earlier views of a viewport, and smooth changes between two.
#pragma once

#include "base/forward.h"

// Requests to zoom that a gesture has left behind.
bool zoomRequestPending();
