/*
 * Joins, cuts and measures texts for list programs and turns them into numbers, character codes
 * and other values and back. Each function checks the kinds of its arguments itself and answers an
 * unsuitable one with a failure that it gets from the interpreter. The table at the end binds the
 * functions to their names with the fewest and most arguments. They index their arguments without
 * asking for the count, except for optional ones, so the table and the code must agree.
 */
#include <cmath>
#include <cwchar>

#include "lisp/message_names.h"
#include "lisp/tables.h"

namespace zr::lisp
{
namespace
{
Value strcat(Interpreter& interpreter, Arguments arguments)
{
    ZrString text;
    for (const Value& each : arguments) {
        if (!each.isText())
            return interpreter.failOfKind(Message::AText, each);
        text += each.text();
    }
    return text;
}

Value strlen(Interpreter& interpreter, Arguments arguments)
{
    // The sum over all texts: "ab" and "cde" give 5, no arguments give 0.
    std::size_t length = 0;
    for (const Value& each : arguments) {
        if (!each.isText())
            return interpreter.failOfKind(Message::AText, each);
        length += each.text().size();
    }
    return static_cast<std::int32_t>(length);
}

// From 1 on.
Value substr(Interpreter& interpreter, Arguments arguments)
{
    // A length of nil counts as one that was left out.
    const bool hasLength = arguments.size() == 3 && !arguments[2].isNil();
    // The kind is asked for before integer(), which reads the content without a check.
    if (!arguments[0].isText() || arguments[1].kind() != Kind::Integer || arguments[1].integer() < 1 ||
        (hasLength && (arguments[2].kind() != Kind::Integer || arguments[2].integer() < 0)))
        return interpreter.fail(Message::UseOfSubstr);
    // "abcde" from 2 on with length 3 starts at index 1 and gives "bcd"; without a length it goes
    // to the end, "bcde".
    return arguments[0].text().substr(static_cast<std::size_t>(arguments[1].integer()) - 1,
                                      hasLength ? static_cast<std::size_t>(arguments[2].integer())
                                                : ZrString::npos);
}

// With a second value that isn't nil in small letters.
Value strcase(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    // A copy, because other values may share the text in the argument.
    ZrString text = arguments[0].text();
    return arguments.size() == 2 && !arguments[1].isNil() ? text.makeLower() : text.makeUpper();
}

Value ascii(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].isText() ? Value(static_cast<std::int32_t>(arguments[0].text().front()))
                                 : interpreter.failOfKind(Message::AText, arguments[0]);
}

Value chr(Interpreter& interpreter, Arguments arguments)
{
    constexpr std::int32_t lastCharacter = 0x10FFFF;
    // Code 0 is refused as well as negative ones.
    if (arguments[0].kind() != Kind::Integer || arguments[0].integer() < 1 ||
        arguments[0].integer() > lastCharacter)
        return interpreter.failOfKind(Message::ACharacterCode, arguments[0]);
    return ZrString(1, static_cast<wchar_t>(arguments[0].integer()));
}

Value itoa(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].kind() == Kind::Integer ? Value(toText(arguments[0]))
                                                : interpreter.failOfKind(Message::AWholeNumber, arguments[0]);
}

// As much of the text as is a number.
Value atof(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    const double value = std::wcstod(arguments[0].text(), nullptr);
    // "12.5mm" gives 12.5 and a text without a number 0.0. What becomes infinite, such as "1e999",
    // or is no number also ends as 0.0.
    return std::isfinite(value) ? value : 0.0;
}

Value atoi(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    const long value = std::wcstol(arguments[0].text(), nullptr, 10);
    // Matters where long is wider than 32 bits: "3000000000" gives 2147483647 instead of a number
    // that wrapped round.
    return static_cast<std::int32_t>(std::clamp<long>(value, INT32_MIN, INT32_MAX));
}

// The first value in the text.
Value read(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    ListBuilder forms;
    if (interpreter.read(arguments[0].text(), forms).state != Reading::State::Done)
        return interpreter.fail(Message::TextNotRead);
    // Further values in the text are dropped. If there was none at all, the list is nil, and so is
    // its first item.
    return forms.take().first();
}

constexpr int Any = BuiltIn::Any;
constexpr BuiltIn all[] = {
    {L"STRCAT", 0, Any, strcat}, {L"STRLEN", 0, Any, strlen}, {L"SUBSTR", 2, 3, substr},
    {L"STRCASE", 1, 2, strcase}, {L"ASCII", 1, 1, ascii},     {L"CHR", 1, 1, chr},
    {L"ITOA", 1, 1, itoa},       {L"ATOI", 1, 1, atoi},       {L"ATOF", 1, 1, atof},
    {L"READ", 1, 1, read},
};
} // namespace

std::span<const BuiltIn> textFunctions()
{
    return all;
}
} // namespace zr::lisp
