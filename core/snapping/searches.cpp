// Grips and dimension points draw no pointer yet: a point is where it stands.
#include "snapping/DizuDive.h"

int snap_to_grips(upacket*, double*)
{
    return 0;
}

int snap_to_osnappt(double*)
{
    return 0;
}
