// Views are plain for now: the picture is the drawing seen from above, so all coordinates agree.
#include "viewports/view_transforms.h"

#include "application/current_drawing.h"

bool cvwtd(double*, bool)
{
    return GetCurVP();
}

bool cvdtw(double*)
{
    return GetCurVP();
}

bool cvltd(double*)
{
    return GetCurVP();
}

bool cvdtl(double*)
{
    return GetCurVP();
}

bool cvwtdv(double*)
{
    return GetCurVP();
}

bool cvdtwv(double*)
{
    return GetCurVP();
}

bool cvutd(double*)
{
    return GetCurVP();
}
