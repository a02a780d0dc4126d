// What stands behind a view: asked for on the command line.
#pragma once

#include <optional>

#include "runtime/ZrDbObjectId.h"

// Of its own in the current drawing; null takes the background away. Nothing: the user gave up.
std::optional<ZrDbObjectId> askBackground();
