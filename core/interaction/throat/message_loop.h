// Turns the host's event loop.
#pragma once

bool runMessageLoop();  // one cycle; false: the program ends
int messageLoopDepth(); // how many cycles turn inside each other
