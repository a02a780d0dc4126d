// After a crash a program may tell the makers of this one, where the settings name such a program.
#pragma once

class ZrString;

void InitializeQVD(); // looks it up: after a crash the settings may be out of reach
// With what is known about this program, its drawing and the crash, unless the user wants no reports
// (REPORTERROR). Waits for that program for a while, as it may want to look at this one.
void reportCrash();

// What that program is given besides: the machine's arguments, then the user's. False: the user has no
// settings for it.
bool tryGetMiniDumpSendAppArgs(ZrString& arguments);
