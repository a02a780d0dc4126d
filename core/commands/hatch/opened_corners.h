// Corners of a hatched area that have opened, as one of their edges has left the other: there the next room
// begins.
#pragma once

#include <vector>

#include "hatch/compared_areas.h"
#include "hatch/followed_areas.h"

class OpenedCorners
{
public:
    OpenedCorners(const ZrDbImpHatch::Part& before, const ChangedBoundary& changed,
                  const ZrGeVector3d& normal);

    // It covers more than what was filled, and what its edges have passed over.
    bool leadInto(const std::vector<ZrDbHatchLoop>& area) const;

private:
    double sizeBeside(const std::vector<ZrDbHatchLoop>& area) const;

    const std::vector<ZrDbHatchLoop>& m_before;
    Outline m_outline;            // carried along with its edges. None: nobody knows where one has gone
    double m_opened = 0;          // the squares above the gaps
    std::vector<Outline> m_swept; // the way of each edge
};
