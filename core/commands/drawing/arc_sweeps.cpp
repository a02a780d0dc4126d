/*
 * Turns points, angles and chord lengths into signed sweeps in radians, from which the commands
 * build their arcs. A value that allows no arc becomes a sweep of 0, which arcOver and arcBetween
 * refuse, so no separate error is passed on. Whether the arc is turned over is read at each call,
 * so previews follow the key.
 */
#include "drawing/arc_sweeps.h"

#include <cmath>

#include "application/say.h"
#include "documents/DocumentActivity.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "runtime/ZrRxVariablesDictionary.h"

bool isArcTurnedOver()
{
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    if (activity().isAutomatic())
        return ZrRxVariablesDictionary::getInt16(L"*ISFLIPARC", 0);
    return isKeyPressed(zr::Key::Control) && !isKeyPressed('V');
}

double bulgeAsUserWants(double bulge)
{
    constexpr double straight = 1e-6;
    // A bulge is the tangent of a quarter of the sweep, so -1 / bulge is the rest of the circle: 1
    // becomes -1. Straight segments are left alone.
    return std::abs(bulge) >= straight && isArcTurnedOver() ? -1 / bulge : bulge;
}

double withoutTurns(double sweep)
{
    constexpr double least = 1e-6;
    const double rest = std::fmod(sweep, 2 * M_PI);
    return std::abs(rest) < least ? 0 : rest;
}

Answer askIncludedAngle(const Question& question, double& sweep, const AngleWishes& wishes)
{
    const Answer answer = askAngle(question, sweep, wishes);
    // `sweep` keeps the whole turns; callers remove them again.
    if (const double drawn = withoutTurns(sweep); answer.isGiven() && drawn != 0 && drawn != sweep)
        say(Message::TurnsLessThanOnce, drawn);
    return answer;
}

double sweepTo(const LocalPoint& start, const LocalPoint& centre, const LocalPoint& end)
{
    constexpr double same = 1e-10;
    if (std::hypot(end.x - centre.x, end.y - centre.y) < same)
        return 0;
    const double sweep = angleOf(end - centre) - angleOf(start - centre);
    // The same direction gives a full turn, not 0.
    return sweep <= 0 ? sweep + 2 * M_PI : sweep;
}

LocalPoint placeAfter(const LocalPoint& start, const LocalPoint& centre, double sweep)
{
    const double angle = angleOf(start - centre) + sweep;
    return centre + directionAt(angle) * std::hypot(start.x - centre.x, start.y - centre.y);
}

double sweepOver(double length, double radius)
{
    const double share = std::abs(length) / (2 * radius);
    // Allows for rounding when the chord equals the diameter, and catches NaN.
    if (!(share <= 1 + 1e-12))
        return 0;
    const double sweep = 2 * std::asin(std::min(share, 1.0));
    return length < 0 ? 2 * M_PI - sweep : sweep;
}
