// What comes of the objects that a corner lies between, for FILLET and CHAMFER. Nothing changes until it is
// applied.
#pragma once

#include <vector>

#include "trimming/private/corners.h"
#include "trimming/private/curve_changes.h"

struct EntityPick;

// What a corner shall be like. Shift makes it sharp, whatever is set.
struct CornerStyle {
    bool isRound = true;
    double radius = 0;
    Cut cut;

    bool operator==(const CornerStyle&) const = default;
    CornerAnswer make(const CornerSide& first, const CornerSide& second) const
    {
        return isRound ? roundCorner(first, second, radius) : cutCorner(first, second, cut);
    }
};

// What comes of it; nothing has changed yet.
struct CornerOutcome {
    struct Change {
        ZrDbObjectId entity;
        std::unique_ptr<ZrDbCurve> curve; // null: it is erased
    };

    FailureText refusal; // says why not
    std::vector<Change> changes;
    std::unique_ptr<ZrDbCurve> between;
    std::optional<ZrGePoint3d> place{}; // in the middle of what is new
    ZrDbObjectIdArray joined{};         // the one that was picked last comes first
};

CornerOutcome makeCorner(const EntityPick (&picks)[2], const CornerStyle& style, bool trims);
// Answers why not, and what is drawn between the two.
FailureText apply(CornerOutcome outcome, ZrDbObjectId& between);

// At all vertices of a polyline.
bool makeAllCorners(ZrDbObjectId id, const CornerStyle& style, bool trims); // false: it is no polyline
ObjectChange plannedCorners(ZrDbObjectId id, const CornerStyle& style, bool trims);

// While it lives, an old polyline is a light one; it keeps its place in the drawing.
class AsLight
{
public:
    explicit AsLight(ZrDbObjectId id);
    ~AsLight();
    AsLight(const AsLight&) = delete;
    AsLight& operator=(const AsLight&) = delete;

private:
    const ZrDbObjectId m_id;
    bool m_isConverted = false;
};
