#include "regeneration/seen_surfaces.h"

#include "application/current_drawing.h"
#include "regeneration/hidden_lines.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

static const DepthPicture* facesOf(const ZrViewport& viewport)
{
    followChangedFaces();
    return viewport.regenMarks().faces.get();
}

bool zredCheckVertexVisible(const ZrGePoint3d& world)
{
    const ZrViewport* const viewport = GetCurVP();
    const DepthPicture* const faces = viewport ? facesOf(*viewport) : nullptr;
    return !faces || faces->isVisible(viewport->projection().toDisplay(world));
}
