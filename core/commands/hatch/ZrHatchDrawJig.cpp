/*
 * Lets the user draw the outline of an area, or the path of a band with a width, and makes a hatch
 * of it. acquireHatch() repeats askStart() until a hatch is drawn or the user wants something
 * else; drawOutline() collects corners through askLine() and askArc(), and finished() adds the
 * hatch and settles it. A corner is tried out with outlineWith() and isSound() before it joins the
 * path. Mode, width and alignment are kept in the variables dictionary and read anew at each use,
 * so a change in the middle of a path holds for the whole band.
 */
#include "hatch/ZrHatchDrawJig.h"

#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/say.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbPolyline.h"
#include "drawing/DrawnPath.h"
#include "drawing/new_curves.h"
#include "geometry/intersect.h"
#include "hatch/hatch_band.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchTALLY.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "transients/ShownMeanwhile.h"

using Status = Zorv::ErrorStatus;

// Settings

short ZrHatchDrawJig::getDrawMode()
{
    return ZrRxVariablesDictionary::getInt16(L"HPDRAWMODE", Area);
}
void ZrHatchDrawJig::setDrawMode(short mode)
{
    ZrRxVariablesDictionary::setInt16(L"HPDRAWMODE", mode);
}
double ZrHatchDrawJig::width()
{
    return ZrRxVariablesDictionary::getDouble(L"HPPATHWIDTH", 0.25);
}
void ZrHatchDrawJig::setWidth(double width)
{
    ZrRxVariablesDictionary::setDouble(L"HPPATHWIDTH", width);
}
short ZrHatchDrawJig::alignment()
{
    return ZrRxVariablesDictionary::getInt16(L"HPPATHALIGNMENT", Centered);
}
void ZrHatchDrawJig::setAlignment(short alignment)
{
    ZrRxVariablesDictionary::setInt16(L"HPPATHALIGNMENT", alignment);
}

Status ZrHatchDrawJig::calculatePathOffsets(double& first, double& second)
{
    // For a width of 0.25: centered gives 0.125 and -0.125, inside 0 and -0.25, outside 0 and
    // 0.25. Both are 0 if the alignment is none of these, and callers have to look at the status.
    first = second = 0;
    switch (alignment()) {
    case Centered:
        first = width() / 2;
        second = -first;
        return Zorv::eOk;
    case Inside: second = -width(); return Zorv::eOk;
    case Outside: second = width(); return Zorv::eOk;
    default: return Zorv::eBadArgument;
    }
}

bool ZrHatchDrawJig::isRelativelyEqualPoints(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    // The tolerance grows with the largest coordinate, because rounding errors do so too: at
    // 500000 it is 500000 times equalPoint(). Near the origin it doesn't fall below equalPoint()
    // itself.
    double largest = 1;
    for (const ZrGePoint3d& point : {a, b})
        largest = std::max({largest, std::fabs(point.x), std::fabs(point.y), std::fabs(point.z)});
    return a.distanceTo(b) <= largest * ZrGeContext::gTol.equalPoint();
}

