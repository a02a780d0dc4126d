// Questions before changes of a drawing are given up.
#pragma once

// What the user wants done with the changes.
enum class ZrSaveDlgAnswer : int { Nothing = -2, Cancel = -1, DontSave = 0, Save = 1 };

// Asks when the drawing has changed, or in any case with `force`. Listeners of the editor have the last word.
ZrSaveDlgAnswer AskToSaveChg(bool force);
ZrSaveDlgAnswer SaveModifiedDrawingDialog(const wchar_t* name);
// After a save in the format of an older release: Save means in the present one, whose name the user then
// gives. Nobody is asked on the command line.
ZrSaveDlgAnswer AskToUpdateFormat();
bool zredIsDocModified(short mask); // any of these kinds of change, but for the window's
