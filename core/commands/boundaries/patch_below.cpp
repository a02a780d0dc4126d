/*
 * Finds the wipeouts that cover a place and tells what they hide. A PatchHere holds the frame of
 * one in the plane, its height and its way, the chain of objects that leads to it through blocks.
 * allIn collects the patches of one object, while under and below choose the uppermost round a
 * place. The methods that tell what is hidden join a test of the frame with isOver, which settles
 * the order of two ways.
 */
#include "boundaries/patch_below.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "boundaries/private/scans_below.h"
#include "boundaries/private/traced_edges.h"
#include "boundaries/private/traced_texts.h"
#include "boundaries/straight_look.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/intersect.h"
#include "geometry/rounding.h"
#include "regeneration/draw_order.h"
#include "regeneration/seen_parts.h"
#include "regeneration/shown_objects.h"
#include "viewports/ZrViewport.h"

static constexpr WantedParts patches{
    [](const ZrRxClass& kind) { return kind.isDerivedFrom(ZrDbWipeout::desc()); },
    [](ZrDbObjectId) { return true; }};

// The references come first and the entity last: a wipeout W in a reference B has the way B, W,
// and one outside blocks just W. isOver compares these step by step.
PatchHere::Way PatchHere::wayTo(const SeenPart& part)
{
    Way way(part.references.begin(), part.references.end());
    way.push_back(part.entity.objectId());
    return way;
}

// What a clipped reference leaves of one has no border here: lines beside it would seem hidden.
static bool isWhole(const SeenPart& part, const std::vector<ZrGePoint2d>& frame, double height)
{
    // A limit whose corner lies truly inside the frame cuts a piece out of it. Corners on the
    // frame's edge don't count, as a limit that runs along the patch takes nothing away.
    const auto bitesInto = [&](const SeenLimit& limit) {
        const ZrGeMatrix3d toWorld = limit.toOutline.inverse();
        return std::ranges::any_of(limit.outline, [&](ZrGePoint2d corner) {
            const ZrGePoint3d local =
                LocalPoint::fromWorld(toWorld * ZrGePoint3d(corner.x, corner.y, 0)).numbers();
            const ZrGePoint2d place(local.x, local.y);
            return zr::contains(frame, place) && !zr::isOnEdge(frame, place, zr::roundingOnCurves(local));
        });
    };
    const auto isSeen = [&](ZrGePoint2d corner) {
        return part.isSeenAt(inWorld(LocalPoint::ofNumbers({corner.x, corner.y, height})));
    };
    // Both tests are needed: a notch in the middle of a side leaves all four corners of a frame
    // visible, and a limit that cuts straight across may have no corner within it.
    return std::ranges::all_of(frame, isSeen) && std::ranges::none_of(part.limits, bitesInto);
}

std::vector<PatchHere> PatchHere::allIn(ZrDbObjectId object)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(planeNormal());
    std::vector<PatchHere> all;
    const auto add = [&](const SeenPart& part) {
        // Returning true only means going on to the next part; a patch that is switched off or
        // clipped is passed over.
        const auto* const wipeout = ZrDbWipeout::cast(&part.entity); // the object itself comes whatever it is
        if (!wipeout || !wipeout->isImageShown())
            return true;
        std::vector<ZrGePoint2d> frame = frameOfPicture(*wipeout, toPlane * part.toWorld);
        const double height = LocalPoint::fromWorld(part.toWorld * wipeout->place().origin).numbers().z;
        if (isWhole(part, frame, height))
            all.push_back(PatchHere(wayTo(part), std::move(frame), height));
        return true;
    };
    if (isOf(object, ZrDbWipeout::desc()) || isOf(object, ZrDbBlockReference::desc()))
        forEachSeenPart(object, add, &patches);
    return all;
}

bool PatchHere::isRound(ZrGePoint2d place, const std::optional<PatchHere>& lower) const
{
    return zr::contains(m_frame, place) && (!lower || isOver(lower->m_way));
}

std::optional<PatchHere> PatchHere::under(const ZrGePoint3d& localPoint)
{
    const ZrViewport& viewport = *GetCurVP();
    std::vector<ZrDbStub*> objects = shownAround(viewport, viewport.cvltd(localPoint));
    // The search stops at the first object with a fitting patch, so it has to begin with the
    // uppermost. Within one object all patches are compared, since a block may hold several on top
    // of each other.
    std::ranges::reverse(objects);
    std::optional<PatchHere> uppermost;
    for (std::size_t i = 0; i < objects.size() && !uppermost; ++i)
        for (PatchHere& each : allIn(objects[i]))
            if (each.isRound({localPoint.x, localPoint.y}, uppermost))
                uppermost = std::move(each);
    return uppermost;
}

