// The elevation of new points, held at another value for a while.
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "variables/system_variables.h"

namespace
{
struct ElevationsBefore {
    std::vector<double> values;
};
} // namespace

// Calls nest, with a stack for each document. From elevation 0, elevfake(5) and elevfake(8) leave
// 8; one elevunfake() brings back 5, the next 0.
void elevfake(double elevation)
{
    if (!GetDocGlobals() || !csps)
        return;
    GetDocGlobals()->part<ElevationsBefore>().values.push_back(csps->localElevation());
    csps->setLocalElevation(elevation);
}

void elevunfake()
{
    if (!GetDocGlobals() || !csps)
        return;
    std::vector<double>& values = GetDocGlobals()->part<ElevationsBefore>().values;
    // A call without a matching elevfake() changes nothing.
    if (values.empty())
        return;
    csps->setLocalElevation(values.back());
    values.pop_back();
}
