/*
 * Changes the view while a block is being placed if the block sticks out of it or looks too small
 * or too large. zoomWhileInsert() turns the world extents into a box in the view. wantedShare()
 * says what percentage of the view's height the box's diagonal should take, and that becomes a
 * square around the place.
 */
#include "blocks/private/insert_zoom.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "documents/DocumentActivity.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "window/locked_viewport.h"
#include "window/view_change.h"
#include "window/view_extents.h"

namespace
{
bool isDrivenByProgram()
{
    return GetDocGlobals()->programInput() != 0 || activity().scriptAnswers;
}

// The share of the view's height that it is to take, in percent. 0: it may stay as it is.
int wantedShare(const DisplayRect& block, const ViewChange& now)
{
    const int least = getSysVarInt(L"JIGZOOMMIN"), most = getSysVarInt(L"JIGZOOMMAX");
    const double height = now.view.height;
    // A block that sticks out gets the largest share. If that is 0 or less, the view stays.
    if (!DisplayRect::around(now.view.centre, height * now.aspectRatio(), height).contains(block))
        return std::max(most, 0);
    const double share = 100 * std::hypot(block.width(), block.height()) / height;
    return least > 0 && share < least ? least : most > 0 && share > most ? most : 0;
}
} // namespace

bool zoomWhileInsert(const ZrDbBlockReference& reference, const ZrGePoint3d& place)
{
    ZrDbExtents extents;
    if (isDrivenByProgram() || activeViewportIsLocked() || reference.getGeomExtents(extents) != Zorv::eOk)
        return false;
    extents.grow(place);
    const std::optional<DisplayRect> block = boxInView(extents);
    ZrGePoint3d centre = place;
    if (!block || !cvwtd(centre.data()))
        return false;
    ViewChange change;
    const int share = wantedShare(*block, change);
    // In a view 100 high, a box of 3 by 4 has the diagonal 5 and takes 5 percent. If at least 10
    // are wanted, the side is 100 * 5 / 10 = 50.
    const double side = share ? 100 * std::hypot(block->width(), block->height()) / share : 0;
    if (side <= 0)
        return false;
    change.fit(DisplayRect::around({centre.x, centre.y}, side, side));
    return change.show();
}
