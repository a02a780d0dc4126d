// Until the searches are there, a point is where the pointer stands.
#include "input/DocumentInput.h"
#include "snapping/DizuDive.h"

namespace
{

int keepAsConstrained(const double* point)
{
    if (DocumentInput* input = documentInput())
        input->tentativePoint.set(point[0], point[1], point[2]);
    return 1;
}

} // namespace

int osnap(PacqExpression*, int, double*, int, wchar_t**, ie_item*, int, short*, bool, bool)
{
    return 0;
}

int osmodes(int, char*, int)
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

int snapp(double*, double*)
{
    return 0;
}

int orthsnap(double*, double* point, bool)
{
    return keepAsConstrained(point);
}

int orthtrack(double*, double* point)
{
    return keepAsConstrained(point);
}
