// SPLINE draws a smooth curve through points, or along a frame of control points, or makes one of a polyline.
#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commands/exported_lookup.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbSpline.h"
#include "dragging/entity_drag.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "regeneration/append.h"
#include "snapping/DizuDive.h"
#include "splines/message_names.h"
#include "splines/polyline_frame.h"
#include "splines/SplineDesign.h"
#include "splines/splines.h"
#include "splines/tangent_from_object.h"
#include "splines/tolerance_text.h"
#include "transform/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{
ZrString nameOfKnots(int knots)
{
    constexpr unsigned names[] = {Message::WordChord, Message::WordSquareRoot, Message::WordUniform};
    // A setting outside 0 to 2 falls back to the first name, so a value of 3 reads as chord
    // instead of running past the array.
    return rcCoreMsg(names[knots > 0 && knots < 3 ? knots : 0]);
}

// --- Polylines become splines

// Null: it can't be one. Through points only those that show a spline already.
std::unique_ptr<ZrDbSpline> splineOf(const ZrDbCurve& polyline, SplineDesign::Method method)
{
    const std::optional<PolylineFrame> frame = frameOf(polyline);
    const bool isFit = method == SplineDesign::Fit;
    constexpr int usualDegree = 3;
    // A single point makes no curve. In the Fit method a polyline without a fit is refused too, as
    // its frame has no degree to go by.
    if (!frame || frame->points.size() < 2 || (isFit && frame->fitDegree == 0))
        return nullptr;
    std::vector<ZrGePoint3d> points = frame->points;
    // The curve has to come back to its start, so a closed triangle of 3 vertices passes 4 points
    // on. A polyline that already ends where it began gets no double.
    if (frame->isClosed && !isSamePlace(points.front(), points.back()))
        points.push_back(points.front());
    const bool isPeriodic = isFit || getSysVarInt(L"SPLPERIODIC", 0) != 0;
    auto spline = std::make_unique<ZrDbSpline>(
        curveAlong(std::move(points), isFit ? frame->fitDegree : usualDegree, frame->isClosed, isPeriodic));
    spline->setPropertiesFrom(&polyline);
    // The move has to be written out: within a conditional expression the local pointer would be
    // copied, which a unique_ptr forbids.
    return spline->isNull() ? nullptr : std::move(spline);
}

bool convert(ZrDbObjectId id, SplineDesign::Method method)
{
    const ZrDbObjectPointer<ZrDbCurve> polyline(id, ZrDb::kForWrite);
    std::unique_ptr<ZrDbSpline> spline = polyline ? splineOf(*polyline, method) : nullptr;
    // The spline goes into the drawing before the polyline is erased, so a failure at this point
    // leaves the original as it was.
    if (!spline || apndrZrDbEntity(spline.release()) != Zorv::eOk)
        return false;
    if (getSysVarInt(L"DELOBJ", 1) != 0)
        polyline->erase();
    return true;
}

void convertSelected(SplineDesign::Method method)
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt =
        rcCoreMsg(method == SplineDesign::Fit ? Message::AskFittedPolylines : Message::AskFramePolylines);
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1) {
        aprint(rcCoreMsg(Message::NothingSelected));
        return;
    }
    // The ids are copied first, so the loop that adds and erases entities doesn't run over the
    // live selection set.
    ZrDbObjectIdArray ids;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        ids.append(each.entity);
    int failures = 0;
    // A failure is only counted; the remaining objects still get their turn.
    for (const ZrDbObjectId id : ids)
        failures += convert(id, method) ? 0 : 1;
    if (failures == 0)
        return;
    aprint(rcCoreMsg(Message::SomeNotConverted));
    if (failures == 1)
        aprint(rcCoreMsg(Message::OneNotConverted));
    else
        aprintf(rcCoreMsg(Message::SeveralNotConverted), failures);
}

// --- Settings

void askMethod()
{
    const int present = getSysVarInt(L"SPLMETHOD", 0);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SplineMethodKeywords));
    input.prompt(ZrString::format(rcCoreMsg(Message::AskSplineMethod),
                                  rcCoreMsg(present == 0 ? Message::WordFit : Message::WordControl)));
    // Keywords count from 1 and the setting from 0, so the first keyword stores 0, which is Fit.
    // Enter or cancelling keeps the present method.
    if (const int option = input.GetKeyword(); option > 0)
        setSysVarInt(L"SPLMETHOD", option - 1);
}

