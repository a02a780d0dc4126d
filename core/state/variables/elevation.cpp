// The elevation of new points: ELEVATION, or for a while that of the points before.
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "variables/system_variables.h"

namespace
{
struct TemporaryElevations {
    std::vector<double> heights; // local
};

std::vector<double>* temporaryElevations()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<TemporaryElevations>().heights : nullptr;
}
} // namespace

double currentElevation()
{
    const std::vector<double>* const heights = temporaryElevations();
    if (!heights || heights->empty())
        return getSysVarReal(L"ELEVATION");
    ZrGePoint3d point(0, 0, heights->back());
    cvltu(point.data(), point.data());
    return point.z;
}

void elevfake(double height)
{
    if (std::vector<double>* const heights = temporaryElevations())
        heights->push_back(height);
}

void elevunfake()
{
    if (std::vector<double>* const heights = temporaryElevations(); heights && !heights->empty())
        heights->pop_back();
}
