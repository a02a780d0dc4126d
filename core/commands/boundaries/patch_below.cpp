#include "boundaries/patch_below.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "boundaries/private/scans_below.h"
#include "boundaries/private/traced_edges.h"
#include "boundaries/private/traced_texts.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImage.h"
#include "geometry/area.h"
#include "geometry/intersect.h"
#include "regeneration/draw_order.h"
#include "regeneration/seen_parts.h"
#include "regeneration/shown_objects.h"
#include "viewports/ZrViewport.h"

static constexpr WantedParts patches{
    [](const ZrRxClass& kind) { return kind.isDerivedFrom(ZrDbWipeout::desc()); },
    [](ZrDbObjectId) { return true; }};

bool PatchHere::isIn(ZrDbObjectId object)
{
    const bool mayBe = isOf(object, ZrDbWipeout::desc()) || isOf(object, ZrDbBlockReference::desc());
    return mayBe && !forEachSeenPart(
                        object, [](const SeenPart&) { return false; }, &patches);
}

std::optional<PatchHere> PatchHere::under(const ZrGePoint3d& localPoint)
{
    const ZrViewport& viewport = *GetCurVP();
    const ZrGePoint3d world = inWorld(LocalPoint::ofNumbers(localPoint));
    std::vector<ZrDbStub*> objects = shownAround(viewport, viewport.cvltd(localPoint));
    std::ranges::reverse(objects);
    for (const ZrDbObjectId each : objects) {
        std::vector<ZrGePoint2d> frame;
        const auto look = [&](const SeenPart& part) {
            if (part.isSeenAt(world))
                frame = frameOfPicture(static_cast<const ZrDbImage&>(part.entity), part.toWorld);
            if (!zr::contains(frame, {localPoint.x, localPoint.y}))
                frame.clear();
            return frame.empty();
        };
        forEachSeenPart(each, look, &patches);
        if (!frame.empty())
            return PatchHere(each, std::move(frame));
    }
    return {};
}

std::vector<double> PatchHere::endsOn(const TracedEdge& edge) const
{
    std::vector<double> ends;
    if (edge.object == m_object)
        return ends;
    for (const ZrGeLineSeg2d& side : sidesOf(m_frame)) {
        const ZrGeCurveCurveInt3d meeting(edge.curve.inSpace(), side.inSpace());
        for (int i = 0; i < meeting.numIntPoints(); ++i) {
            double onEdge = 0, onSide = 0;
            meeting.getIntParams(i, onEdge, onSide);
            ends.push_back(onEdge);
        }
    }
    return ends;
}

bool PatchHere::hides(const TracedEdge& piece) const
{
    const ZrGeInterval range = piece.curve.interval();
    return hides(piece.object, piece.curve.evalPoint((range.lowerBound() + range.upperBound()) / 2));
}

bool PatchHere::hides(ZrDbObjectId object, ZrGePoint2d place) const
{
    return zr::contains(m_frame, place) && isOver(object);
}

bool PatchHere::isOver(ZrDbObjectId other) const
{
    const auto [known, isNew] = m_isOver.try_emplace(other);
    if (isNew) {
        const ZrDbObjectPointer<ZrDbEntity> own(m_object);
        const DrawRanks rankOf(own ? own->ownerId() : ZrDbObjectId());
        known->second = rankOf(m_object) > rankOf(other);
    }
    return known->second;
}