void askKnots()
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SplineKnotsKeywords));
    input.prompt(
        ZrString::format(rcCoreMsg(Message::AskSplineKnots), nameOfKnots(getSysVarInt(L"SPLKNOTS", 0))));
    // Shifted by one as well: the second keyword stores 1, which nameOfKnots shows as square root.
    if (const int option = input.GetKeyword(); option > 0)
        setSysVarInt(L"SPLKNOTS", option - 1);
}

// Until it is one that splines can have.
void askDegree()
{
    int degree = 0;
    // The range given to GetInt is far wider than what a degree can be; it is setSysVarInt that
    // refuses a bad one, and then the question returns. An answer without a number leaves the old
    // degree.
    do {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(ZrString::format(rcCoreMsg(Message::AskSplineDegree), getSysVarInt(L"SPLDEGREE", 3)));
        if (input.GetInt(degree, -32768, 32767) != UDStatus::Value)
            return;
    } while (!setSysVarInt(L"SPLDEGREE", degree));
}

// --- One new spline

class NewSpline
{
public:
    void run()
    {
        // Each question comes only if the one before succeeded. The count is checked again at the
        // end because Undo can take the list back to its first point.
        if (askFirst() && askSecond() && askOthers() && m_design.points.size() > 1)
            addToDrawing(m_design.make());
    }

private:
    bool askFirst();
    bool askSecond();
    bool askOthers();
    bool close();
    bool askTangent(bool isStart, unsigned question);
    bool askTolerance();
    std::unique_ptr<ZrDbEntity> shown(const SplineDesign& design) const;

    // From one place to the next, in world coordinates.
    static int ask(unsigned question, const wchar_t* keywords, const ZrGePoint3d& from, ZrGePoint3d& point,
                   const std::function<std::unique_ptr<ZrDbEntity>(const ZrGePoint3d&)>& make);

    // As scripts know it: it goes through its points, and asks for its directions at the end.
    const bool m_isOld = zredGetCommandVersion() < 2;
    // Grows with each answer. The previews change copies of it, so moving the pointer leaves no
    // trace here.
    SplineDesign m_design;
};

int NewSpline::ask(unsigned question, const wchar_t* keywords, const ZrGePoint3d& from, ZrGePoint3d& point,
                   const std::function<std::unique_ptr<ZrDbEntity>(const ZrGePoint3d&)>& make)
{
    ZrGePoint3d base = from;
    cvwtl(base.data(), base.data());
    // Captured by reference, so the preview builds its entity from whatever local holds at that
    // moment. base is kept apart as the fixed start.
    ZrGePoint3d local = base;
    // An empty make has to become an empty CurveMaker, not a lambda that calls it; askSecond
    // relies on this to ask without a preview.
    const CurveMaker atPointer = make ? [&] { return make(inWorld(local)); } : CurveMaker();
    const int status = askPoint(rcCoreMsg(question), local, keywords, atPointer, &base);
    point = inWorld(local);
    return status;
}

// Control points with their frame.
std::unique_ptr<ZrDbEntity> NewSpline::shown(const SplineDesign& design) const
{
    std::vector<std::unique_ptr<ZrDbEntity>> parts;
    // make can come back with null, and then only the frame, if there is one, is shown.
    if (std::unique_ptr<ZrDbSpline> spline = design.make())
        parts.push_back(std::move(spline));
    if (design.method == SplineDesign::ControlPoints) {
        constexpr int grey = 8;
        ZrArray<ZrGePoint3d> frame;
        for (const ZrGePoint3d& point : design.points)
            frame.append(point);
        parts.push_back(std::make_unique<ZrDb3dPolyline>(ZrDb3dPolyline::kNoFit, frame));
        parts.back()->setColorIndex(grey);
    }
    return shownTogether(std::move(parts));
}

