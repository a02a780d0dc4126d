// How a viewport looks on paper, and what the sheet says about its border.
#include <cmath>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "viewports/private/viewport_state.h"

using Entity = ZrDbObjectPointer<ZrDbViewport>;

int ZrViewport::shadePlot() const
{
    return m->settings.shadePlot;
}

ZrDbObjectId ZrViewport::shadePlotId() const
{
    return m->settings.shadePlotId;
}

bool ZrViewport::setShadePlot(int type, ZrDbObjectId object)
{
    // These two types refer to an object, so a null, invalid or erased one is refused, and the
    // settings stay as they were. For the other types the id is stored without a check.
    const bool needsObject = type == ZrDbViewport::kVisualStyle || type == ZrDbViewport::kRenderPreset;
    if (type < ZrDbViewport::kAsDisplayed || type > ZrDbViewport::kRenderPreset ||
        (needsObject && (object.isNull() || !object.isValid() || object.isEffectivelyErased())))
        return false;
    m->settings.shadePlot = static_cast<short>(type);
    m->settings.shadePlotId = object;
    return true;
}

// The style that counts on paper; null: none does.
ZrDbObjectId ZrViewport::plottedStyle() const
{
    switch (m->settings.shadePlot) {
    case ZrDbViewport::kAsDisplayed: return visualStyleId();
    case ZrDbViewport::kVisualStyle: return m->settings.shadePlotId;
    default: return {};
    }
}

bool ZrViewport::plotHidden() const
{
    // Where the viewport has an entity, that alone decides, and one that can't be opened gives
    // false. The stored settings count only for a viewport without an entity.
    if (const Entity entity(m->entity); !m->entity.isNull())
        return entity && entity->hiddenLinesRemoved();
    const ZrDbObjectId style = plottedStyle();
    return m->settings.shadePlot == ZrDbViewport::kHidden ||
           (!style.isNull() && style == visualStyleNamed(curDwg, L"Hidden"));
}

bool ZrViewport::plotAsRaster() const
{
    if (const Entity entity(m->entity); !m->entity.isNull())
        return entity && entity->plotAsRaster();
    const short type = m->settings.shadePlot;
    if (type == ZrDbViewport::kRendered || type == ZrDbViewport::kRenderPreset)
        return true;
    const ZrDbObjectId style = plottedStyle();
    // Without a style the answer is false, as for kHidden. Otherwise every style but the three
    // compared here is plotted as raster.
    return !style.isNull() && style != visualStyleNamed(curDwg, flatVisualStyle) &&
           style != visualStyleNamed(curDwg, L"Wireframe") && style != visualStyleNamed(curDwg, L"Hidden");
}

bool ZrViewport::plotWireframe() const
{
    if (const Entity entity(m->entity); !m->entity.isNull())
        return entity && entity->plotWireframe();
    // Without an entity, wireframe is what remains when neither of the other two applies, so a
    // change to either of them changes this answer as well.
    return !plotAsRaster() && !plotHidden();
}

bool ZrViewport::isVPClipped() const
{
    const Entity entity(m->entity);
    return entity && entity->isNonRectClipOn();
}

bool ZrViewport::isVportLayerOffOrFrozen() const
{
    const Entity entity(m->entity);
    // A viewport without an entity has no layer to look up, and the result is false.
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    return layer && (layer->isOff() || layer->isFrozen());
}

double ZrViewport::owdsar() const
{
    const ViewportSettings& settings = m->settings;
    const ZrGeVector2d size = settings.upperRight - settings.lowerLeft;
    // The ratio of a floating viewport comes from its corners: 200 by 100 gives 2. Taking the
    // absolute value keeps it positive when the corners are swapped along one axis.
    return isFloating() ? std::abs(size.x / size.y) : settings.aspectRatio;
}
