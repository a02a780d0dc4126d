// Settings for everybody on this machine, as text that an administrator edits: the form in which profiles
// are exported.
#pragma once

#include "pal/settings/key.h"

#include <string>
#include <vector>

namespace zr
{
// Later files win.
std::vector<std::string> machineSettingsFiles();

void readMachineText(const std::string& file, SettingsKey& machine);
} // namespace zr
