// What programs ask the user.
#include "application/alerts.h"
#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/user_answer.h"
#include "scripting/entity_picks.h"
#include "scripting/seen_changes.h"

namespace zr::lisp
{
namespace
{
// Optional arguments come in any order: a point to begin at, and the prompt.
struct Request {
    double point[3] = {};
    // Null means that no point was given, which is not the same as a point at zero. It points into
    // this very object, so a copy of a Request would still refer to the first one.
    const double* base = nullptr;
    const wchar_t* prompt = nullptr;
    bool isRight = true;

    explicit Request(Arguments arguments)
    {
        // Texts and points are told apart by their kind, so (getpoint "From: " '(1 2)) and the
        // other order give the same request. Of two texts the later one counts. Nil is passed
        // over, and anything else clears isRight.
        for (const Value& each : arguments)
            if (each.isText())
                prompt = each.text();
            else if (takePoint(each, point))
                base = point;
            else
                isRight &= each.isNil();
    }
};

// GETPOINT and GETCORNER differ only in the function that asks. The status goes to userAnswer
// together with a function that makes the value from what was picked.
template <class Ask> Value askPoint(Interpreter& interpreter, Arguments arguments, Ask ask)
{
    const Request request(arguments);
    if (!request.isRight)
        return interpreter.fail(Message::OnlyPointAndPrompt);
    double point[3] = {};
    const int status = ask(request, point);
    return userAnswer(interpreter, status, [&] { return pointValue(point); });
}

Value getPoint(Interpreter& interpreter, Arguments arguments)
{
    return askPoint(interpreter, arguments, [](const Request& request, double* point) {
        return zredGetPoint(request.base, request.prompt, point);
    });
}

Value getCorner(Interpreter& interpreter, Arguments arguments)
{
    return askPoint(interpreter, arguments, [](const Request& request, double* point) {
        return zredGetCorner(request.base, request.prompt, point);
    });
}

// The asking function is a parameter of the template, so distance and both kinds of angle share
// the check of the arguments and the way back to the program.
template <int (*ask)(const double*, const wchar_t*, double*)>
Value getMeasure(Interpreter& interpreter, Arguments arguments)
{
    const Request request(arguments);
    if (!request.isRight)
        return interpreter.fail(Message::OnlyPointAndPrompt);
    double value = 0;
    const int status = ask(request.base, request.prompt, &value);
    return userAnswer(interpreter, status, [&] { return Value(value); });
}

Value getReal(Interpreter& interpreter, Arguments arguments)
{
    double value = 0;
    // The prompt points at the text of the argument and not into the temporary Request.
    const int status = zredGetReal(Request(arguments).prompt, &value);
    return userAnswer(interpreter, status, [&] { return Value(value); });
}

Value getInt(Interpreter& interpreter, Arguments arguments)
{
    int value = 0;
    const int status = zredGetInt(Request(arguments).prompt, value);
    return userAnswer(interpreter, status, [&] { return Value(value); });
}

// A first value that isn't nil: the text may hold blanks.
Value getString(Interpreter& interpreter, Arguments arguments)
{
    // In (getstring T "Name: ") the first value is a switch, and subspan(1) leaves the prompt. In
    // (getstring "Name: ") it is the prompt itself, and subspan(0) leaves everything. The empty
    // list has to be tested before the first element is read.
    const bool takesBlanks = !arguments.empty() && !arguments[0].isText() && !arguments[0].isNil();
    ZrString text;
    const int status = zredGetString(takesBlanks, Request(arguments.subspan(takesBlanks)).prompt, text);
    // Enter alone is an answer here, the empty text, so its status is turned into the normal one
    // before userAnswer sees it.
    return userAnswer(interpreter, status == ListStatus::None ? ListStatus::Normal : status,
                      [&] { return Value(text); });
}

Value getKeyword(Interpreter& interpreter, Arguments arguments)
{
    ZrString keyword;
    const int status = zredGetKword(Request(arguments).prompt, keyword);
    return userAnswer(interpreter, status, [&] { return Value(keyword); });
}

Value initGet(Interpreter& interpreter, Arguments arguments)
{
    // Without arguments zero and null go to the core, so no rule and no keyword is set. An
    // argument of the wrong kind returns before that call, and what was set earlier stays.
    int rules = 0;
    const wchar_t* keywords = nullptr;
    for (const Value& each : arguments)
        if (each.kind() == Kind::Integer)
            rules = each.integer();
        else if (each.isText())
            keywords = each.text();
        else
            return interpreter.failOfKind(Message::ARuleOrKeywords, each);
    zredInitGet(rules, keywords);
    return {};
}

// (object point)
Value pickObject(Interpreter& interpreter, Arguments arguments)
{
    zds_name name{};
    double point[3] = {};
    const int status = zredEntSel(Request(arguments).prompt, &name, point);
    return userAnswer(interpreter, status,
                      [&] { return Value(valueOf(name, RTENAME), Value(pointValue(point), {})); });
}

// (object point), and inside of blocks also how these lie, and their references.
Value partOf(const zds_name& name, const double* point, const Value& place, const resbuf* containers)
{
    // An object that lies directly in the drawing gives two elements, and the place is dropped.
    // One inside two nested blocks gives four: object, point, place, and a list of the two
    // references in the order of the chain.
    ListBuilder parts, references;
    parts.add(valueOf(name, RTENAME));
    parts.add(pointValue(point));
    for (const resbuf* each = containers; each; each = each->next)
        references.add(valueOf(each->value.nameValue, RTENAME));
    if (containers) {
        parts.add(place);
        parts.add(references.take());
    }
    return parts.take();
}

Value pickPart(Interpreter& interpreter, Arguments arguments)
{
    zds_name name{};
    double point[3] = {}, rows[4][3] = {};
    resbuf* containers = nullptr;
    const int status = zredNEntSel(Request(arguments).prompt, &name, point, rows, &containers);
    // The chain belongs to this method from here on and is freed at its end. The function below
    // still reads it through the plain pointer, which is good because userAnswer is called before
    // that.
    const ValueList kept(containers);
    return userAnswer(interpreter, status, [&] {
        ListBuilder place;
        // Four rows of three numbers, each given as a point; NENTSELP gives four by four instead.
        for (const double* const row : rows)
            place.add(pointValue(row));
        return partOf(name, point, place.take(), containers);
    });
}

// With a point nobody is asked. The place is a matrix of four rows and columns.
Value pickPartAt(Interpreter& interpreter, Arguments arguments)
{
    const Request request(arguments);
    if (!request.isRight)
        return interpreter.fail(Message::OnlyPointAndPrompt);
    zds_name name{};
    double point[3] = {}, matrix[4][4] = {};
    // The point goes in and comes out by the same array: the one from the program is put there
    // first, and request.base tells the core whether it counts. Without one the array holds zeros.
    std::copy_n(request.point, 3, point);
    resbuf* containers = nullptr;
    const int status =
        zredNEntSelP(request.prompt, &name, point, request.base != nullptr, matrix, &containers);
    const ValueList kept(containers);
    return userAnswer(interpreter, status, [&] {
        ListBuilder place;
        // Each row becomes a list of its own, so the place is a list of four lists with four
        // numbers.
        for (const auto& row : matrix) {
            ListBuilder numbers;
            for (const double each : row)
                numbers.add(each);
            place.add(numbers.take());
        }
        return partOf(name, point, place.take(), containers);
    });
}

Value promptUser(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    zredPrompt(arguments[0].text());
    return {};
}

Value alertUser(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    // The drawing is brought up to date first, so that the user reads the message beside what the
    // program has already done.
    showChanges();
    inform(arguments[0].text());
    return {};
}

// Where the least count is 0 a function may get no arguments and has to cope with that, as Request
// does by its loop. PROMPT and ALERT read the first argument at once and rely on their 1.
constexpr BuiltIn all[] = {
    {L"INITGET", 0, 2, initGet},
    {L"GETPOINT", 0, 2, getPoint},
    {L"GETCORNER", 1, 2, getCorner},
    {L"GETDIST", 0, 2, getMeasure<zredGetDist>},
    {L"GETANGLE", 0, 2, getMeasure<zredGetAngle>},
    {L"GETORIENT", 0, 2, getMeasure<zredGetOrient>},
    {L"GETREAL", 0, 1, getReal},
    {L"GETINT", 0, 1, getInt},
    {L"GETSTRING", 0, 2, getString},
    {L"GETKWORD", 0, 1, getKeyword},
    {L"ENTSEL", 0, 1, pickObject},
    {L"NENTSEL", 0, 1, pickPart},
    {L"NENTSELP", 0, 2, pickPartAt},
    {L"PROMPT", 1, 1, promptUser},
    {L"ALERT", 1, 1, alertUser},
};
} // namespace

std::span<const BuiltIn> inputFunctions()
{
    return all;
}
} // namespace zr::lisp
