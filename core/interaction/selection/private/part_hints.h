// Help for users who hold Ctrl to pick parts of objects.
#pragma once

class SSet;

void showBalloonForSubobjFilter(); // once in a run of the program
// A module that teaches hears of a pick that has found no parts while none were selected.
void noteCtrlPick(const SSet& found, const SSet& selected);
void InfoSvcSelectionCtrlPick();
