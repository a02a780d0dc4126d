/*
 * Forwards each call with its arguments unchanged to one function of the regeneration code and
 * hands back what that answers. No state is kept and no check is made here, so whatever the called
 * function demands of its arguments also holds for the callers of these names.
 */
#include "modules/graphics/old_names.h"

#include "regeneration/layer_colours.h"

void rejbox(double xMin, double yMin, double xMax, double yMax, eregion& region)
{
    indexRegionOf(xMin, yMin, xMax, yMax, region);
}

bool calcwnd(s_wnd& window, double aspectRatio, const ZrViewport& viewport, bool withoutViewports)
{
    return windowOfAll(window, aspectRatio, viewport, withoutViewports);
}

// A reference, not a copy: a value written under either name is seen under the other.
short& plotgen = drawsForPlotter;

void zredBLC()
{
    blcolor();
}

void redrawq()
{
    redrawAll();
}

bool redrawx(const std::vector<ZrViewport*>& regenerated, const std::vector<ZrViewport*>& redrawn)
{
    return redrawNow(regenerated, redrawn);
}

void redrawvq()
{
    redrawViewport();
}

bool qrgpend()
{
    return isRegenNeeded();
}

void clrrgpend()
{
    noteRegenIsDone();
}

void setrgpend()
{
    noteRegenIsNeeded();
}

void mundrawx(ZrDbStub* entity)
{
    undrawEntity(entity);
}

bool zclipseg(glineseg& segment, const ViewProjection& projection)
{
    return clipInDepth(segment, projection);
}

bool clipvec(glineseg& segment, const ZrViewport& viewport)
{
    return clipToSheet(segment, viewport);
}

void mseg(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    drawEdge(from, to);
}

void wseg(const glineseg& segment)
{
    drawEdgeInWorld(segment);
}

void updextents(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    growObjectExtents(a, b);
}

void fnewvec(const glineseg& segment, ZrViewport& viewport)
{
    putSegment(segment, viewport);
}
