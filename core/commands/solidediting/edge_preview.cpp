#include "solidediting/edge_preview.h"

#include "database/local_points.h"
#include "modeler/surface_recipe.h"
#include "scripting/selection_sets.h"

EdgePreview::EdgePreview(Taken taken, Others others)
    : m_taken(std::move(taken)), m_others(others), m_shows(this, ZrSelectionPreviewMode::singlePick())
{
}

void EdgePreview::startPreview()
{
    ZrSelectionPreviewOptions options;
    options.setPreviewStyle({}); // the object itself stays as it is
    options.setForceProcesswithSSet(true);
    options.setEnableDragNotifications(false);
    setPreviewOptions(options);
}

bool EdgePreview::processSelection(const zds_name& set)
{
    const std::vector<PickedPlace> places = placesOf(*findSelectionSet(&set));
    const bool isInTime = !places.empty() && m_patience.allows([&] {
        const ZrDbObjectId object = places.front().entity;
        const auto [body, edges] = m_taken({ent_id(object), LocalPoint::fromWorld(places.front().point)});
        if (edges.empty() && m_others == StandOut)
            highlight(ZrDbFullSubentPath(object));
        m_marks.show(zr::shapeOfSource(body), edges);
    });
    if (!isInTime)
        m_marks.hide();
    return true;
}