// False: there is nothing more to draw.
bool NewSpline::askFirst()
{
    enum Option { Method = 1, Setting, Objects };
    for (;;) {
        // Read anew in each round, because askMethod, askKnots and askDegree answer by changing
        // system variables. The old form goes by the defaults of SplineDesign and ignores those
        // settings.
        const SplineDesign settings = m_isOld ? SplineDesign() : SplineDesign::fromSettings();
        const bool isFit = settings.method == SplineDesign::Fit;
        unsigned question = isFit ? Message::AskFitStart : Message::AskControlStart;
        unsigned keywords = isFit ? Message::FitStartKeywords : Message::ControlStartKeywords;
        if (m_isOld) {
            question = Message::AskOldSplineStart;
            keywords = Message::OldSplineObjectKeyword;
        } else if (isFit) {
            aprintf(rcCoreMsg(Message::FitSettings), nameOfKnots(static_cast<int>(settings.knots)));
        } else {
            aprintf(rcCoreMsg(Message::ControlSettings), settings.degree);
        }
        ZrGePoint3d point;
        const int status = askPoint(rcCoreMsg(question), point, rcCoreMsg(keywords));
        if (status == UDStatus::Value) {
            m_design = settings;
            m_design.points = {inWorld(point)};
            return true;
        }
        // Enter without a point ends the command just as cancelling does.
        if (status < 1)
            return false;
        // The old question has a single keyword, whose number 1 would otherwise be taken for
        // Method.
        switch (m_isOld ? Objects : static_cast<Option>(status)) {
        case Method: askMethod(); break;
        case Setting: isFit ? askKnots() : askDegree(); break;
        // Converting takes the place of drawing, so false stops run, whether or not a conversion
        // succeeded.
        case Objects: convertSelected(settings.method); return false;
        }
    }
}

bool NewSpline::askSecond()
{
    enum Option { StartTangent = 1, Tolerance };
    const bool hasOptions = !m_isOld && m_design.method == SplineDesign::Fit;
    const ZrGePoint3d first = m_design.points.front();
    for (;;) {
        ZrGePoint3d point;
        const int status =
            hasOptions ? ask(Message::AskFitSecond, rcCoreMsg(Message::FitSecondKeywords), first, point, {})
                       : ask(Message::AskSecondPoint, nullptr, first, point, {});
        if (status == UDStatus::Value) {
            // Two points in one place would give the curve no direction, so the question is simply
            // repeated.
            if (isSamePlace(point, first))
                continue;
            m_design.points.push_back(point);
            return true;
        }
        // After an option the second point is still needed and is asked for again. The start
        // tangent is given here while the list holds just the first point, which askTangent takes
        // into account.
        if (status < 1 ||
            !(status == StartTangent ? askTangent(true, Message::AskStartTangent) : askTolerance()))
            return false;
    }
}

// False: cancelled.
bool NewSpline::askOthers()
{
    enum Option { EndTangent = 1, Tolerance, Undo, Close };
    struct Choice {
        unsigned question, keywords;
        int before; // options that it hasn't
    };
    // The old list has no end tangent, so its first keyword, 1, becomes 1 + 1 = Tolerance.
    constexpr Choice old{Message::AskOldSplineNext, Message::OldSplineKeywords, EndTangent};
    constexpr Choice fit[] = {{Message::AskFitNext, Message::FitKeywords, 0},
                              {Message::AskFitNextOrClose, Message::FitCloseKeywords, 0}};
    constexpr Choice control[] = {{Message::AskControlNext, Message::ControlKeywords, Tolerance},
                                  {Message::AskControlNextOrClose, Message::ControlCloseKeywords, Tolerance}};
    std::vector<ZrGePoint3d>& points = m_design.points;
    for (;;) {
        // Also the index into the pairs below: from three points on, the list that offers Close is
        // used.
        const bool closes = points.size() > 2;
        const Choice& choice = m_isOld                                ? old
                               : m_design.method == SplineDesign::Fit ? fit[closes]
                                                                      : control[closes];
        const ZrGePoint3d last = points.back();
        ZrGePoint3d next;
        // While the pointer rests on the last point nothing is added, so the preview shows the
        // curve as it stands, without a doubled point.
        const auto withNext = [&](const ZrGePoint3d& place) {
            SplineDesign design = m_design;
            if (!isSamePlace(place, last))
                design.points.push_back(place);
            return shown(design);
        };
        const int status = ask(choice.question, rcCoreMsg(choice.keywords), last, next, withNext);
        // Keywords are numbered within their own list, so the options that a list lacks are added.
        // In the control list the first keyword gives 1 + 2 = Undo. Statuses that aren't positive
        // pass unchanged.
        switch (status > 0 ? status + choice.before : status) {
        case UDStatus::Value:
            if (!isSamePlace(next, last))
                points.push_back(next);
            break;
        case UDStatus::Null:
            // In the old form Enter leads on to both directions, start first, and cancelling
            // either drops the spline. With one point left there is nothing to direct, and run
            // draws nothing.
            return !m_isOld || points.size() < 2 ||
                   (askTangent(true, Message::AskStartTangent) && askTangent(false, Message::AskEndTangent));
        // Also finishes the spline: once the direction is given, no further points are asked for.
        case EndTangent: return askTangent(false, Message::AskEndTangent);
        case Tolerance:
            if (!askTolerance())
                return false;
            break;
        case Undo:
            // The first point always stays, as the next question starts from the last one in the
            // list.
            if (points.size() > 1)
                points.pop_back();
            break;
        case Close:
            // A periodic curve needs three points to close; with fewer the next point is asked for
            // again.
            if (m_design.isPeriodic && points.size() < 3)
                break;
            return close();
        default: return false;
        }
    }
}

