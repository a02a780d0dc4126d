// While an elliptical arc is picked, the rest of its ellipse is seen faintly.
#include <numbers>

#include "database/open_objects.h"
#include "database/ZrDbEllipse.h"
#include "gi/ZrGiWorldDraw.h"
#include "gizmos/ZrDbEntityToolsProviderPE.h"
#include "gizmos/ZrDbEntToolManagerPE.h"

namespace
{
// Keeps the id of the arc and not a pointer, so that each drawing opens the arc afresh and shows
// it as it is by then.
class EllipseGhost : public ZrTmTool
{
public:
    explicit EllipseGhost(ZrDbObjectId arc) : m_arc(arc) {}

    ZrDbObjectIdArray entities() const override { return {m_arc}; }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientFeedback; }
    bool worldDraw(ZrGiWorldDraw* draw) override
    {
        const ZrDbObjectPointer<ZrDbEllipse> original(m_arc);
        const auto* const copy = ZrDbEllipse::cast(dragCloneEntity(m_arc));
        // During a drag the clone has the shape that the user sees, so it goes before the stored
        // arc.
        const ZrDbEllipse* const arc = copy ? copy : original.object();
        // The arc may have been closed since the ghost was made, and then there is no rest to
        // draw.
        if (!arc || arc->isClosed())
            return true;
        // The rest runs from the arc's end to its start one turn later: an arc from 0 to pi/2
        // leaves pi/2 to 2 pi.
        ZrDbEllipse rest(arc->center(), arc->normal(), arc->majorAxis(), arc->axisRatio(), arc->endParam(),
                         arc->startParam() + 2 * std::numbers::pi);
        // The arc's properties come first, so that the transparency and line weight set below have
        // the last word.
        rest.setPropertiesFrom(arc);
        ZrCmTransparency faint;
        faint.setAlphaPercent(0.2);
        rest.setTransparency(faint);
        rest.setLineWeight(ZrDb::LineWeight(0));
        draw->geometry().draw(&rest);
        return true;
    }

private:
    const ZrDbObjectId m_arc;
};

class GhostOfEllipse : public ZrDbEntityToolsProviderPE
{
    Tools tools(const ZrDbEntity& ellipse) override
    {
        Tools made;
        if (!static_cast<const ZrDbEllipse&>(ellipse).isClosed())
            made.push_back(std::make_unique<EllipseGhost>(ellipse.objectId()));
        return made;
    }
};
} // namespace

void startEllipseGhosts()
{
    // Static, since the class descriptor refers to it until stopEllipseGhosts.
    static GhostOfEllipse ghost;
    ZrDbEllipse::desc()->addX(ZrDbEntityToolsProviderPE::desc(), &ghost);
    ZrDbEntToolManagerPE::instance().setFactory(EntManipType::EllipseArc, [](const ZrDbEntity& entity) {
        return ZrDbEllipse::cast(&entity) ? std::make_unique<EllipseGhost>(entity.objectId()) : nullptr;
    });
}

void stopEllipseGhosts()
{
    ZrDbEllipse::desc()->delX(ZrDbEntityToolsProviderPE::desc());
    // The entry stays in the manager's map with an empty factory, for which create returns null.
    ZrDbEntToolManagerPE::instance().setFactory(EntManipType::EllipseArc, {});
}
