/*
 * Turns a list of drawables into faces and lines when gather is called, and keeps them until a
 * change in the list or in a drawing makes them stale. Model space goes through the viewport's own
 * faces and lines, other drawables are drawn through a callback. As a reactor of each drawing it
 * shows objects from, the model learns of changes there.
 */
#include "spaceviews/GatheredModel.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "drawcontext/ZrGiContextImp.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

GatheredModel::~GatheredModel()
{
    // goodbye has already removed drawings that are gone, so these still exist.
    for (const ZrDbDatabase* const each : m_followed)
        each->removeReactor(this);
}

void GatheredModel::onAdded(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    // Objects of a drawing are found again by id. Others are kept by address and must live until
    // they are erased here.
    const ZrDbObjectId id = child->isPersistent() ? child->id() : ZrDbObjectId();
    m_shown.push_back({child, parent, id});
    // The insertion succeeds once for each drawing, so several of its objects share one reactor.
    if (!id.isNull() && m_followed.insert(id.database()).second)
        id.database()->addReactor(this);
    invalidate();
}

void GatheredModel::erase(const ZrGiDrawable* drawable)
{
    std::erase_if(m_shown,
                  [=](const Shown& each) { return each.drawable == drawable || each.parent == drawable; });
    invalidate();
}

void GatheredModel::invalidate()
{
    m_isGathered = false;
}

void GatheredModel::goodbye(const ZrDbDatabase* drawing)
{
    m_followed.erase(drawing);
    std::erase_if(m_shown,
                  [=](const Shown& each) { return !each.id.isNull() && each.id.database() == drawing; });
    invalidate();
}

bool GatheredModel::gather(ZrViewport& viewport, bool withFaces)
{
    constexpr double closest = 0.5; // then curves need more pieces
    const double pixel = viewport.scale().displayPerPixel;
    // Faces that were gathered serve a call without them, but not the other way round. Lines
    // gathered at a pixel size of 2 serve for all sizes above 1; zooming in to 1 gathers them
    // anew, while zooming out does not.
    if (m_isGathered && (m_hasFaces || !withFaces) && pixel > m_pixel * closest)
        return true;
    m_isGathered = false; // whoever interrupts leaves a part
    m_faces.clear();
    m_lines.clear();
    if (!gatherSpace(viewport, withFaces))
        return false;
    const DrawCopies drawAll = [this](ZrGiContextImp& context) { draw(context); };
    if (withFaces)
        m_faces.push_back(SpaceModel::ofCopies(viewport, kImageMode, drawAll));
    // These are appended, while gatherSpace assigns m_lines as a whole and so has to come first.
    std::ranges::copy(linesOfCopies(viewport, kImageMode, drawAll), std::back_inserter(m_lines));
    m_pixel = pixel;
    m_hasFaces = withFaces;
    return m_isGathered = true;
}

static bool isModelSpace(ZrDbObjectId id)
{
    return curDwg && id == curDwg->modelSpaceId();
}

// The model as viewports show it: each line knows its object.
bool GatheredModel::gatherSpace(ZrViewport& viewport, bool withFaces)
{
    if (std::ranges::none_of(m_shown, [](const Shown& each) { return isModelSpace(each.id); }))
        return true;
    if (withFaces)
        m_faces.push_back(SpaceModel::of(viewport));
    const SpaceLines lines = linesOf(viewport);
    if (!lines || (withFaces && !m_faces.back()))
        return false;
    m_lines = *lines;
    return true;
}

void GatheredModel::draw(ZrGiContextImp& context) const
{
    for (const Shown& each : m_shown) {
        // gatherSpace has done this one; drawing it here would double it.
        if (isModelSpace(each.id))
            continue;
        if (each.id.isNull())
            context.draw(const_cast<ZrGiDrawable*>(each.drawable));
        else if (const ZrDbObjectPointer<ZrDbObject> object(each.id); object)
            context.draw(&*object);
    }
}
