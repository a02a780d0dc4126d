// Annotative objects look different in viewports with different annotation scales.
#include <algorithm>
#include <vector>

#include "application/current_drawing.h"
#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpatialFilter.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/ZrGiContextImp.h"
#include "runtime/ZrPoint.h"
#include "viewports/annotation_scale.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{

// What runs from left to right on the sheet, in the model or the block that is being drawn. Zero: nothing is
// turned there.
ZrGeVector3d levelOf(const ZrViewport& viewport)
{
    if (!viewport.isFloating())
        return {};
    const ZrGePoint3d origin = viewport.cvdtw({0, 0, 0});
    const ZrGeVector3d right = viewport.cvdtw({1, 0, 0}) - origin, up = viewport.cvdtw({0, 1, 0}) - origin;
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    const ZrGeVector3d front = (toWorld * ZrGeVector3d::kXAxis).crossProduct(toWorld * ZrGeVector3d::kYAxis);
    // In a mirrored block symbols stand upright where they run from right to left.
    const bool isMirrored = toWorld.det() < 0 && front.dotProduct(right.crossProduct(up)) < 0;
    const ZrGeVector3d level = toWorld.inverse() * (isMirrored ? -right : right);
    return level.isZeroLength() ? level : level.normal();
}

// Viewports that show an annotation in the same way.
struct Views {
    ZrDbObjectId scale;
    ZrGeVector3d level;
    std::vector<ZrViewport*> viewports;
};

std::vector<Views> viewsOf(bool followsPaper)
{
    std::vector<Views> all;
    for (ZrViewport* const viewport : generationViewports()) {
        const ZrDbObjectId scale = annotationScaleOf(*viewport);
        const ZrGeVector3d level = followsPaper ? levelOf(*viewport) : ZrGeVector3d();
        auto found = std::ranges::find_if(
            all, [&](const Views& each) { return each.scale == scale && each.level.isEqualTo(level); });
        if (found == all.end())
            found = all.insert(found, {scale, level, {}});
        found->viewports.push_back(viewport);
    }
    return all;
}

// Parts of blocks, such as a title block, have scales of the model on sheets, too: which of them is in use
// there mustn't change them.
ZrDbObjectId scaleOnSheet(const ZrDbEntity& entity)
{
    return entity.database() && zr::liesOnSheet(*entity.database(), entity.ownerId())
               ? ZrDbObjectId()
               : zrdbGetUnitScaleContext(curDwg);
}

// Null: it looks as it is.
std::unique_ptr<ZrDbEntity> otherLook(const ZrDbEntity& entity, ZrDbObjectId scale, const ZrGeVector3d& level)
{
    std::unique_ptr<ZrDbEntity> other;
    if (zrdbAnnotationView(entity, scale, true) == AnnotationView::Otherwise)
        other = zrdbCopyAtScale(entity, scale);
    else if (!level.isZeroLength())
        other.reset(ZrDbEntity::cast(entity.clone()));
    if (other)
        zrdbCutLike(*other, entity);
    if (other && !level.isZeroLength())
        zrdbTurnAlong(*other, level);
    return other;
}

} // namespace

std::shared_ptr<const ZrDbEntity> ZrGiContextImp::annotationSeen(const ZrDbObjectId& object) const
{
    const ZrDbStub* const stub = object;
    const ZrDbObjectPointer<ZrDbEntity> entity(stub && stub->has(ZrDbStubFlag::HasScales) ? object
                                                                                          : ZrDbObjectId());
    if (!entity || generationList().empty())
        return nullptr;
    const ZrViewport& viewport = *generationList().front();
    const ZrDbObjectId scale = annotationScaleOf(viewport);
    return otherLook(*entity, scale.isNull() ? scaleOnSheet(*entity) : scale,
                     zrdbFollowsPaper(*entity) ? levelOf(viewport) : ZrGeVector3d());
}

void ZrGiContextImp::drawAtScales(ZrDbEntity& entity, unsigned attributes)
{
    const bool allAreVisible = annotationsAreAllVisible();
    for (const auto& [scaleOfView, level, viewports] : viewsOf(zrdbFollowsPaper(entity))) {
        const bool isOnSheet = scaleOfView.isNull();
        const ZrDbObjectId scale = isOnSheet ? scaleOnSheet(entity) : scaleOfView;
        if (zrdbAnnotationView(entity, scale, allAreVisible || isOnSheet) == AnnotationView::Hidden)
            continue;
        const GenerationListScope those(viewports);
        const std::unique_ptr<ZrDbEntity> other = otherLook(entity, scale, level);
        drawStrokes(other ? *other : entity, attributes);
    }
}