// Elsewhere copies stand for what blocks show, in whatever order, and patches for scans.
std::optional<PatchHere> PatchHere::below(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects,
                                          ZrGePoint2d place)
{
    // The frames are measured in the hatch's own plane, so the place must be given in that plane
    // too, not in the user's.
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    std::optional<PatchHere> uppermost;
    const auto add = [&](const SeenPart& part) {
        const auto* const wipeout = ZrDbWipeout::cast(&part.entity);
        if (!wipeout || !wipeout->isImageShown() || !part.limits.empty())
            return true;
        PatchHere patch(wayTo(part), frameOfPicture(*wipeout, toPlane * part.toWorld),
                        (toPlane * wipeout->place().origin).z);
        // Each patch is compared with the best so far, so the order of the objects doesn't matter.
        // Those over the hatch itself are left out.
        if (patch.isRound(place, uppermost) && !patch.isOver({hatch.objectId()}))
            uppermost = std::move(patch);
        return true;
    };
    // A hatch outside the current drawing gets an empty list and so has no patch below it.
    for (const ZrDbObjectId id : hatch.database() == curDwg ? objects : ZrDbObjectIdArray())
        if (isOf(id, ZrDbWipeout::desc()) || isOf(id, ZrDbBlockReference::desc()))
            forEachSeenPart(id, add, &patches);
    return uppermost;
}

zr::FlatBox PatchHere::box() const
{
    // Starts from the first corner, so the frame must not be empty.
    zr::FlatBox box{m_frame.front(), m_frame.front()};
    for (const ZrGePoint2d corner : m_frame)
        box.extend({corner, corner});
    return box;
}

// Gives the places, as parameters of the edge, where the frame's sides cross it. They come side by
// side, not sorted along the edge. Nothing is returned for an edge without a part or one that the
// patch doesn't lie over.
std::vector<double> PatchHere::endsOn(const TracedEdge& edge) const
{
    std::vector<double> ends;
    if (!edge.part || !isOver(wayTo(*edge.part)))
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
    // The middle speaks for the whole piece. That holds only if the piece doesn't cross the frame,
    // so edges have to be cut at the places from endsOn first.
    const ZrGeInterval range = piece.curve.interval();
    return piece.part &&
           hides(*piece.part, piece.curve.evalPoint((range.lowerBound() + range.upperBound()) / 2));
}

bool PatchHere::hides(const SeenPart& part, ZrGePoint2d place) const
{
    return zr::contains(m_frame, place) && isOver(wayTo(part));
}

// From aside what lies over or under its plane is seen elsewhere.
bool PatchHere::hides(ZrDbObjectId object, const ZrGePoint3d& localPoint) const
{
    return zr::contains(m_frame, {localPoint.x, localPoint.y}) &&
           (isSeenStraight() || zr::areLevel(m_height, localPoint.z)) && isOver(Way{object});
}

bool PatchHere::hidesText(const TracedLoop& text, double height) const
{
    std::vector<ZrGePoint2d> frame;
    for (const auto& side : text.curves)
        frame.push_back(side->startPoint());
    // One visible middle among these sides is enough to keep the text. The text's first object
    // stands for it in the draw order, so the loop must have one.
    return std::ranges::all_of(sidesWithin(frame), [&](const ZrGeLineSeg2d& side) {
        const ZrGePoint2d middle = side.startPoint() + (side.endPoint() - side.startPoint()) / 2;
        return hides(text.objects[0], {middle.x, middle.y, height});
    });
}

// Where their ways part, one of both lies over the other. Those in one table have no order among them.
bool PatchHere::isOver(const Way& other) const
{
    // Finds the first step at which the ways differ. For B, W against B, L that is W against L,
    // both inside the same block. If one way ends before they differ, neither counts as over the
    // other.
    const auto [own, there] = std::ranges::mismatch(m_way, other);
    if (own == m_way.end() || there == other.end() || own->isNull() || there->isNull())
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(*own);
    // At the first step the objects are ranked in the owner of the patch's object, and the higher
    // rank lies on top.
    if (own == m_way.begin()) {
        const DrawRanks rankOf(entity ? entity->ownerId() : ZrDbObjectId());
        return rankOf(*own) > rankOf(*there);
    }
    // Within a block the draw order is walked from its beginning up to the own entity, and what
    // comes before it lies below. The set is kept for the next question. If the entity can't be
    // opened it stays empty, and the patch counts as not over.
    auto& below = m_below[*own]; // blocks have no ranks
    if (below.empty() && entity)
        for (const ZrDbStub* const each : entitiesInDrawOrder(entity->ownerId())) {
            below.insert(each);
            if (each == static_cast<const ZrDbStub*>(*own))
                break;
        }
    return below.contains(*there);
}
