// The commands that open and close drawings, for the table of routines.
#pragma once

namespace ShutdownAction
{
inline constexpr int Quit = 1;
inline constexpr int Close = 2;
inline constexpr int CloseAll = 3;
inline constexpr int SaveAll = 4;
inline constexpr int DiscardAll = 5;
} // namespace ShutdownAction

void quitCommand();
void closeCommand();
void closeAllCommand();
void openCommand();
void recoverCommand();
void exchangeInputCommand(); // DXFIN
void fileOpenCommand();      // without dialogs, into the window that is there
void endCommand();           // saves and closes, for scripts
void newCommand(bool quick); // quick: from the usual template, without a question
