// The lines of what a viewport shows, as they lie in the world: for quick pictures of a view that moves.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "database/stub.h"
#include "geometry/points.h"
#include "graphics/words.h"

class ZrGiContextImp;
class ZrViewport;

struct SpaceLine {
    ZrGePoint3d from, to;
    std::uint32_t colour; // 0x00RRGGBB, as it is seen
    const ZrDbStub* object;
};

using SpaceLines = std::shared_ptr<const std::vector<SpaceLine>>;

// Draws something with that context: to where it leads.
using DrawCopies = std::function<void(ZrGiContextImp& context)>;
// Of what lies over the drawing.
std::vector<SpaceLine> linesOfCopies(ZrViewport& viewport, DrawingMode mode, const DrawCopies& draw);

// Gathered now if those that the viewport keeps don't serve. Null: the user interrupts.
SpaceLines linesOf(ZrViewport& viewport);
