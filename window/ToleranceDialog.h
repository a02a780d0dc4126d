// The boxes of a tolerance, as fields in rows.
#pragma once

#include "runtime/ZrString.h"

class MainWindow;

// The text as ZrDbFcf has it. False: cancelled.
bool askTolerance(MainWindow& window, ZrString& text);
