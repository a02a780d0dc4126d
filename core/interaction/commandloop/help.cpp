/*
 * Finds out what the user needs help with and either opens the help or explains on the command
 * line. helpCmd takes the topic from the running command or the typed text and passes it to
 * doHelpForCommand, which turns it into the name of a help topic. explain and hintForAnswer work
 * without the help window: they describe a command or variable, and the kind of answer the current
 * prompt expects. That kind comes from the document's CZrPointerInput, and explanationOf turns it
 * into messages.
 */
#include "commandloop/help.h"

#include <ranges>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "commandline/command_line.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandloop/message_names.h"
#include "coordinates/diesel.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "dynamicinput/CZrPointerInput.h"
#include "dynamicinput/prompt_parts.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "input/short_questions.h"
#include "input/text_editing.h"
#include "registry/command_flags.h"
#include "registry/command_search.h"
#include "registry/ZrEdCommand.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/typed_directions.h"
#include "scripting/external_help.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandStack.h"
#include "throat/lisp_requests.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

// A command that runs, else what the user has begun to type.
ZrString topicOfTheMoment(const CCmdThroat& throat)
{
    DocumentCommands& commands = *documentCommands();
    if (isSomethingAsked()) {
        const CommandStackItem* running = GetCurrentCommand();
        const bool isHelp = running && ZrString(running->globalName()) == L"HELP";
        // While HELP itself runs, the topic is the command around it: at a depth of 2 that is item
        // 1. At a depth of 1 there is none, and the search goes on below.
        const int outer = activity().commandDepth - 1;
        if (isHelp && outer > 0)
            return GetCommandStack()->item(outer)->globalName();
        if (running && !isHelp)
            return running->globalName();
    }
    // This changes state as well as reading it: the mark is turned off as the topic is taken, so a
    // second call goes on to the typed text.
    if (commands.multiple == MultipleCommand::Repeats) {
        commands.multiple = MultipleCommand::Off;
        return L"multiple";
    }
    const ZrApCommandLineEditor* editor = commandLineOf(throat);
    const ZrApPromptAndInput* line = editor ? editor->promptAndInput() : nullptr;
    return line ? line->inputBuffer()->text() : ZrString();
}

// Drops all leading marks and then a single star, so that "'_.LINE" and "*LINE" both give "LINE".
// A name of nothing but marks becomes empty.
ZrString withoutMarks(const ZrString& name)
{
    const auto start = name.find_first_not_of(L"._-'");
    const ZrString bare = start == ZrString::npos ? ZrString() : name.substr(start);
    return bare.starts_with(L"*") ? bare.substr(1) : bare;
}

// A message number of 0 means that there is nothing to say, and callers test for it.
struct Explanation {
    unsigned whole = 0, hint = 0; // messages
};

// Several kinds of value share a message, so a factor is explained as a length. Kinds that aren't
// listed give 0 for both messages.
Explanation explanationOf(ZrDynInput::DiValueType expected)
{
    using namespace ZrDynInput;
    switch (expected) {
    case PointValue: return {Message::ExpectsPoint, Message::HintPoint};
    case DistanceValue:
    case FactorValue: return {Message::ExpectsLength, Message::HintLength};
    case AngleValue:
    case OrientationValue: return {Message::ExpectsAngle, Message::HintAngle};
    case IntegerValue:
    case LongIntegerValue:
    case RealValue: return {Message::ExpectsNumber, Message::HintNumber};
    case SelectionValue: return {Message::ExpectsObjects, Message::HintObjects};
    case TextValue: return {Message::ExpectsText, Message::HintText};
    default: return {};
    }
}

// Says up to three things, each only if there is something to tell: the expected kind of value,
// the options joined by commas, and the default.
void explainPrompt()
{
    const PromptParts parts = partsOf(currentPrompt());
    if (const unsigned text = explanationOf(GetDocGlobals()->part<CZrPointerInput>().expected()).whole)
        say(text);
    ZrString options;
    for (const ZrString& each : parts.options)
        options += (options.empty() ? L"" : L", ") + each;
    if (!options.empty())
        say(Message::PromptOptions, options);
    if (!parts.defaultValue.empty())
        say(Message::PromptDefault, parts.defaultValue);
}

} // namespace

// A prompt without a command in progress is explained on the command line. In the other cases the
// help context is set first, and then the topic is looked up.
void helpCmd()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat || !GetRegenGlobals())
        return;
    if (!GetDocGlobals()->commandInProgress() && isSomethingAsked())
        return explainPrompt(); // nobody has written what the program does
    ZrApAppImp::theApp()->setHelpContext(zredMenuInputProvided() ? L"Menu" : L"CmdLine", L"");
    doHelpForCommand(topicOfTheMoment(*throat));
}

