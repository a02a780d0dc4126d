// The steps that bring the core up, each with what takes it down again.
#pragma once

class ZrApAppImp;

bool runStartupSteps(ZrApAppImp& application);      // false: a step failed, and those after it were left out
void takeBackStartupSteps(ZrApAppImp& application); // what was started, and nothing else

void checkScreen(); // warns of one that is too small
