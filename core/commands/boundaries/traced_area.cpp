#include "boundaries/traced_area.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/area_height.h"
#include "boundaries/dead_ends.h"
#include "boundaries/message_names.h"
#include "boundaries/private/searched_place.h"
#include "boundaries/seen_tops.h"
#include "boundaries/straight_look.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hostui/file_requests.h"
#include "pal/View.h"
#include "regeneration/ZrOcttree.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "spaceviews/ShadedCopies.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

static TracedArea traceBelowOrAbove(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    if (!choice.inPlaneOnly && isOnWallSeenAslant()) {
        TraceChoice inPlane = choice;
        inPlane.inPlaneOnly = true;
        if (TracedArea area = SearchedPlace(localPoint, inPlane).trace(); area.result == TraceResult::Found)
            return area;
    }
    return SearchedPlace(localPoint, choice).trace();
}

static bool liesAt(double height, const TracedArea& area)
{
    const auto own = area.result == TraceResult::Found ? heightOfArea(area.loops.front()) : std::nullopt;
    return own && std::fabs(*own - height) <= 1e-6 * (1 + std::fabs(height));
}

// Who clicks in a slanted view means the outline that he sees round the pointer. The user's plane comes
// first, then what lies nearer to the eye. None: it isn't level, or nothing was clicked.
static std::optional<TracedArea> traceAsSeen(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    if (choice.inPlaneOnly || !choice.among.isEmpty() || !isClickedFreely() || isSeenStraight() ||
        GetCurVP()->projection().isPerspective())
        return {};
    const LocalVector sight = LocalVector::fromWorld(wayToWhatIsMeant());
    constexpr double edgeOn = 1e-3;
    if (std::fabs(sight.z) < edgeOn)
        return {};
    std::set<double> heights;
    for (const ZrDbObjectId id : SearchedPlace(localPoint, choice).seenAround(sight)) {
        ZrDbObjectIdArray one;
        one.append(id);
        if (const auto height = zr::heightAbove(planeNormal(), one))
            heights.insert(sight.z > 0 ? -*height : *height);
    }
    for (const double each : heights) {
        const double height = sight.z > 0 ? -each : each;
        const ZrGePoint3d place = localPoint + sight.numbers() * ((height - localPoint.z) / sight.z);
        TracedArea area = traceBelowOrAbove(place, choice);
        area.place = place;
        if (liesAt(height, area))
            return area;
    }
    return {};
}

// Thick objects and filled symbols hide the ground below their top. None: nothing of them was clicked, or one
// works on the ground.
static std::optional<TracedArea> traceOnTop(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    const ZrViewport& viewport = *GetCurVP();
    const bool isPlan = isSeenStraight();
    if (choice.inPlaneOnly || !choice.among.isEmpty() || !isClickedFreely() ||
        getSysVarInt(L"UCSDETECT") != 1 || (isPlan && !hidesLines(viewport)))
        return {};
    const std::optional<SeenTop> top = topUnder(localPoint);
    if (!top)
        return {};
    const ZrGePoint3d place = LocalPoint::fromWorld(top->place).numbers();
    TraceChoice onTop = choice;
    onTop.inPlaneOnly = !isPlan; // from aside the ground is seen elsewhere
    TracedArea area = SearchedPlace(place, onTop).trace();
    area.place = place;
    if (area.result != TraceResult::Found)
        return {};
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    if (!outline.contains(top->object) && !zr::meetAt(planeNormal(), outline, place.z))
        return {};
    if (choice.before && !zr::areLevel(choice.before->height, place.z))
        return TracedArea{TraceResult::OnOtherFace, place, {}, {}};
    area.isOnTop = top->isThick;
    area.height = place.z;
    return area;
}

// Its area would be that of its shadow, or of something behind it. In a plan floors lie at many heights, and
// outlines have their own.
static bool isOnOtherFace(const ZrGePoint3d& localPoint, const TracedArea& area)
{
    const ZrViewport& viewport = *GetCurVP();
    const bool isPlan = isSeenStraight(), isFound = area.result == TraceResult::Found;
    if (!isClickedFreely() || getSysVarInt(L"UCSDETECT") != 1 || (isPlan && !hidesLines(viewport)) ||
        (isFound && zr::heightAbove(planeNormal(), area.loops.front().objects)))
        return false;
    const std::optional<DrawingFace> face = faceUnder(localPoint);
    const double near = 1e-6 * viewport.settings().view.height;
    return face && face->place.distanceTo(inWorld(LocalPoint::ofNumbers(localPoint))) > near &&
           !(isPlan && isFound && !area.loops.front().objects.contains(face->entity));
}

