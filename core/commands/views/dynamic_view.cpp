// DVIEW: turns the view about a target, moves eye and target, and cuts off what is too near or too far.
#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbUcsPlane.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/classic_vectors.h"
#include "geometry/corners.h"
#include "input/refusals.h"
#include "questions/questions.h"
#include "regeneration/extents.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/regenerate.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"
#include "viewports/current_ucs.h"
#include "viewports/graphics_view.h"
#include "viewports/perspective.h"
#include "viewports/view_history.h"
#include "viewports/view_setup.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "views/PointedView.h"
#include "views/preview_house.h"
#include "views/view_directions.h"
#include "views/zoom.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/view_extents.h"

namespace
{
// In world coordinates, with a rubber band from the point as it is.
bool askPlace(unsigned question, ZrGePoint3d& place, bool takesEnter = true)
{
    LocalPoint point;
    const Answer answer = askPoint(question, point, {.isNeeded = !takesEnter});
    // Enter leaves `place` as the caller set it and still counts as an answer, so what it holds
    // beforehand is the default.
    if (answer.isGiven())
        place = inWorld(point);
    return answer.isGiven() || answer.isNothing();
}

// A value that the pointer changes, and that can be typed as well.
ZrString lengthText(double length)
{
    return ZrString::format(L"%.4q0", length);
}

// What follow needs to ask for one number: a place goes through `at` and then `view`, a typed text
// through `read` and then `view`. The functions may refer to variables of the routine that builds
// this, so it must not outlive that routine's call of follow.
struct PointedValue {
    Question question;
    double value;                                     // now; Enter keeps it
    std::function<double(const ZrGeVector2d&)> at;    // for a place of the pointer
    std::function<pview(double)> view;                // that it gives
    bool (*read)(const wchar_t* text, double& value); // false: that is none
    PointedView::Shows shows = PointedView::Shows::ViewAndFactors;
    ZrString (*text)(double value) = lengthText;
};

bool readPositive(const wchar_t* text, double& value)
{
    // Read into a variable of its own, so that a refused text leaves `value` as it was. Zero is
    // refused as well: a zoom factor divides the height, and a distance becomes the length of the
    // view's direction.
    double read = 0;
    if (!scanDistance(text, &read) || read <= 0)
        return false;
    value = read;
    return true;
}

bool readAngle(const wchar_t* text, double& value)
{
    return getang(text, AngleMode::Units, &value);
}

// One run of the command. m_change.view is the view being worked on: each option makes a new one
// from it, and run either shows that or goes back to the one before. The steps kept in m_earlier
// serve the Undo option of this run alone.
class DynamicView
{
public:
    // `draw`: what shows the views, instead of the drawing.
    explicit DynamicView(DrawCopies draw) : m_pointed(std::move(draw)) {}

    void run()
    {
        // Done once for the whole run; the views that follow are shown unrecorded.
        pushview();
        for (;;) {
            const Answer option = askOption();
            // The view was shown when its option ended, so leaving needs nothing more.
            if (option.isNothing() || option.is(L"EXit"))
                return;
            if (option.is(L"Undo")) {
                undo();
                continue;
            }
            // Holds for the next question: it then shows no picture of its own, which would cover
            // the one with hidden lines.
            m_isHidden = option.is(L"Hide");
            if (m_isHidden) {
                hide();
                continue;
            }
            if (option.isCancelled()) {
                // Cancelling takes back the whole run, not just the last option.
                m_change.view = m_before;
                m_change.showUnrecorded();
                return;
            }
            // Taken before the target may move to the middle, so that going back restores the
            // user's own target too.
            const Step shown{m_change.view, m_turnsAboutTheMiddle};
            if (!option.is(L"CLip"))
                turnAboutTheMiddle();
            // A step is worth keeping only if the option was carried through and its view could be
            // shown. Otherwise the working view returns to what it was, as an option may have
            // changed it halfway.
            if (change(option) && m_change.showUnrecorded())
                m_earlier.push_back(shown);
            else
                goBackTo(shown);
        }
    }

private:
    // The flag belongs to the view: after going back to one with the user's own target, the next
    // turn must move it to the middle again.
    struct Step {
        pview view;
        bool turnsAboutTheMiddle;
    };

