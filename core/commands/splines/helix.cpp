// HELIX: a line that winds round an axis, wider or narrower towards its top.
#include <cmath>
#include <optional>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHelix.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "solids/standing.h"
#include "splines/message_names.h"
#include "splines/splines.h"
#include "transients/ShownMeanwhile.h"

namespace
{
// What the next one in the drawing begins with.
struct LastHelix {
    double baseRadius = 1, height = 1, turns = 3, turnHeight = 0.25;
    bool isClockwise = false;
};

// The axis may lean, or hang down; what was shown round an upright one leans with it.
HelixShape fromLocal(HelixShape shape)
{
    // For an axis along Z, up or down, the cross product is zero and start needs no turn, as it is
    // square to the axis already. The turn comes before the conversions below, because shape.axis
    // and start are still local numbers there and up is the local Z.
    const ZrGeVector3d up = ZrGeVector3d::kZAxis, hinge = up.crossProduct(shape.axis);
    if (!hinge.isZeroLength())
        shape.start = ZrGeMatrix3d::rotation(up.angleTo(shape.axis), hinge) * shape.start;
    shape.base = inWorld(LocalPoint::ofNumbers(shape.base));
    shape.axis = inWorld(LocalVector::ofNumbers(shape.axis));
    shape.start = inWorld(LocalVector::ofNumbers(shape.start));
    return shape;
}

// Asks for the helix step by step and keeps the state in m_helix, which the previews write to as
// well. What a preview left there may belong to an older place of the pointer, so each final
// answer is put in again before it counts.
class HelixCommand
{
public:
    void run()
    {
        m_helix.turns = m_last.turns;
        m_helix.isClockwise = m_last.isClockwise;
        say(Message::HelixSettings, m_helix.turns, twist());
        LocalPoint centre;
        if (!askPoint(Message::AskHelixCentre, centre, {.layPlane = true}).isGiven())
            return;
        m_helix.base = centre.numbers();
        // The user's X axis is where the helix starts unless askBase() learns another direction.
        m_helix.start = userXAxis().numbers();
        if (!askBase() || !askTop() || !askHeight())
            return;
        if (!addToDrawing(made()))
            return;
        // The defaults for the next helix change after this one is in the drawing, so a cancelled
        // command leaves them alone. A height of -6 with 3 turns is remembered as a turn height of
        // 2. The division needs turns above 0, which askPositive() and takeHeight() see to.
        m_last = {m_helix.baseRadius, m_helix.height, m_helix.turns, std::abs(m_helix.height) / m_helix.turns,
                  m_helix.isClockwise};
    }

private:
    ZrString twist() const
    {
        return rcCoreMsg(m_helix.isClockwise ? Message::TwistRight : Message::TwistLeft);
    }

    std::unique_ptr<ZrDbEntity> made() const { return std::make_unique<ZrDbHelix>(fromLocal(m_helix)); }

    // False: the command ends. Enter takes the usual one.
    bool askRadius(unsigned question, double usual, double& radius, ZrGeVector3d& way, const CurveMaker& make)
    {
        // show() reads given and share at the time it is called, so once Diameter has set share to
        // 0.5 the preview halves what is given: 10 becomes a radius of 5. The default is doubled
        // for the same reason, and Enter then still means the usual radius.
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
                                .from = LocalPoint::ofNumbers(m_helix.base),
                                .preview = show,
                                .way = &shown,
                                .lies = LengthLies::InPlane,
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
            return std::make_unique<ZrDbCircle>(inWorld(LocalPoint::ofNumbers(m_helix.base)), planeNormal(),
                                                m_helix.baseRadius);
        };
        if (!askRadius(Message::AskBaseRadius, m_last.baseRadius, m_helix.baseRadius, way, circle))
            return false;
        // The start has to lie in the base plane, so a rise towards the pointer is dropped. Where
        // no direction is left, the X axis set in run() stays.
        way.z = 0;
        if (!way.isZeroLength())
            m_helix.start = way;
        return true;
    }

