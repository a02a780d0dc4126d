// Lines, and where they stand in the window.
#pragma once

#include "support/Drafting.h"
#include "support/lines.h"

#include "application/current_drawing.h"
#include "database/ZrDbGroup.h"
#include "display/ZrDisplay.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

class ShownLines : public Drafting
{
protected:
    Pixel at(double x, double y) const
    {
        const double local[3] = {x, y, 0};
        Pixel p;
        localToPixel(local, &p.x, &p.y);
        p.y = ZrDisplay::curDisplay()->height() - 1 - p.y;
        return p;
    }

    // Height of each line that is left.
    std::string heights() const { return heightsOf(database()); }
};

// The first and the last object become a group.
inline void groupEnds(ZrDbDatabase* drawing, const wchar_t* name)
{
    const ZrDbSpace* const space = zrdbSpaceOf(drawing->modelSpaceId());
    auto* const group = new ZrDbGroup(L"");
    zrdbAddGroup(drawing, group, name);
    group->append({space->first(), space->last()});
    group->close();
}