    ViewChange m_change;
    // Initialised from m_change, so it must stay declared after it.
    const pview m_before = m_change.view;
    std::vector<Step> m_earlier;
    bool m_turnsAboutTheMiddle = false;
    PointedView m_pointed;
    bool m_isHidden = false;                           // the drawing is seen with hidden lines
    // Stays 0 until POints is used; stepBack compares it with the present distance.
    double m_placedAt = 0;                             // how far from the target the user has put the eye
    ZrGeVector2d m_turnFrom;                           // where the pointer began to turn the view
    std::optional<std::pair<double, double>> m_turnBy; // or how far it was typed

    // Planes that cut the view lie where the user's own target tells, so it stays until the view turns.
    void turnAboutTheMiddle()
    {
        // The exchange lets this happen once. A target chosen with POints afterwards therefore
        // stays where the user put it.
        if (!std::exchange(m_turnsAboutTheMiddle, true))
            m_change.view = aboutItsTarget(m_change.view, m_change.aspectRatio());
    }

    void goBackTo(const Step& step)
    {
        // Nothing is shown here; undo does that itself.
        m_change.view = step.view;
        m_turnsAboutTheMiddle = step.turnsAboutTheMiddle;
    }

    // A click or two angles turn the view: that is what was asked for.
    Answer askOption()
    {
        // The view stays as it is, but the Follower calls this for each new place, even when it
        // draws nothing. After a click m_turnFrom is thus the clicked place.
        const auto stays = [&](const ZrGeVector2d& place) {
            m_turnFrom = place;
            return m_change.view;
        };
        for (;;) {
            const PointedView::Reply reply =
                m_pointed.ask(Message::AskDynamicView, stays,
                              m_isHidden ? PointedView::Shows::Nothing : PointedView::Shows::Still);
            // Angles from an earlier turn would otherwise be taken for this one when the user
            // clicks.
            m_turnBy.reset();
            switch (reply.answer) {
            case PointedView::Kept: return {UDStatus::Null, {}};
            case PointedView::Option: return reply.option;
            case PointedView::Taken: return {UDStatus::Value, {}};
            case PointedView::Typed:
                // Typed angles give the same answer as a click; turnByPointer tells them apart by
                // m_turnBy.
                if ((m_turnBy = twoAngles(reply.text)))
                    return {UDStatus::Value, {}};
                refuseAnswer(Message::OptionOrAngles);
                break;
            default: return Answer::cancelled();
            }
        }
    }

    // Until the view changes, unless the viewport shows faces anyway.
    static void hide()
    {
        ZrViewport& viewport = *GetCurVP();
        const ZrDbObjectId style = visualStyleNamed(curDwg, L"Hidden");
        // In a flat view, or when the drawing has no style of that name, lines are hidden in the
        // picture alone. Otherwise the viewport gets the style, and keeps it after the view
        // changes.
        if (shadeModeOf(viewport) == ShadeMode::Flat2d || style.isNull())
            hideLines();
        else if (viewport.setVisualStyleId(style) == Zorv::eOk)
            regenerate(What::Viewport);
    }

    static std::optional<std::pair<double, double>> twoAngles(const ZrString& text)
    {
        // Split at the first comma: "30,45" is the way in the picture, 30, and how far to turn,
        // 45. Both halves must be angles, or there is no pair at all.
        const std::size_t comma = text.find(L',');
        std::pair<double, double> angles;
        if (comma == ZrString::npos || !readAngle(ZrString(text.substr(0, comma)).c_str(), angles.first) ||
            !readAngle(ZrString(text.substr(comma + 1)).c_str(), angles.second))
            return {};
        return angles;
    }

