// The elevation of new points: ELEVATION, or for a while that of the points before.
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"

namespace
{
// Kept by each document as a stack, so that temporary elevations can nest.
struct TemporaryElevations {
    std::vector<double> heights; // local
};

std::vector<double>* temporaryElevations()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<TemporaryElevations>().heights : nullptr;
}
} // namespace

// The last temporary height wins over ELEVATION and PELEVATION. Without a document or a header the
// answer is 0.
double currentElevation()
{
    const std::vector<double>* const heights = temporaryElevations();
    const ZrDbHeader* const header = activeHeader();
    if (!heights || heights->empty())
        return !header ? 0 : workingInPaperSpace() ? header->pelevation() : header->elevation();
    ZrGePoint3d point(0, 0, heights->back());
    // Converted in place, at the local origin; only the height is used.
    cvltu(point.data(), point.data());
    return point.z;
}

// Each call needs its elevunfake() while the same document is current, as both work on that
// document's stack.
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
