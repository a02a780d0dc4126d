/*
 * Brings the border colour and visibility of floating viewports in line with an entity and its
 * layer. syncViewportBorder picks the entity: the one given, else the clipping entity when such
 * clipping is on, else the viewport's own. The result goes both into the viewport's settings and,
 * if there is one, its graphics view.
 */
#include "viewports/viewport_borders.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "viewports/graphics_view.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kSheet = 1;

unsigned colourOf(const ZrDbEntity& entity, const ZrDbLayerTableRecord& layer)
{
    constexpr short foreground = 7;
    const ZrCmColor own = entity.color();
    // An entity coloured by block has no block here to take a colour from, so it gets the
    // foreground colour.
    return own.isByBlock()   ? ZrCmColor::fromIndex(foreground).getRGB()
           : own.isByLayer() ? layer.color().getRGB()
                             : own.getRGB();
}

bool setVPBorderProperties(ZrViewport& viewport, const ZrDbEntity& border)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(border.layerId());
    if (!layer)
        return false;
    const ZrDbObjectPointer<ZrDbViewport> sheet(vportEntityId(curDwg, kSheet));
    // Frozen for the whole drawing or just in the sheet's own viewport: either hides the border.
    // If the sheet can't be opened, the layer's own state decides.
    const bool isFrozen = layer->isFrozen() || (sheet && sheet->isLayerFrozenInViewport(border.layerId()));
    ViewportSettings& settings = viewport.settings();
    settings.borderColour = colourOf(border, *layer);
    settings.showsBorder = !layer->isOff() && !isFrozen;
    if (ZrGsView* const view = viewport.gsView())
        view->setBorder(settings.borderColour, settings.showsBorder);
    // Tells the frozen state, not success; a layer that is merely off hides the border too, yet
    // gives false.
    return isFrozen;
}
} // namespace

bool syncViewportBorder(ZrViewport* viewport, const ZrDbEntity* border)
{
    if (!viewport || !viewport->isFloating())
        return false;
    if (border)
        return setVPBorderProperties(*viewport, *border);
    const ZrDbObjectPointer<ZrDbViewport> own(viewport->vportEntityId());
    if (!own || !own->isNonRectClipOn())
        return own && setVPBorderProperties(*viewport, *own);
    const ZrDbObjectPointer<ZrDbEntity> clip(own->nonRectClipEntityId());
    return clip && setVPBorderProperties(*viewport, *clip);
}

void syncViewportBorders()
{
    for (ZrViewport* each = windlist; each; each = each->next())
        syncViewportBorder(each);
}
