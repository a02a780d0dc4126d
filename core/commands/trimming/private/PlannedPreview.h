// Shows what a command would make of the objects under the pointer or a fence: they turn pale, and what would
// come of them lies over them. A change that is refused shows a sign at the pointer alone.
#pragma once

#include <functional>
#include <optional>

#include "cursor/ZrSupplementalCursorBadge.h"
#include "dragging/ZrSelectionPreview.h"
#include "trimming/private/curve_changes.h"

enum class Becomes { Longer, Different, Less }; // the object stays as it is shown, or turns pale

class PlannedPreview : public ZrCommandSelectionPreview
{
public:
    struct Planned {
        ObjectChange change;
        Becomes becomes = Becomes::Different;
        ZrDbObjectId other{}; // that changes, too
    };
    // Where it was clicked, or where a fence crosses it, in that order; world.
    using Places = std::vector<ZrGePoint3d>;
    using Plan = std::function<Planned(ZrDbObjectId id, const Places& places)>;

    explicit PlannedPreview(Plan plan) : m_plan(std::move(plan)) {}
    // Of one object, wherever the pointer is.
    PlannedPreview(ZrDbObjectId object, Plan plan) : m_plan(std::move(plan)), m_object(object) {}

private:
    void startPreview() override;
    void endPreview() override { m_badge.reset(); }
    bool processSelection(const zds_name& set) override;
    void show(ZrDbObjectId id, Planned planned);

    const Plan m_plan;
    const ZrDbObjectId m_object;
    std::optional<CursorBadgeScope> m_badge;
};
