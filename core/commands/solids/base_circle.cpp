#include "solids/base_circle.h"

#include <cmath>

#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbCircle.h"
#include "geometry/curves3d.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"

namespace
{
class CircleStage
{
public:
    CircleStage(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make)
        : m_question(question), m_circle(circle), m_make(make)
    {
    }

    int run()
    {
        enum Option { TwoPoints = 1, ThreePoints, Tangents };
        const int answer =
            askFirstPoint(rcCoreMsg(m_question.text), m_circle.centre, rcCoreMsg(m_question.keywords));
        m_circle.toRim = userXAxis(); // on the face where he began
        switch (answer) {
        case UDStatus::Value: return askRadius();
        case TwoPoints: return askTwoPoints();
        case ThreePoints: return askThreePoints();
        case Tangents: return askTangents();
        default: return answer;
        }
    }

private:
    int askRadius()
    {
        constexpr int diameter = 1;
        GivenSize size;
        const auto take = [&] {
            m_circle.radius = size.value;
            const ZrGeVector3d way(size.way.x, size.way.y, 0);
            if (!way.isZeroLength())
                m_circle.toRim = way.normal();
        };
        const CurveMaker shown = [&] {
            take();
            return m_make();
        };
        int answer = askSize({Message::AskRadius,
                              lastSolid().radius,
                              {rcCoreMsg(Message::DiameterKeyword), m_question.control}},
                             size, m_circle.centre, shown);
        if (answer == diameter)
            answer = askDiameter(Message::AskDiameter, lastSolid().radius, size, m_circle.centre, shown);
        take();
        return answer;
    }

    int askTwoPoints()
    {
        ZrGePoint3d from, to;
        if (const int answer = askFirstPoint(rcCoreMsg(Message::FirstEndOfDiameter), from);
            answer != UDStatus::Value)
            return answer;
        const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
        return askLast(Message::SecondEndOfDiameter, to, from, [&] {
            if (m_question.staysLevel)
                to.z = from.z;
            const ZrGeVector3d half = (to - from) / 2;
            m_circle.centre = from + half;
            m_circle.radius = half.length();
            if (isSize(m_circle.radius))
                m_circle.toRim = half.normal();
            return isSize(m_circle.radius);
        });
    }

    int askThreePoints()
    {
        ZrGePoint3d first, second, third;
        if (const int answer = askFirstPoint(rcCoreMsg(Message::FirstPointOnCircle), first);
            answer != UDStatus::Value)
            return answer;
        const ZrScopeGuard inItsPlane([&] { elevfake(first.z); }, elevunfake);
        if (const int answer = askPoint(rcCoreMsg(Message::SecondPointOnCircle), second, nullptr, {}, &first);
            answer != UDStatus::Value)
            return answer;
        return askLast(Message::ThirdPointOnCircle, third, second,
                       [&] { return leadsThrough(first, second, third); });
    }

    bool leadsThrough(const ZrGePoint3d& first, const ZrGePoint3d& second, const ZrGePoint3d& third)
    {
        ZrGeCircArc3d arc;
        if (!arc.set(first, second, third) || !isSize(arc.radius()))
            return false;
        const bool hangs = arc.normal().z < 0; // whichever way round the points came
        m_circle = {arc.center(), arc.radius(), hangs ? -arc.normal() : arc.normal(),
                    (third - arc.center()).normal()};
        return true;
    }

    // Again, until it makes a circle.
    template <class Take>
    int askLast(unsigned text, ZrGePoint3d& point, const ZrGePoint3d& from, const Take& take)
    {
        const CurveMaker shown = [&] { return take() ? m_make() : nullptr; };
        for (;;) {
            const int answer = askPoint(rcCoreMsg(text), point, nullptr, shown, &from);
            if (answer != UDStatus::Value || take())
                return answer;
            aprint(rcCoreMsg(Message::NoSuchCircle));
        }
    }

    int askTangents()
    {
        const std::unique_ptr<ZrDbEntity> made = askTouchingCircle(lastSolid().radius);
        const ZrDbCircle* const circle = ZrDbCircle::cast(made.get());
        if (!circle)
            return UDStatus::Cancelled;
        m_circle.centre = inLocal(circle->center());
        m_circle.radius = circle->radius();
        return UDStatus::Value;
    }

    const CircleQuestion& m_question;
    BaseCircle& m_circle;
    const CurveMaker& m_make;
};
} // namespace

std::unique_ptr<ZrDbEntity> BaseCircle::outline() const
{
    return isSize(radius) ? std::make_unique<ZrDbCircle>(inWorld(centre), inWorld(normal), std::abs(radius))
                          : nullptr;
}

int askCircle(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make)
{
    return CircleStage(question, circle, make).run();
}
