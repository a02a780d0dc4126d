// ELLIPSE: by an axis and the other one, or as a circle that lies on an isometric plane; whole, or a part.
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbHeader.h"
#include "drawing/arc_sweeps.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/temporary_variable.h"
#include "questions/questions.h"
#include "variables/system_variables.h"

using std::numbers::pi;

namespace
{
// In coordinates of the current plane. `first` is half an axis as a vector, `other` the length of
// the half at right angles to it, and either may be the longer one.
struct HalfAxes {
    LocalPoint centre;
    LocalVector first;
    double other = 0; // across

    // Refuses axes without length, endless ones and shapes that are too flat: with a longer half
    // of 100 the shorter must be at least 1.
    bool isEllipse() const
    {
        constexpr double flattest = 0.01;
        const auto [shorter, longer] = std::minmax({first.length(), other});
        return shorter > 0 && std::isfinite(longer) && shorter >= flattest * longer;
    }
    // A quarter turn counterclockwise: (3, 0) with 2 across gives (0, 2).
    LocalVector across() const { return LocalVector(-first.y, first.x, 0).normal() * other; }
};

// The entity gets its longer axis and a ratio of at most 1, so the axes change places when the
// other is longer. A first of 2 and an other of 5 give a major axis of 5 across and a ratio of
// 0.4. Null where there is no such ellipse.
std::unique_ptr<ZrDbEllipse> ellipseOf(const HalfAxes& axes)
{
    if (!axes.isEllipse())
        return nullptr;
    const double first = axes.first.length();
    const bool isSwapped = axes.other > first;
    return std::make_unique<ZrDbEllipse>(inWorld(axes.centre), planeNormal(),
                                         inWorld(isSwapped ? axes.across() : axes.first),
                                         isSwapped ? first / axes.other : axes.other / first);
}

// PELLIPSE: arcs that nearly are one, as old drawings have them. They pass through the ends of the axes and
// half-way between them, in the direction of the ellipse.
std::unique_ptr<ZrDbEntity> polylineOf(const HalfAxes& axes)
{
    // The same test as for true ellipses, so that draw() can refuse both kinds by their null.
    if (!axes.isEllipse())
        return nullptr;
    auto made = std::make_unique<ZrDb2dPolyline>();
    made->setNormal(planeNormal());
    made->setElevation(axes.centre.z);
    made->setThickness(activeHeader()->thickness());
    constexpr int vertices = 8;
    for (int i = 0; i < vertices; ++i) {
        const double angle = 2 * pi * i / vertices, c = std::cos(angle), s = std::sin(angle);
        const LocalPoint place = axes.centre + axes.first * c + axes.across() * s;
        auto* const vertex = new ZrDb2dVertex({place.x, place.y, 0});
        made->appendVertex(vertex);
        // Even vertices are the ends of the axes and get no tangent here. The odd ones do: it is
        // the derivative of the place by the angle, which at 45 degrees points along across minus
        // first.
        if (i % 2 == 0)
            continue;
        vertex->setTangent(angleOf(axes.across() * c - axes.first * s));
        vertex->useTangent();
    }
    // Closed before the fit, so that the arcs also run from the last vertex to the first.
    made->makeClosed();
    made->curveFit();
    return made;
}

// A part of an ellipse. Angles count from its longer axis, and it goes the way in which the drawing counts
// them.
class EllipticalArc
{
public:
    // ANGBASE is set for as long as this object lives, so that the questions count from the longer
    // axis. Only a reference to the ellipse is kept, and it must last until ask() returns.
    explicit EllipticalArc(const ZrDbEllipse& whole)
        : m_whole(whole), m_centre(LocalPoint::fromWorld(whole.center())),
          m_base(L"ANGBASE", angleOf(LocalVector::fromWorld(whole.majorAxis())) - angleInPlane(0))
    {
    }

    // Null: cancelled.
    std::unique_ptr<ZrDbEntity> ask()
    {
        // Without a start there is no part to show yet.
        const auto showWhole = [&] { return part(0, 2 * pi); };
        if (!askAngleOrParameter(Message::AskStartAngle, Message::AskStartParameter, showWhole))
            return nullptr;
        const double start = parameterOf(m_value); // the end may be given in the other way
        const auto showPart = [&] {
            const double end = parameterOf(m_value);
            // part() runs counterclockwise, so when ANGDIR counts clockwise the ends change
            // places. From 0 to 90 degrees is then the three quarters on the other side.
            return getSysVarInt(L"ANGDIR") ? part(end, start) : part(start, end);
        };
        if (askAngleOrParameter(Message::AskEndAngle, Message::AskEndParameter, showPart))
            return showPart();
        // The flag is written anew with each answer, so here it speaks of the end question.
        return m_wantsIncluded ? askIncluded(start) : nullptr;
    }

private:
    bool askAngleOrParameter(unsigned angleQuestion, unsigned parameterQuestion, const CurveMaker& make)
    {
        // Angle and Parameter only switch the kind of value and ask again. False stands for
        // Included as well as for the end of the command; m_wantsIncluded tells them apart.
        for (;;) {
            const Answer answer = askAngle(m_isParameter ? parameterQuestion : angleQuestion, m_value,
                                           {.kind = AngleKind::Turn,
                                            .from = m_centre,
                                            .preview = make,
                                            .showsSize = false,
                                            .isNeeded = true});
            m_wantsIncluded = answer.is(L"Included");
            if (!answer.is(L"Angle") && !answer.is(L"Parameter"))
                return answer.isGiven();
            m_isParameter = answer.is(L"Parameter");
        }
    }

