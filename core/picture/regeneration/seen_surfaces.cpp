#include "regeneration/seen_surfaces.h"

#include "application/current_drawing.h"
#include "regeneration/hidden_lines.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

static const DepthPicture* facesOf(const ZrViewport& viewport)
{
    followChangedFaces();
    return viewport.regenMarks().faces.get();
}

bool isBeforeFaces(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const DepthPicture* const faces = facesOf(viewport);
    return !faces || faces->isVisible(viewport.projection().toDisplay(world));
}

bool isBehindFace(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const DepthPicture* const faces = facesOf(viewport);
    return faces && faces->isBehindFace(viewport.projection().toDisplay(world));
}

bool isCutAway(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const ViewProjection& projection = viewport.projection();
    const double depth = projection.toDisplay(world, false).z;
    return depth > projection.nearest() || depth < projection.farthest();
}

bool zredCheckVertexVisible(const ZrGePoint3d& world)
{
    const ZrViewport* const viewport = GetCurVP();
    return !viewport || (!isCutAway(*viewport, world) && isBeforeFaces(*viewport, world));
}

bool showsNothingBehindFaces(const ZrViewport& viewport)
{
    if (!facesOf(viewport))
        return false;
    const FaceLook look = lookOf(viewport);
    return look.hidesLines && !look.obscuredType;
}
