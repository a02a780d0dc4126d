// The built-in commands as a table.
#pragma once

#include "runtime/status.h"

struct CoreCommand {
    const wchar_t* name;
    unsigned localNameMessage; // 0: the same name in all languages
    void (*entry)();
    bool (*leaveOut)(); // null: always there
    unsigned flags;     // CommandFlag
};

const CoreCommand* findCoreCommand(unsigned localNameMessage);
Zorv::ErrorStatus addCoreCommand(const CoreCommand& row);
