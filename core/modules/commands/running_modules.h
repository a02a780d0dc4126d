// For modules that clear the way, or bring others in.
#pragma once

#include "runtime/resbuf.h"

class ZrRxGenHand;
struct RxZDSAppTableEntryType;

int zredEatCommandThroat(); // drops what was typed ahead and cancels what runs. 0: there is no command line
int ZrEdDemandLoadedCmd(const wchar_t* command,
                        bool isInsideAnother); // ZorvAppInfo::LoadResult of who has it
void zredUnloadAllApps(bool asCommand);

const wchar_t* zredGetAppName(); // whose function runs; null: none
// Modules, along the support path.
int zredZrxLoad(const wchar_t* file);
int zredZrxUnload(const wchar_t* file);
resbuf* zredZrxLoaded(); // names of files, a new list; null: none

// How list programs see a module: what they asked of it last, and what it answered. Null without one.
RxZDSAppTableEntryType* zdsi_getGApp(ZrRxGenHand* module);

// For programs that work on while the user reads: what was said so far is shown, and with the second one also
// what has changed in the drawing.
void zdsi_flushcommandline();
void zdsi_forcehighlight();

// Modules that others stand on, and that stay until the program ends.
bool zrrxLoadReferencedModule(const wchar_t* name);
void zrrxUnloadReferencedModules(); // the last loaded first