    bool change(const Answer& option) // false: the user has given up
    {
        using Routine = bool (DynamicView::*)();
        // The names must match the words of the question. An option without a row gives false, and
        // run then goes back to the view before it.
        constexpr std::pair<const wchar_t*, Routine> routines[] = {
            {L"CLip", &DynamicView::clip},   {L"Distance", &DynamicView::stepBack},
            {L"TWist", &DynamicView::twist}, {L"Off", &DynamicView::leavePerspective},
            {L"PAn", &DynamicView::pan},     {L"POints", &DynamicView::place},
            {L"Zoom", &DynamicView::zoom}};
        // A click or two typed angles carry no word, so they are sorted out before the options are
        // compared.
        if (option.isGiven())
            return turnByPointer();
        if (option.is(L"CAmera") || option.is(L"TArget"))
            return turn(option.is(L"TArget"));
        const auto* const routine = option.rowIn(routines);
        return routine && (this->*routine->second)();
    }

    bool follow(const PointedValue& wanted)
    {
        const auto look = [&](const ZrGeVector2d& place) {
            const double value = wanted.at(place);
            // Must come before the picture is drawn: the Follower reads the value right after this
            // function returns.
            m_pointed.tell(wanted.text(value));
            return wanted.view(value);
        };
        for (;;) {
            const PointedView::Reply reply = m_pointed.ask(wanted.question, look, wanted.shows);
            // Set anew each round, so a refused text has no effect on the next answer.
            double value = wanted.value;
            switch (reply.answer) {
            // Takes the very view the user saw, without working it out again.
            case PointedView::Taken: m_change.view = m_pointed.seen(); return true;
            // Enter isn't giving up: the view is made from the present value. For the distance
            // this turns perspective on even though the number stays.
            case PointedView::Kept: m_change.view = wanted.view(value); return true;
            case PointedView::Typed:
                if (wanted.read(reply.text, value)) {
                    m_change.view = wanted.view(value);
                    return true;
                }
                refuseAnswer(Message::ThatIsNoValue);
                break;
            default: return false;
            }
        }
    }

    // Along the upper edge of the window: nothing at its left end, once in the middle of the left half … 16
    // times at its right end.
    static double timesAt(const ZrGeVector2d& place)
    {
        constexpr double least = 0.05;
        // At x = -0.5 the way is 1 and the result 1, in the middle 2 and 4, at the right edge 4
        // and 16. The lower bound keeps the result at 0.0025 or more, so no distance or lens
        // becomes 0 and no height is divided by 0.
        const double way = std::max(2 * (place.x + 1), least);
        return way * way;
    }

    bool isInPerspective() const { return m_change.view.mode & ViewMode::Perspective; }

    // In perspective the distance of the eye decides how much is seen.
    pview fitted(pview view) const
    {
        // Compares how far away the eye is with the distance that belongs to the present height.
        // An eye at 20 where 10 would belong doubles the height. Mode, direction and lens must be
        // set before this is called.
        if (view.mode & ViewMode::Perspective)
            view.height *= view.direction.length() / eyeDistance(view, m_change.aspectRatio());
        return view;
    }

    // The Z axis of the world points up, or that of the user where he wants it so.
    pview upright(pview view) const
    {
        constexpr double tolerance = 1e-10;
        // Cleared before the projection below is made, so that the angle found there is the whole
        // twist and not an addition to the old one.
        view.twist = 0;
        if (getSysVarInt(L"WORLDVIEW"))
            return view;
        const ViewProjection seen(view, m_change.aspectRatio());
        ZrGeVector3d up = seen.toDisplay(csps->zAxis());
        // Seen from its end the Z axis is a mere point without a direction, so the Y axis says
        // what is up.
        if (std::hypot(up.x, up.y) < tolerance)
            up = seen.toDisplay(csps->yAxis());
        // Measured from the vertical, hence x before y: an axis that points up gives 0, one that
        // points right a quarter turn.
        view.twist = std::atan2(up.x, up.y);
        return view;
    }

    // About an axis in the picture, upright on the way of the pointer.
    pview rotated(double towards, double by) const
    {
        pview view = m_change.view;
        const ViewProjection seen(view, m_change.aspectRatio());
        // The axis stands at a right angle to the way. For a way to the right, `towards` is 0 and
        // the axis (0, -1, 0), the vertical of the picture.
        const ZrGeVector3d axis = seen.toWorld(ZrGeVector3d(std::sin(towards), -std::cos(towards), 0));
        // What was up is turned along with the direction, and the twist follows from both. Unlike
        // in turn, the picture may come to lean.
        ZrGeVector3d up = seen.toWorld(ZrGeVector3d(0, 1, 0));
        view.direction.rotateBy(by, axis);
        view.twist = calcviewtwist(up.rotateBy(by, axis), view.direction);
        return view;
    }

