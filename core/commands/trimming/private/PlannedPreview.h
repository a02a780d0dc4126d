// Shows what a command would make of the objects under the pointer or a fence: they turn pale, and what would
// come of them lies over them. A change that is refused shows a sign at the pointer alone.
#pragma once

#include <functional>
#include <optional>

#include "cursor/ZrSupplementalCursorBadge.h"
#include "selected/SSet.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrSelectionPreview.h"
#include "trimming/private/curve_changes.h"

// The object stays as it is shown, stands out as what a click takes, or turns pale.
enum class Becomes { Longer, Picked, Different, Less };

class PlannedPreview : public ZrCommandSelectionPreview
{
public:
    struct Planned {
        ObjectChange change;
        Becomes becomes = Becomes::Different;
        ZrDbObjectId other{}; // that changes, too
    };
    using Places = std::vector<PickedPlace>;
    using Plan = std::function<Planned(ZrDbObjectId id, const Places& places)>;

    explicit PlannedPreview(Plan plan) : m_plan(std::move(plan)) {}
    // Of one object, wherever the pointer is.
    PlannedPreview(ZrDbObjectId object, Plan plan) : m_plan(std::move(plan)), m_object(object) {}
    // What was picked before, and changes with it: it stands out only while no result is seen.
    PlannedPreview(const ent_id& picked, Plan plan) : m_plan(std::move(plan)), m_picked(picked) {}

private:
    void startPreview() override;
    void endPreview() override;
    bool processSelection(const zds_name& set) override;
    void show(ZrDbObjectId id, Planned planned);
    void turnPale(ZrDbObjectId id);
    void light(bool on);

    const Plan m_plan;
    const ZrDbObjectId m_object;
    const ent_id m_picked;
    bool m_isLit = true;
    std::optional<CursorBadgeScope> m_badge;
};
