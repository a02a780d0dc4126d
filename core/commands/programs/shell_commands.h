// Commands that alias files define: names that run programs.
#pragma once

#include "runtime/ZrString.h"

struct ZrPgpShellCommand;

void initPgpShellCommands(); // those of the files as they are now
void runShellCommand(const ZrPgpShellCommand& program, const ZrString& argument); // says what went wrong
