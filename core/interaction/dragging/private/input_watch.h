#pragma once

// A slow picture gives way to the pointer: new input stops what is being drawn. Looks every 25 ms at the
// most.
void stopForInput();
