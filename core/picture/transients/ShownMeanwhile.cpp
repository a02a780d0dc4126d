/*
 * Shows an entity as a transient from construction to destruction by passing the draw calls on to
 * it.
 */
#include "transients/ShownMeanwhile.h"

#include "application/current_drawing.h"
#include "database/ZrDbEntity.h"

ShownMeanwhile::ShownMeanwhile(std::unique_ptr<ZrDbEntity> drawn) : m_drawn(std::move(drawn))
{
    if (!m_drawn)
        return;
    m_drawn->setDatabaseDefaults(curDwg);
    show();
}

ShownMeanwhile::~ShownMeanwhile()
{
    // Must come while m_drawn still exists, since drawing uses it; members are destroyed after
    // this body.
    hide();
}

unsigned ShownMeanwhile::setAttributes(ZrGiDrawableTraits* traits)
{
    return m_drawn->setAttributes(traits);
}

bool ShownMeanwhile::worldDraw(ZrGiWorldDraw* draw)
{
    return m_drawn->worldDraw(draw);
}

void ShownMeanwhile::viewportDraw(ZrGiViewportDraw* draw)
{
    m_drawn->viewportDraw(draw);
}
