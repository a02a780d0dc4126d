// What modules of the program need before they can be loaded: a search, a permission, and words for the user.
#pragma once

void lendToModules();
void takeBackFromModules();
