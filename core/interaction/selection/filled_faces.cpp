#include <algorithm>
#include <unordered_set>

#include "regeneration/hidden_lines.h"
#include "selection/private/FilledFaces.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

FilledFaces::FilledFaces(const SelectionView& view) : m_view(view)
{
    const ZrViewport& viewport = view.viewport();
    if (!fillsFaces(viewport) || getSysVarInt(L"CULLINGOBJSELECTION", 0))
        return;
    followChangedFaces();
    m_model = viewport.regenMarks().model.get();
    if (m_model)
        for (const SpaceModel::Object& each : m_model->objects())
            m_objects.emplace(each.entity, &each);
}

void FilledFaces::addMissing(std::vector<ZrDbStub*>& entities) const
{
    if (!m_model)
        return;
    const std::unordered_set<const ZrDbStub*> known(entities.begin(), entities.end());
    for (const SpaceModel::Object& each : m_model->objects())
        if (!known.contains(each.entity) && !each.entity->isErased())
            entities.push_back(each.entity);
}

bool FilledFaces::takes(SpaceModel::Corners face, Shape& shape) const
{
    const ViewProjection& projection = m_view.viewport().projection();
    std::vector<ZrGePoint2d> outline;
    for (const ZrGePoint3d& corner : face) {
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
    return crosses ? std::ranges::any_of(faces, isTaken) : std::ranges::all_of(faces, isTaken);
}
