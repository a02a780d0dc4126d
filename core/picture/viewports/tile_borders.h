// Lines between the tiles of model space can be dragged. That moves them; a tile with no room left goes to
// its neighbour. A drag from the end of a line, or with Control, cuts the tile under the pointer in two.
// Places are shares of the drawing area.
#pragma once

#include <optional>
#include <vector>

#include "geometry/points.h"
#include "viewports/tile_sets.h"

namespace mviews
{
struct BorderDrag {
    std::optional<double> x, y; // of the vertical and the horizontal line under the press, or both
    bool cuts = false, isFromEnd = false;
};

struct TileChange {
    enum class Kind { None, Move, Cut, Join };

    Kind kind = Kind::None;
    std::vector<TilePlace> places;
    ZrViewport* dropped = nullptr;
};

std::optional<BorderDrag> borderAt(const ZrGePoint2d& place, bool cuts); // none: no line is near
TileChange changeBy(const BorderDrag& drag, ZrGePoint2d to);
void apply(const TileChange& change); // one step of undo
} // namespace mviews