    bool turnByPointer()
    {
        if (m_turnBy) {
            m_change.view = rotated(m_turnBy->first, m_turnBy->second);
            return true;
        }
        const auto look = [&](const ZrGeVector2d& place) {
            constexpr double throughHalfTheWindow = 1.1 * std::numbers::pi;
            // Measures the way in halves of the window's shorter side, so that it turns equally
            // far in each direction. With an aspect of 2, a way of 0.5 across and one of 1 upwards
            // are both 1 long, which turns by 1.1 * 180 = 198 degrees.
            const double aspect = m_change.aspectRatio(), half = std::min(aspect, 1.);
            const ZrGeVector2d way((place.x - m_turnFrom.x) * aspect / half, (place.y - m_turnFrom.y) / half);
            return rotated(std::atan2(way.y, way.x), way.length() * throughHalfTheWindow);
        };
        const PointedView::Reply reply = m_pointed.ask(Message::AskTurnTo, look);
        // Here too two angles may be typed in place of a click. Any other text, an option or Enter
        // ends the turn without a change.
        const auto typed = reply.answer == PointedView::Typed ? twoAngles(reply.text) : std::nullopt;
        if (typed)
            m_change.view = rotated(typed->first, typed->second);
        else if (reply.answer == PointedView::Taken)
            m_change.view = m_pointed.seen();
        return typed || reply.answer == PointedView::Taken;
    }

    // The eye about the target, or the target about the eye. The pointer leads the angles that aren't typed.
    bool turn(bool movesTarget)
    {
        const pview start = m_change.view;
        // When the target moves, this point has to stay, so it is kept from the start.
        const ZrGePoint3d eye = start.target + start.direction;
        // The angles tell where the moving end lies as seen from the fixed one. For the target
        // that is the view's direction reversed, and viewFrom reverses it back.
        EyeAngles angles = anglesOf(movesTarget ? -start.direction : start.direction);
        const auto viewFrom = [&](const EyeAngles& from) {
            pview view = start;
            // Angles have no length; the old one keeps eye and target as far apart as they were.
            const ZrGeVector3d turned = directionOf(from) * start.direction.length();
            view.direction = movesTarget ? -turned : turned;
            if (movesTarget)
                view.target = eye - view.direction;
            return upright(view);
        };
        // Straight above or below, the angle in the plane would lose its meaning. The pointer at
        // the upper edge therefore gives 90 * 0.9999 = 89.991 degrees.
        constexpr double right = std::numbers::pi / 2, nearlyAll = 0.9999;
        bool asksInPlane = false, isFromPlaneGiven = false, isInPlaneGiven = false;
        const auto at = [&](const ZrGeVector2d& place) { // what is typed holds
            return EyeAngles{isFromPlaneGiven ? angles.fromPlane : place.y * right * nearlyAll,
                             isInPlaneGiven ? angles.inPlane : place.x * 2 * right};
        };
        // Ends when both angles are settled by typing or Enter. A click settles both at once and
        // leaves from within.
        while (!isFromPlaneGiven || !isInPlaneGiven) {
            // A reference, so a typed angle goes straight into `angles`, where viewFrom and the
            // next question find it.
            double& angle = asksInPlane ? angles.inPlane : angles.fromPlane;
            const PointedView::Reply reply = m_pointed.ask(
                {asksInPlane ? Message::AskAngleInPlane : Message::AskAngleFromPlane, textOf(angle)},
                [&](const ZrGeVector2d& place) { return viewFrom(at(place)); });
            if (reply.answer == PointedView::GivenUp)
                return false;
            if (reply.answer == PointedView::Taken) {
                m_change.view = m_pointed.seen();
                return true;
            }
            if (reply.answer == PointedView::Typed && !readAngle(reply.text, angle)) {
                refuseAnswer(Message::ThatIsNoValue);
                continue;
            }
            // Enter settles the angle at its present value. An option settles nothing and only
            // changes over to the other angle.
            if (reply.answer != PointedView::Option)
                (asksInPlane ? isInPlaneGiven : isFromPlaneGiven) = true;
            asksInPlane = !asksInPlane;
        }
        m_change.view = viewFrom(angles);
        return true;
    }

