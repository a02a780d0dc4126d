// Protocol extensions that come and go with a module: what its objects can do for others, attached to classes
// of other libraries.
#pragma once

#include "runtime/ZrRxClass.h"

using ZrRxClassGetter = ZrRxClass* (*)();

// Called by static initialisers, before any class stands: so it takes the functions that will know them.
//   zrrxQueuePEForInit(L"zrgeom", ZrDbFillet3DPE::desc, zrrxInstantiateClass<FilletOfSolids>,
//   ZrDb3dSolid::desc)
bool zrrxQueuePEForInit(const wchar_t* module, ZrRxClassGetter protocolClass, ZrRxCreator creator,
                        ZrRxClassGetter hostClass);
void zrrxInitPEsForModule(const wchar_t* module);
void zrrxTermPEsForModule(const wchar_t* module);
