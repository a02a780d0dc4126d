// The lines of what a viewport shows, as they lie in the world: for quick pictures of a view that moves.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "database/stub.h"
#include "geometry/points.h"
#include "graphics/words.h"

class ZrViewport;

struct SpaceLine {
    ZrGePoint3d from, to;
    std::uint32_t colour; // 0x00RRGGBB, as it is seen
    const ZrDbStub* object;
};

using SpaceLines = std::shared_ptr<const std::vector<SpaceLine>>;

// Of what `draw` draws over the drawing.
std::vector<SpaceLine> linesOfCopies(ZrViewport& viewport, DrawingMode mode,
                                     const std::function<void()>& draw);

// Gathered now if those that the viewport keeps don't serve. Null: the user interrupts.
SpaceLines linesOf(ZrViewport& viewport);
