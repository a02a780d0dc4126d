// The last steps before the program ends, in order or after a fatal error.
#pragma once

void quitcmd();
void zorv_crash(bool fatal); // saves each changed drawing beside its file
void edexit();               // the entry of the clean-up list
