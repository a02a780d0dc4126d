/*
 * Asks for a circle by centre and radius, by the ends of a diameter, by three points or by
 * tangents, and writes it into the caller's BaseCircle. While a point or size is being asked for,
 * each preview first puts the values of the moment into that circle and then calls the caller's
 * maker. The last values are taken again after the answer, since a preview may have left others
 * behind. Options that aren't handled here go back to the caller as the answer.
 */
#include "solids/base_circle.h"

#include <cmath>

#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbCircle.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"

namespace
{
// Holds references only, so the question, the circle and the maker must outlive it; askCircle()
// runs it as a temporary.
class CircleStage
{
public:
    CircleStage(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make)
        : m_question(question), m_circle(circle), m_make(make)
    {
    }

    Answer run()
    {
        const Answer answer = askPoint(m_question.text, m_circle.centre, {.layPlane = true});
        // Set before any branch, as it remains the direction where none is shown: for tangents, or
        // for a size whose way has no length.
        m_circle.toRim = userXAxis(); // on the face where he began
        return answer.isGiven()    ? askRadius()
               : answer.is(L"2P")  ? askTwoPoints()
               : answer.is(L"3P")  ? askThreePoints()
               : answer.is(L"Ttr") ? askTangents()
                                   : answer;
    }

private:
    Answer askRadius()
    {
        GivenSize size;
        const auto take = [&] {
            m_circle.radius = size.value;
            // Z is dropped to keep the direction level. A way straight up has no length left, and
            // the earlier direction stays.
            const LocalVector way(size.way.x, size.way.y, 0);
            if (!way.isZeroLength())
                m_circle.toRim = way.normal();
        };
        const CurveMaker shown = [&] {
            take();
            return m_make();
        };
        const LengthLies lies = m_question.staysLevel ? LengthLies::InPlane : LengthLies::AsSeen;
        Answer answer = askSize({.question = Message::AskRadius,
                                 .last = lastSolid().radius,
                                 .notNegative = !m_question.mayBeNegative,
                                 .lies = lies},
                                size, m_circle.centre, shown);
        // take() stores size.value as the radius after either question, so askDiameter() has to
        // leave half the diameter there. Its default is the last radius for the same reason.
        if (answer.is(L"Diameter"))
            answer = askDiameter({.question = Message::AskDiameter, .last = lastSolid().radius, .lies = lies},
                                 size, m_circle.centre, shown);
        take();
        return answer;
    }

    Answer askTwoPoints()
    {
        LocalPoint from, to;
        if (const Answer answer = askPoint(Message::FirstEndOfDiameter, from, {.layPlane = true});
            !answer.isGiven())
            return answer;
        const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
        return askLast(Message::SecondEndOfDiameter, to, from, [&] {
            // With staysLevel a height given for the second point is ignored; without it such a
            // height counts, and the diameter may slope.
            if (m_question.staysLevel || !saysHeight())
                to.z = from.z;
            // From (0,0,0) to (6,8,0) half is (3,4,0): the centre is (3,4,0), the radius 5 and the
            // way to the rim (0.6,0.8,0).
            const LocalVector half = (to - from) / 2;
            m_circle.centre = from + half;
            m_circle.radius = half.length();
            // Two equal points give no direction to normalise; the false below makes askLast() ask
            // again.
            if (isSize(m_circle.radius))
                m_circle.toRim = half.normal();
            return isSize(m_circle.radius);
        });
    }

    Answer askThreePoints()
    {
        LocalPoint first, second, third;
        if (const Answer answer = askPoint(Message::FirstPointOnCircle, first, {.layPlane = true});
            !answer.isGiven())
            return answer;
        const ZrScopeGuard inItsPlane([&] { elevfake(first.z); }, elevunfake);
        if (const Answer answer = askPoint(Message::SecondPointOnCircle, second, {.from = first});
            !answer.isGiven())
            return answer;
        const auto keepLevel = [&](LocalPoint& point) {
            if (!saysHeight())
                point.z = first.z;
        };
        keepLevel(second);
        return askLast(Message::ThirdPointOnCircle, third, second, [&] {
            keepLevel(third);
            return leadsThrough(first, second, third);
        });
    }

    bool leadsThrough(const LocalPoint& first, const LocalPoint& second, const LocalPoint& third)
    {
        ZrGeCircArc3d arc;
        // Points that give no arc leave the circle as it was.
        if (!arc.set(first.numbers(), second.numbers(), third.numbers()) || !isSize(arc.radius()))
            return false;
        const LocalPoint centre = LocalPoint::ofNumbers(arc.center());
        const LocalVector normal = LocalVector::ofNumbers(arc.normal());
        // A normal that points down is reversed, so that a solid on this circle doesn't depend on
        // the order of the points. The list below follows the member order of BaseCircle.
        const bool hangs = normal.z < 0; // whichever way round the points came
        m_circle = {centre, arc.radius(), hangs ? -normal : normal, (third - centre).normal()};
        return true;
    }

    // Again, until it makes a circle.
    template <class Take>
    Answer askLast(unsigned text, LocalPoint& point, const LocalPoint& from, const Take& take)
    {
        const CurveMaker shown = [&] { return take() ? m_make() : nullptr; };
        for (;;) {
            const Answer answer = askPoint(text, point, {.from = from, .preview = shown});
            // take() runs only for a given point, and its result decides whether the question is
            // put again. Cancelling or an option leaves at once.
            if (!answer.isGiven() || take())
                return answer;
            say(Message::NoSuchCircle);
        }
    }

    Answer askTangents()
    {
        const std::unique_ptr<ZrDbEntity> made = askTouchingCircle(lastSolid().radius);
        const ZrDbCircle* const circle = ZrDbCircle::cast(made.get());
        if (!circle)
            return Answer::cancelled();
        // Only centre and radius are taken over; the normal stays as the caller set it.
        m_circle.centre = LocalPoint::fromWorld(circle->center());
        m_circle.radius = circle->radius();
        return Answer::given();
    }

    const CircleQuestion& m_question;
    BaseCircle& m_circle;
    const CurveMaker& m_make;
};
} // namespace

std::unique_ptr<ZrDbEntity> BaseCircle::outline() const
{
    // A radius may be negative if the question allows it. Its sign stays in the member, while the
    // drawn circle gets the plain size.
    return isSize(radius) ? std::make_unique<ZrDbCircle>(inWorld(centre), inWorld(normal), std::abs(radius))
                          : nullptr;
}

Answer askCircle(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make)
{
    return CircleStage(question, circle, make).run();
}
