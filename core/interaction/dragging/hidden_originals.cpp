#include "dragging/hidden_originals.h"

#include <algorithm>
#include <utility>

#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/ZrViewport.h"

namespace
{
bool isVisibleWith(const ZrViewport* viewport, bool surfaces)
{
    constexpr int plainLines = 4;
    return viewport->display() && viewport->isOnScreen() &&
           (viewport->getVisualStyleType() != plainLines) == surfaces;
}

void showAsWireframe(ZrDbObjectId entity, bool on)
{
    for (const ZrViewport* const viewport : generationViewports())
        if (viewport->gsView())
            viewport->gsView()->showAsWireframe(entity, on);
}
} // namespace

bool hasViewport(bool withSurfaces)
{
    return std::ranges::any_of(generationViewports(),
                               [=](const ZrViewport* each) { return isVisibleWith(each, withSurfaces); });
}

WireframeEntities::WireframeEntities(std::vector<ZrDbObjectId> entities) : m_entities(std::move(entities))
{
    for (const ZrDbObjectId entity : m_entities)
        showAsWireframe(entity, true);
    if (getSysVarInt(L"HIGHLIGHT"))
        m_gaps.emplace(m_entities);
}

WireframeEntities::~WireframeEntities()
{
    for (const ZrDbObjectId entity : m_entities)
        showAsWireframe(entity, false);
}