    bool twist()
    {
        const pview start = m_change.view;
        // The twist is the pointer's direction from the middle of the window. x is multiplied by
        // the aspect so that the angle is true on the screen: with an aspect of 2 the place (0.5,
        // 1) gives 45 degrees.
        return follow(
            {{Message::AskTwist, textOf(start.twist)},
             start.twist,
             [&](const ZrGeVector2d& place) { return std::atan2(place.y, place.x * m_change.aspectRatio()); },
             [&](double angle) {
                 pview view = start;
                 view.twist = fixangle(angle);
                 return view;
             },
             readAngle,
             PointedView::Shows::View,
             textOf});
    }

    bool stepBack()
    {
        const pview start = m_change.view;
        const double own = start.direction.length();
        // The present distance is offered if it means something: in perspective, or when POints
        // has put the eye there. Otherwise the one that suits the present height is offered. The
        // comparison allows for rounding, since turning the view may change the length in its last
        // digits.
        const double distance = isInPerspective() || std::abs(own - m_placedAt) <= 1e-9 * own
                                    ? own
                                    : eyeDistance(start, m_change.aspectRatio());
        return follow({{Message::AskEyeDistance, distance},
                       distance,
                       [=](const ZrGeVector2d& place) { return distance * timesAt(place); },
                       [&](double value) {
                           pview view = start; // its target was chosen, or found when the command began
                           // Both this and the new length must come before fitted, which leaves a
                           // view without perspective alone and reads the distance from the
                           // direction.
                           setMode(view, ViewMode::Perspective, true);
                           view.direction = view.direction.normal() * value;
                           return fitted(view);
                       },
                       readPositive});
    }

    // Points are clicked in a view without perspective.
    bool place()
    {
        // A reference: what is assigned to it below changes the view being worked on.
        pview& view = m_change.view;
        const pview start = view;
        if (isInPerspective()) {
            leavePerspective();
            // The flat view is only put on the screen for the clicks. The working view gets its
            // perspective back at once, and the new view is made from that.
            m_change.showUnrecorded();
            view = start;
        }
        ZrGePoint3d target = view.target, eye = view.target + view.direction;
        if (!askPlace(Message::AskTargetPoint, target) || !askEye(target, eye)) {
            // The flat view may still be on the screen, so the old one has to be shown again; run
            // wouldn't do it for an option given up.
            m_change.showUnrecorded();
            return false;
        }
        view.target = target;
        view.direction = eye - target;
        // Lets Distance offer exactly this value, even in a view without perspective.
        m_placedAt = view.direction.length();
        view = upright(fitted(view));
        return true;
    }

    static bool askEye(const ZrGePoint3d& target, ZrGePoint3d& eye)
    {
        const ZrGePoint3d start = eye;
        while (askPlace(Message::AskEyePoint, eye)) {
            // Enter can lead here as well, when the new target was put where the eye is. Without a
            // distance between them the view would have no direction.
            if (!eye.isEqualTo(target))
                return true;
            sayLine(Message::EyeIsTarget);
            eye = start;
        }
        return false;
    }

