/*
 * Draws a grey rectangle around each group of objects, square to the screen. boxesOf gathers the
 * extents of the members, show keeps them and enters the object as a transient, and hide takes it
 * out again. The rectangle itself isn't kept: subViewportDraw works it out from the stored boxes
 * at each drawing, so it follows the view.
 */
#include "grips/private/group_frames.h"

#include <array>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "geometry/corners.h"
#include "gi/colour.h"
#include "transients/transient_calls.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/ZrViewport.h"

GroupBoxes boxesOf(const ZrDbObjectIdArray& members)
{
    GroupBoxes boxes;
    for (const ZrDbObjectId id : members) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (ZrDbExtents own; entity && entity->getGeomExtents(own) == Zorv::eOk)
            boxes.push_back(own);
    }
    return boxes;
}

// Converts all corners and not just the two extreme points, because a box seen at an angle reaches
// further than those two tell. Without a viewport or boxes the result stays invalid, and the
// caller skips the group.
ZrDbExtents seenBox(const GroupBoxes& boxes)
{
    ZrDbExtents seen;
    const ZrViewport* const viewport = GetCurVP();
    if (viewport)
        for (const ZrDbExtents& box : boxes)
            for (const ZrGePoint3d& corner : zr::cornersOf(box.minPoint(), box.maxPoint()))
                seen.grow(viewport->cvwtd(corner));
    return seen;
}

void GroupFrames::show(std::vector<GroupBoxes> groups)
{
    hide(); // there may be other viewports now
    m_groups = std::move(groups);
    m_isShown = !m_groups.empty() && addTransientOfSpace(this, kTransientFeedback);
}

void GroupFrames::hide()
{
    if (std::exchange(m_isShown, false))
        EraseTransient(this);
}

void GroupFrames::subViewportDraw(ZrGiViewportDraw* draw)
{
    constexpr double flat = 1e-4, widening = 0.05, margin = 0.025;
    draw->subEntityTraits().setTrueColor(ZrCmEntityColor(137, 137, 137));
    for (const GroupBoxes& group : m_groups) {
        const ZrDbExtents box = seenBox(group);
        if (!box.isValid())
            continue;
        ZrGePoint3d low = box.minPoint(), high = box.maxPoint();
        const ZrGeVector3d size = high - low;
        if (size.x < flat && size.y < flat)
            continue;
        const double x = size.x < flat ? widening * size.y : 0, y = size.y < flat ? widening * size.x : 0;
        const double left = low.x - x - margin * (size.x + 2 * x),
                     right = high.x + x + margin * (size.x + 2 * x);
        const double bottom = low.y - y - margin * (size.y + 2 * y),
                     top = high.y + y + margin * (size.y + 2 * y);
        // The first corner comes again at the end to close the line.
        const std::array<ZrGePoint3d, 5> corners{
            {{left, bottom, 0}, {right, bottom, 0}, {right, top, 0}, {left, top, 0}, {left, bottom, 0}}};
        draw->geometry().polylineDc(5, corners.data());
    }
}
