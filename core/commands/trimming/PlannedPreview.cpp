/*
 * While the user points at objects, this shows what the command would do to them. What lies under
 * the cursor is grouped by object, m_plan is asked once for each group, and an accepted plan is
 * drawn by fading or highlighting the object and adding the planned pieces. The entry picked
 * earlier is lit as long as no plan is shown.
 */
#include "trimming/private/PlannedPreview.h"

#include <map>
#include <utility>

#include "database/local_points.h"
#include "database/ZrDbEntity.h"
#include "scripting/selection_sets.h"

void PlannedPreview::startPreview()
{
    ZrSelectionPreviewOptions options;
    options.setPreviewStyle({});
    options.setForceProcesswithSSet(true); // each place has a result of its own
    options.setPointMode(!m_object.isNull());
    options.setEnableDragNotifications(false);
    setPreviewOptions(options);
}

void PlannedPreview::endPreview()
{
    m_badge.reset();
    light(true);
}

void PlannedPreview::light(bool on)
{
    // The state is exchanged only when there is an entry, and the highlight is touched only when
    // the state flips.
    if (!m_picked.entity.isNull() && std::exchange(m_isLit, on) != on)
        highlightEntry(m_picked, on);
}

bool PlannedPreview::processSelection(const zds_name& set)
{
    std::map<ZrDbObjectId, Places> objects;
    ZrGePoint3d pointer;
    // With a fixed object the cursor itself is the place; if its point can't be had, the selection
    // serves instead.
    if (!m_object.isNull() && getCursorPoint(pointer) == Zorv::eOk)
        objects[m_object] = {{m_object, inWorld(LocalPoint::ofNumbers(pointer))}};
    else
        for (const PickedPlace& place : placesOf(*findSelectionSet(&set)))
            objects[place.entity].push_back(place);
    std::optional<CursorBadge> badge;
    bool isAnyShown = false;
    for (const auto& [id, places] : objects) {
        Planned planned = m_plan(id, places);
        if (planned.change.refusal) {
            // A refusal fills an empty badge, while Less overwrites it: one refused and one erased
            // object give Erase in either order.
            badge = badge.value_or(CursorBadge::Refused);
            continue;
        }
        if (planned.becomes == Becomes::Less)
            badge = CursorBadge::Erase;
        show(id, std::move(planned));
        isAnyShown = true;
    }
    light(!isAnyShown);
    m_badge.reset();
    if (badge)
        m_badge.emplace(*badge,
                        *badge == CursorBadge::Refused ? BadgePriority::Problem : BadgePriority::Preview);
    return true;
}

// In views that fill faces a faint copy stands for it.
void PlannedPreview::turnPale(ZrDbObjectId id)
{
    ZrDbEntity* copy = nullptr;
    if (!canTurnPale() && openEntity(copy, id) == Zorv::eOk)
        setPreviewStyle(id, {ZrEdDragStyle::Hidden, ZrEdDragStyle::Faint});
    else
        setPreviewStyle(id, {ZrEdDragStyle::Deleted, ZrEdDragStyle::Hidden});
}

void PlannedPreview::show(ZrDbObjectId id, Planned planned)
{
    // An object that becomes Longer stays as drawn, since the pieces only add to it.
    if (planned.becomes == Becomes::Picked)
        highlight(ZrDbFullSubentPath(id));
    else if (planned.becomes != Becomes::Longer)
        turnPale(id);
    if (!planned.other.isNull())
        turnPale(planned.other);
    for (std::unique_ptr<ZrDbEntity>& piece : planned.change.pieces)
        addPreviewEntity(std::move(piece));
}