void doHelpForCommand(const wchar_t* name)
{
    FindCommandParams params(name, false);
    params.options |= CommandSearchOption::Aliases | CommandSearchOption::DemandLoad;
    const ZrEdCommand* command = findCommand(params);
    // The global name replaces what was typed, so an alias leads to the topic of its command. A
    // name that no command has is kept as it is.
    ZrString topic = withoutMarks(command ? ZrString(command->globalName()) : ZrString(name));
    // Commands defined in Lisp lose their first two characters, so that "C:FOO" becomes "FOO".
    // Shorter names than three characters stay whole, since nothing would be left of them.
    const bool isLisp = command && command->commandFlags() & CommandFlag::LispDefined;
    if (isLisp && topic.size() >= 3)
        topic = topic.substr(2);
    const bool isBuiltIn = command && command->commandFlags() & CommandFlag::CoreTable;
    // Help about help itself shows the contents, for which the topic has to be empty.
    if (isBuiltIn && (topic == L"HELP" || topic == L"?"))
        topic.clear();
    // Where a command has the name of a variable, the variable has the plain topic.
    const bool isAlsoVariable = !topic.empty() && !Command::isSetvarCommand(command) && setvarc(topic, false);
    // External help is tried for names that aren't built in, and for those that a variable shares.
    // It gets the plain name, so this must come before the suffix is added. A result of 0 ends the
    // search.
    if ((!isBuiltIn || isAlsoVariable) && !topic.empty() && DoHelpForExternal(topic) == 0)
        return;
    if (isAlsoVariable)
        topic += L"_CMD";
    ZrApAppImp::theApp()->doHelp(nullptr, topic.empty() ? nullptr : topic.c_str(), 0);
}

// The last resort of explain, for a topic that is neither a known command nor a variable: the
// words are searched for, and at most three of the commands found are described.
static void explainByWords(const ZrString& words)
{
    constexpr std::size_t most = 3;
    const CommandSearch::Found found = CommandSearch().find(words);
    ZrString text = found.way.empty() ? ZrString() : L"\n" + found.way + L"\n";
    for (const DescribedCommand& each : found.commands | std::views::take(most))
        text += ZrString::format(rcCoreMsg(Message::CommandDoes), each.name, each.does);
    if (text.empty())
        say(Message::NoHelpForName, words);
    else
        aprintf(L"%s", text);
}

void explain(const ZrString& topic)
{
    const wchar_t* const whereBothHaveIt = L"_CMD";
    // Takes off the suffix that doHelpForCommand adds, so "LINE_CMD" is looked up as "LINE".
    const ZrString name = topic.ends_with(whereBothHaveIt) ? topic.substr(0, topic.rfind(L'_')) : topic;
    const ZrString does = whatCommandDoes(name);
    ZrString value;
    if (!does.empty())
        say(Message::CommandDoes, name, does);
    else if (dieselVariable(name, {}, value))
        say(Message::VariableIs, name, value);
    else if (!GetDocGlobals()->commandInProgress())
        explainByWords(name);
    if (GetDocGlobals()->commandInProgress())
        explainPrompt();
}

// Whoever types a length that reaches beyond the window sees nothing of what he draws.
static bool isLastPointSeen()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return true;
    const ZrGePoint3d place = viewport->cvltd(lastInputPoint());
    // The point is passed as a box whose two corners coincide, because the window is compared with
    // a box.
    return viewport->scale().window.contains({place.x, place.y, place.x, place.y});
}

static unsigned hintForWriting()
{
    switch (TextEditingScope::enterKey()) {
    case TextEditingScope::Enter::Ends: return Message::HintWritingLine;
    case TextEditingScope::Enter::GoesOn: return Message::HintWritingTexts;
    case TextEditingScope::Enter::GoesDown: return Message::HintWritingCell;
    default: return Message::HintWriting;
    }
}

// Text editing comes first, then the values of a variable that is being set, then the hint for the
// expected kind of value. The tests after that replace a general hint by a closer one.
ZrString hintForAnswer()
{
    if (TextEditingScope::isActive())
        return rcCoreMsg(hintForWriting());
    if (!isSomethingAsked())
        return {};
    const CommandStackItem* const running = GetCurrentCommand();
    if (running && Command::isAutoSetvarCommand(running->command()))
        if (ZrString values = whatCommandDoes(running->variableName()); !values.empty())
            return values;
    unsigned hint = explanationOf(GetDocGlobals()->part<CZrPointerInput>().expected()).hint;
    // This has to precede the test for the next point: once the hint is the one for angles, that
    // test no longer applies.
    if (hint == Message::HintPoint && NumbersAreDirections::isSo())
        hint = Message::HintAngle;
    if (hint == Message::HintPoint && documentInput()->orthoApplies) // it counts from another one
        hint = isLastPointSeen() ? Message::HintNextPoint : Message::HintOutOfSight;
    if (hint == Message::HintObjects && !(currentRollover() && currentRollover()->isAskedForObjects()))
        hint = Message::HintObject;
    if (hint == Message::HintText && isYesOrNoAsked(currentPrompt()))
        hint = Message::HintYesOrNo;
    return hint ? ZrString(rcCoreMsg(hint)) : ZrString();
}

// Factors don't count here, although they share the hint for lengths.
bool isAnsweredInDrawing()
{
    using namespace ZrDynInput;
    if (!isSomethingAsked())
        return false;
    const DiValueType expected = GetDocGlobals()->part<CZrPointerInput>().expected();
    return expected == PointValue || expected == SelectionValue || expected == DistanceValue ||
           expected == AngleValue || expected == OrientationValue;
}

// The initialiser runs when the program starts and connects this code to helpIsWanted. A null
// command asks for help on the present situation.
[[maybe_unused]] static const bool helps =
    helpIsWanted.follow([](const wchar_t* command) { command ? doHelpForCommand(command) : helpCmd(); });
