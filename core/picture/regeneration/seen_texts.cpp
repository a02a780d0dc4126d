/*
 * Answers whether an object is seen as text at a place, so that a hatch knows where to leave room.
 * Single objects are judged afresh by visibility, scale and layer. References are walked once for
 * each viewport, and then the text nearest to the place decides. The remembered lists are never
 * renewed, so an instance must not outlive changes to the drawing or its layers.
 */
#include "regeneration/seen_texts.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/seen_parts.h"
#include "viewports/annotation_scale.h"
#include "viewports/current_viewport.h"
#include "viewports/ZrViewport.h"

namespace
{

bool showsLayer(const ZrViewport& viewport, int layer)
{
    return !layerCache()[layer].isHidden() && !viewport.isLayerFrozen(layer) &&
           !layerPlottingDisabled(layer, nullptr);
}

bool isText(const ZrDbEntity& part)
{
    return ZrDbText::cast(&part) || ZrDbMText::cast(&part) || ZrDbDimension::cast(&part) ||
           ZrDbMLeader::cast(&part) || ZrDbFcf::cast(&part);
}

} // namespace

const std::vector<SeenTexts::Text>& SeenTexts::textsOf(ZrDbObjectId reference, ZrViewport& viewport)
{
    // An empty list is remembered as well, so a reference without texts isn't walked again.
    const auto [place, isNew] = m_known.try_emplace({reference, &viewport});
    std::vector<Text>& texts = place->second;
    if (!isNew)
        return texts;
    const OverrideCurrentVp current(&viewport);
    // Hidden texts are kept, too: at their place they must answer for themselves, or a seen
    // neighbour would answer instead.
    forEachPart(reference, [&](const SeenPart& part) {
        ZrDbExtents box;
        if (!isText(part.entity) || part.entity.getGeomExtents(box) != Zorv::eOk)
            return true;
        box.transformBy(part.toWorld);
        // Measured after the transform, so in world units: a flat box of 6 by 8 has half a
        // diagonal of 5.
        const ZrGeVector3d half = (box.maxPoint() - box.minPoint()) / 2;
        texts.push_back({box.minPoint() + half, half.length(),
                         part.hiddenBy.isNull() &&
                             !layerPlottingDisabled(layerCache().indexOf(part.entity.layerId()), nullptr)});
        return true;
    });
    return texts;
}

bool SeenTexts::showAt(const ZrGePoint3d& place, const ZrGeVector3d& normal, ZrDbObjectId object,
                       ZrViewport& viewport, int layerOfBlock)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    if (!entity)
        return true; // it was erased, and the hatch will follow
    if (!ZrDbBlockReference::cast(entity)) {
        const bool isAsBlock = layerOfBlock >= 0 && liesOnLayerZero(*entity);
        return entity->visibility() == ZrDb::kVisible && !lacksScaleOf(viewport, *entity) &&
               showsLayer(viewport, isAsBlock ? layerOfBlock : layerCache().indexOf(entity->layerId()));
    }
    double nearest = 1; // half its size away: beside it
    bool isSeen = false;
    for (const Text& text : textsOf(object, viewport)) {
        const ZrGeVector3d way = text.middle - place;
        // Drops what lies along the normal, which must have length 1, and measures in sizes of the
        // text: 4 away from one of size 5 is 0.8, while 6 away is beside it.
        const double distance = (way - normal * way.dotProduct(normal)).length() / text.size;
        if (distance <= nearest) {
            nearest = distance;
            isSeen = text.isSeen;
        }
    }
    return isSeen;
}
