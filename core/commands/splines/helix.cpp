// HELIX: a line that winds round an axis, wider or narrower towards its top. It is drawn as a spline.
#include <cmath>
#include <optional>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "input/prompts.h"
#include "questions/questions.h"
#include "solids/standing.h"
#include "splines/message_names.h"
#include "splines/splines.h"

namespace
{
constexpr int mostTurns = 500;

// Local coordinates.
struct Helix {
    ZrGePoint3d centre;
    ZrGeVector3d start; // from the centre
    ZrGeVector3d axis = ZrGeVector3d::kZAxis;
    double baseRadius = 1, topRadius = 1;
    double height = 1; // below 0: against the axis
    double turns = 3;
    bool isClockwise = false; // as it rises, seen from above

    ZrGeNurbCurve3d curve() const;

private:
    struct Place {
        ZrGePoint3d point;
        ZrGeVector3d speed, change; // by the angle
    };
    Place at(double angle) const;
    ZrGeMatrix3d upright() const;
};

// What the next one in the drawing begins with.
struct LastHelix {
    double baseRadius = 1, height = 1, turns = 3, turnHeight = 0.25;
    bool isClockwise = false;
};

// Round the Z axis, from the X axis on.
Helix::Place Helix::at(double angle) const
{
    const double whole = 2 * M_PI * turns, sense = isClockwise ? -1 : 1;
    const double wider = (topRadius - baseRadius) / whole, radius = baseRadius + wider * angle;
    const ZrGeVector3d out(std::cos(angle), sense * std::sin(angle), 0);
    const ZrGeVector3d along(-std::sin(angle), sense * std::cos(angle), 0);
    return {ZrGePoint3d(0, 0, height * angle / whole) + out * radius,
            out * wider + along * radius + ZrGeVector3d(0, 0, height / whole),
            along * (2 * wider) - out * radius};
}

ZrGeMatrix3d Helix::upright() const
{
    const ZrGeVector3d z = ZrGeVector3d::kZAxis, hinge = z.crossProduct(axis);
    const ZrGeMatrix3d turned = ZrGeMatrix3d::rotation(std::atan2(start.y, start.x), z);
    const ZrGeMatrix3d tilted = // it may hang down
        ZrGeMatrix3d::rotation(z.angleTo(axis), hinge.isZeroLength() ? start : hinge);
    return ZrGeMatrix3d::translation(centre.asVector()) * tilted * turned;
}

// Pieces of degree five that meet with the same direction and bend. Eight of them to a turn lie within a
// hundred thousandth of its radius.
ZrGeNurbCurve3d Helix::curve() const
{
    constexpr double fewestTurns = 1e-6; // with fewer nobody sees that it isn't straight
    if (turns < fewestTurns) {
        Helix straight = *this;
        straight.turns = fewestTurns;
        return straight.curve();
    }
    constexpr int degree = 5, toTurn = 8, timesInside = 3;
    const int count = std::max(1, static_cast<int>(std::ceil(turns * toTurn)));
    const double step = 2 * M_PI * turns / count;
    std::vector<double> knots(degree + 1, 0);
    std::vector<ZrGePoint3d> points{at(0).point, at(0).point + at(0).speed * (step / degree)};
    for (int i = 0; i < count; ++i) {
        const Place from = at(i * step), to = at((i + 1) * step);
        const auto inner = [&](const Place& place, double sign) {
            return place.point + place.speed * (sign * 2 * step / degree) +
                   place.change * (step * step / (degree * (degree - 1)));
        };
        const ZrGePoint3d third = inner(to, -1);
        points.push_back(inner(from, 1));
        points.push_back(third);
        const bool isLast = i + 1 == count;
        const ZrGePoint3d fourth = to.point - to.speed * (step / degree);
        points.push_back(isLast ? fourth : fourth + (fourth - third));
        if (isLast)
            points.push_back(to.point);
        knots.insert(knots.end(), isLast ? degree + 1 : timesInside, (i + 1) * step);
    }
    const ZrGeMatrix3d place = upright();
    for (ZrGePoint3d& point : points)
        point = inWorld(place * point);
    return {degree, ZrGeKnotVector(std::move(knots)), std::move(points)};
}

class HelixCommand
{
public:
    void run()
    {
        m_helix.turns = m_last.turns;
        m_helix.isClockwise = m_last.isClockwise;
        aprintf(rcCoreMsg(Message::HelixSettings), m_helix.turns, twist());
        LocalPoint centre;
        if (!askPoint(Message::AskHelixCentre, centre, {.layPlane = true}).isGiven())
            return;
        m_helix.centre = centre.numbers();
        m_helix.start = userXAxis().numbers();
        if (!askBase() || !askTop() || !askHeight())
            return;
        if (!addToDrawing(made()))
            return;
        m_last = {m_helix.baseRadius, m_helix.height, m_helix.turns, std::abs(m_helix.height) / m_helix.turns,
                  m_helix.isClockwise};
    }

private:
    ZrString twist() const
    {
        return rcCoreMsg(m_helix.isClockwise ? Message::TwistRight : Message::TwistLeft);
    }

