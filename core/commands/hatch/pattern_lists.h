// What panels and dialogs offer: the patterns that the program finds.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

std::vector<ZrString>
getPredefinedPatterns();                   // of the file for drawings such as the current one, as it has them
std::vector<ZrString> getCustomPatterns(); // those that have files of their own, in the support folders
std::vector<ZrString> allPatterns();       // both
