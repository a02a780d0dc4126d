/*
 * Shows what belongs to a grip while the pointer is over it: sizes, a tip and the gizmo. The
 * constructor does it all, and each of the three has its own settings and conditions, so one may
 * appear without the others. Sizes and tip are held in members of the object.
 */
#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDimData.h"
#include "dragging/shown_sizes.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/CZrDynInput.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/ZrGzManager.h"
#include "gizmos/ZrGzTransform.h"
#include "grips/private/HoveredGrip.h"
#include "requests/dynamic_input_mode.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

HoveredGrip::HoveredGrip(const grip& place)
{
    constexpr int boxesOnly = 1;
    const int shown = dynamicInputMode();
    // Modes 0, 2 and 3 show sizes; 1 and negative ones don't.
    if (shown >= 0 && shown != boxesOnly)
        showSizes(place);
    if (getSysVarInt(L"GRIPTIPS"))
        showTip(place);
    moveGizmo(place);
}

void HoveredGrip::showSizes(const grip& place)
{
    m_sizes.emplace(place, GripSizes::WhileHovered);
    const double scale = ZrDynamicDimManager::calcDimScale() / 2;
    for (int i = 0; i < m_sizes->records().length(); ++i) {
        ZrDbDimension* const dimension = m_sizes->records()[i]->dimension.get();
        if (!dimension)
            continue;
        // The scale comes before the placing of the text, whose size depends on it, and the
        // picture is updated last to get both.
        dimension->setDimscale(scale);
        keepTextInView(*dimension);
        m_pictures.updateDimension(i, dimension);
    }
}

void HoveredGrip::showTip(const grip& place)
{
    const gripee& claim = place.gripees.front();
    const ZrViewport* const viewport = GetCurVP();
    if (place.gripees.size() != 1 || !claim.data || !claim.data->toolTip || !viewport)
        return;
    const ZrString text = claim.data->toolTip(*claim.data);
    const ZrGePoint3d at = viewport->cvwtd(place.pt);
    if (!text.empty())
        m_tip.emplace().show({}, {text, {at.x, at.y}});
}

void HoveredGrip::moveGizmo(const grip& place)
{
    const bool takesIt = std::ranges::any_of(place.gripees, [](const gripee& claim) {
        // The order matters: isKnownByIndex is true for a claim without data, so the right side is
        // reached only where data isn't null.
        return claim.isKnownByIndex() || claim.data->has(GripFlag::TakesGizmo);
    });
    ZrGzTransform* const gizmo = takesIt && prefs().GTAUTO && willShowGizmos() ? getActiveGizmo() : nullptr;
    // A hot gizmo stays where it is.
    if (gizmo && !gizmo->isHot())
        gizmo->comeToSquare(place.pt);
}