    bool pan()
    {
        ZrGePoint3d from;
        const pview start = m_change.view;
        const ViewProjection seen(start, m_change.aspectRatio());
        // Enter isn't taken here, as there is no earlier point that it could keep.
        if (!askPlace(Message::AskPanFrom, from, false))
            return false;
        const ZrGePoint3d base = seen.toDisplay(from);
        // Taken before anything moves, like `seen`: each place is measured in the starting view.
        const DisplayRect window = GetCurVP()->scale().window;
        const auto movedTo = [&](double x, double y) {
            pview view = start;
            // The target goes against the way, so that the first point arrives under the pointer.
            // From x = 3 to x = 5 the target moves 2 to the left.
            view.target -= seen.toWorld(ZrGeVector3d(x - base.x, y - base.y, 0));
            return view;
        };
        const auto look = [&](const ZrGeVector2d& place) {
            const ZrGePoint2d centre = window.centre();
            // Turns a place into display coordinates: in a window from 0 to 10 an x of 0.5 becomes
            // 5 + 0.5 * 10 / 2 = 7.5.
            return movedTo(centre.x + place.x * window.width() / 2, centre.y + place.y * window.height() / 2);
        };
        const PointedView::Reply reply = m_pointed.ask(Message::AskPanTo, look);
        if (reply.answer == PointedView::Typed) {
            const ZrGePoint3d place = seen.toDisplay(inWorld(reply.point));
            m_change.view = movedTo(place.x, place.y);
        } else if (reply.answer == PointedView::Taken) {
            m_change.view = m_pointed.seen();
        }
        return reply.answer == PointedView::Typed || reply.answer == PointedView::Taken;
    }

    bool zoom()
    {
        const pview start = m_change.view;
        // In perspective the lens decides the size and the height has to follow it. Without it the
        // height is divided directly: a factor of 2 shows half the height, everything twice as
        // large.
        if (isInPerspective())
            return follow({{Message::AskLensLength, start.lensLength},
                           start.lensLength,
                           [&](const ZrGeVector2d& place) { return start.lensLength * timesAt(place); },
                           [&](double lens) {
                               pview view = start;
                               view.lensLength = lens;
                               return fitted(view);
                           },
                           readPositive});
        return follow({Message::AskZoomFactor, 1, timesAt,
                       [&](double factor) {
                           pview view = start;
                           view.height /= factor;
                           return view;
                       },
                       readPositive});
    }

    // The target is as large as before.
    bool leavePerspective()
    {
        // Must come before the mode is cleared, because fitted leaves a view without perspective
        // as it is.
        m_change.view = fitted(m_change.view);
        setMode(m_change.view, ViewMode::Perspective, false);
        return true;
    }

    bool clip()
    {
        const Answer plane = askWord(Message::AskClip, {.byDefault = L"Off"});
        if (plane.is(L"Off")) {
            // Only the modes are cleared. The distances stay and are offered when a plane is asked
            // for again.
            setMode(m_change.view, ViewMode::BackClipping | ViewMode::FrontClipping, false);
            return true;
        }
        // Here && and || also see to it that just the chosen plane is asked for, and that giving
        // up counts as false.
        return (plane.is(L"Back") && clipAt(&pview::backClip, ViewMode::BackClipping)) ||
               (plane.is(L"Front") && clipAt(&pview::frontClip, ViewMode::FrontClipping));
    }

    // How deep the drawing reaches from the target, its nearest point first.
    std::pair<double, double> depths() const
    {
        const ViewProjection seen(m_change.view, m_change.aspectRatio());
        const ZrGePoint3d low = activeHeader()->extmin(), high = activeHeader()->extmax();
        // Extents in reverse order mean that there is nothing to measure; both depths are then 0,
        // at the target.
        if (low.x > high.x)
            return {0, 0};
        // Starts the wrong way round, so that the first corner replaces both ends. The nearer a
        // point is to the eye, the greater its depth.
        std::pair range(-HUGE_VAL, HUGE_VAL);
        for (const ZrGePoint3d& corner : zr::cornersOf(low, high)) {
            const double depth = seen.toDisplay(corner, false).z;
            range = {std::max(range.first, depth), std::min(range.second, depth)};
        }
        return range;
    }

