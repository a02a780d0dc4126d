// What panels and dialogs offer: the patterns that the program finds.
#pragma once

#include <functional>
#include <vector>

#include "runtime/ZrString.h"

std::vector<ZrString>
getPredefinedPatterns();                   // of the file for drawings such as the current one, as it has them
std::vector<ZrString> getCustomPatterns(); // those that have files of their own, in the support folders
std::vector<ZrString> allPatterns();       // both, after those that the user likes

// The same for panels that show them one after the other. Only one such walk can go on at a time.
bool zredHatchUtilStartPat(int skipped); // false: there are no more than these
bool zredHatchUtilNextPat(ZrString& name);
bool zredHatchUtilNextPat(ZrString& name, int& type); // 1: for sheets, -1: for models, 0: nobody says
void zredHatchUtilEndPat();
