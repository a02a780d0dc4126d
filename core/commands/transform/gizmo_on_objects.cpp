#include "transform/gizmo_on_objects.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "gizmos/gizmo_menu.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/ZrGzManager.h"
#include "grips/gizmo_edit.h"
#include "questions/questions.h"
#include "selection/pick_first.h"
#include "settings/preference_block.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "viewports/ZrViewport.h"

bool showsGizmo(bool isForSpace)
{
    constexpr int firstWithGizmo = 2;
    return (isForSpace || prefs().GTDEFAULT) && zredGetCommandVersion() >= firstWithGizmo && willShowGizmos();
}

bool showsGizmoUnlessDriven(bool isForSpace)
{
    return (isForSpace || prefs().GTDEFAULT) && !isDriven() && willShowGizmos();
}

GizmoOnObjects::GizmoOnObjects(const wchar_t* kind, const SSet& objects) : m_objects(objects)
{
    ZrGzManager* const gizmos = currentGizmos();
    ZrGzGizmo* gizmo = nullptr;
    if (!kind || !gizmos || gizmos->getGizmo(kind, gizmo) != Zorv::eOk)
        return;
    m_wires.emplace();
    gizmos->hide(); // one that stood at what was picked
    gizmos->setObjects(objects);
    gizmos->place(*gizmo);
    if (gizmos->show(gizmo) == Zorv::eOk)
        m_gizmo = ZrGzTransform::cast(gizmo);
    ZrGzManager::makeUsual(*gizmo);
}

// In flat views nothing stays picked.
GizmoOnObjects::~GizmoOnObjects()
{
    hide();
    const bool wasPossible = m_wires.has_value();
    m_wires.reset(); // the viewport has its own style again
    if (wasPossible && GetDocGlobals() && !VsUtil::is3DViewport(GetCurVP()))
        pickedFirst().clear();
}

void GizmoOnObjects::hide()
{
    if (m_gizmo && GetDocGlobals()) // the drawing may have been closed
        currentGizmos()->hide();
    m_gizmo = nullptr;
}

Answer GizmoOnObjects::ask(const std::function<Answer()>& question) const
{
    for (;;) {
        const Answer answer = question();
        if (!m_gizmo || !GetDocGlobals() || !followGizmoChoice())
            return answer;
    }
}

bool GizmoOnObjects::takesOver() const
{
    if (!m_gizmo || !m_gizmo->isHot() || m_gizmo->isCentreHot())
        return false;
    SSet picked = m_objects; // he may go on with them
    pickedFirst().replace(picked);
    editWithGizmo(m_objects);
    if (GetDocGlobals())      // the drawing may have been closed
        pickedFirst().show(); // what stays picked is seen to be so
    return true;
}
