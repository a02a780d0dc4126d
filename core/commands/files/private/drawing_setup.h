// Brings a drawing that was read or made onto the screen.
#pragma once

#include "base/forward.h"

void showDrawing(ZrDbDatabase* database);
void markAsNew(ZrDbDatabase* database); // dates start now, and it has no content of its own
