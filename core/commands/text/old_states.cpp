/*
 * Records what an object is like before it changes, and later tells what has become of it.
 * oldStateOf has to run while the object is still as it was; isReversed, hasOpened and
 * footMovedAlone then set that record against the present object. What doesn't apply to an object
 * is left empty or at a default in its record, and looking up an id that has none gives null,
 * nothing or false.
 */
#include "text/old_states.h"

#include "database/curve_joining.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbViewport.h"
#include "geometry/rounding.h"

// The pointer leads into the map, so it is good only as long as the entry stays there.
const OldState* stateBefore(ZrDbObjectId id, const OldStates& before)
{
    const auto old = before.find(id);
    return old == before.end() ? nullptr : &old->second;
}

std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id, const OldStates& before)
{
    const OldState* const old = stateBefore(id, before);
    return old ? old->change.moveOf(id) : std::nullopt;
}

std::shared_ptr<const ZrDbCurve> curveBefore(ZrDbObjectId id, const OldStates& before)
{
    const OldState* const old = stateBefore(id, before);
    return old ? old->change.curveBefore() : nullptr;
}

static std::optional<CurveEnds> endsOf(const ZrDbObject* object)
{
    const auto* const curve = ZrDbCurve::cast(object);
    CurveEnds ends;
    return curve && curve->getStartPoint(ends.start) == Zorv::eOk && curve->getEndPoint(ends.end) == Zorv::eOk
               ? std::optional(ends)
               : std::nullopt;
}

std::unique_ptr<ZrGeCurve3d> segmentsOf(const ZrDbObject* object)
{
    if (!ZrDbLine::cast(object) && !ZrDbArc::cast(object))
        return zrdbSegmentsOf(object);
    ZrDbEntity* made = nullptr;
    if (zrdbConvertEntityToPolyline(ZrDbEntity::cast(object), made) != Zorv::eOk)
        return nullptr;
    // Owns the polyline made for this purpose, which is deleted on return, after its segments were
    // taken.
    const std::unique_ptr<ZrDbEntity> polyline(made);
    return zrdbSegmentsOf(made);
}

bool isReversed(ZrDbObjectId id, const OldState& before)
{
    // A line turned by half a circle about its middle has its ends swapped as well, so one that
    // was moved as a whole doesn't count.
    const ZrDbObjectPointer<ZrDbObject> curve(before.ends && !before.change.moveOf(id) ? id : ZrDbObjectId());
    const std::optional<CurveEnds> now = curve ? endsOf(curve.object()) : std::nullopt;
    // A line from (0, 0) to (5, 0) that now runs from (5, 0) to (0, 0) is reversed. Where both
    // ends are the same point, swapping them would prove nothing.
    return now && now->start.isEqualTo(before.ends->end) && now->end.isEqualTo(before.ends->start) &&
           !now->start.isEqualTo(now->end);
}

static bool areOfRing(const std::optional<CurveEnds>& ends)
{
    return ends && ends->start.distanceTo(ends->end) <= zr::roundingOnCurves(ends->start);
}

bool hasOpened(ZrDbObjectId id, const OldStates& before)
{
    const OldState* const old = stateBefore(id, before);
    const bool wasRing = old && areOfRing(old->ends);
    const ZrDbObjectPointer<ZrDbObject> curve(wasRing ? id : ZrDbObjectId());
    const std::optional<CurveEnds> now = curve ? endsOf(curve.object()) : std::nullopt;
    return now && !areOfRing(now);
}

static std::vector<ZrGePoint3d> feetOf(const ZrDbObject* object)
{
    const auto* const dimension = ZrDbDimension::cast(object);
    return dimension ? dimension->feet() : std::vector<ZrGePoint3d>();
}

std::optional<int> footMovedAlone(const ZrDbDimension& dimension, const OldState& before)
{
    const std::vector<ZrGePoint3d> now = feetOf(&dimension);
    std::optional<int> moved;
    if (before.change.moveOf(dimension.objectId()) || now.size() != before.feet.size())
        return moved;
    for (std::size_t i = 0; i < now.size(); ++i)
        if (!now[i].isEqualTo(before.feet[i])) {
            // A second one ends the search: with feet 0 and 1, a change of 1 alone gives 1, and a
            // change of both gives nothing.
            if (moved)
                return {};
            moved = static_cast<int>(i);
        }
    return moved;
}

OldState oldStateOf(const ZrDbObject* object)
{
    const auto* const viewport = ZrDbViewport::cast(object);
    // These go by position, so they have to keep the order of the fields in OldState.
    return {segmentsOf(object),
            endsOf(object),
            viewport ? viewport->customScale() : 0,
            viewport ? zr::fromModel(*viewport) : ZrGeMatrix3d(),
            FollowedChange(object),
            feetOf(object)};
}
