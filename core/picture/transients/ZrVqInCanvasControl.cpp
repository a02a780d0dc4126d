/*
 * Keeps one control for each drawable that offers one, and lets the host ask it for its state. A
 * control passes its questions on to the drawable through the adaptor. When the drawable ends, the
 * control leaves the map and turns invalid, but lives on while the host still shares it. The
 * service lists the controls of a document and tells reactors of those that turn invalid.
 */
#include "transients/ZrVqInCanvasControl.h"

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "display/ZrDisplay.h"
#include "runtime/ZrPoint.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransient.h"
#include "transients/ZrTransientManagerService.h"
#include "viewaids/grid.h"
#include "viewports/current_viewport.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Transients may end after everything else.
auto& controls()
{
    static auto* const all = new std::map<const ZrGiDrawable*, std::shared_ptr<ZrVqInCanvasControl>>;
    return *all;
}

ZrVqInCanvasControl::ControlId chosenId(ZrVqInCanvasControl::ControlId wanted)
{
    // Automatic numbers come from one counter for all controls: 256, then 257. A fixed one such as
    // kGrid stays 4 and doesn't move the counter.
    static ZrVqInCanvasControl::ControlId next = ZrVqInCanvasControl::kAutomatic;
    return wanted == ZrVqInCanvasControl::kAutomatic ? next++ : wanted;
}
} // namespace

std::unique_ptr<ZrVqInCanvasControl> ZrVqInCanvasControlAdaptor::newInCanvasUIControl() const
{
    return nullptr;
}

ZrVqInCanvasControl::ZrVqInCanvasControl(const ZrGiDrawable* drawable, ControlId id)
    : m_drawable(drawable), m_id(chosenId(id))
{
}

std::shared_ptr<ZrVqInCanvasControl> ZrVqInCanvasControl::getControl(const ZrGiDrawable* drawable)
{
    if (const auto found = controls().find(drawable); found != controls().end())
        return found->second;
    // A drawable and an adaptor are unrelated bases, so this needs a dynamic cast across them. It
    // gives null for drawables that aren't adaptors.
    const auto* const adaptor = dynamic_cast<const ZrVqInCanvasControlAdaptor*>(drawable);
    std::shared_ptr<ZrVqInCanvasControl> control = adaptor ? adaptor->newInCanvasUIControl() : nullptr;
    // The map shares ownership, so the same control is returned until onTransientDestroyed takes
    // it out. A null answer isn't kept, and the adaptor is asked again next time.
    if (control)
        controls().emplace(drawable, control);
    return control;
}

void ZrVqInCanvasControl::onTransientDestroyed(const ZrGiDrawable* drawable)
{
    // Reached while the drawable is being destroyed, so its address is just looked up. The
    // extracted entry keeps the control alive until the reactors have been told.
    if (const auto entry = controls().extract(drawable))
        entry.mapped()->setInvalid();
}

void ZrVqInCanvasControl::setInvalid()
{
    // Cleared first, so that reactors already find valid() false.
    m_drawable = nullptr;
    ZrVqInCanvasControlService::service().fireInvalid(this);
}

const ZrVqInCanvasControlAdaptor* ZrVqInCanvasControl::adaptor() const
{
    // Null once the control is invalid, since a cast of null is null. That is how the questions
    // below fall back to false, -1 or an empty answer.
    return dynamic_cast<const ZrVqInCanvasControlAdaptor*>(m_drawable);
}

bool ZrVqInCanvasControl::visible() const
{
    return adaptor() && adaptor()->visible();
}

bool ZrVqInCanvasControl::clickable() const
{
    return adaptor() && adaptor()->clickable();
}

ZrGePoint3d ZrVqInCanvasControl::clickPoint() const
{
    return adaptor() ? adaptor()->clickPoint() : ZrGePoint3d();
}

ZrVqInCanvasControls ZrVqInCanvasControl::childControls() const
{
    return adaptor() ? adaptor()->getChildControls() : ZrVqInCanvasControls();
}

long long ZrVqInCanvasControl::viewportId() const
{
    return adaptor() ? adaptor()->viewportId() : -1;
}

ZrDbExtents boundsOfSegment(Vrel::Segment segment, ZrViewport& viewport)
{
    ZrDbExtents bounds;
    // Starts inside out, so that the first box found replaces all four numbers. If nothing is
    // found, x1 is still above x2 and the bounds stay empty.
    int x1 = ViewScale::largestUnit, y1 = x1, x2 = -x1, y2 = -x1;
    viewport.display()->AccumulateSegmentBounds(segment, viewport.index(), x1, y1, x2, y2);
    if (x1 > x2)
        return bounds;
    const OverrideCurrentVp current(&viewport);
    // All four corners are needed, because the view may be turned. Turned by 45 degrees, the
    // corners (0, 0) and (10, 10) fall on (0, 0) and about (0, 14.1), a box without width. The
    // other two widen it to about 7.1 on either side.
    for (const ZrPoint<int>& corner : {ZrPoint<int>{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}})
        bounds.grow(inWorld(LocalPoint::ofNumbers(viewport.cvuvtl(viewport.cvsctd(corner)))));
    return bounds;
}

ZrDbExtents ZrVqInCanvasControl::bounds() const
{
    // What the drawable says of itself comes first. Otherwise the manager of the current document
    // is asked, whichever document the control was listed for.
    if (ZrDbExtents own; m_drawable && m_drawable->bounds(own))
        return own;
    ZrGiTransientManagerImp* const transients = m_drawable ? currentTransients() : nullptr;
    return transients ? transients->boundsOf(*m_drawable) : ZrDbExtents();
}

ZrVqInCanvasControlService& ZrVqInCanvasControlService::service()
{
    static auto* const service = new ZrVqInCanvasControlService;
    return *service;
}

ZrVqInCanvasControls ZrVqInCanvasControlService::getInCanvasControls(const ZrApDocument* document) const
{
    ZrVqInCanvasControls found;
    const ZrGiTransientManagerImp* const transients =
        ZrTransientManagerService::getTransientManagerService().getTransientManager(document);
    if (!transients)
        return found;
    // The document may be followed here: a manager was found, so it is an open one. Grids come
    // before the transients in the list.
    std::vector<const ZrGiDrawable*> roots = shownGrids(*document);
    for (const ZrGiDrawable* root : transients->getRootDrawableList())
        roots.push_back(root);
    for (const ZrGiDrawable* root : roots)
        if (auto control = ZrVqInCanvasControl::getControl(root))
            found.push_back(std::move(control));
    return found;
}

void ZrVqInCanvasControlService::fireInvalid(const ZrVqInCanvasControl* control)
{
    m_reactors.notify([=](ZrVqInCanvasControlReactor* reactor) { reactor->controlInvalid(control); });
}
