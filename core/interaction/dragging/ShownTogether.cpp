/*
 * Lets several entities be drawn as one by passing each draw call on to them in order; a single
 * entity is handed back without the wrapper.
 */
#include "dragging/ShownTogether.h"

#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiWorldDraw.h"

bool ShownTogether::subWorldDraw(ZrGiWorldDraw* draw)
{
    for (const auto& each : m_entities)
        draw->geometry().draw(each.get());
    return true;
}

std::unique_ptr<ZrDbEntity> shownTogether(std::vector<std::unique_ptr<ZrDbEntity>> entities)
{
    if (entities.size() == 1)
        return std::move(entities.front());
    return entities.empty() ? nullptr : std::make_unique<ShownTogether>(std::move(entities));
}
