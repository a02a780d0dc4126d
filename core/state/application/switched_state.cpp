#include "application/private/switched_state.h"

#define ZR_SWITCHED_HERE
#define ZR_SWITCHED(name, first) decltype(::name) name = first;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED
#undef ZR_SWITCHED_HERE

void SwitchedState::load()
{
#define ZR_SWITCHED(name, first) ::name = name;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED
    classicGeometryValues = &geometry;
    msps = modelSpace;
    psps = paperSpace;
    csps = isOnSheet ? &psps : &msps;
    estcs1();
}

void SwitchedState::save()
{
#define ZR_SWITCHED(name, first) name = ::name;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED
    modelSpace = msps;
    paperSpace = psps;
    isOnSheet = csps == &psps;
}
