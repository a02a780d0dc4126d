/*
 * Registers AssocDraggerParams with the runtime class system as a child of ZrRxObject.
 */
#include "dragging/drag_hooks.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(AssocDraggerParams, L"ZrRxObject", zrrxInstantiateClass<AssocDraggerParams>)
