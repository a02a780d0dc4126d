#include "snapping/DizuDive.h"

void DizuDive::ResetAsnap()
{
    *this = DizuDive();
}

// Nothing is searched yet: a sample keeps the pointer's point.
bool DizuDive::smartsnapOK(double*)
{
    return false;
}
