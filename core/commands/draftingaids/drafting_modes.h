// Short commands that set how the user drafts.
#pragma once

void orthoCmd();
void fillCmd();
void qtextCmd();
void blipmodeCmd();
void dragmodeCmd();
void ccATTDISP();
void isoplane();
void baseCmd();
void elevCmd();
void limitsc();
void idCmd();
void delayCmd();
void gridCmd();
void snapCmd();
void osnapCmd();   // which object snaps run
void osnap3dCmd(); // of those in space

// Asks whether the variable shall be on; Enter leaves it. False: it is as it was.
bool vonoff(const wchar_t* variable);
