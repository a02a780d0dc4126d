// UCS: the plane in which the user draws.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "coordinates/message_names.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "draftingaids/named_ucs.h"
#include "draftingaids/ucs_of_object.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gizmos/UcsPreview.h"
#include "input/CZrGetUserInput.h"
#include "input/drawing_face.h"
#include "input/edit_requests.h"
#include "input/last_point.h"
#include "selection/ZrEntitySelector.h"
#include "settings/preference_block.h"
#include "viewports/current_ucs.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// The icon shows what the pointer would make of the present system.
int askWorldPoint(unsigned question, ZrGePoint3d& point, const UcsPreview::Made& made,
                  const wchar_t* keywords = nullptr)
{
    const UcsPreview preview(*csps, made);
    const unsigned control = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck |
                             InputControl::AllowNull | (keywords ? InputControl::MatchKeywords : 0);
    CZrGetUserInput input(static_cast<int>(control), keywords);
    input.prompt(rcCoreMsg(question));
    const int status = input.GetPoint(point.data());
    if (status == UDStatus::Value) {
        setLastInputPoint(point);
        cvltw(point.data(), point.data());
    }
    return status;
}

void moveTo(ZrDbUcsPlane& plane, const ZrGePoint3d& origin)
{
    plane.setOrigin(origin);
}

constexpr wchar_t axisNames[] = L"XYZ";

bool turn(ZrDbUcsPlane& plane, int axis)
{
    const ZrGeVector3d axes[] = {plane.xAxis(), plane.yAxis(), plane.zAxis()};
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    double angle = M_PI / prefs().UCSAXISANG;
    input.prompt(rcCoreMsg(Message::AskUcsAngle), ZrString(1, axisNames[axis]), angle);
    const ZrGePoint3d last = lastInputPoint();
    setLastInputPoint(inLocal(plane.origin()));
    const int status = input.GetAngle(&angle);
    setLastInputPoint(last);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return false;
    const ZrGeMatrix3d matrix = ZrGeMatrix3d::rotation(angle, axes[axis], plane.origin());
    return plane.setUcs(plane.origin(), matrix * plane.xAxis(), matrix * plane.yAxis()) == Zorv::eOk;
}

bool faceScreen(ZrDbUcsPlane& plane)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const ZrGePoint3d corner = viewport->cvdtw({0, 0, 0});
    return plane.setUcs(plane.origin(), (viewport->cvdtw({1, 0, 0}) - corner).normal(),
                        (viewport->cvdtw({0, 1, 0}) - corner).normal()) == Zorv::eOk;
}
} // namespace

// Asks again while the point is the origin.
static int askAxisPoint(unsigned question, const ZrGePoint3d& origin, ZrGePoint3d& onAxis,
                        const UcsPreview::Made& made)
{
    for (;;) {
        const int status = askWorldPoint(question, onAxis, made);
        if (status != UDStatus::Value || !onAxis.isEqualTo(origin))
            return status;
        if (!refuseAndAskAgain(Message::PointsAreEqual))
            return UDStatus::Cancelled;
    }
}

bool askAxes(ZrDbUcsPlane& plane, const ZrGePoint3d& origin)
{
    ZrGePoint3d onX, onPlane;
    const int first =
        askAxisPoint(Message::AskXAxis, origin, onX, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
            const ZrGeVector3d x = pointer - origin;
            made.setOrigin(origin);
            if (!x.isParallelTo(made.zAxis()))
                made.setUcs(origin, x.normal(), made.zAxis().crossProduct(x).normal());
        });
    if (first == UDStatus::Null)
        return plane.setUcs(origin, plane.xAxis(), plane.yAxis()) == Zorv::eOk;
    if (first != UDStatus::Value)
        return false;
    const ZrGeVector3d x = onX - origin;
    for (;;) {
        const int second =
            askWorldPoint(Message::AskXyPlane, onPlane, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
                made.setOrigin(origin);
                made.setUcs(origin, x.normal(), (pointer - origin).normal());
            });
        if (second != UDStatus::Value && second != UDStatus::Null)
            return false;
        const ZrGeVector3d y = second == UDStatus::Value       ? onPlane - origin
                               : x.isParallelTo(plane.zAxis()) ? plane.yAxis()
                                                               : plane.zAxis().crossProduct(x);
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
    const ZrGePlane across(origin, z.normal());
    return plane.setUcs(origin, across.xAxis(), across.yAxis()) == Zorv::eOk;
}

