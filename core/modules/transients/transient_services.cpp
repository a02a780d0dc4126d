#include "modules/transients/transient_services.h"

#include "transients/x_markers.h"

void OPMxmark(double x, double y, double z, XmarkId** marker)
{
    constexpr int white = 7;
    constexpr double size = 0.02;
    XmarkWithCircle(x, y, z, marker, white, size, 0);
}

void OPMxemark(XmarkId** marker)
{
    Xemark(marker);
}
