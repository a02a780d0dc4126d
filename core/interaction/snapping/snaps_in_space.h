// Object snaps of things in space: 3DOSMODE says which of them run. They are typed like others for one point.
#pragma once

class ZrDbCustomOsnapMode;

void init3dOsnaps();
void term3dOsnaps();

int bitOf3dOsnap(const ZrDbCustomOsnapMode* mode); // in 3DOSMODE; 0: it is another one
bool is3DOsnapMode(const ZrDbCustomOsnapMode* mode);
bool snapsToEdgesInSpace(const ZrDbCustomOsnapMode* mode); // their ends or middles
bool is3DOSnapIsOff(int bit); // all are, and the user hasn't typed this one for the next point
