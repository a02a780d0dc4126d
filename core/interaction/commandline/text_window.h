// What stands beside the drawing: the text window, and a screen without anything else.
#pragma once

// The window with all that the command line has said, where the host has one: for what a command lists. A
// host whose command line grows with lists leaves it as the user has it.
void openTextWindow();
void closeTextWindow(); // back to the drawing

// The user wants them.
void showTextScreen();
void showDrawingScreen();
