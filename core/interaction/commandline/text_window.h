// What stands beside the drawing: the text window, and a screen without anything else.
#pragma once

// The window with all that the command line has said, where the host has one.
void openTextWindow();
void closeTextWindow(); // back to the drawing
