// The closed outline that an old extrusion or revolution sweeps.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curves3d.h"
#include "oldsolids/private/node_record.h"

struct LgsOutline {
    unsigned fault = 0; // the message that tells why it can't be swept; 0: it can
    std::vector<std::unique_ptr<ZrGeCurve3d>> segments;
};

LgsOutline outlineOf(const LgsNodeRecord& record);
