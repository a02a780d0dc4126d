// Shows what a command would make of one object: the object turns pale, and what would come of it lies over
// it.
#pragma once

#include <functional>
#include <optional>

#include "cursor/ZrSupplementalCursorBadge.h"
#include "input/ZrEdImpInputPointManager.h"
#include "transients/transient_calls.h"
#include "trimming/private/curve_changes.h"

enum class Becomes { Longer, Different, Less }; // the object stays as it is shown, or turns pale

class ObjectPreview
{
public:
    ObjectPreview() = default;
    ~ObjectPreview() { fade({}); }
    ObjectPreview(const ObjectPreview&) = delete;
    ObjectPreview& operator=(const ObjectPreview&) = delete;

    // A change that is refused shows a sign at the pointer alone. Another object may turn pale with it.
    void show(ZrDbObjectId id, ObjectChange change, Becomes becomes, ZrDbObjectId other = {});
    void reset();

private:
    void fade(std::vector<ZrDbObjectId> objects);

    std::vector<ZrDbObjectId> m_faded;
    std::optional<CursorBadgeScope> m_badge;
    std::unique_ptr<ZrDbEntity> m_pieces;
    ZrTransientReplacer m_shown{ZrTransientReplacer::kFollows}; // goes before them
};

// Of the object under the pointer, while it moves over the drawing.
class PointedObjectPreview : public ZrEdInputPointMonitor
{
public:
    struct Planned {
        ObjectChange change;
        Becomes becomes = Becomes::Different;
        ZrDbObjectId other{}; // that changes, too
    };
    using Plan = std::function<Planned(ZrDbObjectId id, const ZrGePoint3d& place)>; // world

    explicit PointedObjectPreview(Plan plan);

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;

    const Plan m_plan;
    bool m_isKnown = false, m_isShifted = false;
    ZrGePoint3d m_place; // world
    ObjectPreview m_preview;
};