    std::unique_ptr<ZrDbEntity> made() const { return std::make_unique<ZrDbSpline>(m_helix.curve()); }

    // False: the command ends. Enter takes the usual one.
    bool askRadius(unsigned question, double usual, double& radius, ZrGeVector3d& way, const CurveMaker& make)
    {
        double given = 0, share = 1;
        LocalVector shown;
        const auto show = [&] {
            radius = given * share;
            return make();
        };
        const auto ask = [&](unsigned message, double now) {
            return askDistance(message, given,
                               {.byDefault = now,
                                .notNegative = true,
                                .from = LocalPoint::ofNumbers(m_helix.centre),
                                .preview = show,
                                .way = &shown,
                                .leavesPlane = false});
        };
        Answer answer = ask(question, usual);
        if (answer.is(L"Diameter")) {
            share = 0.5;
            answer = ask(Message::AskHelixDiameter, 2 * usual);
        }
        radius = given * share;
        way = shown.numbers();
        return answer.isGiven();
    }

    bool askBase()
    {
        ZrGeVector3d way;
        const auto circle = [&]() -> std::unique_ptr<ZrDbEntity> {
            return std::make_unique<ZrDbCircle>(inWorld(m_helix.centre), planeNormal(), m_helix.baseRadius);
        };
        if (!askRadius(Message::AskBaseRadius, m_last.baseRadius, m_helix.baseRadius, way, circle))
            return false;
        way.z = 0;
        if (!way.isZeroLength())
            m_helix.start = way;
        return true;
    }

    bool askTop()
    {
        ZrGeVector3d way;
        m_helix.height = 0;
        while (askRadius(Message::AskTopRadius, m_helix.baseRadius, m_helix.topRadius, way,
                         [&] { return made(); })) {
            if (m_helix.baseRadius > 0 || m_helix.topRadius > 0)
                return true;
            aprint(rcCoreMsg(Message::BothRadiiAreZero));
        }
        return false;
    }

    bool askHeight()
    {
        for (;;) {
            Standing standing{.base = LocalPoint::ofNumbers(m_helix.centre), .height = m_last.height};
            const Answer answer =
                ::askHeight({.question = Message::AskHelixHeight,
                             .last = m_last.height,
                             .notZero = false,
                             .notNegative = false},
                            standing, [&] { return takeHeight(standing.height) ? made() : nullptr; });
            if (answer.isGiven()) {
                if (takeHeight(standing.height))
                    return true;
                tellMostTurns();
            } else if (answer.is(L"Axis")) {
                return askAxis();
            } else if (answer.is(L"Turns")) {
                askTurns();
            } else if (answer.is(L"Height")) {
                askTurnHeight();
            } else if (answer.is(L"Twist")) {
                askTwist();
            } else {
                return false;
            }
            if (cancel())
                return false;
            if (m_turns && m_turnHeight)
                return takeHeight(*m_turns * *m_turnHeight);
        }
    }

    // False: it would have too many turns.
    bool takeHeight(double height)
    {
        m_helix.height = height;
        if (m_turnHeight && !m_turns && height != 0)
            m_helix.turns = std::abs(height) / *m_turnHeight;
        return m_helix.turns <= mostTurns;
    }

    static void tellMostTurns() { aprintf(rcCoreMsg(Message::TooManyTurns), mostTurns); }

    bool askAxis()
    {
        const LocalPoint centre = LocalPoint::ofNumbers(m_helix.centre);
        LocalPoint end = centre;
        const auto leadsThere = [&] {
            const ZrGeVector3d way = (end - centre).numbers();
            m_helix.axis = way.isZeroLength() ? ZrGeVector3d::kZAxis : way.normal();
            return !way.isZeroLength() && takeHeight(way.length());
        };
        const auto shown = [&] { return leadsThere() ? made() : nullptr; };
        for (;;) {
            if (!askPoint(Message::AskAxisEnd, end, {.from = centre, .preview = shown}).isGiven())
                return false;
            if (leadsThere())
                return true;
            if (m_helix.turns > mostTurns)
                tellMostTurns();
        }
    }

    static bool askPositive(unsigned question, double& number)
    {
        return askNumber(question, number, {.byDefault = number, .notZero = true, .notNegative = true})
            .isGiven();
    }

    void askTurns()
    {
        double turns = m_helix.turns;
        if (!askPositive(Message::AskHelixTurns, turns))
            return;
        if (turns > mostTurns)
            tellMostTurns();
        else
            m_turns = m_helix.turns = turns;
    }

    void askTurnHeight()
    {
        double height = m_last.turnHeight;
        if (askPositive(Message::AskTurnHeight, height))
            m_turnHeight = height;
    }

    void askTwist()
    {
        const Answer answer = askWord(Message::AskTwist, {.byDefault = m_helix.isClockwise ? L"CW" : L"CCW"});
        if (answer.isOption())
            m_helix.isClockwise = answer.is(L"CW");
    }

    LastHelix& m_last = GetDocGlobals()->part<LastHelix>();
    Helix m_helix;
    std::optional<double> m_turns, m_turnHeight; // as the user wants them, whatever the height
};
} // namespace

void helixCmd()
{
    HelixCommand().run();
}
