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

void ObjectPreview::show(ZrDbObjectId id, ObjectChange change, Becomes becomes)
{
    m_shown.reset();
    m_pieces.reset();
    m_badge.reset();
    fade(becomes != Becomes::Longer && !change.refusal ? id : ZrDbObjectId());
    if (change.refusal)
        m_badge.emplace(CursorBadge::Refused, BadgePriority::Problem);
    else if (becomes == Becomes::Less)
        m_badge.emplace(CursorBadge::Erase, BadgePriority::Preview);
    m_pieces = shownTogether(std::move(change.pieces));
    if (m_pieces)
        m_shown.updateEmployee(m_pieces.get());
}

void ObjectPreview::fade(ZrDbObjectId id)
{
    if (id == m_faded)
        return;
    if (!m_faded.isNull())
        removeEntHighlightOverride(m_faded);
    m_faded = id;
    if (!m_faded.isNull())
        addEntHighlightOverride(m_faded, EntityLook::Faded);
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
    cvwtl(m_place.data(), local.data());
    ZrQueryEntity query;
    const SSet& found = query.DoPick(local, QueryFlag::WithoutGroups, RejectBit::ForEditing);
    if (found.is_empty()) {
        m_preview.reset();
        return Zorv::eOk;
    }
    const ZrDbObjectId id = (*found.begin()).entity;
    Planned planned = m_plan(id, m_place);
    m_preview.show(id, std::move(planned.change), planned.becomes);
    return Zorv::eOk;
}
