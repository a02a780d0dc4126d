// Narrows or widens for a while to which viewports drawing goes.
#pragma once

void tosinglegen(); // the current viewport alone
void fromsinglegen();
bool inSingleGenState();
void toallgen();
void fromallgen();

void initentdlist(); // begins with the current viewport
bool entdlist();     // adds the current one in front; false: it was there
