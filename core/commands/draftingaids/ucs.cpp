// UCS: the plane in which the user draws.
#include <cmath>
#include <numbers>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/script_host.h"
#include "base/old_globals.h"
#include "coordinates/message_names.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbUCSTableRecord.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "draftingaids/named_ucs.h"
#include "draftingaids/ucs_of_object.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gizmos/UcsPreview.h"
#include "input/points_show_things.h"
#include "input/refusals.h"
#include "questions/questions.h"
#include "requests/drawing_face.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/current_ucs.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// The icon shows what the pointer would make of the present system.
Answer askWorldPoint(unsigned question, ZrGePoint3d& point, const UcsPreview::Made& made)
{
    // Lives until the function returns, so the icon is there exactly while the question is open.
    // It starts from the present system and made changes it for each place of the pointer.
    const UcsPreview preview(*csps, made);
    LocalPoint given;
    const Answer answer = askPoint(question, given, {.onlyMeasures = true});
    // Only a given point is stored and becomes the last point. Callers rely on this: what they put
    // into point beforehand is still there after Enter.
    if (answer.isGiven()) {
        setLastPoint(given);
        point = inWorld(given);
    }
    return answer;
}

// For questions about an origin: the icon goes with the pointer and keeps its axes.
void moveTo(ZrDbUcsPlane& plane, const ZrGePoint3d& origin)
{
    plane.setOrigin(origin);
}

constexpr wchar_t axisNames[] = L"XYZ";

// In the plane typed angles go as the drawing counts them, and the X axis lies along two points; around X and
// Y it turns as a screw does.
bool turn(ZrDbUcsPlane& plane, int axis)
{
    // axis is 0, 1 or 2 and picks both the axis here and its letter in the prompt.
    const ZrGeVector3d axes[] = {plane.xAxis(), plane.yAxis(), plane.zAxis()};
    // Only a turn around Z lies in the plane, so only there does ANGDIR reverse the default angle.
    const bool isInPlane = axis == 2, isClockwise = isInPlane && getSysVarInt(L"ANGDIR");
    // The preference divides half a turn: 2 gives 90 degrees and 4 gives 45.
    const double usual = M_PI / prefs().UCSAXISANG;
    double angle = isClockwise ? -usual : usual;
    // The angle is to be pointed at from the origin of the plane, so that becomes the last point
    // during the question. It is put back before the answer is looked at, so that a cancel
    // restores it too.
    const LocalPoint last = lastPoint();
    setLastPoint(LocalPoint::fromWorld(plane.origin()));
    // Starts as typed, so an answer that leaves it alone, such as one that takes the default, gets
    // no ANGBASE added below.
    unsigned how = InputResult::Typed;
    const Answer answer =
        askAngle({Message::AskUcsAngle, ZrString(1, axisNames[axis]), usual}, angle,
                 {.kind = isInPlane ? AngleKind::Turn : AngleKind::Slope, .byDefault = angle, .how = &how});
    setLastPoint(last);
    if (!answer.isGiven())
        return false;
    // Pointed angles are counted from ANGBASE, and adding it makes them count from the X axis
    // itself. A typed number is already the amount to turn by.
    if (isInPlane && !(how & InputResult::Typed))
        angle += getSysVarReal(L"ANGBASE");
    // The axis runs through the plane's origin, so the origin stays and only the two directions
    // are turned.
    const ZrGeMatrix3d matrix = ZrGeMatrix3d::rotation(angle, axes[axis], plane.origin());
    return plane.setUcs(plane.origin(), matrix * plane.xAxis(), matrix * plane.yAxis()) == Zorv::eOk;
}

// The X and Y directions of the display, taken into the world, become the new axes. The origin
// stays; without a current viewport there is nothing to take them from.
bool faceScreen(ZrDbUcsPlane& plane)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    return plane.setUcs(plane.origin(), viewport->cvdtwv(ZrGeVector3d::kXAxis),
                        viewport->cvdtwv(ZrGeVector3d::kYAxis)) == Zorv::eOk;
}
} // namespace

