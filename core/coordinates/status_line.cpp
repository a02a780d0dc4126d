#include "coordinates/status_line.h"

// No host shows a status line yet.
void modeline() {}

void modelupd(int) {}

void coordline(upacket*) {}
