// The hatch that a click would make, while the pointer moves over the drawing.
#pragma once

#include <memory>

#include "boundaries/traced_area.h"
#include "hatch/hatch_settings.h"

class ZrDbEntity;

class ZrHatchLivePreview
{
public:
    // Null: nothing closed lies there, or the user doesn't want to see it.
    std::unique_ptr<ZrDbEntity> at(const ZrGePoint3d& point, const fb0data& settings,
                                   const TraceChoice& choice);

private:
    bool m_isTooSlow = false; // this drawing has too much in it to be looked at during each move
};
