// DVIEW: turns the view about a target, moves eye and target, and cuts off what is too near or too far.
#include <cmath>
#include <vector>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "base/codes.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbUcsPlane.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
#include "regeneration/hidden_lines.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"
#include "viewports/current_ucs.h"
#include "viewports/perspective.h"
#include "viewports/view_history.h"
#include "viewports/ViewProjection.h"
#include "views/view_directions.h"
#include "views/zoom.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"

namespace
{
using Question = int (CZrGetUserInput::*)(double*);

// Enter keeps the value. False: the user has given up.
bool ask(unsigned question, Question read, double& value)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(ZrString::format(rcCoreMsg(question), value));
    double answer = value;
    const int status = (input.*read)(&answer);
    if (status == UDStatus::Value)
        value = answer;
    return status == UDStatus::Value || status == UDStatus::Null;
}
// In world coordinates, with a rubber band from the point as it is.
bool askPoint(unsigned question, ZrGePoint3d& point, bool takesEnter = true)
{
    CZrGetUserInput input(InputControl::ThreeDimensionalPoint | (takesEnter ? InputControl::AllowNull : 0),
                          nullptr);
    input.prompt(rcCoreMsg(question));
    ZrGePoint3d answer;
    const int status = input.GetPoint(answer.data());
    if (status == UDStatus::Value)
        cvltw(answer.data(), point.data());
    return status == UDStatus::Value || (takesEnter && status == UDStatus::Null);
}

class DynamicView
{
public:
    void run()
    {
        pushview();
        m_change.view = aboutItsTarget(m_change.view, m_change.aspectRatio());
        for (int option;
             (option = askKeyword(Message::AskDynamicView, Message::DynamicViewKeywords)) != Exit &&
             option != UDStatus::Null;) {
            if (option == Undo) {
                undo();
                continue;
            }
            if (option == Hide) {
                hideLines(); // until the view changes
                continue;
            }
            if (option < 0) {
                m_change.view = m_before;
                m_change.showUnrecorded();
                return;
            }
            const pview shown = m_change.view;
            if (change(option) && m_change.showUnrecorded())
                m_earlier.push_back(shown);
            else
                m_change.view = shown;
        }
    }

private:
    enum Option { Camera = 1, Clip, Distance, Exit, Target, Twist, Off, Pan, Points, Undo, Zoom, Hide };

    ViewChange m_change;
    const pview m_before = m_change.view;
    std::vector<pview> m_earlier;

    bool change(int option) // false: the user has given up
    {
        switch (option) {
        case Camera: return turn(false);
        case Target: return turn(true);
        case Clip: return clip();
        case Distance: return stepBack();
        case Twist: return askAngle(Message::AskTwist, m_change.view.twist);
        case Off: return leavePerspective();
        case Pan: return pan();
        case Points: return place();
        case Zoom: return zoom();
        default: return false;
        }
    }

    bool isInPerspective() const { return m_change.view.mode & ViewMode::Perspective; }

    // In perspective the distance of the eye decides how much is seen.
    void fitHeight()
    {
        pview& view = m_change.view;
        if (isInPerspective())
            view.height *= view.direction.length() / eyeDistance(view, m_change.aspectRatio());
    }

    // The Z axis of the world points up, or that of the user where he wants it so.
    void standUpright()
    {
        constexpr double tolerance = 1e-10;
        pview& view = m_change.view;
        view.twist = 0;
        if (getSysVarInt(L"WORLDVIEW", 1))
            return;
        const ViewProjection seen(view, m_change.aspectRatio());
        ZrGeVector3d up = seen.toDisplay(csps->zAxis());
        if (std::hypot(up.x, up.y) < tolerance)
            up = seen.toDisplay(csps->yAxis());
        view.twist = std::atan2(up.x, up.y);
    }

    // The eye about the target, or the target about the eye.
    bool turn(bool movesTarget)
    {
        pview& view = m_change.view;
        const ZrGePoint3d eye = view.target + view.direction;
        const auto turned = askDirectionByAngles(movesTarget ? -view.direction : view.direction, true);
        if (!turned)
            return false;
        view.direction = movesTarget ? -*turned : *turned;
        if (movesTarget)
            view.target = eye - view.direction;
        standUpright();
        return true;
    }

