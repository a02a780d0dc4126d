// Annotative objects look different in viewports with different annotation scales.
#include <algorithm>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbViewport.h"
#include "drawcontext/ZrGiContextImp.h"
#include "viewports/annotation_scale.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{

// Null on a sheet: what lies there is as large as it is.
ZrDbObjectId annotationScaleOf(const ZrViewport& viewport)
{
    const ZrDbHeader& header = *activeHeader();
    if (header.tilemode())
        return header.cannoscaleId();
    if (viewport.isPaperspace())
        return {};
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport.vportEntityId());
    return entity && !entity->annotationScale().isNull() ? entity->annotationScale() : header.cannoscaleId();
}

using ViewportsAtScale = std::pair<ZrDbObjectId, std::vector<ZrViewport*>>;

std::vector<ViewportsAtScale> viewportsByScale()
{
    std::vector<ViewportsAtScale> all;
    for (ZrViewport* const viewport : generationViewports()) {
        const ZrDbObjectId scale = annotationScaleOf(*viewport);
        auto found = std::ranges::find(all, scale, &ViewportsAtScale::first);
        if (found == all.end())
            found = all.insert(found, {scale, {}});
        found->second.push_back(viewport);
    }
    return all;
}

} // namespace

void ZrGiContextImp::drawAtScales(ZrDbEntity& entity, unsigned attributes)
{
    const bool allAreVisible = annotationsAreAllVisible();
    for (const auto& [scale, viewports] : viewportsByScale()) {
        const AnnotationView view = zrdbAnnotationView(entity, scale, allAreVisible);
        if (view == AnnotationView::Hidden)
            continue;
        const GenerationListScope those(viewports);
        const std::unique_ptr<ZrDbEntity> other =
            view == AnnotationView::Otherwise ? zrdbCopyAtScale(entity, scale) : nullptr;
        drawStrokes(other ? *other : entity, attributes);
    }
}
