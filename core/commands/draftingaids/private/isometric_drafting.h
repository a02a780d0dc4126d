// The command ISODRAFT, and the variables that show other values while it is on.
#pragma once

void startIsometricDrafting();
void stopIsometricDrafting();
void ccISODRAFT();
