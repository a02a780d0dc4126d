// What hosts and modules want to show after the start, one after the other: the most important first, each
// after a pause, and none while a script or a list program drives.
#pragma once

using StartupUi = void (*)(); // null: a pause

bool zredRegisterStartupUiCallback(StartupUi show, unsigned delay, double priority); // milliseconds
void zredShowStartupUi(); // the host, as soon as it can show something

bool zredIsFirstRun(); // of this user; for as long as this run lasts
