// Commands, settings and files.
#include <algorithm>
#include <limits>

#include "application/message_names.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/script_host.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "hostui/file_requests.h"
#include "input/message_names.h"
#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/user_answer.h"
#include "scripting/application_files.h"
#include "scripting/seen_changes.h"
#include "settings/search_path.h"
#include "throat/command_state.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace zr::lisp
{
namespace
{
// A point has three numbers at most. Of a longer list each would be an answer of its own.
bool isPointTooLong(const Value& value)
{
    // (1 2 3) passes and (1 2 3 4) is too long. A list with anything but numbers in it is no point
    // and isn't judged here.
    std::size_t count = 0;
    for (const Value& each : Items(value)) {
        if (!each.isNumber())
            return false;
        ++count;
    }
    return count > 3;
}

// Null: some can't be answers.
ValueList typedAnswers(Arguments answers)
{
    // Symbols and overlong points make the whole list null, not just the one answer.
    ListBuilder given;
    for (const Value& each : answers)
        if (each.kind() == Kind::Symbol || isPointTooLong(each))
            return nullptr;
        else
            given.add(each);
    return typedItems(given.take());
}

// Splits the answers at each nil, which stands for an empty answer. "LINE", two points and nil are
// given as one group of three, and then giveNothing(true), as the nil is the last. The step is at
// least 1, because a nil in front has a count of 0 and the loop would never end.
bool give(ListProgramRun& run, Arguments answers)
{
    while (!answers.empty()) {
        const auto nil = std::ranges::find_if(answers, &Value::isNil);
        const auto count = static_cast<std::size_t>(nil - answers.begin());
        if (count > 0 ? !run.giveToCommands(typedAnswers(answers.first(count)).get())
                      : !run.giveNothing(answers.size() == 1))
            return false;
        answers = answers.subspan(std::max<std::size_t>(count, 1));
    }
    return true;
}

// Answers for the command that runs, or a new one. Without any: it is cancelled.
// Many lines may have followed since it was told.
Value failAsTold(Interpreter& interpreter, unsigned mistakesBefore)
{
    // Only the first line of what has been told since serves as the reason. If there is none, the
    // general message has to do.
    const ZrString told = mistakeSince(mistakesBefore),
                   why = told.substr(0, told.find(L'\n')).trimRight(L".");
    return why.empty() ? interpreter.fail(Message::AnswerRefused)
                       : interpreter.fail(Message::AnswerRefusedAs, why);
}

Value command(Interpreter& interpreter, Arguments arguments)
{
    // Without a running program there is no command to give answers to.
    ListProgram* const program = currentListProgram();
    ListProgramRun* const run = program ? program->running : nullptr;
    if (!run)
        return interpreter.stop();
    // True for no arguments at all as well, so an empty call and one with nothing but nil both
    // cancel.
    if (std::ranges::all_of(arguments, &Value::isNil))
        return run->cancelCommand() ? Value() : interpreter.stop();
    // All arguments are checked before the first is given. Otherwise a bad one at the end would be
    // noticed after the command had taken those before it.
    if (!typedAnswers(arguments))
        return interpreter.fail(Message::UseOfCommand);
    // Counted before anything is given, so that failAsTold looks only at mistakes from this call.
    const unsigned mistakes = mistakesMade();
    if (give(*run, arguments)) // a few calls may take minutes: it is asked behind each
        return interpreter.isStopped() ? interpreter.stop() : Value();
    // A refused command and a refused answer have messages of their own; any other failure to give
    // stops the program.
    return run->isRefused()         ? interpreter.fail(Message::OnlyOwnCommands)
           : run->isAnswerRefused() ? failAsTold(interpreter, mistakes)
                                    : interpreter.stop();
}

// A number ends the whole script, and the program with it as its exit code.
Value stop(Interpreter& interpreter, Arguments arguments)
{
    constexpr int mostCode = 255;
    // Without an argument the rest isn't looked at. With one it has to be a whole number from 0 to
    // 255, so 256, -1 and a text are all refused before anything ends.
    if (!arguments.empty() && (arguments[0].kind() != Kind::Integer || arguments[0].integer() < 0 ||
                               arguments[0].integer() > mostCode))
        return interpreter.fail(Message::UseOfExit);
    // Without a script host the number has no effect, and only the program ends.
    if (IZrScriptHost* const script = scriptHost(); script && !arguments.empty())
        script->endScript(arguments[0].integer());
    return interpreter.fail(ZrString());
}

// --- Settings ---

// They tell how far all reaches that has been drawn.
bool isExtent(const ZrString& variable)
{
    return variable.equalsNoCase(L"EXTMIN") || variable.equalsNoCase(L"EXTMAX");
}

Value getVariable(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AName, arguments[0]);
    // Changes are drawn first, since the extents would otherwise miss what hasn't been drawn yet.
    if (isExtent(arguments[0].text()))
        drawChanges();
    resbuf value{};
    // An unknown variable is no failure: the answer is an empty value.
    if (zredGetVar(arguments[0].text(), &value) != ListStatus::Normal)
        return {};
    if (ZrString(arguments[0].text()).equalsNoCase(L"CMDACTIVE")) { // whoever asks doesn't mean himself
        const ListProgram* const program = currentListProgram();
        // Once the program cancels the user's command, no bit is left and the answer is 0.
        // Otherwise only the program's own bit is taken out, and those of other activities remain.
        const bool isOver = program && program->cancelsUser; // as soon as the expression is
        value.value.shortValue &= isOver ? 0 : ~CommandActive::ListProgram;
    }
    // The string is read before it is released below, so this order has to stay.
    const Value result = valueOf(&value, interpreter);
    if (value.restype == RTSTR)
        zrutDelString(value.value.stringValue);
    return result;
}

bool isVariable(const ZrString& name)
{
    // Starts zeroed, because its type is looked at even when the call fails.
    resbuf value{};
    const bool isThere = zredGetVar(name, &value) == ListStatus::Normal;
    if (value.restype == RTSTR)
        zrutDelString(value.value.stringValue);
    return isThere;
}

// Finds the most telling message after a failed attempt, from the narrowest cause to the general
// one: no such variable, read-only, out of range, not set.
Value failToSet(Interpreter& interpreter, const ZrString& name, const Value& value)
{
    const asymb* const variable = findSysvar(name);
    // Some variables are missing from the table that findSysvar searches, so reading is tried
    // before a name is called unknown.
    if (!variable && !isVariable(name))
        return interpreter.fail(Message::NoSuchVariable, name);
    if (variable && variable->has(VariableFlag::ReadOnly))
        return interpreter.fail(Message::VariableIsFixed, name);
    constexpr int any = std::numeric_limits<int>::min();
    // The smallest int marks a variable without limits, and limits that don't leave room between
    // them don't count either.
    const bool hasRange = variable && variable->least != any && variable->least < variable->greatest;
    const bool isInRange = hasRange && value.isNumber() && value.number() >= variable->least &&
                           value.number() <= variable->greatest; // only some numbers in it count
    // With a range of 0 to 16, a refused 20 is told with the limits, but a refused 5 isn't, since
    // the limits wouldn't explain it. isVariable makes another call for a variable, but only where
    // findSysvar found nothing; then there is no range and ol_errno isn't read.
    return hasRange && !isInRange && ol_errno == VariableError::OutOfRange
               ? interpreter.fail(Message::VariableRange, name, variable->least, variable->greatest)
               : interpreter.fail(Message::VariableNotSet, name, toText(value));
}

Value setVariable(Interpreter& interpreter, Arguments arguments)
{
    // Null when the value has no form that a variable could take, which is told as wrong use.
    const ValueList value = typedList(arguments[1]);
    if (!arguments[0].isText() || !value)
        return interpreter.fail(Message::UseOfSetvar);
    // The answer is the argument itself, not what the variable holds afterwards.
    return zredSetVar(arguments[0].text(), value.get()) == ListStatus::Normal
               ? arguments[1]
               : failToSet(interpreter, arguments[0].text(), arguments[1]);
}

// The reading function is a template argument, so each one gives a plain function that fits the
// table below. What can't be read is answered with an empty value, not a failure.
template <int (*read)(const wchar_t*, ZrString&)>
Value readText(Interpreter& interpreter, Arguments arguments)
{
    ZrString value;
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    return read(arguments[0].text(), value) == ListStatus::Normal ? Value(value) : Value();
}

// On success the written text is the answer, and an empty value tells that writing didn't work.
template <int (*write)(const wchar_t*, const wchar_t*)>
Value writeText(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText() || !arguments[1].isText())
        return interpreter.fail(Message::UseOfSettings);
    return write(arguments[0].text(), arguments[1].text()) == ListStatus::Normal ? arguments[1] : Value();
}

