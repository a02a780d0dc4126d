#include "viewports/view_transforms.h"

// No viewport has a picture yet.
bool cvptl(int, int, double*)
{
    return false;
}

bool cvltp(const double*, int*, int*)
{
    return false;
}
