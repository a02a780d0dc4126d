#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "registry/command_flags.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandProcessor.h"
#include "throat/private/wizard.h"
#include "throat/running_commands.h"

namespace
{

struct {
    ZrString module, command;
} wizard;

} // namespace

void get_cur_cmds(ZrString& names)
{
    constexpr unsigned FromLispFunction = 0x1000;
    names.clear();
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return;
    const CommandStack& stack = processor->commandStack();
    const auto hasFlag = [&stack](int level, unsigned flag) {
        return level <= stack.depth() && stack.item(level)->flags() & flag;
    };
    // An action macro and the function that plays it are no commands of the user.
    const bool playsMacro = hasFlag(1, CommandFlag::ActionMacro) && hasFlag(2, FromLispFunction);
    for (int level = playsMacro ? 3 : 1; level <= stack.depth(); ++level) {
        if (stack.item(level)->prefix() & CommandPrefix::Transparent)
            names += L'\'';
        names += stack.item(level)->globalName();
    }
}

void getCurrentCommandFor(ZrApDocImpDocument* document, ZrString& name)
{
    name.clear();
    const CommandStackItem* running = document ? GetCurrentCommand(document->globals()) : nullptr;
    if (running)
        name = running->globalName();
}

const wchar_t* zredGetCurrentCmdStr()
{
    const CommandProcessor* processor = GetCommandProcessor();
    return processor ? processor->nextCommand().c_str() : nullptr;
}

void zredCommandCancelled()
{
    constexpr int TransparentRuns = 0x2;
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return;
    processor->setCommandWasCancelled(true);
    if (!(zredCommandActive() & TransparentRuns))
        documentCommands()->multiple = MultipleCommand::Off;
}

void wizardCtl(const ZrString& module, const ZrString& command)
{
    wizard = {module, ZrString(command).makeUpper()};
}

bool HasWizardAction()
{
    return !wizard.module.empty() && !wizard.command.empty();
}

WizardAction takeWizardAction()
{
    return {std::exchange(wizard.module, {}), std::exchange(wizard.command, {})};
}

// ---- Escapes in quoted texts

namespace
{

int digitValue(wchar_t c)
{
    if (c >= L'0' && c <= L'9')
        return c - L'0';
    c |= 0x20;
    return c >= L'a' && c <= L'f' ? c - L'a' + 10 : 99;
}

// Reads up to `most` digits; -1 without any.
int readNumber(const wchar_t*& from, const wchar_t* end, int base, int most)
{
    int value = -1;
    for (; most > 0 && from < end && digitValue(*from) < base; --most)
        value = std::max(value, 0) * base + digitValue(*from++);
    return value;
}

// What follows a backslash; -1: nothing known.
int readEscape(const wchar_t*& from, const wchar_t* end)
{
    constexpr const wchar_t* Letters = L"nrtvaf\"'?\\";
    constexpr const wchar_t* Meanings = L"\n\r\t\v\a\f\"'?\\";
    if (from == end)
        return -1;
    if (const wchar_t* letter = std::wcschr(Letters, *from); letter && *from) {
        ++from;
        return Meanings[letter - Letters];
    }
    if (*from == L'x' || *from == L'X')
        return readNumber(++from, end, 16, 2);
    const int octal = readNumber(from, end, 8, 3);
    return octal < 256 ? octal : -1;
}

} // namespace

int Command::scanstr(wchar_t* text, int length)
{
    const wchar_t* from = text;
    const wchar_t* end = text + length;
    if (length >= 2 && text[0] == L'"' && text[length - 1] == L'"' && text[length - 2] != L'\\') {
        ++from;
        --end;
    }
    wchar_t* to = text;
    while (from < end) {
        wchar_t c = *from++;
        if (c == L'\\') {
            const int meaning = readEscape(from, end);
            if (meaning < 0)
                return -1;
            c = static_cast<wchar_t>(meaning);
        } else if (c == L'"' || c == 0) {
            return -1;
        }
        *to++ = c;
    }
    return static_cast<int>(to - text);
}
