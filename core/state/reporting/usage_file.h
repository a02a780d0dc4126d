// How the program is used, in a file that stays on this computer: a line for each record, beside the file of
// fatal errors. (setenv "ZORVUSAGE" "0") ends it from the next start on.
#pragma once

#include "runtime/forward.h"

ZrString usageFile();

// For hosts that a person sits at. A client that a module has installed stays.
void startUsageFile();
void endUsageFile();
