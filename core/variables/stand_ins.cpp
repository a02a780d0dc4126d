// Elevations for a while, and isometric drafting, as long as nobody uses them.
#include <numbers>

#include "variables/system_variables.h"

void elevfake(double) {}
void elevunfake() {}
int zredGetIsoDraftState()
{
    return 0;
}
double getPolarAng()
{
    return std::numbers::pi / 2;
}
