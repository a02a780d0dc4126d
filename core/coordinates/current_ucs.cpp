#include "coordinates/current_ucs.h"

// Every drawing has the world's coordinate system alone.
int apply_cs(ZrDbUcsPlane&, int, int, bool)
{
    return 0;
}

void ini_newcs() {}

void ini_prcs() {}

int applyPendingUCS()
{
    constexpr int nonePending = 2;
    return nonePending;
}

void deletePendingUCS() {}

bool isPendingUCS()
{
    return false;
}
