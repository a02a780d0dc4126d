/*
 * Lets a selection find objects by the filled faces of a view's model as well. The constructor
 * indexes the model's objects by entity, addMissing adds candidates from the octtree to a list,
 * and take then holds the faces of one candidate against the shape. Without a model addMissing
 * changes nothing. take doesn't check for one, so it may only be asked about entities in the
 * index.
 */
#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "regeneration/extents.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/ZrOcttree.h"
#include "selection/private/FilledFaces.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

FilledFaces::FilledFaces(const SelectionView& view) : m_view(view)
{
    const ZrViewport& viewport = view.viewport();
    if (!fillsFaces(viewport) || getSysVarInt(L"CULLINGOBJSELECTION"))
        return;
    m_model = viewport.regenMarks().model.get();
    // The index points into the model's own list of objects, so it holds only as long as that list
    // does.
    if (m_model)
        for (const SpaceModel::Object& each : m_model->objects())
            m_objects.emplace(each.entity, &each);
}

void FilledFaces::addMissing(std::vector<ZrDbStub*>& entities, const apbox& box) const
{
    if (!m_model)
        return;
    const ZrViewport& viewport = m_view.viewport();
    const ZrGePoint2d low = viewport.cvsctd({box.xmin, box.ymin}),
                      high = viewport.cvsctd({box.xmax, box.ymax});
    eregion region;
    indexRegionOf(low.x, low.y, high.x, high.y, region);
    std::vector<ZrDbStub*> there;
    octtree()->find(region, viewport.isPaperspace(), there);
    // A copy of what the caller has already, so entities can grow while the new ones are compared
    // with it.
    const std::unordered_set<const ZrDbStub*> known(entities.begin(), entities.end());
    std::ranges::copy_if(there, std::back_inserter(entities),
                         [&](const ZrDbStub* each) { return has(each) && !known.contains(each); });
}

bool FilledFaces::takes(SpaceModel::Corners face, Shape& shape) const
{
    const ViewProjection& projection = m_view.viewport().projection();
    std::vector<ZrGePoint2d> outline;
    for (const ZrGePoint3d& corner : face) {
        // A single corner behind the eye rules out the whole face.
        if (projection.isBehindEye(corner))
            return false;
        const ZrGePoint3d seen = projection.toDisplay(corner);
        outline.emplace_back(seen.x, seen.y);
    }
    shape.begin();
    return shape.takesArea(m_view.edges(outline, true));
}

bool FilledFaces::take(const ZrDbStub* entity, Shape& shape, bool crosses) const
{
    const auto faces = m_model->faces(*m_objects.at(entity));
    const auto isTaken = [&](const SpaceModel::Face& face) { return takes(m_model->corners(face), shape); };
    // With crosses one taken face is enough, otherwise each must be taken: of three faces with two
    // taken, the first passes and the second doesn't.
    return crosses ? std::ranges::any_of(faces, isTaken) : std::ranges::all_of(faces, isTaken);
}