    bool stepBack()
    {
        pview& view = m_change.view;
        double distance =
            isInPerspective() ? view.direction.length() : eyeDistance(view, m_change.aspectRatio());
        if (!ask(Message::AskEyeDistance, &CZrGetUserInput::GetDistance, distance) || distance <= 0)
            return false;
        view = intoPerspective(view, m_change.aspectRatio());
        view.direction = view.direction.normal() * distance;
        fitHeight();
        return true;
    }

    bool place()
    {
        pview& view = m_change.view;
        ZrGePoint3d target = view.target, eye = view.target + view.direction;
        if (!askPoint(Message::AskTargetPoint, target) || !askPoint(Message::AskEyePoint, eye))
            return false;
        if (eye.isEqualTo(target)) {
            sayLine(Message::EyeIsTarget);
            return false;
        }
        view.target = target;
        view.direction = eye - target;
        fitHeight();
        standUpright();
        return true;
    }

    bool pan()
    {
        ZrGePoint3d from, to;
        if (!askPoint(Message::AskPanFrom, from, false) || !askPoint(Message::AskPanTo, to, false))
            return false;
        const ViewProjection seen(m_change.view, m_change.aspectRatio());
        const ZrGeVector3d way = seen.toDisplay(to - from);
        m_change.view.target -= seen.toWorld(ZrGeVector3d(way.x, way.y, 0));
        return true;
    }

    bool zoom()
    {
        double factor = 1;
        if (isInPerspective()) {
            double lens = m_change.view.lensLength;
            if (!ask(Message::AskLensLength, &CZrGetUserInput::GetReal, lens) || lens <= 0)
                return false;
            m_change.view.lensLength = lens;
            fitHeight();
            return true;
        }
        if (!ask(Message::AskZoomFactor, &CZrGetUserInput::GetReal, factor) || factor <= 0)
            return false;
        m_change.view.height /= factor;
        return true;
    }

    // The target is as large as before.
    bool leavePerspective()
    {
        fitHeight();
        setMode(ViewMode::Perspective, false);
        return true;
    }

    bool clip()
    {
        enum { Back = 1, Front, Neither };
        const int plane = askKeyword(Message::AskClip, Message::ClipKeywords);
        if (plane == Neither || plane == UDStatus::Null) {
            setMode(ViewMode::BackClipping | ViewMode::FrontClipping, false);
            return true;
        }
        return (plane == Back && clipAt(m_change.view.backClip, ViewMode::BackClipping)) ||
               (plane == Front && clipAt(m_change.view.frontClip, ViewMode::FrontClipping));
    }
    bool clipAt(double& distance, short bit)
    {
        enum { On = 1, NoClip };
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::ClipPlaneKeywords));
        input.prompt(ZrString::format(rcCoreMsg(Message::AskClipPlane), distance));
        double answer = distance;
        const int status = input.GetReal(&answer);
        if (status != UDStatus::Value && status != UDStatus::Null && status != On && status != NoClip)
            return false;
        distance = answer;
        setMode(bit, status != NoClip);
        if (bit == ViewMode::FrontClipping)
            setMode(ViewMode::FrontClipNotAtEye, status != NoClip);
        return true;
    }
    void setMode(int bits, bool isOn)
    {
        short& mode = m_change.view.mode;
        mode = static_cast<short>(isOn ? mode | bits : mode & ~bits);
    }

    void undo()
    {
        if (m_earlier.empty())
            return sayLine(Message::NothingToUndoHere);
        m_change.view = m_earlier.back();
        m_earlier.pop_back();
        m_change.showUnrecorded();
    }
};
} // namespace

void dviewCmd()
{
    if (!GetCurVP())
        return;
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    // What is picked was once all that followed the view. Now the whole drawing does, but scripts go on
    // answering.
    ZrEidSelHandler selector;
    selector.MakeEntitySelection(SelectionFlag::InSpace);
    if (!cancel())
        DynamicView().run();
}
