/*
 * Shows at the cursor what a trimming command would do to the object there. With each input point
 * the monitor picks an object, asks the plan what would become of it and passes the answer to the
 * preview, which fades what would go, draws the new pieces and sets a badge. Where nothing is
 * picked or a fence is being drawn, the preview is cleared.
 */
#include "trimming/private/ObjectPreview.h"

#include "commandloop/input_records.h"
#include "database/coordinates.h"
#include "database/ZrDbEntity.h"
#include "dragging/ShownTogether.h"
#include "input/CZrGetUserInput.h"
#include "input/ZrEdImpInputPointManager.h"
#include "regeneration/highlight.h"
#include "selection/ZrQueryEntity.h"
#include "trimming/private/curve_edits.h"
#include "variables/system_variables.h"

void ObjectPreview::reset()
{
    m_shown.reset();
    m_pieces.reset();
    m_badge.reset();
    fade({});
}

void ObjectPreview::show(ZrDbObjectId id, ObjectChange change, Becomes becomes, ZrDbObjectId other)
{
    // Let go first: it was given a bare pointer to what m_pieces owns.
    m_shown.reset();
    m_pieces.reset();
    m_badge.reset();
    // An object that becomes longer stays as it is, so only the other one can fade. A refusal
    // empties the list, which also lifts the earlier fading.
    std::vector<ZrDbObjectId> gone{becomes == Becomes::Longer ? ZrDbObjectId() : id, other};
    std::erase_if(gone, [&](ZrDbObjectId each) { return each.isNull() || change.refusal; });
    fade(std::move(gone));
    if (change.refusal)
        m_badge.emplace(CursorBadge::Refused, BadgePriority::Problem);
    else if (becomes == Becomes::Less)
        m_badge.emplace(CursorBadge::Erase, BadgePriority::Preview);
    m_pieces = shownTogether(std::move(change.pieces));
    if (m_pieces)
        m_shown.updateEmployee(m_pieces.get());
}

void ObjectPreview::fade(std::vector<ZrDbObjectId> objects)
{
    if (objects == m_faded)
        return;
    // The old list is walked while m_faded already holds the new one. An object in both is
    // restored, then faded again.
    for (const ZrDbObjectId id : std::exchange(m_faded, std::move(objects)))
        removeEntHighlightOverride(id);
    for (const ZrDbObjectId id : m_faded)
        addEntHighlightOverride(id, EntityLook::Faded);
}

PointedObjectPreview::PointedObjectPreview(Plan plan) : m_plan(std::move(plan))
{
    currentInputPointManager()->addPointMonitor(this);
}

Zorv::ErrorStatus PointedObjectPreview::monitorInputPoint(const ZrEdInputPoint& input,
                                                          ZrEdInputPointMonitorResult&)
{
    if (getSysVarInt(L"COMMANDPREVIEW", 1) <= 0)
        return Zorv::eOk;
    const bool isShifted = isShiftHeld();
    // Shift counts too: pressing it with the cursor at rest asks the plan anew.
    if (m_isKnown && input.rawPoint() == m_place && isShifted == m_isShifted)
        return Zorv::eOk; // nothing moved
    m_isKnown = true;
    m_place = input.rawPoint();
    m_isShifted = isShifted;
    if (outlineProgress() != OutlineProgress::None) { // a fence is being drawn
        m_preview.reset();
        return Zorv::eOk;
    }
    ZrGePoint3d local;
    // The pick takes the converted point, the plan the raw one.
    cvwtl(m_place.data(), local.data());
    ZrQueryEntity query;
    const SSet& found = query.DoPick(local, QueryFlag::WithoutGroups, RejectBit::ForEditing);
    if (found.is_empty()) {
        m_preview.reset();
        return Zorv::eOk;
    }
    const ZrDbObjectId id = (*found.begin()).entity;
    Planned planned = m_plan(id, m_place);
    m_preview.show(id, std::move(planned.change), planned.becomes, planned.other);
    return Zorv::eOk;
}