// Solids and symbols reach from one height to another.
static std::optional<double> heightOfNumbers(const ZrGePoint3d& localPoint, const TracedArea& area)
{
    if (area.result != TraceResult::Found || !documentInput()->tentativeIsTyped || heightOfArea(area))
        return {};
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    if (!isLevelTyped())
        return topOverNumbers(localPoint, outline);
    return std::any_of(outline.begin(), outline.end(), isBody) ? std::optional(localPoint.z) : std::nullopt;
}

TracedArea traceArea(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    ZrGePoint3d shown = localPoint;
    if (!octtree() || !cvltd(shown.data()))
        return {};
    if (auto onTop = traceOnTop(localPoint, choice))
        return *std::move(onTop);
    TracedArea area = traceBelowOrAbove(localPoint, choice);
    area.place = localPoint;
    if (!liesAt(localPoint.z, area))
        if (auto seen = traceAsSeen(localPoint, choice))
            return *std::move(seen);
    const bool isOver = area.result == TraceResult::GivenUp || area.result == TraceResult::TooSlow;
    const bool isBelowTop = choice.before && choice.before->isOnTop && area.result == TraceResult::Found &&
                            !zr::meetAt(planeNormal(), area.loops.front().objects, choice.before->height);
    if (choice.keepsPlane && !isOver && (isBelowTop || isOnOtherFace(localPoint, area)))
        return {TraceResult::OnOtherFace, localPoint, {}, {}};
    area.height = heightOfNumbers(localPoint, area);
    if (choice.before && area.height && !zr::areLevel(choice.before->height, *area.height))
        return {TraceResult::OnOtherFace, localPoint, {}, {}};
    return area;
}

// What the user can do about it, until he wants to hear it no more.
static void advise(const wchar_t* dialog)
{
    const CommandStackItem* const running = GetCurrentCommand();
    const QnHostTaskDialogKeyValue values[] = {
        {L"FeatureName", running ? running->shownName().c_str() : L""}};
    QnHostTaskDialog advice;
    if (mayShowFileDialog(0) &&
        advice.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), dialog, values, 1))
        advice.showDialog({});
}

// Of the only plane in which they may all lie. Null: of none.
static ZrGeVector3d commonNormal(const ZrDbObjectIdArray& objects)
{
    ZrGeVector3d first;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        if (!entity || entity->getPlane(plane, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar)
            return {};
        if (planarity == ZrDb::kPlanar)
            return plane.normal();
        ZrGePoint3d start, end;
        if (const auto* const line = ZrDbCurve::cast(entity);
            !line || line->getStartPoint(start) != Zorv::eOk || line->getEndPoint(end) != Zorv::eOk)
            return {};
        if (!first.isZeroLength() && !first.isParallelTo(end - start))
            return first.crossProduct(end - start).normal();
        first = end - start;
    }
    return {};
}

// As a roof does. Surveyed places lie at heights of their own, and mean the plan.
static bool slopes(const ZrDbObjectIdArray& outline)
{
    const ZrGeVector3d normal = commonNormal(outline);
    return !normal.isZeroLength() && !normal.isParallelTo(planeNormal()) && zr::heightAbove(normal, outline);
}

// A ball or a roof in a plan hides what lies at its foot.
static bool liesBelowSlope(const TracedArea& area)
{
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    const double height = heightOfArea(area).value_or(planeElevation());
    return std::any_of(outline.begin(), outline.end(), isBody) &&
           isBelowSlope({area.place.x, area.place.y, height}, outline);
}

TracedArea traceAreaOrTell(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    DeadEnds& marks = GetDocGlobals()->part<DeadEnds>();
    marks.erase();
    TracedArea area = traceArea(localPoint, choice);
    if (area.result == TraceResult::OnObject) {
        say(Message::PointOnObject);
        advise(L"ZrCore.PointInBoundary");
    } else if (area.result == TraceResult::Beside) {
        say(Message::PointBeside);
    } else if (area.result == TraceResult::OnOtherFace) {
        say(Message::PointOnOtherFace);
    } else if (area.result == TraceResult::Open) {
        for (const ZrGePoint2d end : area.openEnds)
            marks.add({end.x, end.y, localPoint.z});
        const bool isMarked = marks.show();
        say(isMarked ? Message::AreaIsOpenThere : Message::AreaIsOpen);
        advise(isMarked ? L"Hatch.BoundaryDefinitionErrorRC" : L"Hatch.BoundaryDefinitionErrorNRC");
    } else if (area.hasGap()) {
        sayLoss(Message::GapsAreJoined);
    }
    if (area.result == TraceResult::Found && (slopes(area.loops.front().objects) || liesBelowSlope(area)))
        sayLoss(Message::AreaSlopes);
    else if (area.result == TraceResult::Found && isHeightDoubtful(area.loops.front()))
        sayLoss(Message::AreaHasSeveralHeights);
    return area;
}
