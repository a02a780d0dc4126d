// Points, coordinate systems, and numbers as the drawing shows them.
#include <cmath>

#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/optional_arguments.h"
#include "scripting/application_input.h"
#include "scripting/coordinate_systems.h"
#include "scripting/program_drawing.h"
#include "variables/conversions.h"

namespace zr::lisp
{
namespace
{
constexpr int asInDrawing = -1; // units and precision

Value polar(Interpreter& interpreter, Arguments arguments)
{
    double point[3] = {};
    if (!takePoint(arguments[0], point) || !arguments[1].isNumber() || !arguments[2].isNumber())
        return interpreter.fail(Message::UseOfPolar);
    // The angle is in radians in the plan, and the height stays as it was: from (1 2) with angle 0
    // and distance 5 the result lies at x 6, y 2.
    point[0] += std::cos(arguments[1].number()) * arguments[2].number();
    point[1] += std::sin(arguments[1].number()) * arguments[2].number();
    return pointValue(point);
}

bool hasHeight(const Value& point)
{
    // In (1 2 3) the third element is still a pair after two steps; in (1 2) nothing is left
    // there.
    return point.rest().rest().isPair();
}

// Corners of polylines come without a height: then it is measured in the plan.
template <class Measure> Value between(Interpreter& interpreter, Arguments arguments, Measure measure)
{
    double from[3] = {}, to[3] = {};
    if (!takePoint(arguments[0], from) || !takePoint(arguments[1], to))
        return interpreter.fail(Message::TwoPointsNeeded);
    // One height alone doesn't count: between (0 0) and (3 4 12) the distance is 5, but between (0
    // 0 0) and (3 4 12) it is 13.
    const double rise = hasHeight(arguments[0]) && hasHeight(arguments[1]) ? to[2] - from[2] : 0;
    return static_cast<double>(measure(to[0] - from[0], to[1] - from[1], rise));
}

Value distance(Interpreter& interpreter, Arguments arguments)
{
    return between(interpreter, arguments, [](double x, double y, double z) { return std::hypot(x, y, z); });
}

Value angle(Interpreter& interpreter, Arguments arguments)
{
    return between(interpreter, arguments, [](double x, double y, double) {
        // The result of atan2 lies between minus pi and pi, and programs get it from 0 up to a
        // full turn. From (0 0) to (0 -1) it is -1.5708, which becomes 4.7124. The height plays no
        // part.
        const double direction = std::atan2(y, x);
        return direction < 0 ? direction + 2 * std::acos(-1) : direction;
    });
}

// Of two lines; with a fifth value that is nil also where they would meet.
Value intersection(Interpreter& interpreter, Arguments arguments)
{
    double points[4][3] = {}, result[3] = {};
    for (int i = 0; i < 4; ++i)
        if (!takePoint(arguments[i], points[i]))
            return interpreter.failOfKind(Message::APoint, arguments[i]);
    // A fourth line end is followed by an optional switch: without it, or with a value, the point
    // must lie on both lines. Where no point is found the result is nil, not a failure.
    const bool onLines = arguments.size() < 5 || !arguments[4].isNil();
    return zrdbInters(points[0], points[1], points[2], points[3], onLines, result) == ListStatus::Normal
               ? pointValue(result)
               : Value();
}

Value translate(Interpreter& interpreter, Arguments arguments)
{
    double point[3] = {}, result[3] = {};
    // Both lists free themselves on each way out. A value without a typed form gives null and is
    // refused with the wrong points below.
    const ValueList from = typedList(arguments[1]), to = typedList(arguments[2]);
    if (!takePoint(arguments[0], point) || !from || !to)
        return interpreter.fail(Message::UseOfTrans);
    for (resbuf* const system : {from.get(), to.get()})
        if (system->restype == RTLONG) {
            // Integers arrive as long, and zredTrans gets them here as short. Number and type must
            // change together, as the type says which member of the union is read.
            system->value.shortValue = static_cast<short>(system->value.longValue);
            system->restype = RTSHORT;
        }
    // A displacement is only turned and not moved with the origin.
    const bool isDisplacement = arguments.size() == 4 && !arguments[3].isNil();
    return zredTrans(point, from.get(), to.get(), isDisplacement, result) == ListStatus::Normal
               ? pointValue(result)
               : Value();
}

Value snap(Interpreter& interpreter, Arguments arguments)
{
    double point[3] = {}, place[3] = {};
    if (!takePoint(arguments[0], point) || !arguments[1].isText())
        return interpreter.fail(Message::UseOfOsnap);
    return zredOsnap(point, arguments[1].text(), place) == ListStatus::Normal ? pointValue(place) : Value();
}

// Both corners of a text, from where it starts.
Value textBox(Interpreter& interpreter, Arguments arguments)
{
    double low[3] = {}, high[3] = {};
    const ValueList groups = typedGroups(arguments[0]);
    if (!groups)
        return interpreter.failOfKind(Message::AListOfGroups, arguments[0]);
    // Each pair is an element and the rest behind it, so this is the list of the low and the high
    // corner; the empty value ends it.
    return zredTextBox(groups.get(), low, high) == ListStatus::Normal
               ? Value(pointValue(low), Value(pointValue(high), {}))
               : Value();
}

// --- Numbers and texts ---

template <int (*convert)(double, ZrString&, int, int)>
Value numberText(Interpreter& interpreter, Arguments arguments)
{
    // The conversion is a parameter of the template, so RTOS and ANGTOS share this body. Units and
    // precision that are left out go on as asInDrawing.
    ZrString text;
    if (!arguments[0].isNumber())
        return interpreter.failOfKind(Message::ANumber, arguments[0]);
    return convert(arguments[0].number(), text, whole(arguments, 1, asInDrawing),
                   whole(arguments, 2, asInDrawing)) == ListStatus::Normal
               ? Value(text)
               : Value();
}

template <int (*convert)(const wchar_t*, int, double*)>
Value textNumber(Interpreter& interpreter, Arguments arguments)
{
    // A text that can't be converted gives nil, so a program can test it; only an argument that
    // isn't a text is a failure.
    double value = 0;
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    return convert(arguments[0].text(), whole(arguments, 1, asInDrawing), &value) == ListStatus::Normal
               ? Value(value)
               : Value();
}

// The two numbers are the least and the greatest count of arguments. The functions read their
// required arguments by index without asking for the count, so the least count must not fall below
// what they read.
constexpr BuiltIn all[] = {
    {L"POLAR", 3, 3, polar},
    {L"DISTANCE", 2, 2, distance},
    {L"ANGLE", 2, 2, angle},
    {L"INTERS", 4, 5, intersection},
    {L"TRANS", 3, 4, translate},
    {L"OSNAP", 2, 2, snap},
    {L"TEXTBOX", 1, 1, textBox},
    {L"RTOS", 1, 3, numberText<zrdbRToS>},
    {L"ANGTOS", 1, 3, numberText<zrdbAngToS>},
    {L"DISTOF", 1, 2, textNumber<zrdbDisToF>},
    {L"ANGTOF", 1, 2, textNumber<zrdbAngToF>},
};
} // namespace

std::span<const BuiltIn> geometryFunctions()
{
    return all;
}
} // namespace zr::lisp
