// Kinds of objects of which users always pick parts, never the whole. Those derived from them are other
// kinds.
#pragma once

class ZrRxClass;

void zredRegisterForcedSubentityClass(const ZrRxClass* aClass);
void zredUnregisterForcedSubentityClass(const ZrRxClass* aClass);