namespace
{

bool drawsBand()
{
    return ZrHatchDrawJig::getDrawMode() == ZrHatchDrawJig::Path;
}

ZrString alignmentName()
{
    switch (ZrHatchDrawJig::alignment()) {
    case ZrHatchDrawJig::Inside: return rcCoreMsg(Message::AlignedInside);
    case ZrHatchDrawJig::Outside: return rcCoreMsg(Message::AlignedOutside);
    default: return rcCoreMsg(Message::AlignedCentered);
    }
}

void askAlignment()
{
    constexpr const wchar_t* places[] = {L"Centered", L"Inside", L"Outside"};
    // Stored one higher than the place in the list: Centered is 1, Inside 2, Outside 3. The order
    // of the words matters. An answer that isn't among them leaves the alignment alone.
    if (const int chosen = askWord({Message::AskAlignment, alignmentName()}).placeIn(places); chosen >= 0)
        ZrHatchDrawJig::setAlignment(static_cast<short>(chosen + 1));
}

void askMode()
{
    constexpr const wchar_t* modes[] = {L"Area", L"Path"};
    const unsigned now = drawsBand() ? Message::PathMode : Message::AreaMode;
    // Here the place is the value itself: Area is 0 and Path is 1.
    if (const int chosen = askWord({Message::AskDrawMode, rcCoreMsg(now)}).placeIn(modes); chosen >= 0)
        ZrHatchDrawJig::setDrawMode(static_cast<short>(chosen));
}

void askWidth()
{
    double width = ZrHatchDrawJig::width();
    // The present width is offered and is overwritten by the answer. Zero and negative ones are
    // refused, as a band needs some width.
    if (askDistance({Message::AskBandWidth, width}, width, {.notZero = true, .notNegative = true}).isGiven())
        ZrHatchDrawJig::setWidth(width);
}

// Outlines

// An area needs three corners, or an arc.
bool canClose(const DrawnPath& path)
{
    const std::size_t count = path.vertices().size();
    // Two corners are enough if the way between them is an arc, or if the way back will be one;
    // two straight edges would lie on each other.
    return count > 2 || (count == 2 && (path.drawsArcs() || path.vertices()[0].bulge != 0));
}

bool crossesItself(const ZrDbCurve& curve)
{
    // The curve made here belongs to the caller. One that has no geometric shape counts as not
    // crossing itself.
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    return shape && !selfCrossings(*shape).empty();
}

// A band may cross itself where its path doesn't, as in bends that are tight for its width, so the
// loop round an open path is built and tested. A closed path, or one whose ends meet, is judged by
// the path itself.
bool bandCrossesItself(const ZrDbPolyline& path)
{
    double first = 0, second = 0;
    std::unique_ptr<ZrDbEntity> edge;
    // With one corner there is no band yet that could cross itself.
    if (path.numVerts() < 2 || ZrHatchDrawJig::calculatePathOffsets(first, second) != Zorv::eOk)
        return false;
    ZrGePoint3d start, end;
    path.getStartPoint(start);
    path.getEndPoint(end);
    if (path.isClosed() || ZrHatchDrawJig::isRelativelyEqualPoints(start, end))
        return crossesItself(path);
    // An open path has one segment less than it has corners.
    const Status status = makeOffsetPolylineBoundaryLoop(path, first, second, path.numVerts() - 1, edge);
    const auto* const loop = ZrDbCurve::cast(edge.get());
    // A band that falls apart is refused too, whether or not a loop was made.
    return status == bandSplits || (loop && crossesItself(*loop));
}

bool isSound(const ZrDbPolyline& outline)
{
    return drawsBand() ? !bandCrossesItself(outline) : !crossesItself(outline);
}

// Null if no hatch could be made, for instance for a band with an unknown alignment. Used for the
// preview and for the final hatch, so that both look alike.
std::unique_ptr<ZrDbHatch> hatchOf(const ZrDbPolyline& outline)
{
    double first = 0, second = 0;
    ZrDbHatch* hatch = nullptr;
    const bool isBand = drawsBand();
    if (!isBand || ZrHatchDrawJig::calculatePathOffsets(first, second) == Zorv::eOk)
        zrediMakeHatchWithPolylineAndOrOffsets(&outline, isBand, first, second, hatch);
    return std::unique_ptr<ZrDbHatch>(hatch);
}

// Area outlines are closed while they are drawn.
std::unique_ptr<ZrDbPolyline> outlineWith(const DrawnPath& path, const LocalPoint* next)
{
    // The place of the pointer, if there is one, counts as a corner here: two straight corners
    // stay an open line, and the third closes the outline. Paths of bands are not closed here.
    std::unique_ptr<ZrDbPolyline> outline = path.polyline(next);
    if (!drawsBand() && (outline->numVerts() > 2 || outline->isBent()))
        outline->setClosed(true);
    return outline;
}

// The hatch that a click would make, or the outline alone, with a sign at the pointer when it can't go there.
class Preview
{
public:
    std::unique_ptr<ZrDbEntity> of(std::unique_ptr<ZrDbPolyline> outline)
    {
        const bool isRefused = !isSound(*outline);
        // Called again and again while the pointer moves. The sign is put up once, stays while
        // places are refused, and goes with the first good one or with the preview.
        if (!isRefused)
            m_refusal.reset();
        else if (!m_refusal)
            m_refusal.emplace(CursorBadge::Refused, BadgePriority::Problem);
        std::unique_ptr<ZrDbEntity> hatch = isRefused ? nullptr : hatchOf(*outline);
        // Without a hatch the user still sees his outline.
        return hatch ? std::move(hatch) : std::move(outline);
    }

private:
    std::optional<CursorBadgeScope> m_refusal;
};

void refuse()
{
    refuseAnswer(Message::OutlineCrosses);
}

void goTo(DrawnPath& path, const LocalPoint& point)
{
    // Tested again for the place that was really given. A refused one isn't added, and the path
    // goes on from its last corner.
    if (isSound(*outlineWith(path, &point)))
        path.add(point);
    else
        refuse();
}

// True: the path goes on from there.
bool askArc(DrawnPath& path)
{
    Preview preview;
    LocalPoint point = path.last();
    const Answer answer = path.askNext(Message::AskArcOfOutline, point,
                                       {.preview = [&] { return preview.of(outlineWith(path, &point)); }});
    // Enter ends the arcs but not the path, which goes on with straight lines.
    if (answer.isGiven())
        goTo(path, point);
    else if (answer.isNothing())
        path.setDrawsArcs(false);
    else
        return path.takeOption(answer);
    return true;
}

bool askLine(DrawnPath& path)
{
    // Closing is offered once the path can enclose something.
    const bool isBand = drawsBand(), closes = canClose(path);
    Preview preview;
    LocalPoint point = path.last();
    const Answer answer = askPoint(
        isBand ? (closes ? Message::AskBandPointOrClose : Message::AskBandPoint)
               : (closes ? Message::AskCornerOrClose : Message::AskCorner),
        point, {.from = path.last(), .preview = [&] { return preview.of(outlineWith(path, &point)); }});
    if (answer.isGiven()) {
        goTo(path, point);
    } else if (answer.is(L"ALignment") || answer.is(L"Width")) {
        // Keeps the path in sight while the question about its band is answered, and goes at the
        // end of this branch.
        const ShownMeanwhile soFar(path.polyline());
        answer.is(L"Width") ? askWidth() : askAlignment();
    } else {
        return path.takeOption(answer);
    }
    return true;
}

} // namespace