    bool askTop()
    {
        ZrGeVector3d way;
        // Until the height is asked, made() shows the helix flat.
        m_helix.height = 0;
        // The base radius is the default, so Enter gives an even width. With a base radius of 0, a
        // top radius of 0 is refused and asked again, as nothing would wind round the axis.
        while (askRadius(Message::AskTopRadius, m_helix.baseRadius, m_helix.topRadius, way,
                         [&] { return made(); })) {
            if (m_helix.baseRadius > 0 || m_helix.topRadius > 0)
                return true;
            say(Message::BothRadiiAreZero);
        }
        return false;
    }

    // Loops over the options until a height is known. Axis brings its own height and ends the
    // loop; Turns, Height and Twist change the state and ask again.
    bool askHeight()
    {
        for (;;) {
            Standing standing{.base = LocalPoint::ofNumbers(m_helix.base), .height = m_last.height};
            const Answer answer =
                ::askHeight({.question = Message::AskHelixHeight,
                             .last = m_last.height,
                             .notZero = false,
                             .notNegative = false},
                            standing, [&] { return takeHeight(standing.height) ? made() : nullptr; });
            if (answer.isGiven()) {
                // The preview's takeHeight() may have run with another height, so the final one is
                // taken here once more.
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
            // Both numbers together fix the height, and there is nothing left to ask: 5 turns of
            // 0.5 make it 2.5. takeHeight() then leaves the turns as they are, and askTurns() has
            // already held them to the limit.
            if (m_turns && m_turnHeight)
                return takeHeight(*m_turns * *m_turnHeight);
        }
    }

    // False: it would have too many turns.
    bool takeHeight(double height)
    {
        m_helix.height = height;
        // With a turn height alone, the turns follow from the height: 6 at 0.25 a turn makes 24.
        // If the user gave the turns, or neither, they stay. A height of 0 leaves them too, or
        // they would become 0 and run() would divide by them.
        if (m_turnHeight && !m_turns && height != 0)
            m_helix.turns = std::abs(height) / *m_turnHeight;
        return m_helix.turns <= HelixShape::mostTurns;
    }

    static void tellMostTurns() { say(Message::TooManyTurns, HelixShape::mostTurns); }

    bool askAxis()
    {
        const LocalPoint centre = LocalPoint::ofNumbers(m_helix.base);
        LocalPoint end = centre;
        // Sets axis and height from the end point, for the preview and for the final answer alike.
        // An end in the centre has no direction, so the axis falls back to Z and the answer is
        // false. The height is a length here and so is above 0, whichever way the axis points.
        const auto leadsThere = [&] {
            const ZrGeVector3d way = (end - centre).numbers();
            m_helix.axis = way.isZeroLength() ? ZrGeVector3d::kZAxis : way.normal();
            return !way.isZeroLength() && takeHeight(way.length());
        };
        const auto shown = [&] { return leadsThere() ? made() : nullptr; };
        for (;;) {
            if (!askPoint(Message::AskAxisEnd, end,
                          {.from = centre,
                           .preview = shown,
                           .height = ClickedHeight::OfFromIfFree,
                           .mayGoBelow = true})
                     .isGiven())
                return false;
            if (leadsThere()) {
                return true;
            }
            if (m_helix.turns > HelixShape::mostTurns)
                tellMostTurns();
        }
    }

    bool askPositive(unsigned question, double& number) const
    {
        // Keeps the helix as it is so far on the screen while the question is open. The number
        // passed in is the default and also receives the answer.
        const ShownMeanwhile soFar(made());
        return askNumber(question, number, {.byDefault = number, .notZero = true, .notNegative = true})
            .isGiven();
    }

    void askTurns()
    {
        double turns = m_helix.turns;
        if (!askPositive(Message::AskHelixTurns, turns))
            return;
        if (turns > HelixShape::mostTurns)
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
        const ShownMeanwhile soFar(made());
        const Answer answer = askWord(Message::AskTwist, {.byDefault = m_helix.isClockwise ? L"CW" : L"CCW"});
        if (answer.isOption())
            m_helix.isClockwise = answer.is(L"CW");
    }

    // A reference into the document's own data, so what run() assigns is there for the next HELIX
    // in the same drawing.
    LastHelix& m_last = GetDocGlobals()->part<LastHelix>();
    HelixShape m_helix; // in local coordinates; its height is below 0 against the axis
    std::optional<double> m_turns, m_turnHeight; // as the user wants them, whatever the height
};
} // namespace

void helixCmd()
{
    HelixCommand().run();
}
