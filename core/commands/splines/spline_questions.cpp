/*
 * Asks for a place, for the direction of a spline's end and for a fit tolerance, each with a
 * preview that follows the answer. askDirection goes through askPlace, which changes between world
 * and local coordinates. The questions return the Answer, and the caller must look at it before
 * using the value.
 */
#include "splines/private/spline_questions.h"

#include <cmath>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/unit_texts.h"
#include "database/ZrDbEntity.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "requests/typed_directions.h"
#include "snapping/DizuDive.h"
#include "splines/message_names.h"
#include "splines/tangent_from_object.h"
#include "variables/system_variables.h"

Answer askPlace(const Question& question, const ZrGePoint3d& from, ZrGePoint3d& place, const ShownFor& show,
                ClickedHeight height)
{
    const LocalPoint base = LocalPoint::fromWorld(from);
    LocalPoint local = base;
    const Answer answer = askPoint(question, local,
                                   {.from = base,
                                    .preview = show ? [&] { return show(inWorld(local)); } : CurveMaker(),
                                    .height = height});
    // Written even if no point was given. As local began as base, the place alone says nothing
    // about success.
    place = inWorld(local);
    return answer;
}

Answer askDirection(const Question& question, const SplineEnd& end, ZrGeVector3d& direction,
                    const std::function<std::unique_ptr<ZrDbEntity>(const ZrGeVector3d&)>& show)
{
    // A unit vector: with the end at (0,0,0) and the pointer at (3,4,0) it is (0.6,0.8,0) if
    // leadsToPointer, else (-0.6,-0.8,0).
    const auto towards = [&](const ZrGePoint3d& place) {
        return (end.leadsToPointer ? place - end.place : end.place - place).normal();
    };
    ZrGePoint3d place;
    const OpenEndsAllowed mayTouch;
    const NumbersAreDirections numbers;
    const Answer answer = askPlace(
        question, end.place, place, [&](const ZrGePoint3d& at) { return show(towards(at)); },
        ClickedHeight::OfFromIfFree);
    // Stays zero without an answer, and also if a point was given but the touched object has no
    // tangent.
    direction = {};
    if (!answer.isGiven())
        return answer;
    const OpenEnd touched = OpenEnd::ofLastPoint(place);
    if (!touched.curve) {
        // Typed numbers are the direction itself, so leadsToPointer doesn't turn them round.
        direction = numbers.wereGiven() ? (place - end.place).normal() : towards(place);
        return answer;
    }
    ZrGeVector3d along;
    // The pointer's side decides the sign: a tangent more than 90 degrees away from it is negated.
    if (getTangentFromEntity(touched, end.isStart, end.place, along))
        direction = along.dotProduct(towards(place)) < 0 ? -along : along;
    return answer;
}

// So small a one that LUPREC would show 0 is written with an exponent.
static ZrString toleranceText(double tolerance)
{
    constexpr int scientific = 1, decimal = 2;
    const int places = getSysVarInt(L"LUPREC");
    // With LUPREC 4, 0.0001 gives 4 and stays decimal; 0.00005 gives 4.3, rounded up to 5, and
    // gets an exponent. Zero is kept out because its logarithm is minus infinity.
    const bool isTiny = tolerance != 0 && std::ceil(std::abs(std::log10(tolerance))) > places;
    return distanceText(tolerance, {isTiny ? scientific : decimal, places});
}

Answer askFitTolerance(const ZrGePoint3d& from, double& tolerance,
                       const std::function<std::unique_ptr<ZrDbEntity>(double)>& show)
{
    // The preview works on this copy, so a cancelled question leaves the caller's tolerance alone.
    double given = tolerance;
    const Answer answer = askDistance({Message::AskTolerance, toleranceText(tolerance)}, given,
                                      {.notNegative = true,
                                       .from = LocalPoint::fromWorld(from),
                                       .preview = [&] { return show(given); },
                                       .showsSize = false});
    if (answer.isGiven())
        tolerance = given;
    return answer;
}
