// Whole numbers stay whole while they fit into 32 bits, and become reals beyond.
#include <cmath>
#include <numeric>

#include "lisp/message_names.h"
#include "lisp/tables.h"

namespace zr::lisp
{
namespace
{
// Points at the argument itself so that the failure can show it; null means that all are numbers.
const Value* firstThatIsNoNumber(Arguments arguments)
{
    for (const Value& each : arguments)
        if (!each.isNumber())
            return &each;
    return nullptr;
}

// Takes a result worked out in 64 bits, so that leaving the 32-bit range can be seen before it
// does harm: 2147483647 + 1 arrives as 2147483648 and becomes a real.
Value whole(std::int64_t value)
{
    return value >= INT32_MIN && value <= INT32_MAX ? Value(static_cast<std::int32_t>(value))
                                                    : Value(static_cast<double>(value));
}

// One after the other; a single number meets `neutral`.
template <class Whole, class Real>
Value combine(Interpreter& interpreter, Arguments arguments, int neutral, Whole wholes, Real reals)
{
    if (const Value* const wrong = firstThatIsNoNumber(arguments))
        return interpreter.failOfKind(Message::ANumber, *wrong);
    if (arguments.empty())
        return neutral;
    // A single number is the second operand, not the first: (- 5) is worked out as 0 - 5. With
    // more, the first argument is where it starts and the neutral number plays no part.
    Value result = arguments.size() == 1 ? Value(neutral) : arguments[0];
    // Whole or real is decided anew at each step, from left to right: (/ 7 2 2.0) makes 3 of 7 and
    // 2, and then 1.5 of 3 and 2.0. Once the result is real it stays so, even if it would fit into
    // 32 bits again.
    for (const Value& each : arguments.subspan(arguments.size() == 1 ? 0 : 1))
        result = result.kind() == Kind::Integer && each.kind() == Kind::Integer
                     ? wholes(result.integer(), each.integer())
                     : Value(static_cast<double>(reals(result.number(), each.number())));
    return result;
}

Value add(Interpreter& interpreter, Arguments arguments)
{
    return combine(
        interpreter, arguments, 0, [](std::int64_t a, std::int64_t b) { return whole(a + b); }, std::plus());
}

Value subtract(Interpreter& interpreter, Arguments arguments)
{
    return combine(
        interpreter, arguments, 0, [](std::int64_t a, std::int64_t b) { return whole(a - b); }, std::minus());
}

// The product of two 32-bit numbers has at most 2^62 as its size, so 64 bits hold it before
// whole() looks at it.
Value multiply(Interpreter& interpreter, Arguments arguments)
{
    return combine(
        interpreter, arguments, 1, [](std::int64_t a, std::int64_t b) { return whole(a * b); },
        std::multiplies());
}

// The first argument is what gets divided and may be zero, unless it stands alone. Values that are
// no numbers are passed over here, because the callers report them afterwards.
bool dividesByZero(Arguments arguments)
{
    for (const Value& each : arguments.subspan(arguments.size() > 1 ? 1 : 0))
        if (each.isNumber() && each.number() == 0)
            return true;
    return false;
}

Value divide(Interpreter& interpreter, Arguments arguments)
{
    // Must come before combine(): dividing whole numbers by zero is undefined in C++, and reals
    // would give an infinity.
    if (dividesByZero(arguments))
        return interpreter.fail(Message::DividedByZero);
    // One number is given back as it is. In combine() it would be divided into 1, which makes 0 of
    // any whole number above 1.
    if (arguments.size() == 1)
        return arguments[0].isNumber() ? arguments[0]
                                       : interpreter.failOfKind(Message::ANumber, arguments[0]);
    // Whole division cuts towards zero: (/ -7 2) gives -3. The 64 bits matter here too, as
    // -2147483648 / -1 doesn't fit into 32.
    return combine(
        interpreter, arguments, 1, [](std::int64_t a, std::int64_t b) { return whole(a / b); },
        std::divides());
}

Value remainder(Interpreter& interpreter, Arguments arguments)
{
    if (dividesByZero(arguments))
        return interpreter.fail(Message::DividedByZero);
    // Both ways give the result the sign of what is divided: (REM -7 3) is -1, and with reals
    // -1.0. More arguments go on with the remainder: (REM 17 10 4) gives 7 and then 3.
    return combine(
        interpreter, arguments, 0, [](std::int64_t a, std::int64_t b) { return whole(a % b); },
        [](double a, double b) { return std::fmod(a, b); });
}

Value greatest(Interpreter& interpreter, Arguments arguments)
{
    if (const Value* const wrong = firstThatIsNoNumber(arguments))
        return interpreter.failOfKind(Message::ANumber, *wrong);
    // Gives back the argument itself, so it keeps its kind: (MAX 3 2.5) is the whole number 3.
    // Among equal ones the first is taken. There must be at least one argument, since the end of
    // an empty span can't be read; the table sees to that.
    return *std::max_element(arguments.begin(), arguments.end(),
                             [](const Value& a, const Value& b) { return a.number() < b.number(); });
}

Value least(Interpreter& interpreter, Arguments arguments)
{
    if (const Value* const wrong = firstThatIsNoNumber(arguments))
        return interpreter.failOfKind(Message::ANumber, *wrong);
    return *std::min_element(arguments.begin(), arguments.end(),
                             [](const Value& a, const Value& b) { return a.number() < b.number(); });
}

// Goes through add(), so the check for numbers and the change to reals come with it: (1+
// 2147483647) gives 2147483648.0.
template <int difference> Value stepBy(Interpreter& interpreter, Arguments arguments)
{
    const Value both[] = {arguments[0], Value(difference)};
    return add(interpreter, both);
}

Value absolute(Interpreter& interpreter, Arguments arguments)
{
    const Value& value = arguments[0];
    if (!value.isNumber())
        return interpreter.failOfKind(Message::ANumber, value);
    // Widened before the sign goes, because 2147483648, the size of the smallest whole number, has
    // no place in 32 bits.
    return value.kind() == Kind::Integer ? whole(std::abs(std::int64_t{value.integer()}))
                                         : Value(std::abs(value.number()));
}

// For functions of one real; the result is real even for whole arguments. The parameter's type
// picks the double version among the library's overloads. Infinities and NaN become failures, as
// for (SQRT -1) or (LOG 0), so they don't reach later sums.
template <double (*function)(double)> Value real(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isNumber())
        return interpreter.failOfKind(Message::ANumber, arguments[0]);
    const double result = function(arguments[0].number());
    return std::isfinite(result) ? Value(result) : interpreter.fail(Message::NoSuchNumber);
}

Value power(Interpreter& interpreter, Arguments arguments)
{
    if (const Value* const wrong = firstThatIsNoNumber(arguments))
        return interpreter.failOfKind(Message::ANumber, *wrong);
    const double result = std::pow(arguments[0].number(), arguments[1].number());
    if (!std::isfinite(result))
        return interpreter.fail(Message::NoSuchNumber);
    // (EXPT 2 10) stays whole with 1024. (EXPT 2 -1) is 0.5 and must stay real, and so does (EXPT
    // 2 31), which is one more than fits.
    const bool isWhole = arguments[0].kind() == Kind::Integer && arguments[1].kind() == Kind::Integer &&
                         arguments[1].integer() >= 0 && std::abs(result) <= INT32_MAX;
    return isWhole ? Value(static_cast<std::int32_t>(result)) : Value(result);
}

Value arcTangent(Interpreter& interpreter, Arguments arguments)
{
    if (const Value* const wrong = firstThatIsNoNumber(arguments))
        return interpreter.failOfKind(Message::ANumber, *wrong);
    // With two arguments the signs of both choose the quadrant: (ATAN 1 -1) is about 2.356, while
    // (ATAN -1) is about -0.785.
    return arguments.size() == 1 ? std::atan(arguments[0].number())
                                 : std::atan2(arguments[0].number(), arguments[1].number());
}

Value fix(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isNumber())
        return interpreter.failOfKind(Message::ANumber, arguments[0]);
    const double result = std::trunc(arguments[0].number());
    // Turning a double that is out of range into a whole number is undefined in C++, so large ones
    // stay reals and only lose their fraction: (FIX 3e9) gives 3000000000.0, (FIX -2.7) gives -2.
    return std::abs(result) <= INT32_MAX ? Value(static_cast<std::int32_t>(result)) : Value(result);
}