// --- Files ---

// The second value counts when the file can't be loaded; without one the program ends.
Value load(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AName, arguments[0]);
    Value value;
    const LoadResult result = loadListFile(*currentListProgram(), arguments[0].text(), value);
    if (result == LoadResult::Loaded)
        return value;
    // The second value doesn't cover a file that failed, so that its failure isn't hidden.
    if (arguments.size() == 2 && result != LoadResult::Failed)
        return arguments[1];
    // Passed on without a message of its own.
    if (result == LoadResult::Failed)
        return Value::failure();
    const ZrString& name = arguments[0].text();
    // For a refused file the path is looked up again, so that the message can name it. If it isn't
    // found by now, the file is told as missing.
    if (ZrString path; result == LoadResult::Refused && findListFile(name, path))
        return interpreter.fail(Message::ListFileRefused, pathWithTarget(path));
    // Only a name that begins with a slash is whole: "/tools/a.lsp" gets one message and "a.lsp"
    // the other.
    const bool isWhole = name.find(L'/') == 0;
    return interpreter.fail(isWhole ? Message::NoListFile : Message::NoSupportFile, name);
}

// Where there is no dialog for it, on the command line.
Value askFile(Interpreter& interpreter, Arguments arguments)
{
    constexpr int isForSaving = 1;
    // The table demands exactly four arguments, so the first three are there.
    for (const Value& each : arguments.first(3))
        if (!each.isText())
            return interpreter.failOfKind(Message::AText, each);
    if (arguments[3].kind() != Kind::Integer)
        return interpreter.failOfKind(Message::AWholeNumber, arguments[3]);
    const ZrString &title = arguments[0].text(), &usual = arguments[1].text(), &types = arguments[2].text();
    const int flags = arguments[3].integer();
    resbuf result{};
    if (zredGetFileD(title, usual, types, flags, &result) != ListStatus::Normal)
        return {};
    // Only a string is a chosen name. Any other type leads on to the question on the command line.
    if (result.restype == RTSTR) {
        const Value file = valueOf(&result, interpreter);
        zrutDelString(result.value.stringValue);
        return file;
    }
    ZrString name;
    // The lowest flag decides: 1 or 5 ask for a file to save, 0 or 4 for one to open.
    const int purpose = flags & isForSaving ? FileRequest::ForSaving : FileRequest::ForOpening;
    const int status =
        askFileName(title, usual, types, purpose | FileRequest::OnCommandLine, title, nullptr, name);
    return status == FileRequest::Cancelled ? Value() : Value(name);
}

