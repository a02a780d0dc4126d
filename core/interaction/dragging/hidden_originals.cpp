#include "dragging/hidden_originals.h"

#include <algorithm>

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

void WireframeEntities::add(ZrDbObjectId entity)
{
    if (m_entities.insert(entity).second)
        showAsWireframe(entity, true);
}

WireframeEntities::~WireframeEntities()
{
    for (const ZrDbObjectId entity : m_entities)
        showAsWireframe(entity, false);
}
