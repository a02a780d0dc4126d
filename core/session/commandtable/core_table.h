// The built-in commands as a table.
#pragma once

#include <span>

#include "runtime/status.h"

struct CoreCommand {
    const wchar_t* name;
    unsigned flags; // CommandFlag
    void (*routine)();
};

std::span<const CoreCommand> coreCommands();

const CoreCommand* findCoreCommand(std::wstring_view name);
Zorv::ErrorStatus addCoreCommand(const CoreCommand& row);