// Asks again while the point is the origin.
static Answer askAxisPoint(unsigned question, const ZrGePoint3d& origin, ZrGePoint3d& onAxis,
                           const UcsPreview::Made& made)
{
    for (;;) {
        const Answer answer = askWorldPoint(question, onAxis, made);
        // Enter and options go straight back, since onAxis holds no new point then. Only a given
        // point is compared, because one at the origin shows no direction.
        if (!answer.isGiven() || !onAxis.isEqualTo(origin))
            return answer;
        if (!refuseAndAskAgain(Message::PointsAreEqual))
            return Answer::cancelled();
    }
}

// The first point gives X, the second the side on which Y lies. Enter at the first keeps both axes
// and moves only the origin. The plane changes only when setUcs() succeeds, at the end.
bool askAxes(ZrDbUcsPlane& plane, const ZrGePoint3d& origin)
{
    ZrGePoint3d onX, onPlane;
    const Answer first =
        askAxisPoint(Message::AskXAxis, origin, onX, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
            const ZrGeVector3d x = pointer - origin;
            made.setOrigin(origin);
            // Y is made from Z and X: Z up and X to the right give Y ahead. With the pointer along
            // Z that product has no length, so the icon then only moves.
            if (!x.isParallelTo(made.zAxis()))
                made.setUcs(origin, x.normal(), made.zAxis().crossProduct(x).normal());
        });
    if (first.isNothing())
        return plane.setUcs(origin, plane.xAxis(), plane.yAxis()) == Zorv::eOk;
    if (!first.isGiven())
        return false;
    const ZrGeVector3d x = onX - origin;
    // Repeated for the second point alone: X stays as answered when the points turn out to lie in
    // one line.
    for (;;) {
        const Answer second =
            askWorldPoint(Message::AskXyPlane, onPlane, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
                made.setOrigin(origin);
                made.setUcs(origin, x.normal(), (pointer - origin).normal());
            });
        if (second.isCancelled())
            return false;
        // Without a second point Y follows from the old Z. If X lies along that very Z, the
        // product would be zero, and the old Y serves instead.
        const ZrGeVector3d y = second.isGiven()                ? onPlane - origin
                               : x.isParallelTo(plane.zAxis()) ? plane.yAxis()
                                                               : plane.zAxis().crossProduct(x);
        // The second point needn't be square to X; its raw direction is handed over. Failure is
        // taken to mean that it lies on the X axis.
        if (plane.setUcs(origin, x.normal(), y.normal()) == Zorv::eOk)
            return true;
        if (!refuseAndAskAgain(Message::PointsInLine))
            return false;
    }
}

namespace
{
// The other two axes lie as those of the world do.
bool standOn(ZrDbUcsPlane& plane, const ZrGePoint3d& origin, const ZrGeVector3d& z)
{
    // The plane gets nothing but a point and a normal and chooses the other axes itself. The
    // length of z doesn't matter.
    const ZrGePlane across(origin, z.normal());
    return plane.setUcs(origin, across.xAxis(), across.yAxis()) == Zorv::eOk;
}

// Until something is there. False: the user gives up.
bool askObject(unsigned question, EntityPick& pick)
{
    for (;;) {
        // The leading :: means the shared question. Without it the name would stand for this
        // function, which hides the other.
        if (!::askObject(question, pick, {.isChanged = false}).isGiven())
            return false;
        // An answer can be given and yet have hit nothing. That is reported and the question comes
        // again.
        if (!pick.entry.entity.isNull())
            return true;
        refuseEmptyPick(pick);
    }
}

// Along the end of a curve, away from it.
bool leaveCurve(ZrDbUcsPlane& plane)
{
    EntityPick pick;
    if (!askObject(Message::AskOpenCurve, pick))
        return false;
    // Anything that isn't a curve leaves this pointer empty and is refused together with closed
    // curves and those without ends.
    const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
    ZrGePoint3d start, end;
    if (!curve || curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
        curve->getEndPoint(end) != Zorv::eOk)
        return refuseAndAskAgain(Message::NoOpenCurve) && leaveCurve(plane);
    // The end nearer to the pick is meant. If the object was chosen without a place, it is the
    // start.
    const bool isEnd = pick.place && isMeantNearer(inWorld(*pick.place), end, start);
    double first = 0, last = 0;
    ZrGeVector3d way;
    // At its end the tangent already leads off the curve, at its start it leads into it and is
    // reversed. A line from 0,0,0 to 10,0,0 gives Z along +X at the end and along -X at the start.
    return curve->paramRange(first, last) == Zorv::eOk &&
           curve->tangentAt(isEnd ? last : first, way) == Zorv::eOk &&
           standOn(plane, isEnd ? end : start, isEnd ? way : -way);
}

bool askZ(ZrDbUcsPlane& plane)
{
    // Begins as the plane's own origin, so Enter at the first question keeps it.
    ZrGePoint3d origin = plane.origin(), onZ;
    const Answer first = askWorldPoint(Message::AskUcsOriginOfZ, origin, moveTo);
    if (first.is(L"Object"))
        return leaveCurve(plane);
    if (first.isCancelled())
        return false;
    const Answer second =
        askAxisPoint(Message::AskPointOnZ, origin, onZ, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
            made.setOrigin(origin);
            // With the pointer on the origin there is no direction to stand on, and the icon keeps
            // its axes.
            if (!(pointer - origin).isZeroLength())
                standOn(made, origin, pointer - origin);
        });
    // Enter moves the system to the new origin and leaves its axes as they are.
    if (second.isNothing())
        return plane.setUcs(origin, plane.xAxis(), plane.yAxis()) == Zorv::eOk;
    return second.isGiven() && standOn(plane, origin, onZ - origin);
}

