// Annotative objects look different in viewports with different annotation scales.
#include <algorithm>
#include <vector>

#include "database/annotative_objects.h"
#include "database/ZrDbEntity.h"
#include "drawcontext/ZrGiContextImp.h"
#include "viewports/annotation_scale.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{

// What runs from left to right on the sheet, in the model. Zero: nothing is turned there.
ZrGeVector3d levelOf(const ZrViewport& viewport)
{
    if (!viewport.isFloating())
        return {};
    const ZrGeVector3d level = viewport.cvdtw({1, 0, 0}) - viewport.cvdtw({0, 0, 0});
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

} // namespace

void ZrGiContextImp::drawAtScales(ZrDbEntity& entity, unsigned attributes)
{
    const bool allAreVisible = annotationsAreAllVisible();
    for (const auto& [scale, level, viewports] : viewsOf(zrdbFollowsPaper(entity))) {
        const AnnotationView view = zrdbAnnotationView(entity, scale, allAreVisible);
        if (view == AnnotationView::Hidden)
            continue;
        const GenerationListScope those(viewports);
        std::unique_ptr<ZrDbEntity> other;
        if (view == AnnotationView::Otherwise)
            other = zrdbCopyAtScale(entity, scale);
        else if (!level.isZeroLength())
            other.reset(ZrDbEntity::cast(entity.clone()));
        if (other && !level.isZeroLength())
            zrdbTurnAlong(*other, level);
        drawStrokes(other ? *other : entity, attributes);
    }
}