bool NewSpline::close()
{
    m_design.isClosed = true;
    // Control points and periodic curves close without a direction. Otherwise one direction serves
    // the seam, and it is kept as the start tangent.
    return m_design.method == SplineDesign::ControlPoints || m_design.isPeriodic ||
           askTangent(true, Message::AskSeamTangent);
}

// Towards a point, or as an object goes there. Enter: as the points suggest. False: cancelled.
bool NewSpline::askTangent(bool isStart, unsigned question)
{
    ZrGeVector3d& tangent = isStart ? m_design.startTangent : m_design.endTangent;
    const ZrGePoint3d base = isStart ? m_design.points.front() : m_design.points.back();
    const bool comesFromThere =
        isStart && m_design.points.size() > 1; // the first point alone: it leads there
    // The result points the way the curve runs. With a start at (0, 0) and more points after it, a
    // place at (-5, 0) gives (1, 0); with the start alone, (5, 0) gives the same. An end tangent
    // leads from the last point to the place.
    const auto directionOf = [&](const ZrGePoint3d& place) {
        return comesFromThere ? (base - place).normal() : (place - base).normal();
    };
    const auto withTangent = [&](const ZrGePoint3d& place) {
        SplineDesign design = m_design;
        (isStart ? design.startTangent : design.endTangent) = directionOf(place);
        return shown(design);
    };
    ZrGePoint3d place;
    // Has a name so that it lives on while ask runs; a temporary would be gone by then.
    const OpenEndsAllowed mayTouch;
    const int status = ask(question, nullptr, base, place, withTangent);
    if (status != UDStatus::Value) {
        tangent = {};
        return status == UDStatus::Null;
    }
    const ZrGeVector3d direction = directionOf(place);
    const OpenEnd touched = OpenEnd::ofLastPoint(place);
    // Stands if no object was touched. Otherwise the direction to the place only serves below, to
    // choose between the two ways along the object.
    tangent = direction;
    if (touched.curve.isNull())
        return true;
    ZrGeVector3d along;
    const bool isPerpendicular = touched.snapMode == SnapMode::Perpendicular;
    const int found = getTangentFromEntity(touched.curve, place, isStart, isPerpendicular, base, along);
    // Cleared first, so an object that yields no tangent leaves the direction to the points
    // instead of keeping a rough one.
    tangent = {};
    // An object's tangent may point either way. If along is (-1, 0) and the user went towards (1,
    // 0), the product is -1 and it is turned round.
    if (found == TangentStatus::Found)
        tangent = along.dotProduct(direction) < 0 ? -along : along;
    // Only an object that can't be opened counts as a failure and ends the command; one without a
    // tangent doesn't.
    return found != TangentStatus::NotOpened;
}

bool NewSpline::askTolerance()
{
    // A working copy that the input writes and the preview reads. m_design takes it over only once
    // a value has been given.
    double tolerance = m_design.tolerance;
    ZrGePoint3d base = m_design.points.back();
    cvwtl(base.data(), base.data());
    // The distance may be shown by a point, measured from the last input point, so that is first
    // moved to the end of the curve. It is kept in local coordinates, hence the conversion.
    setLastInputPoint(base);
    prompt(ZrString::format(rcCoreMsg(Message::AskTolerance), toleranceText(tolerance)));
    const auto read = [&] {
        CZrGetUserInput input(
            InputControl::AllowNull | InputControl::NotNegative | InputControl::FromLastPoint, nullptr);
        return input.GetDistance(&tolerance);
    };
    const int status = askWithPreview(read, [&] {
        SplineDesign design = m_design;
        design.tolerance = tolerance;
        return shown(design);
    });
    if (status == UDStatus::Value)
        m_design.tolerance = tolerance;
    // Enter keeps the old tolerance and goes on with the points.
    return status != UDStatus::Cancelled;
}
} // namespace

void splineCmd()
{
    // A new object for each command, so no points are left over and the command version is read
    // afresh.
    NewSpline().run();
}