Value matches(Interpreter& interpreter, Arguments arguments)
{
    // Anything but two texts is wrong use, not a mismatch.
    return arguments[0].isText() && arguments[1].isText()
               ? interpreter.truth(zrutWcMatch(arguments[0].text(), arguments[1].text()) ==
                                   ListStatus::Normal)
               : interpreter.fail(Message::UseOfWcmatch);
}

// The value of an expression behind "M=".
Value runMenu(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    return userAnswer(interpreter, zredMenuCmd(arguments[0].text()), [] { return Value(); });
}

// The numbers behind each name are the fewest and the most arguments. The functions index their
// arguments without asking for the size, so the lower number has to cover each index that is read
// unconditionally. LOAD takes 1 or 2 and looks at the size before it uses the second.
constexpr int Any = BuiltIn::Any;
constexpr BuiltIn all[] = {
    {L"COMMAND", 0, Any, command},
    {L"EXIT", 0, 1, stop},
    {L"QUIT", 0, 1, stop},
    {L"GETVAR", 1, 1, getVariable},
    {L"SETVAR", 2, 2, setVariable},
    {L"GETENV", 1, 1, readText<zredGetEnv>},
    {L"SETENV", 2, 2, writeText<zredSetEnv>},
    {L"GETCFG", 1, 1, readText<zredGetCfg>},
    {L"SETCFG", 2, 2, writeText<zredSetCfg>},
    {L"FINDFILE", 1, 1, readText<zredFindFile>},
    {L"GETCNAME", 1, 1, readText<zredGetCName>},
    {L"LOAD", 1, 2, load},
    {L"GETFILED", 4, 4, askFile},
    {L"WCMATCH", 2, 2, matches},
    {L"MENUCMD", 1, 1, runMenu},
};
} // namespace

std::span<const BuiltIn> editorFunctions()
{
    // The table is constant and lasts as long as the program, so the span stays valid.
    return all;
}
} // namespace zr::lisp
