// A button that is held on a picked object, while the pointer moves on, takes all that is picked along. With
// the right one the user is asked what becomes of it.
#pragma once

#include <cstdint>
#include <optional>

#include "geometry/points.h"
#include "runtime/ZrPoint.h"
#include "selected/SSet.h"

// For the command DROPGEOM, in the document; it takes it.
struct PickedDragStart {
    std::optional<ZrGePoint3d> from; // world
    bool asks = false;
    SSet picked{}; // before the press
};

// The one that runs; none: nothing is dragged. It may have come here from another drawing.
std::optional<PickedDragStart> runningPickedDrag();
void endPickedDragHere(); // its command, with nothing moved

class PickedDrag
{
public:
    void press(const ZrPoint<int>& pixel, bool isRight); // client pixels
    void move(const ZrPoint<int>& pixel, unsigned keyFlags);
    bool release(); // true: it was the end of a drag

private:
    void forget();

    PickedDragStart m_start; // from nowhere: nothing that is picked was there
    ZrPoint<int> m_pixel;
    std::uint32_t m_time = 0;
};
