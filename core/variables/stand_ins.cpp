// The dialogue of SETVAR, elevations for a while, and isometric drafting, as long as nobody uses them.
#include <numbers>

#include "variables/system_variables.h"

int setvarc(const wchar_t*, bool)
{
    return 0;
}
int zrediGetSysvarList(const wchar_t*, std::vector<ZrString>&, std::vector<ZrString>&)
{
    return 0;
}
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
