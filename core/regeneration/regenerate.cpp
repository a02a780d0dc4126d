// Entities don't draw themselves yet.
#include "regeneration/regenerate.h"

void tregenall(bool, bool, bool) {}

void mundrawx(ZrDbStub*) {}

bool regenEntity(ZrDbStub*)
{
    return true;
}

void regenall()
{
    tregenall(true, true, true);
}

bool qrgpend()
{
    return false;
}

void doDelayedRegens() {}
