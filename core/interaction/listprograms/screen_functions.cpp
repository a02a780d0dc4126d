// What programs show beside the drawing, and how they follow the pointer.
#include "base/ZrScopeGuard.h"
#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/optional_arguments.h"
#include "listprograms/private/user_answer.h"
#include "scripting/object_lists.h"
#include "scripting/program_drawing.h"

namespace zr::lisp
{
namespace
{
// Three or four lists of four numbers each.
bool takeMatrix(const Value& value, double (*matrix)[4])
{
    // Counts the rows that are complete. A fifth number in a row, or a fifth row with numbers,
    // fails the test below before anything is written outside the array.
    int row = 0;
    for (const Value& numbers : Items(value)) {
        int column = 0;
        for (const Value& each : Items(numbers))
            if (row < 4 && column < 4 && each.isNumber())
                matrix[row][column++] = each.number();
            else
                return false;
        // A row of three numbers ends with column at 3 and is refused. Cells filled until then
        // keep their new values, so callers may use the matrix only after true.
        if (column != 4)
            return false;
        ++row;
    }
    // With three rows the fourth stays as the caller had it; two are too few.
    return row >= 3;
}

// Gives a plain call the signature that the table needs. The call is a template argument, so each
// one gets a function of its own. Its result is dropped, and the program gets nil.
template <int (*show)()> Value showScreen(Interpreter&, Arguments)
{
    show();
    return {};
}

// Everything, or one object in one of four ways.
Value redraw(Interpreter& interpreter, Arguments arguments)
{
    // Null has two meanings here: nothing was given, or something that isn't an object. The next
    // test tells them apart, and only the second is an error.
    const zds_name* const object = arguments.empty() ? nullptr : nameOf(arguments[0], RTENAME);
    if (!object && isSet(arguments, 0))
        return interpreter.failOfKind(Message::AnObject, arguments[0]);
    zredRedraw(object, whole(arguments, 1, 1));
    return {};
}

// The fourth argument counts by its presence: whatever isn't nil turns it on, even 0. A real
// number as colour loses its fraction, so 1.9 is passed as 1.
Value drawLine(Interpreter& interpreter, Arguments arguments)
{
    double from[3] = {}, to[3] = {};
    if (!takePoint(arguments[0], from) || !takePoint(arguments[1], to) || !arguments[2].isNumber())
        return interpreter.fail(Message::UseOfGrdraw);
    zredGrDraw(from, to, static_cast<int>(arguments[2].number()), isSet(arguments, 3));
    return {};
}

// Colours and pairs of points, in one list.
Value drawLines(Interpreter& interpreter, Arguments arguments)
{
    double matrix[4][4] = {};
    const ValueList lines = typedItems(arguments[0]);
    for (resbuf* each = lines.get(); each; each = each->next)
        if (each->restype == RTLONG) {
            // Whole numbers in the list may be long, and are handed on as short ones. The long
            // value is read before the type changes; only its low 16 bits remain, so 65537 becomes
            // 1.
            each->value.shortValue = static_cast<short>(each->value.longValue);
            each->restype = RTSHORT;
        }
    const bool hasMatrix = isSet(arguments, 1);
    // The order matters: a list that couldn't be made is refused before it is passed on, and the
    // matrix is read only if there is one. All three failures end in the same message.
    if (!lines || (hasMatrix && !takeMatrix(arguments[1], matrix)) ||
        zredGrVecs(lines.get(), hasMatrix ? matrix : nullptr) != ListStatus::Normal)
        return interpreter.fail(Message::UseOfGrvecs);
    return {};
}

// Without values everything is as before.
Value writeBeside(Interpreter& interpreter, Arguments arguments)
{
    constexpr int restores = -3;
    if (isSet(arguments, 1) && !arguments[1].isText())
        return interpreter.failOfKind(Message::AText, arguments[1]);
    // A box that is left out, nil or not a number stands for restoring.
    const int box = whole(arguments, 0, restores);
    const wchar_t* const text = isSet(arguments, 1) ? arguments[1].text().c_str() : nullptr;
    // The program gets its own text back if it was shown. Nil can mean a failure, but also success
    // without a text.
    return zredGrText(box, text, whole(arguments, 2, 0)) == ListStatus::Normal && text ? arguments[1]
                                                                                       : Value();
}

// (code value), as the user does something. Escape ends the program, in silence if that wants it.
Value readDevice(Interpreter& interpreter, Arguments arguments)
{
    // Used in both directions: the third argument goes in, and the code of what happened comes
    // out.
    int code = whole(arguments, 2, 0);
    resbuf value{};
    const int wants = whole(arguments, 1, 0) | (isSet(arguments, 0) ? ReadEvents::Movements : 0);
    // Quiet is added for this call whatever the program asked for, while `wants` keeps its own
    // bits. These decide below whether an end without input fails with an empty text or stops the
    // program.
    const int status = zredGrRead(wants | ReadEvents::Quiet, &code, &value);
    if (status == ListStatus::Rejected)
        return interpreter.fail(Message::NobodyToAsk);
    if (status != ListStatus::Normal)
        return wants & ReadEvents::Quiet ? interpreter.fail(ZrString()) : interpreter.stop();
    // The inner pair ends in nil, which makes a proper list: code 2 with value 65 gives (2 65),
    // not the pair (2 . 65).
    return Value(Value(code), Value(valueOf(&value, interpreter), {}));
}

Value viewports(Interpreter& interpreter, Arguments)
{
    resbuf* list = nullptr;
    zredVports(&list);
    // Takes over the list, so that it is freed on return, after valueOf has read it.
    const ValueList kept(list);
    const Value found = valueOf(list, interpreter);
    return found.first().isPair() ? found : Value(found, {}); // also a single one is a list in the list
}

// Strings all arguments together into one list for the request: first the code, as a short number,
// or -1 if it isn't a number, then the items made from the others.
Value tablet(Interpreter& interpreter, Arguments arguments)
{
    ValueListBuilder list;
    list.add(RTSHORT).shortValue = static_cast<short>(whole(arguments, 0, -1));
    // With release() the items pass to the builder, so that they have one owner and are freed
    // once, with `given`.
    for (const Value& each : arguments.subspan(1))
        list.add(typedList(each).release());
    resbuf* calibration = nullptr;
    const ValueList given = list.take();
    if (zredTablet(given.get(), &calibration) != ListStatus::Normal)
        return {};
    const ValueList kept(calibration);
    return valueOf(calibration, interpreter);
}

// Answers with the program's own list if the view was set, and with nil if the request was
// refused.
Value setView(Interpreter& interpreter, Arguments arguments)
{
    const ValueList view = typedGroups(arguments[0]);
    if (!view)
        return interpreter.failOfKind(Message::AListOfGroups, arguments[0]);
    return zredSetView(view.get(), whole(arguments, 1, 0)) == ListStatus::Normal ? arguments[0] : Value();
}

// --- Dragging ---

// The function that says where the objects are; one drag runs at a time.
struct Sampling {
    Interpreter& interpreter;
    // Refers to an argument of drag, and so may be used only while drag runs.
    const Value& function;
    // Tells a failure of the function from a cancelling user, as both end the drag with Cancelled.
    bool hasFailed = false;
};
// The callback gets only a point and a matrix, so this is how it reaches the interpreter and the
// function. It must be set before zredDragGen is called.
Sampling* sampling = nullptr;

// Calls the program's function with the pointer's place and turns its answer into a status: nil
// gives None and leaves the matrix alone, a matrix gives Normal, and a failure or anything else
// ends the drag.
int sample(const double* point, double (*matrix)[4])
{
    const Value place = pointValue(point);
    const std::shared_ptr<ListProgram> program = sharedListProgram(); // the function may close its drawing
    ListProgramRun* const run = std::exchange(program->running, nullptr); // no commands below a drag
    const Interpreter::HoldFailures untilItEnds(sampling->interpreter);
    const Value moved = sampling->interpreter.call(sampling->function, {&place, 1});
    // Put back before the answer is looked at, so that all the returns below leave the run as it
    // was.
    program->running = run;
    if (moved.isNil())
        return ListStatus::None;
    if (!moved.isFailure() && takeMatrix(moved, matrix))
        return ListStatus::Normal;
    // A failure of the function itself is passed on as it is; only a wrong kind of answer needs a
    // message here.
    if (!moved.isFailure())
        sampling->interpreter.failOfKind(Message::AMatrix, moved);
    sampling->hasFailed = true;
    return ListStatus::Cancelled;
}

// The function gets the pointer's place, and gives back a matrix that leads there from where the objects lie,
// or nil while they stay.
Value drag(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const set = nameOf(arguments[0], RTPICKS);
    if (!set)
        return interpreter.failOfKind(Message::ASelectionSet, arguments[0]);
    if (isSet(arguments, 3) && !arguments[3].isText())
        return interpreter.failOfKind(Message::AText, arguments[3]);
    Sampling own{interpreter, arguments[2]};
    // The exchange happens at once, as the guard is made; the old pointer returns whichever way
    // drag ends. Without that, `sampling` would point to a local variable that is gone.
    const ZrScopeGuard scope([before = std::exchange(sampling, &own)] { sampling = before; });
    double point[3] = {};
    const int status = zredDragGen(set, isSet(arguments, 3) ? arguments[3].text().c_str() : nullptr,
                                   whole(arguments, 1, 0), sample, point);
    // The failure has to be looked at first: by its status alone, userAnswer would take it for a
    // cancelled request and stop the program.
    return own.hasFailed ? Value::failure()
                         : userAnswer(interpreter, status, [&] { return pointValue(point); });
}

// The numbers are the fewest and the most arguments. The functions rely on them: drawLine reads
// three arguments without asking for the count, and tablet skips the first. Change a row only
// together with its function.
constexpr BuiltIn all[] = {
    {L"GRAPHSCR", 0, 0, showScreen<zredGraphScr>},
    {L"TEXTSCR", 0, 0, showScreen<zredTextScr>},
    {L"TEXTPAGE", 0, 0, showScreen<zredTextPage>},
    {L"REDRAW", 0, 2, redraw},
    {L"GRDRAW", 3, 4, drawLine},
    {L"GRVECS", 1, 2, drawLines},
    {L"GRTEXT", 0, 3, writeBeside},
    {L"GRREAD", 0, 3, readDevice},
    {L"VPORTS", 0, 0, viewports},
    {L"SETVIEW", 1, 2, setView},
    {L"TABLET", 1, 5, tablet},
    {L"DRAGGEN", 3, 4, drag},
};
} // namespace

std::span<const BuiltIn> screenFunctions()
{
    return all;
}
} // namespace zr::lisp
