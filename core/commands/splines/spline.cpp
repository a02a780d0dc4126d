// SPLINE draws a smooth curve through points, or along a frame of control points, or makes one of a polyline.
#include <algorithm>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/exported_lookup.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbSpline.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "splines/message_names.h"
#include "splines/polyline_frame.h"
#include "splines/private/spline_questions.h"
#include "splines/SplineDesign.h"
#include "splines/splines.h"
#include "variables/system_variables.h"

namespace
{
ZrString nameOfKnots(int knots)
{
    constexpr unsigned names[] = {Message::WordChord, Message::WordSquareRoot, Message::WordUniform};
    return rcCoreMsg(names[knots > 0 && knots < 3 ? knots : 0]);
}

// --- Polylines become splines

void convertSelected(SplineDesign::Method method)
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt =
        rcCoreMsg(method == SplineDesign::Fit ? Message::AskFittedPolylines : Message::AskFramePolylines);
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1) {
        if (!cancel())
            aprint(rcCoreMsg(Message::NothingSelected));
        return;
    }
    ZrDbObjectIdArray ids;
    for (const ent_id& each : documentSelections()->previous)
        ids.append(each.entity);
    const bool replaces = getSysVarInt(L"DELOBJ", 1) != 0;
    const auto failures = std::ranges::count_if(
        ids, [&](ZrDbObjectId id) { return makeSpline(id, method, replaces).isNull(); });
    if (failures == 0)
        return;
    aprint(rcCoreMsg(Message::SomeNotConverted));
    if (failures == 1)
        aprint(rcCoreMsg(Message::OneNotConverted));
    else
        aprintf(rcCoreMsg(Message::SeveralNotConverted), static_cast<int>(failures));
}

// --- Settings

void askMethod()
{
    const int present = getSysVarInt(L"SPLMETHOD", 0);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SplineMethodKeywords));
    input.prompt(ZrString::format(rcCoreMsg(Message::AskSplineMethod),
                                  rcCoreMsg(present == 0 ? Message::WordFit : Message::WordControl)));
    if (const int option = input.GetKeyword(); option > 0)
        setSysVarInt(L"SPLMETHOD", option - 1);
}

void askKnots()
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SplineKnotsKeywords));
    input.prompt(
        ZrString::format(rcCoreMsg(Message::AskSplineKnots), nameOfKnots(getSysVarInt(L"SPLKNOTS", 0))));
    if (const int option = input.GetKeyword(); option > 0)
        setSysVarInt(L"SPLKNOTS", option - 1);
}

// Until it is one that splines can have.
void askDegree()
{
    int degree = 0;
    do {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(ZrString::format(rcCoreMsg(Message::AskSplineDegree), getSysVarInt(L"SPLDEGREE", 3)));
        if (input.GetInt(degree, -32768, 32767) != UDStatus::Value)
            return;
    } while (!setSysVarInt(L"SPLDEGREE", degree));
}

// --- One new spline

void tellPointsAreOne() // a script goes on
{
    aprintf(L"\n%s\n", rcCoreMsg(Message::PointsAreOne));
}

class NewSpline
{
public:
    void run()
    {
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

    // As scripts know it: it goes through its points, and asks for its directions at the end.
    const bool m_isOld = zredGetCommandVersion() < 2;
    SplineDesign m_design;
};

// Control points with their frame.
std::unique_ptr<ZrDbEntity> NewSpline::shown(const SplineDesign& design) const
{
    std::vector<std::unique_ptr<ZrDbEntity>> parts;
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
        if (status < 1)
            return false;
        switch (m_isOld ? Objects : static_cast<Option>(status)) {
        case Method: askMethod(); break;
        case Setting: isFit ? askKnots() : askDegree(); break;
        case Objects: convertSelected(settings.method); return false;
        }
        if (cancel())
            return false;
    }
}

bool NewSpline::askSecond()
{
    enum Option { StartTangent = 1, Tolerance };
    const bool hasOptions = !m_isOld && m_design.method == SplineDesign::Fit;
    const ZrGePoint3d first = m_design.points.front();
    for (;;) {
        ZrGePoint3d point;
        const int status = hasOptions ? askPlace(Message::AskFitSecond, rcCoreMsg(Message::FitSecondKeywords),
                                                 first, point, {})
                                      : askPlace(Message::AskSecondPoint, nullptr, first, point, {});
        if (status == UDStatus::Value) {
            if (isSamePlace(point, first)) {
                tellPointsAreOne();
                continue;
            }
            m_design.points.push_back(point);
            return true;
        }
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
    constexpr Choice old{Message::AskOldSplineNext, Message::OldSplineKeywords, EndTangent};
    constexpr Choice fit[] = {{Message::AskFitNext, Message::FitKeywords, 0},
                              {Message::AskFitNextOrClose, Message::FitCloseKeywords, 0}};
    constexpr Choice control[] = {{Message::AskControlNext, Message::ControlKeywords, Tolerance},
                                  {Message::AskControlNextOrClose, Message::ControlCloseKeywords, Tolerance}};
    std::vector<ZrGePoint3d>& points = m_design.points;
    for (;;) {
        const bool closes = points.size() > 2;
        const Choice& choice = m_isOld                                ? old
                               : m_design.method == SplineDesign::Fit ? fit[closes]
                                                                      : control[closes];
        const ZrGePoint3d last = points.back();
        ZrGePoint3d next;
        const auto withNext = [&](const ZrGePoint3d& place) {
            SplineDesign design = m_design;
            if (!isSamePlace(place, last))
                design.points.push_back(place);
            return shown(design);
        };
        const int status = askPlace(choice.question, rcCoreMsg(choice.keywords), last, next, withNext);
        switch (status > 0 ? status + choice.before : status) {
        case UDStatus::Value:
            if (isSamePlace(next, last))
                tellPointsAreOne();
            else
                points.push_back(next);
            break;
        case UDStatus::Null:
            return !m_isOld || points.size() < 2 ||
                   (askTangent(true, Message::AskStartTangent) && askTangent(false, Message::AskEndTangent));
        case EndTangent: return askTangent(false, Message::AskEndTangent);
        case Tolerance:
            if (!askTolerance())
                return false;
            break;
        case Undo:
            if (points.size() > 1)
                points.pop_back();
            else
                aprint(rcCoreMsg(Message::NothingToUndo));
            break;
        case Close:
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
    return m_design.method == SplineDesign::ControlPoints || m_design.isPeriodic ||
           askTangent(true, Message::AskSeamTangent);
}

// Enter: as the points suggest. False: cancelled.
bool NewSpline::askTangent(bool isStart, unsigned question)
{
    const std::vector<ZrGePoint3d>& points = m_design.points;
    ZrGeVector3d& tangent = isStart ? m_design.startTangent : m_design.endTangent;
    const bool comesFromThere = isStart && points.size() > 1; // the first point alone: it leads there
    const auto withTangent = [&](const ZrGeVector3d& direction) {
        SplineDesign design = m_design;
        (isStart ? design.startTangent : design.endTangent) = direction;
        return shown(design);
    };
    const int status =
        askDirection(question, nullptr, {isStart ? points.front() : points.back(), isStart, !comesFromThere},
                     tangent, withTangent);
    return status == UDStatus::Value || status == UDStatus::Null;
}

bool NewSpline::askTolerance()
{
    const auto withTolerance = [&](double tolerance) {
        SplineDesign design = m_design;
        design.tolerance = tolerance;
        return shown(design);
    };
    return askFitTolerance(m_design.points.back(), m_design.tolerance, withTolerance) != UDStatus::Cancelled;
}
} // namespace

void splineCmd()
{
    NewSpline().run();
}