bool lieOnObject(ZrDbUcsPlane& plane)
{
    EntityPick pick;
    if (!askObject(Message::AskUcsObject, pick))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> object(pick.entry.entity);
    const auto at = pick.place ? std::optional(inWorld(*pick.place)) : std::nullopt;
    // The object itself is asked first. If it yields no plane, the nearest face under the pick is
    // tried, which needs a place and so fails for objects chosen without one.
    std::optional<ZrDbUcsPlane> found = object ? ucsOfObject(*object, at) : std::nullopt;
    if (!found && pick.place)
        if (const auto faces = facesAt(pick.place->numbers(), pick.entry.entity); !faces.empty())
            found = faces[0].plane;
    // The caller's plane is written only when something was found.
    if (found)
        plane = *found;
    else
        refuseAnswer(Message::ObjectIsNotFlat);
    return found.has_value();
}

// The face that is meant, and the axes on it.
class ShownFace
{
public:
    // The icon is given a function that does nothing, so it stays on the plane instead of
    // following the pointer.
    ShownFace(const DrawingFace& face, const ZrDbUcsPlane& plane)
        : m_icon(plane, [](ZrDbUcsPlane&, const ZrGePoint3d&) {})
    {
        constexpr int colour = 3, pixels = 3;
        OverlayPicture::Area outline{{}, ComplexColor::index(colour)};
        outline.pixels = pixels;
        for (const ZrGePoint3d& corner : face.outline) {
            // The outline is drawn in display coordinates of the current viewport, while the
            // corners come in world ones.
            const ZrGePoint3d seen = GetCurVP()->cvwtd(corner);
            outline.corners.emplace_back(seen.x, seen.y);
        }
        m_outline.show({outline});
    }

private:
    const UcsPreview m_icon;
    OverlayPicture m_outline;
};

// The nearest first. Empty: cancelled.
std::vector<DrawingFace> askFace()
{
    const PointsShowThings clicksStayOnTheFace; // the center of a ring lies beside it
    // Over empty space made is left alone. facesAt() wants local numbers, but the preview hands
    // out world points, hence the conversion.
    const UcsPreview preview(*csps, [](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
        if (const auto faces = facesAt(LocalPoint::fromWorld(pointer).numbers()); !faces.empty())
            made = faces[0].plane;
    });
    for (;;) {
        LocalPoint point;
        if (!askPoint(Message::AskUcsFace, point, {.onlyMeasures = true, .isNeeded = true}).isGiven())
            return {};
        std::vector<DrawingFace> faces = facesAt(point.numbers());
        // Ends either with faces or, when the user gives up, with the empty list that also stands
        // for a cancel.
        if (!faces.empty() || !refuseAndAskAgain(Message::NoFaceThere))
            return faces;
    }
}