// Until something is there. False: the user gives up.
bool askObject(unsigned question, EntityPick& pick)
{
    for (;;) {
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(question)) != UDStatus::Value)
            return false;
        if (!pick.entry.entity.isNull())
            return true;
    }
}

// Along the end of a curve, away from it.
bool leaveCurve(ZrDbUcsPlane& plane)
{
    EntityPick pick;
    if (!askObject(Message::AskOpenCurve, pick))
        return false;
    const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
    ZrGePoint3d start, end;
    if (!curve || curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
        curve->getEndPoint(end) != Zorv::eOk)
        return refuseAndAskAgain(Message::NoOpenCurve) && leaveCurve(plane);
    const ZrGePoint3d at = inWorld(pick.point);
    const bool isEnd = pick.hasPlace && at.distanceTo(end) < at.distanceTo(start);
    double first = 0, last = 0;
    ZrGeVector3d way;
    return curve->paramRange(first, last) == Zorv::eOk &&
           curve->tangentAt(isEnd ? last : first, way) == Zorv::eOk &&
           standOn(plane, isEnd ? end : start, isEnd ? way : -way);
}

bool askZ(ZrDbUcsPlane& plane)
{
    ZrGePoint3d origin = plane.origin(), onZ;
    const int first =
        askWorldPoint(Message::AskUcsOriginOfZ, origin, moveTo, rcCoreMsg(Message::ObjectKeyword));
    if (first > 0)
        return leaveCurve(plane);
    if (first != UDStatus::Value && first != UDStatus::Null)
        return false;
    const int second =
        askAxisPoint(Message::AskPointOnZ, origin, onZ, [&](ZrDbUcsPlane& made, const ZrGePoint3d& pointer) {
            made.setOrigin(origin);
            if (!(pointer - origin).isZeroLength())
                standOn(made, origin, pointer - origin);
        });
    if (second == UDStatus::Null)
        return plane.setUcs(origin, plane.xAxis(), plane.yAxis()) == Zorv::eOk;
    return second == UDStatus::Value && standOn(plane, origin, onZ - origin);
}

bool lieOnObject(ZrDbUcsPlane& plane)
{
    EntityPick pick;
    if (!askObject(Message::AskUcsObject, pick))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> object(pick.entry.entity);
    const auto at = pick.hasPlace ? std::optional(inWorld(pick.point)) : std::nullopt;
    const std::optional<ZrDbUcsPlane> found = object ? ucsOfObject(*object, at) : std::nullopt;
    if (found)
        plane = *found;
    else
        refuseAnswer(Message::ObjectIsNotFlat);
    return found.has_value();
}

bool lieOnFace(ZrDbUcsPlane& plane)
{
    enum Option { Next = 1, FlipX, FlipY };
    ZrGePoint3d point;
    if (askPoint(Message::AskUcsFace, point) != UDStatus::Value)
        return false;
    const std::optional<DrawingFace> first = faceUnder(point);
    std::optional<DrawingFace> face = first;
    if (!face) {
        refuseAnswer(Message::NoFaceThere);
        return false;
    }
    plane = face->plane;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::FlipKeywords));
        input.prompt(rcCoreMsg(Message::AskFlip));
        switch (input.GetKeyword()) {
        case Next:
            face = faceBehind(*face);
            face = face ? face : first; // all round
            plane = face->plane;
            break;
        case FlipX: plane.setUcs(plane.origin(), plane.xAxis(), -plane.yAxis()); break;
        case FlipY: plane.setUcs(plane.origin(), -plane.xAxis(), plane.yAxis()); break;
        case UDStatus::Null: return true;
        default: return false;
        }
    }
}

