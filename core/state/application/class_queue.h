// Runtime classes that register themselves before main, and modules that the core loads for itself.
#pragma once

class ZrRxClass;

int zrrxQueueClassForInitialization(ZrRxClass** storedClass, void (*initialize)());
void zrrxInitializeClassObjects(); // the first call creates them, later ones count
void zrrxDeleteClassObjects();     // and the call that matches the first deletes them

// Objects that are made when somebody asks for them by name.
namespace ZrRxStaticLinkSafeGlobal
{
bool queue(const wchar_t* name, void* (*make)());
void init(const wchar_t* name);
} // namespace ZrRxStaticLinkSafeGlobal
