// The built-in commands as a table.
#pragma once

#include <span>

#include "runtime/status.h"

struct CoreCommand {
    const wchar_t* name;
    unsigned localNameMessage; // 0: the same name in all languages
    unsigned flags;            // CommandFlag
    void (*routine)();
};

std::span<const CoreCommand> coreCommands();

const CoreCommand* findCoreCommand(unsigned localNameMessage);
Zorv::ErrorStatus addCoreCommand(const CoreCommand& row);