// `start` also gathers the result, so it must be a value that leaves the first argument unchanged;
// it is the answer when there are no arguments. Reals are refused even if they have no fraction.
template <class Operation>
Value bits(Interpreter& interpreter, Arguments arguments, std::int32_t start, Operation operation)
{
    for (const Value& each : arguments) {
        if (each.kind() != Kind::Integer)
            return interpreter.failOfKind(Message::AWholeNumber, each);
        start = operation(start, each.integer());
    }
    return start;
}

Value bitsInAll(Interpreter& interpreter, Arguments arguments)
{
    // -1 has all bits set: (LOGAND 12 10) goes from -1 to 12 and then to 8.
    return bits(interpreter, arguments, -1, std::bit_and());
}

Value bitsInAny(Interpreter& interpreter, Arguments arguments)
{
    return bits(interpreter, arguments, 0, std::bit_or());
}

Value greatestDivisor(Interpreter& interpreter, Arguments arguments)
{
    // The divisor of 0 and a number is that number without its sign, so 0 is a neutral start: 12
    // and 18 give 12, then 6.
    return bits(interpreter, arguments, 0,
                [](std::int64_t a, std::int64_t b) { return static_cast<std::int32_t>(std::gcd(a, b)); });
}

Value shift(Interpreter& interpreter, Arguments arguments)
{
    const Value &value = arguments[0], &places = arguments[1];
    if (value.kind() != Kind::Integer || places.kind() != Kind::Integer)
        return interpreter.failOfKind(Message::AWholeNumber, value.kind() == Kind::Integer ? places : value);
    const std::int32_t count = places.integer();
    // Without a sign, a shift to the right fills up with zeros: (LSH -1 -28) gives 15, not -1.
    const auto pattern = static_cast<std::uint32_t>(value.integer());
    // Shifting 32 bits by 32 or more is undefined in C++, and all bits would be gone anyway. This
    // also keeps -count below within range.
    if (count <= -32 || count >= 32)
        return 0;
    return static_cast<std::int32_t>(count < 0 ? pattern >> -count : pattern << count);
}

