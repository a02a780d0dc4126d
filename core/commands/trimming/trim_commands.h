// Commands that cut curves, prolong them and join their corners.
#pragma once

void trimCmd();
void extendCmd();
void breakCmd();
void breakAtPointCmd(); // BREAKATPOINT: in two, without a gap
void offsetCmd();
void joinCmd();
void reverseCommand();
void lengthenCmd();
void filletCmd();
void chamferCmd();
void blendCommand();
void ccBLEND();
