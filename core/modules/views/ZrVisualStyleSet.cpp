/*
 * Draws coloured clones of the chosen objects as a transient while the objects themselves are
 * hidden. Init picks the colour, registers the set and calls replace, which hides the new objects
 * and asks for a fresh picture through update. Hiding is a state of the objects and not of the
 * set, so the destructor has to show them again.
 */
#include "modules/views/ZrVisualStyleSet.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "display/display_queue.h"
#include "gi/ZrGiWorldDraw.h"
#include "transients/ZrTransientManagerService.h"

static void showOwnPicture(const std::vector<ZrDbObjectId>& objects, bool isShown)
{
    // Ids that don't open as an entity are passed over.
    for (const ZrDbObjectId each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> object(each); object)
            object->setShown(isShown);
}

ZrVisualStyleSet::~ZrVisualStyleSet()
{
    showOwnPicture(m_objects, true);
    synchZorvDisplay(false);
}

bool ZrVisualStyleSet::Init(const std::vector<ZrDbObjectId>& objects, short colorIndex)
{
    ZrGiTransientManager* const transients = zrgiGetTransientManager();
    if (!transients || !curDwg)
        return false;
    m_colour = curDwg->interferecolor();
    if (colorIndex >= 0)
        m_colour.setColorIndex(colorIndex);
    // Comes before replace, so that a refusal leaves no object hidden.
    if (!transients->addTransient(this, kTransientAmongObjects, TransientOrder::Usual, {}))
        return false;
    replace(objects);
    return true;
}

void ZrVisualStyleSet::replace(const std::vector<ZrDbObjectId>& objects)
{
    // Show the old ones before hiding the new ones. From A, B to B, C object B is shown and then
    // hidden again; the other way round it would end up visible beside its clone.
    showOwnPicture(m_objects, true);
    m_objects = objects;
    showOwnPicture(m_objects, false);
    update();
}

void ZrVisualStyleSet::update()
{
    if (ZrGiTransientManager* const transients = zrgiGetTransientManager())
        transients->updateTransient(this, {});
    synchZorvDisplay(false);
}

bool ZrVisualStyleSet::subWorldDraw(ZrGiWorldDraw* draw)
{
    for (const ZrDbObjectId each : m_objects) {
        const ZrDbObjectPointer<ZrDbEntity> object(each);
        // A clone takes the colour, so the object in the drawing stays unchanged. It is freed at
        // the end of the turn.
        const std::unique_ptr<ZrDbEntity> copy(object ? ZrDbEntity::cast(object->clone()) : nullptr);
        if (!copy)
            continue;
        // The clone has copied the hidden state that replace gave the object.
        copy->setShown(true);
        copy->setColor(m_colour);
        draw->geometry().draw(copy.get());
    }
    return true;
}

Zorv::ErrorStatus ZrVisualStyleSet::subGetGeomExtents(ZrDbExtents& extents) const
{
    for (const ZrDbObjectId each : m_objects)
        if (const ZrDbObjectPointer<ZrDbEntity> object(each); object) {
            ZrDbExtents own;
            if (object->getGeomExtents(own) == Zorv::eOk)
                extents.grow(own);
        }
    // An object without extents is left out; eNoExtents is for when nothing valid has come
    // together.
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}
