// Until the searches are there, a point is where the pointer stands.
#include "snapping/DizuDive.h"

int osnap(PacqExpression*, int, double*, int, wchar_t**, ie_item*, int, short*, bool, bool)
{
    return 0;
}

int snap_to_grips(upacket*, double*)
{
    return 0;
}

int snap_to_osnappt(double*)
{
    return 0;
}
