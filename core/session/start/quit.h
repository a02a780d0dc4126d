// The last steps before the program ends, in order or after a fatal error.
#pragma once

void quitcmd();
void edexit(); // the entry of the clean-up list