// Shows the nearest face and lets the user change it until Enter. The plane is written along the
// way, so after false its contents mean nothing and the caller must drop it.
bool lieOnFace(ZrDbUcsPlane& plane)
{
    const std::vector<DrawingFace> faces = askFace();
    if (faces.empty())
        return false;
    plane = faces[0].plane;
    for (std::size_t present = 0;;) {
        // Built anew in each round: the old outline and icon go with the end of the round, and the
        // new ones show the face and axes just chosen.
        const ShownFace shown(faces[present], plane);
        const Answer answer = askWord(Message::AskFlip);
        if (answer.is(L"Next")) {
            // Goes round: with three faces 0, 1, 2 and then 0 again. Flips made on the former face
            // are lost, as the plane is taken afresh.
            present = (present + 1) % faces.size();
            plane = faces[present].plane;
        } else if (answer.is(L"Xflip")) {
            // Half a turn around X: reversing Y reverses Z along with it. Yflip does the same
            // around Y.
            plane.setUcs(plane.origin(), plane.xAxis(), -plane.yAxis());
        } else if (answer.is(L"Yflip")) {
            plane.setUcs(plane.origin(), -plane.xAxis(), plane.yAxis());
        } else {
            // Enter accepts what is shown; everything else that gets here is a refusal.
            return answer.isNothing();
        }
    }
}

bool lookAtSide(ZrDbUcsPlane& plane)
{
    // The order is tied to the numbers of OrthographicView, which are one higher than the places
    // here: Front is at place 2 and becomes 3.
    constexpr const wchar_t* sides[] = {L"Top", L"Bottom", L"Front", L"BAck", L"Left", L"Right"};
    const Answer answer = askWord(Message::AskUcsSide, {.byDefault = L"Top"});
    const int side = answer.placeIn(sides);
    if (side < 0)
        return false;
    plane.setOrthographic(workingInPaperSpace(), static_cast<ZrDb::OrthographicView>(side + 1));
    return true;
}

// Each viewport that has a system of its own gets this one.
bool applyElsewhere(const ZrDbUcsPlane& plane)
{
    const Answer answer = askWord(Message::AskApplyUcs);
    if (answer.isCancelled())
        return false;
    // Without All only the current viewport is served. Viewports of paper space are passed over in
    // both cases.
    for (ZrViewport* each = windlist; each; each = each->next())
        if (!each->isPaperspace() && (answer.is(L"All") || each == GetCurVP()))
            each->setUcs(plane);
    return true;
}

bool restoreNamed(ZrDbUcsPlane& plane)
{
    ZrDbObjectId id;
    // The plane is filled from the named record only after a name was found for it; a cancel
    // leaves it alone.
    return askNamedUcs(Message::AskUcsToRestore, id) && plane.setUcs(id) == Zorv::eOk;
}

bool moveOrigin(ZrDbUcsPlane& plane)
{
    ZrGePoint3d origin;
    const Answer answer = askWorldPoint(Message::AskUcsOriginOrDepth, origin, moveTo);
    double depth = 0;
    // The depth is measured along the plane's own Z: from 1,2,0 with Z up, 5 leads to 1,2,5. If no
    // depth is given, the next branch ends it, because the option isn't a given point.
    if (answer.is(L"Zdepth") && askDistance(Message::AskUcsDepth, depth).isGiven())
        origin = plane.origin() + plane.zAxis() * depth;
    else if (!answer.isGiven())
        return false;
    plane.moveOrigin(origin, workingInPaperSpace());
    return true;
}

bool toWorld(ZrDbUcsPlane& plane)
{
    // A plane built from nothing is the world system. Enter at the main prompt comes here too.
    plane = {};
    return true;
}

bool toPrevious(ZrDbUcsPlane& plane)
{
    // Only reads the remembered system. It is taken off the memory by setucs(), once the change is
    // certain.
    const bool isThere = previousUcs(plane);
    if (!isThere)
        refuseAnswer(Message::NoPreviousUcs);
    return isThere;
}

bool setOrigin(ZrDbUcsPlane& plane) // its axes stay
{
    ZrGePoint3d origin;
    if (!askWorldPoint(Message::AskUcsMove, origin, moveTo).isGiven())
        return false;
    plane.setOrigin(origin);
    return true;
}