    // From the start on; Enter: the half.
    std::unique_ptr<ZrDbEntity> askIncluded(double start)
    {
        // The included value is added in the unit in which it is given. Angles and parameters do
        // not grow evenly with each other, so an angle must be added to an angle and only the sum
        // converted.
        const double first = m_isParameter ? start : m_whole.angleAtParam(start);
        const auto show = [&] {
            const double end = parameterOf(first + m_value);
            // A negative value lies before the start: from 0, minus a quarter gives the part from
            // there up to 0.
            return m_value < 0 ? part(end, start) : part(start, end);
        };
        // The member still holds the answer before, which the preview would otherwise add to the
        // start.
        m_value = pi;
        const Answer answer =
            askIncludedAngle(Message::AskIncludedOfEllipse, m_value,
                             {.byDefault = pi, .from = m_centre, .preview = show, .showsSize = false});
        return answer.isGiven() ? show() : nullptr;
    }

    // They agree only at the ends of the axes: with a ratio of 0.5 the direction at 45 degrees has
    // a parameter of about 63.4.
    double parameterOf(double value) const { return m_isParameter ? value : m_whole.paramAtAngle(value); }

    // Between two parameters. Where it ends at its start it is whole.
    std::unique_ptr<ZrDbEntity> part(double from, double to) const
    {
        constexpr double nothing = 1e-7;
        // Brings the difference into one turn counted upwards: from 270 to 90 degrees is -180,
        // which becomes 180, and the part runs past zero to 450. A difference of a full turn
        // leaves 0 and is made whole again below.
        double length = std::fmod(to - from, 2 * pi);
        if (length < 0)
            length += 2 * pi;
        if (length < nothing)
            length = 2 * pi;
        return std::make_unique<ZrDbEllipse>(m_whole.center(), m_whole.normal(), m_whole.majorAxis(),
                                             m_whole.axisRatio(), from, from + length);
    }

    const ZrDbEllipse& m_whole;
    const LocalPoint m_centre;
    const TemporaryReal m_base;
    // The questions write it and the previews read it, so it always holds the latest value, not
    // just a final answer.
    double m_value = 0;
    bool m_isParameter = false, m_wantsIncluded = false;
};

// The first answer chooses how m_axes gets filled: by two ends of an axis, by a centre or as a
// circle. Previews and the final drawing both build from m_axes, so each question must leave it up
// to date.
class EllipseCommand
{
public:
    void run()
    {
        const Answer form = askForm();
        const bool isCircle = form.is(L"Isocircle");
        bool goesOn = form.isGiven() ? askAxis() : form.is(L"Center") ? askCentre() : isCircle && askCircle();
        // Axes that make no ellipse lead back to the other axis alone; centre and first one stay.
        // A circle has fixed proportions, so another such question would not help, and the command
        // ends.
        while (goesOn && !draw())
            goesOn = !isCircle && askOther();
    }

private:
    // What a question offers depends on the plane.
    Answer askForm()
    {
        const auto ask = [&](unsigned flat, unsigned isometric) {
            return askPoint(m_isIsometric ? isometric : flat, m_first, {.layPlane = true});
        };
        // Parts are offered only where a true ellipse is drawn. draw() relies on this when it
        // casts to one.
        if (!m_isPolyline) {
            const Answer form = ask(Message::AskAxisEndOrArc, Message::AskAxisEndOrAny);
            m_isArc = form.is(L"Arc");
            if (!m_isArc)
                return form;
        }
        return ask(Message::AskAxisEnd, Message::AskAxisEndOrCircle);
    }

    // At the height of the point before.
    static bool askEnd(unsigned question, const LocalPoint& from, LocalPoint& end)
    {
        const Answer answer = askPoint(question, end, {.from = from, .isElsewhere = true});
        end.z = from.z;
        return answer.isGiven();
    }