    // Serves both planes: the pointer to a member says which distance to set, the bit which mode
    // goes with it.
    bool clipAt(double pview::*distance, short bit)
    {
        const pview start = m_change.view;
        const auto [nearest, farthest] = depths();
        const UserPoint target = inUserSystem(LocalPoint::fromWorld(start.target));
        const auto clippedAt = [&](double where, bool isOn) {
            pview view = start;
            view.*distance = where;
            setMode(view, bit, isOn);
            // The front plane has a second mode, which must go on and off together with the first.
            if (bit == ViewMode::FrontClipping)
                setMode(view, ViewMode::FrontClipNotAtEye, isOn);
            return view;
        };
        for (;;) {
            const PointedView::Reply reply = m_pointed.ask(
                {Message::AskClipPlane, target.x, target.y, target.z, start.*distance},
                [&](const ZrGeVector2d& place) {
                    // The left edge of the window is the nearest depth, the right edge the
                    // farthest. From 10 to -30 the middle gives 10 - 40 * 1 / 2 = -10.
                    const double where = nearest - (nearest - farthest) * (place.x + 1) / 2;
                    m_pointed.tell(ZrString::format(L"%.4q0", where));
                    return clippedAt(where, true);
                },
                PointedView::Shows::ViewAndBar);
            // Enter and the options keep the present distance.
            double where = start.*distance;
            if (reply.answer == PointedView::GivenUp)
                return false;
            if (reply.answer == PointedView::Typed && !scanDistance(reply.text, &where)) {
                refuseAnswer(Message::ThatIsNoValue);
                continue;
            }
            // Enter or a typed distance turns the plane on as well; only the option OFF turns it
            // off, and the distance is kept even then.
            m_change.view = reply.answer == PointedView::Taken ? m_pointed.seen()
                                                               : clippedAt(where, !reply.option.is(L"OFF"));
            return true;
        }
    }
    static void setMode(pview& view, int bits, bool isOn)
    {
        view.mode = static_cast<short>(isOn ? view.mode | bits : view.mode & ~bits);
    }

    void undo()
    {
        if (m_earlier.empty())
            return sayLine(Message::NothingToUndoHere);
        goBackTo(m_earlier.back());
        // Only after goBackTo, which is given a reference to this very step.
        m_earlier.pop_back();
        m_change.showUnrecorded();
    }
};
} // namespace

// What is picked shows the views, so that they follow the pointer however large the drawing is.
static DrawCopies drawing(const SSet& objects)
{
    std::vector<ZrDbObjectId> ids;
    for (const ent_id& each : objects)
        ids.push_back(each.entity);
    // Holds ids of its own, as it runs long after the selection was read. The objects are opened
    // anew for each picture, and one that can't be opened is left out.
    return [ids = std::move(ids)](ZrGiContextImp& context) {
        for (const ZrDbObjectId id : ids)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
                context.draw(entity.object());
    };
}

// As large as the drawing, or as it is meant to become.
static ZrDbExtents houseBox()
{
    constexpr double usual = 10;
    const ZrDbHeader& header = *activeHeader();
    const ZrGePoint3d low = header.extmin(), high = header.extmax();
    // Extents that are reversed in one direction belong to a drawing without contents; then its
    // limits serve.
    if (low.x <= high.x && low.y <= high.y && low.z <= high.z)
        return {low, high};
    const ZrGePoint2d from = header.limmin(), to = header.limmax();
    // Limits without an area can't hold a house, so it gets a cube of 10 at the origin.
    if (from.x == to.x || from.y == to.y)
        return {ZrGePoint3d(), {usual, usual, usual}};
    // Limits have no height, so it is taken from their numbers and made to include 0: from 0,0 to
    // 12,9 the box reaches from z = 0 to z = 12.
    return {{from.x, from.y, std::min({from.x, from.y, 0.})}, {to.x, to.y, std::max({to.x, to.y, 0.})}};
}

void dviewCmd()
{
    if (!GetCurVP())
        return;
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    presentExtents(false); // it turns about the middle of all
    // Must come before `drawing` is called, which reads the picked objects from the previous
    // selection.
    const bool isPicked =
        ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) > 0;
    // Picking nothing is no reason to stop, as the house then stands in. Cancelling ends the
    // command here, before run touches the view or its history.
    if (cancel())
        return;
    // The box is measured once and kept in the function, so the house has the same size in each
    // picture.
    const DrawCopies draw = [box = houseBox()](ZrGiContextImp& context) { drawHouse(box, context); };
    DynamicView(isPicked ? drawing(documentSelections()->previous) : draw).run();
}
