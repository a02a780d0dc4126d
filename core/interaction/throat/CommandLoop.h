// The loop that reads names and runs commands, as the throat knows it. It stands above the throat, and fills
// this in.
#pragma once

#include "throat/CommandProcessor.h"

struct CommandLoop {
    int (*begin)(); // in a new document: 0; -1: not yet
    void (*run)(CommandProcessor& processor, bool returnWhenQuiescent, MainCmdLoopMode& mode);
    bool (*readName)(bool returnWhenQuiescent);           // true: something was read
    int (*runPrepared)();                                 // RunResult
    void (*leave)();                                      // another document has its turn
    bool (*runInside)(const wchar_t* text, bool isTyped); // "'NAME" at another command's prompt
    void (*prompt)();                                     // "Command:", unless it already stands there
};
extern CommandLoop commandLoop;