bool lookAtSide(ZrDbUcsPlane& plane)
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::UcsSideKeywords));
    input.prompt(rcCoreMsg(Message::AskUcsSide));
    const int side = input.GetKeyword();
    if (side < 1 && side != UDStatus::Null)
        return false;
    plane.setOrthographic(workingInPaperSpace(), static_cast<ZrDb::OrthographicView>(std::max(side, 1)));
    return true;
}

// Each viewport that has a system of its own gets this one.
bool applyElsewhere(const ZrDbUcsPlane& plane)
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::ApplyUcsKeywords));
    input.prompt(rcCoreMsg(Message::AskApplyUcs));
    const int answer = input.GetKeyword();
    if (answer < 1 && answer != UDStatus::Null)
        return false;
    for (ZrViewport* each = windlist; each; each = each->next())
        if (!each->isPaperspace() && (answer > 0 || each == GetCurVP()))
            each->setUcs(plane);
    return true;
}

bool restoreNamed(ZrDbUcsPlane& plane)
{
    ZrDbObjectId id;
    return askNamedUcs(Message::AskUcsToRestore, id) && plane.setUcs(id) == Zorv::eOk;
}

bool moveOrigin(ZrDbUcsPlane& plane)
{
    ZrGePoint3d origin;
    if (askWorldPoint(Message::AskUcsMove, origin, moveTo) != UDStatus::Value)
        return false;
    plane.moveOrigin(origin, workingInPaperSpace());
    return true;
}

// In the order of the keywords. True: the plane is the new system.
using Option = bool (*)(ZrDbUcsPlane& plane);
const Option options[] = {[](ZrDbUcsPlane& plane) {
                              plane = {};
                              return true;
                          },
                          [](ZrDbUcsPlane& plane) {
                              const bool isThere = previousUcs(plane);
                              if (!isThere)
                                  refuseAnswer(Message::NoPreviousUcs);
                              return isThere;
                          },
                          faceScreen,
                          [](ZrDbUcsPlane& plane) { return turn(plane, 0); },
                          [](ZrDbUcsPlane& plane) { return turn(plane, 1); },
                          [](ZrDbUcsPlane& plane) { return turn(plane, 2); },
                          askZ,
                          lieOnObject,
                          lieOnFace,
                          lookAtSide,
                          moveOrigin,
                          restoreNamed,
                          saveUcs,
                          [](ZrDbUcsPlane&) {
                              deleteUcs();
                              return false;
                          },
                          [](ZrDbUcsPlane& plane) { return applyElsewhere(plane); },
                          [](ZrDbUcsPlane& plane) { // its axes stay
                              ZrGePoint3d origin;
                              if (askWorldPoint(Message::AskUcsMove, origin, moveTo) != UDStatus::Value)
                                  return false;
                              plane.setOrigin(origin);
                              return true;
                          },
                          [](ZrDbUcsPlane& plane) { // by three points
                              ZrGePoint3d origin = plane.origin();
                              const int status = askWorldPoint(Message::AskUcsMove, origin, moveTo);
                              return (status == UDStatus::Value || status == UDStatus::Null) &&
                                     askAxes(plane, origin);
                          }};
} // namespace

void setucs()
{
    constexpr int previous = 2, list = static_cast<int>(std::size(options)) + 1;
    ZrDbUcsPlane plane = *csps;
    ZrGePoint3d origin;
    int answer = 0;
    while ((answer = askWorldPoint(Message::AskUcs, origin, moveTo, rcCoreMsg(Message::UcsKeywords))) == list)
        if (!listUcs())
            return;
    const bool isNew = answer == UDStatus::Value  ? askAxes(plane, origin)
                       : answer == UDStatus::Null ? options[0](plane)
                       : answer > 0               ? options[answer - 1](plane)
                                                  : false;
    if (!isNew)
        return;
    answer == previous ? ini_prcs() : ini_newcs();
    apply_cs(plane, 1, 0, true);
}
