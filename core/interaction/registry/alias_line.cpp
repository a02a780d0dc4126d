/*
 * Reads one line of an alias file and collects the reports on faulty lines. readAliasLine cuts the
 * line at its commas and lets a star at the start of the second field choose between an alias and
 * a shell command. The answer is a record, a fault or an empty line. Reports wait in one string
 * until there is a drawing, and tellAliasReports shows them together.
 */
#include <algorithm>
#include <cwchar>
#include <cwctype>
#include <utility>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "registry/message_names.h"
#include "registry/private/alias_line.h"
#include "requests/prompts.h"

namespace
{
class Fields
{
public:
    explicit Fields(const ZrString& text) : m_rest(text) {}

    // Without the blanks before it. Those behind it belong to it.
    ZrString next()
    {
        const ZrString rest = ZrString(m_rest).trimLeft();
        const auto comma = rest.find(L',');
        // Tells a missing field from an empty one: after "A" in "A," more is to come, though the
        // next field is empty.
        m_hasMore = comma != ZrString::npos;
        m_rest = m_hasMore ? rest.substr(comma + 1) : ZrString();
        return rest.substr(0, comma);
    }
    bool hasMore() const { return m_hasMore; } // a comma ended the last field

private:
    ZrString m_rest;
    bool m_hasMore = true;
};

bool readNumber(const ZrString& field, int& number)
{
    wchar_t* end = nullptr;
    number = static_cast<int>(std::wcstol(field, &end, 10));
    // No digits leave end at the start. Text behind the number is ignored, so "4 " reads as 4, but
    // an empty field fails.
    return end != field.c_str();
}

bool hasBlank(const ZrString& text)
{
    return std::any_of(text.begin(), text.end(), [](wchar_t c) { return std::iswspace(c); });
}

AliasLine readAlias(const ZrString& name, const ZrString& field, bool hasMore)
{
    if (hasMore)
        return AliasLineFault{3, Message::AliasHasTwoFields, false};
    ZrString command = field.substr(1);
    // Blanks behind the field were kept, so "*LINE " is a fault just as "*LINE X" is.
    if (command.empty() || command.find(L';') != ZrString::npos || hasBlank(command))
        return AliasLineFault{2, Message::AliasNamesOneCommand, false};
    return ZrPgpCommandAlias{name, command.makeUpper()};
}

// The fields are name, program, mode, prompt and flags, the last two optional. "ED,prog,4,File: ,"
// gives mode 4 and the prompt "File: " with its blank, and the empty flags keep their default.
AliasLine readShellCommand(const ZrString& name, ZrString program, Fields& fields)
{
    const auto fault = [](int code, unsigned detail) { return AliasLineFault{code, detail, true}; };
    ZrPgpShellCommand command{name, program.trimRight()};
    if (!fields.hasMore())
        return fault(3, Message::ShellCommandNeedsMode);
    if (!readNumber(fields.next(), command.runMode))
        return fault(3, Message::ShellCommandModeIsNumber);
    if (fields.hasMore())
        command.prompt = fields.next();
    // Ends a line of three fields as well as one of four: without a prompt, hasMore is still false
    // from the mode.
    if (!fields.hasMore())
        return command;
    const ZrString flags = fields.next();
    if (!flags.empty()) {
        if (!readNumber(flags, command.commandFlags))
            return fault(5, Message::ShellCommandFlagsAreNumber);
        if (command.commandFlags & ZrPgpShellCommand::kImportsBlock && command.prompt.empty())
            return fault(5, Message::ShellCommandBlockNeedsPrompt);
    }
    if (fields.hasMore())
        return fault(5, Message::ShellCommandHasFiveFields);
    return command;
}
} // namespace

AliasLine readAliasLine(const ZrString& text)
{
    constexpr wchar_t comment = L';';
    Fields fields(text);
    ZrString name = fields.next();
    // Comes before the test for a comma, as a comment may hold commas. An empty name followed by a
    // comma is no empty line but a fault.
    if (name.front() == comment || (name.empty() && !fields.hasMore()))
        return EmptyAliasLine();
    name.trimRight().makeUpper();
    if (name.empty() || !fields.hasMore())
        return AliasLineFault{1, Message::AliasHasTwoFields, false};
    const ZrString target = fields.next();
    return target.front() == L'*' ? readAlias(name, target, fields.hasMore())
                                  : readShellCommand(name, target, fields);
}

static ZrString waitingReports; // from before there was a drawing to show them in

void reportAliasLine(const wchar_t* fileName, int number, const AliasLineFault& fault)
{
    waitingReports +=
        L"\n" + ZrString::format(rcCoreMsg(Message::AliasLineIsWrong), number, fileName, fault.code);
    if (fault.detail != 0)
        waitingReports += L"\n  (" + rcCoreMsg(fault.detail) + L")";
    if (GetDocGlobals())
        tellAliasReports();
}

void tellAliasReports()
{
    // The string is emptied before prompt runs, so a report made meanwhile starts a new one and
    // nothing is shown twice.
    if (!waitingReports.empty())
        prompt(std::exchange(waitingReports, {}) + L"\n");
}