ZrHatchDrawJig::End ZrHatchDrawJig::acquireHatch()
{
    for (;;) {
        if (muttering() && drawsBand())
            say(Message::DrawsBand, alignmentName(), width());
        else if (muttering())
            say(Message::DrawsArea);
        const bool wasBand = drawsBand();
        std::optional<End> end;
        // A change of width or alignment asks again straight away. A change of mode leaves this
        // loop, so that the new mode is announced first.
        while (!end && drawsBand() == wasBand)
            end = askStart();
        if (end)
            return *end;
    }
}

using Drawn = ZrHatchTALLY::BoundaryPickMode;
static void record(Drawn asArea, Drawn asBand)
{
    ZrHatchTALLY::logHatchCommandMode(drawsBand() ? asBand : asArea);
}

// None: an option was changed.
std::optional<ZrHatchDrawJig::End> ZrHatchDrawJig::askStart()
{
    LocalPoint first;
    const Answer answer = askPoint(drawsBand() ? Message::AskBandStart : Message::AskOutlineStart, first);
    if (answer.isGiven()) {
        record(Drawn::DrawsArea, Drawn::DrawsPath);
        return drawOutline(first);
    }
    if (answer.is(L"picK"))
        return End::PicksPoints;
    if (answer.is(L"Select"))
        return End::SelectsObjects;
    if (answer.is(L"Rectangle")) {
        record(Drawn::DrawsRectangle, Drawn::DrawsRectanglePath);
        return drawRectangle();
    }
    if (answer.is(L"Circle")) {
        record(Drawn::DrawsCircle, Drawn::DrawsCirclePath);
        // A circle that wasn't drawn comes back as a null id, which finished() turns into Nothing.
        return finished(drawHatchedCircle(), nullptr);
    }
    if (answer.is(L"ALignment"))
        askAlignment();
    else if (answer.is(L"Width"))
        askWidth();
    else if (answer.is(L"Mode"))
        askMode();
    else
        return End::Nothing;
    // The questions about options don't report cancelling, so it is looked for here; otherwise the
    // start is asked for again.
    return cancel() ? std::optional(End::Nothing) : std::nullopt;
}