bool layByThreePoints(ZrDbUcsPlane& plane)
{
    ZrGePoint3d origin = plane.origin();
    // Enter keeps the present origin and goes on to the axes, so only a cancel stops here.
    return !askWorldPoint(Message::AskUcsMove, origin, moveTo).isCancelled() && askAxes(plane, origin);
}

bool deleteNamed(ZrDbUcsPlane&)
{
    deleteUcs();
    // The present system isn't affected, and false keeps setucs() from remembering and applying it
    // again.
    return false;
}

// True: the plane is the new system.
constexpr std::pair<const wchar_t*, bool (*)(ZrDbUcsPlane& plane)> options[] = {
    {L"World", toWorld},
    {L"Previous", toPrevious},
    {L"View", faceScreen},
    {L"X", [](ZrDbUcsPlane& plane) { return turn(plane, 0); }},
    {L"Y", [](ZrDbUcsPlane& plane) { return turn(plane, 1); }},
    {L"Z", [](ZrDbUcsPlane& plane) { return turn(plane, 2); }},
    {L"ZAxis", askZ},
    {L"OBject", lieOnObject},
    {L"Face", lieOnFace},
    {L"orthoGraphic", lookAtSide},
    {L"Move", moveOrigin},
    {L"Restore", restoreNamed},
    {L"Save", saveUcs},
    {L"Delete", deleteNamed},
    {L"Apply", [](ZrDbUcsPlane& plane) { return applyElsewhere(plane); }},
    {L"Origin", setOrigin},
    {L"3", layByThreePoints}};

} // namespace

// As the user knows it.
static ZrString nameOf(const ZrDbUcsPlane& plane)
{
    // The pointer opens only if the plane comes from a named system. All others are told apart
    // only as world or unnamed.
    if (const ZrDbObjectPointer<ZrDbUCSTableRecord> named(plane.getUcs()); named)
        return named->getName();
    return rcCoreMsg(plane.isWorld() ? Message::WorldUcs : Message::UnnamedUcs);
}

// Where clocks and compasses turn, from the top.
static bool countsFromNorth()
{
    constexpr int bearings = 4;
    constexpr double north = std::numbers::pi / 2, blur = 1e-9;
    // Either unit shows bearings, or the angles run clockwise from a quarter turn. The base is a
    // real number, so it is compared with a little room.
    return getSysVarInt(L"AUNITS") == bearings ||
           (getSysVarInt(L"ANGDIR") && std::abs(getSysVarReal(L"ANGBASE") - north) < blur);
}

static void tellWhereBearingsBegin(const ZrDbUcsPlane& plane)
{
    const bool isPlan = plane.zAxis().isEqualTo(ZrGeVector3d::kZAxis);
    // Only a plan system whose X axis has been turned shifts the bearings in the way the message
    // says; a tilted one gets no message.
    if (muttering() && countsFromNorth() && isPlan && !plane.xAxis().isEqualTo(ZrGeVector3d::kXAxis))
        say(Message::BearingsLeaveNorth);
}

void setucs()
{
    // All options work on this copy. The current system isn't touched until applyUcs(), so giving
    // up needs no undoing.
    ZrDbUcsPlane plane = *csps;
    if (muttering())
        sayLine(Message::PresentUcs, nameOf(plane));
    ZrGePoint3d origin;
    for (;;) {
        const Answer answer = askWorldPoint(Message::AskUcs, origin, moveTo);
        if (answer.is(L"?")) {
            // After a list the same question comes again; if the list was given up, the command
            // ends.
            if (!listUcs())
                return;
            continue;
        }
        const auto* const option = answer.rowIn(options);
        // A point begins a system by its axes and Enter means the world. Otherwise the row of the
        // table decides, and an answer without a row, such as a cancel, changes nothing.
        const bool isNew = answer.isGiven()     ? askAxes(plane, origin)
                           : answer.isNothing() ? toWorld(plane)
                                                : option && option->second(plane);
        if (!isNew)
            return;
        // Comes before applyUcs(), since rememberUcs() is given no plane and has to find the old
        // system still current. Previous takes its entry away instead, so that repeating it goes
        // further back.
        answer.is(L"Previous") ? forgetPreviousUcs() : rememberUcs();
        applyUcs(plane, 1, 0, true);
        return tellWhereBearingsBegin(plane);
    }
}
