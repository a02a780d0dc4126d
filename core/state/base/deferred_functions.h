// Functions that run one after another in one pass, during which any of them may queue, remove or run more.
#pragma once

#include <memory>

class DeferredFunctions;
using DeferredFunction = void (*)(void*);

DeferredFunctions* fl_new();
void fl_del(DeferredFunctions* list); // during a pass: once the pass has ended
int fl_queue(DeferredFunctions* list, DeferredFunction function, void* argument);  // -1: already queued
int fl_remove(DeferredFunctions* list, DeferredFunction function, void* argument); // -1: not queued
void fl_exec(DeferredFunctions* list);
bool fl_more(DeferredFunctions* list); // functions are left to run in this pass

extern DeferredFunctions* flshellcmd; // shell commands of the alias file; null: none yet
