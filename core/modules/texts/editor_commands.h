// Toolbars that were made for numbered commands drive the open text with them.
#pragma once

// `data` and `more` are what the command wants: addresses of a text, a number or a colour, or a whole number
// itself. 14 makes letters bold, and 12 as high as the double at `data` says. False: no text is open.
bool IPESendCommand(int command, void* data, void* more);
