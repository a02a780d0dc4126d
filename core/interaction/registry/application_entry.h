// A module as list programs see it: what it was asked and what it answered.
#pragma once

#include "runtime/resbuf.h"

class ZrRxGenHand;

struct RxZDSAppTableEntryType {
    const wchar_t* name = nullptr;
    int functionCode = -1;         // of the function that runs
    int depth = 0;                 // calls in progress; only then can a result be set
    resbuf* args = nullptr;        // of the call; the caller's
    ZrRxGenHand* module = nullptr; // null: the core itself
    resbuf* result = nullptr;
    short resultType = RTVOID;
};

// The module whose code runs now: null outside any.
RxZDSAppTableEntryType* getGApp();
RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* entry); // the old one
RxZDSAppTableEntryType* entryOf(ZrRxGenHand& module);           // stays as long as the module itself
void relGApp();
RxZDSAppTableEntryType* coreApplication(); // stands for the core's own commands

// Where the program that runs in the current document has its entry; null: none runs. The throat fills it in.
extern RxZDSAppTableEntryType** (*entryOfRunningProgram)();