ZrHatchDrawJig::End ZrHatchDrawJig::drawOutline(const LocalPoint& first)
{
    DrawnPath path(first);
    const auto isBack = [&] {
        // With a single corner the first is also the last, which would end the path before it
        // began.
        return path.vertices().size() > 2 &&
               isRelativelyEqualPoints(path.first().numbers(), path.last().numbers());
    };
    // The questions in the condition do the work: they add corners or change options, and answer
    // false when the path is to end.
    while (!path.isClosed() && !isBack() && (path.drawsArcs() ? askArc(path) : askLine(path))) {
    }
    path.remember();
    return finished(*outlineWith(path, nullptr));
}

ZrHatchDrawJig::End ZrHatchDrawJig::drawRectangle()
{
    LocalPoint first, opposite;
    if (!askPoint(Message::AskRectangleCorner, first).isGiven())
        return End::Nothing;
    // Reads the opposite corner at the time of the call, so it serves for the preview while that
    // moves and for the final hatch.
    const auto rectangle = [&] {
        ZrDbPolyline made(4);
        made.setNormal(planeNormal());
        made.setElevation(first.z);
        // Built in the user's system, so that the sides follow his axes and not those of the
        // world. Corners (1,1) and (4,3) give (1,1), (4,1), (4,3), (1,3). The height of the first
        // corner is used for all four, which keeps the rectangle flat.
        const UserPoint low = inUserSystem(first), high = inUserSystem(opposite);
        for (const UserPoint& each : {low, UserPoint(high.x, low.y, low.z), UserPoint(high.x, high.y, low.z),
                                      UserPoint(low.x, high.y, low.z)}) {
            const LocalPoint corner = inUsersPlane(each);
            made.addVertexAt(made.numVerts(), {corner.x, corner.y});
        }
        made.setClosed(true);
        ZrDbHatch* hatch = nullptr;
        zrediMakeHatchWithRectangle(&made, hatch);
        return std::unique_ptr<ZrDbHatch>(hatch);
    };
    if (!askPoint(Message::AskOppositeCorner, opposite, {.from = first, .preview = rectangle}).isGiven())
        return End::Nothing;
    return finished(addHatch(rectangle()), nullptr);
}

ZrHatchDrawJig::End ZrHatchDrawJig::finished(const ZrDbPolyline& outline)
{
    // The path of a band is not its boundary, so it isn't handed on as the outline.
    return finished(addHatch(hatchOf(outline)), drawsBand() ? nullptr : &outline);
}

ZrHatchDrawJig::End ZrHatchDrawJig::finished(ZrDbObjectId hatch, const ZrDbPolyline* outline)
{
    m_hatch = hatch;
    // Nothing was made or added, so there is nothing to settle.
    if (hatch.isNull())
        return End::Nothing;
    fb0data settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    settleHatch(hatch, settings, outline);
    return End::Drawn;
}
