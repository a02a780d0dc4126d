// What a document remembers about its commands between two prompts.
#pragma once

#include "runtime/ZrString.h"

enum class MultipleCommand { Off, Repeats, WaitsForName };

struct DocumentCommands {
    ZrString previousName;     // what Enter repeats
    ZrString pendingName;      // as the user knows it, with its prefixes
    bool restoreNames = false; // from the processor, before the next prompt
    bool keepPreviousName = false;
    bool recordsNames = true; // a program may run commands that Enter doesn't repeat
    MultipleCommand multiple = MultipleCommand::Off;
    bool repeated = false; // the running command was started by Enter
    int version = 0;       // for the next command; 256 and more: of the command that is repeated
    bool mayPrompt = true;
    bool promptShown = false;
};

DocumentCommands* documentCommands(); // of the current document; null without one
