// Commands that nobody may use on this computer. An administrator lists them among the settings of the
// machine, below Kestova\SubsetCommands: a text each, the command's name in Base64.
#pragma once

#include <set>

#include "runtime/ZrString.h"

const std::set<ZrString>& forbiddenCommands(); // in capitals
bool zrIsKestovaAllowed(const ZrString& command);