    bool askAxis()
    {
        LocalPoint end;
        if (!askEnd(Message::AskOtherAxisEnd, m_first, end))
            return false;
        // The ends (0,0) and (10,0) give the centre (5,0) and the half axis (5,0).
        m_axes.centre = m_first + (end - m_first) / 2;
        m_axes.first = end - m_axes.centre;
        return askOther();
    }

    bool askCentre()
    {
        LocalPoint end;
        if (!askPoint(Message::AskEllipseCentre, m_axes.centre, {.layPlane = true}).isGiven() ||
            !askEnd(Message::AskEndOfAxis, m_axes.centre, end))
            return false;
        m_axes.first = end - m_axes.centre;
        return askOther();
    }

    // Its length, or how far a circle has turned about the first one.
    bool askOther()
    {
        // Reads the length that the question is just changing, not the point that it is handed.
        const auto span = [&](const ZrGePoint3d&) {
            return ShownLength{inWorld(m_axes.centre), inWorld(m_axes.centre + m_axes.across())};
        };
        const Answer answer = askDistance(Message::AskOtherAxis, m_axes.other,
                                          {.notZero = true,
                                           .notNegative = true,
                                           .from = m_axes.centre,
                                           .preview = [&] { return shown(); },
                                           .span = span,
                                           .lies = LengthLies::InPlane});
        if (!answer.is(L"Rotation"))
            return answer.isGiven();
        double angle = 0;
        // A circle turned about the first axis looks narrower by the cosine: 60 degrees halve it.
        // Close to 90, from about 89.4 on, it gets too flat and is refused in draw().
        const auto turn = [&] {
            m_axes.other = std::abs(std::cos(angle)) * m_axes.first.length();
            return shown();
        };
        if (!askAngle(Message::AskEllipseRotation, angle, {.from = m_axes.centre, .preview = turn}).isGiven())
            return false;
        // Once more with the final angle, since the preview may have left the axes at another one.
        turn();
        return true;
    }

    // As it is seen on the plane that the user draws on.
    bool askCircle()
    {
        double value = 0;
        // `share` makes a radius of what was given: 1 for a radius, 0.5 for a diameter.
        const auto lay = [&](double share) {
            return [&, share] {
                constexpr double axisAngles[] = {pi * 7 / 6, pi / 2, pi * 5 / 6};
                const double angle =
                    angleInPlane(axisAngles[getSysVarInt(L"SNAPISOPAIR") % 3] + getSysVarReal(L"SNAPANG"));
                const double radius = value * share;
                // A circle on an isometric plane is seen as an ellipse with halves of √0.5 and
                // √1.5 times its radius. A radius of 10 gives about 7.07 and 12.25, and the ratio
                // is about 0.577, so the first one is the shorter.
                m_axes.first = directionAt(angle) * (radius * std::sqrt(0.5));
                m_axes.other = radius * std::sqrt(1.5);
                return shown();
            };
        };
        if (!askPoint(Message::AskCircleCentre, m_axes.centre, {.layPlane = true}).isGiven())
            return false;
        const auto ask = [&](unsigned question, double share) {
            const Answer answer = askDistance(question, value,
                                              {.notZero = true,
                                               .notNegative = true,
                                               .from = m_axes.centre,
                                               .preview = lay(share),
                                               .lies = LengthLies::InPlane});
            // Brings the axes in line with the answer itself. After the word Diameter they are
            // laid again by the second question, where 20 makes a radius of 10.
            lay(share)();
            return answer;
        };
        const Answer radius = ask(Message::AskCircleRadius, 1);
        return radius.isGiven() || (radius.is(L"Diameter") && ask(Message::AskCircleDiameter, 0.5).isGiven());
    }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        return m_isPolyline ? polylineOf(m_axes) : ellipseOf(m_axes);
    }

    // False: there is no such ellipse, and the user is asked again.
    bool draw() const
    {
        std::unique_ptr<ZrDbEntity> made = shown();
        // Null comes from axes that are too short or too flat. If the user does not want to go on,
        // this gives true, which ends the loop in run() with nothing drawn.
        if (!made)
            return !refuseAndAskAgain(Message::NoSuchEllipse);
        if (m_isArc)
            made = EllipticalArc(static_cast<const ZrDbEllipse&>(*made)).ask();
        addToDrawing(std::move(made));
        return true;
    }

    // Read once, so that the questions, the previews and the final entity agree on the kind.
    const bool m_isIsometric = getSysVarInt(L"SNAPSTYL"), m_isPolyline = getSysVarInt(L"PELLIPSE");
    LocalPoint m_first;
    HalfAxes m_axes;
    bool m_isArc = false;
};
} // namespace

void ellipseCmd()
{
    EllipseCommand().run();
}