Value complement(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].kind() == Kind::Integer ? Value(~arguments[0].integer())
                                                : interpreter.failOfKind(Message::AWholeNumber, arguments[0]);
}

// Each with the next: numbers, or texts.
template <class Holds> Value compare(Interpreter& interpreter, Arguments arguments, Holds holds)
{
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const Value &a = arguments[i - 1], &b = arguments[i];
        int order = 0;
        // Becomes -1, 0 or 1; the last comparison gives the 0 or 1.
        if (a.isNumber() && b.isNumber())
            order = a.number() < b.number() ? -1 : a.number() > b.number();
        else if (a.isText() && b.isText())
            order = a.text().compare(b.text());
        else
            return interpreter.failOfKind(a.isText() ? Message::AText : Message::ANumber,
                                          a.isNumber() || a.isText() ? b : a);
        // The first pair that doesn't hold ends it, so later arguments aren't even checked for
        // their kind: (< 3 2 "x") is nil and no failure. A single argument has no pair and gives
        // T.
        if (!holds(order))
            return {};
    }
    return interpreter.truth(true);
}

Value areLess(Interpreter& interpreter, Arguments arguments)
{
    return compare(interpreter, arguments, [](int order) { return order < 0; });
}
Value areAtMost(Interpreter& interpreter, Arguments arguments)
{
    return compare(interpreter, arguments, [](int order) { return order <= 0; });
}
Value areGreater(Interpreter& interpreter, Arguments arguments)
{
    return compare(interpreter, arguments, [](int order) { return order > 0; });
}
Value areAtLeast(Interpreter& interpreter, Arguments arguments)
{
    return compare(interpreter, arguments, [](int order) { return order >= 0; });
}

// Of anything
Value areSame(Interpreter& interpreter, Arguments arguments)
{
    for (std::size_t i = 1; i < arguments.size(); ++i)
        if (!arguments[i - 1].isSame(arguments[i]))
            return {};
    return interpreter.truth(true);
}

// The opposite of areSame(), not a test that all differ: (/= 1 1 2) gives T, because 1 and 2 are
// not the same.
Value areDifferent(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(areSame(interpreter, arguments).isNil());
}

Value isZero(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].isNumber() ? interpreter.truth(arguments[0].number() == 0)
                                   : interpreter.failOfKind(Message::ANumber, arguments[0]);
}

Value isNegative(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].isNumber() ? interpreter.truth(arguments[0].number() < 0)
                                   : interpreter.failOfKind(Message::ANumber, arguments[0]);
}

// For FLOAT: the change to a real happens in number() before this is called, and real() only needs
// some function to call.
double identity(double value)
{
    return value;
}

constexpr int Any = BuiltIn::Any;
constexpr BuiltIn all[] = {
    {L"+", 0, Any, add},
    {L"-", 1, Any, subtract},
    {L"*", 0, Any, multiply},
    {L"/", 1, Any, divide},
    {L"1+", 1, 1, stepBy<1>},
    {L"1-", 1, 1, stepBy<-1>},
    {L"REM", 1, Any, remainder},
    {L"MAX", 1, Any, greatest},
    {L"MIN", 1, Any, least},
    {L"ABS", 1, 1, absolute},
    {L"SQRT", 1, 1, real<std::sqrt>},
    {L"EXP", 1, 1, real<std::exp>},
    {L"LOG", 1, 1, real<std::log>},
    {L"SIN", 1, 1, real<std::sin>},
    {L"COS", 1, 1, real<std::cos>},
    {L"FLOAT", 1, 1, real<identity>},
    {L"ATAN", 1, 2, arcTangent},
    {L"EXPT", 2, 2, power},
    {L"FIX", 1, 1, fix},
    {L"GCD", 1, Any, greatestDivisor},
    {L"LOGAND", 0, Any, bitsInAll},
    {L"LOGIOR", 0, Any, bitsInAny},
    {L"LSH", 2, 2, shift},
    {L"~", 1, 1, complement},
    {L"=", 1, Any, areSame},
    {L"/=", 1, Any, areDifferent},
    {L"<", 1, Any, areLess},
    {L"<=", 1, Any, areAtMost},
    {L">", 1, Any, areGreater},
    {L">=", 1, Any, areAtLeast},
    {L"ZEROP", 1, 1, isZero},
    {L"MINUSP", 1, 1, isNegative},
};
} // namespace

std::span<const BuiltIn> numberFunctions()
{
    return all;
}
} // namespace zr::lisp
