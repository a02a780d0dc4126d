// SETVAR, and the names of variables typed as commands.
#include <climits>
#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commands/machine.h"
#include "coordinates/status_line.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "regeneration/regenerate.h"
#include "variables/message_names.h"
#include "variables/private/keyword_values.h"
#include "variables/system_variables.h"

namespace
{
// Longer names are taken as unknown without a search.
constexpr std::size_t longestName = 30;

struct LastVariable { // of the document: Enter takes it again
    ZrString name;
};
LastVariable& lastVariable()
{
    return GetDocGlobals()->part<LastVariable>();
}

// Only text gets quotation marks, so an empty one shows as "" and not as nothing.
ZrString quoted(const AbstractSysVar& variable, const SysvarValue& value)
{
    const ZrString text = edval(variable, value);
    return variable.type() == VariableType::Text ? L"\"" + text + L"\"" : text;
}

ZrString quotedInShort(const AbstractSysVar& variable, SysvarValue value)
{
    // Works on a copy, so the caller's value stays whole. Cutting comes before quoting, which
    // keeps the closing mark.
    value.text = shortened(value.text);
    return quoted(variable, value);
}

// The new value of one variable

class ValueDialogue
{
public:
    // Drops the star of hidden variables, for the prompts and for comparing names. The variable is
    // kept by reference and must outlive the dialogue.
    explicit ValueDialogue(const AbstractSysVar& variable)
        : m(variable), m_name(variable.name().trimLeft(L"*"))
    {
    }

    void run()
    {
        ZrString reason;
        if (m.isReadOnly(&reason)) {
            showOnly(reason);
            return;
        }
        // Goes on until a value is taken, the user presses Enter or Escape, or a refusal comes
        // without a reason. modelupd() follows in each of these cases, but not for a read-only
        // variable.
        while (ask() == Next::Again) {
        }
        modelupd(0);
    }

private:
    enum class Next { Again, Ends };

    const AbstractSysVar& m;
    const ZrString m_name;
    CZrGetUserInput m_input;

    void showOnly(const ZrString& reason)
    {
        SysvarValue value;
        m.getValue(value);
        // Shows the text in full, unlike the prompt, which cuts it.
        aprint(ZrString::format(L"\n%s = %s%s", m_name, quoted(m, value),
                                rcCoreMsg(m.isLocked() ? Message::IsLocked : Message::IsReadOnly)));
        if (!reason.empty())
            aprint(reason + L"\n");
    }

    Next ask()
    {
        SysvarValue value;
        // Read anew on each round; `value` starts as the current one, and `before` keeps that for
        // set() to compare with.
        m.getValue(value);
        m_input.prompt(rcCoreMsg(Message::NewValue), m_name, suffix(), quotedInShort(m, value));
        const SysvarValue before = value;
        switch (read(value)) {
        case UDStatus::Value: return set(value, before);
        case UDStatus::Invalid: return Next::Again;
        // Enter and Escape both end the dialogue, with the variable unchanged.
        default: return Next::Ends;
        }
    }

    ZrString suffix() const
    {
        constexpr std::wstring_view currentOnes[] = {L"TEXTLAYER",   L"DIMLAYER",       L"XREFLAYER",
                                                     L"CENTERLAYER", L"CENTERLTYPE",    L"HPCOLOR",
                                                     L"HPLAYER",     L"HPTRANSPARENCY", L"MLEADERLAYER"};
        // Only variables that take a dot for empty get a hint. For those named above it says that
        // the dot means the current one, for the rest that it means none.
        if (!m.has(VariableFlag::DotIsEmpty))
            return {};
        const bool takesCurrent =
            std::ranges::find(currentOnes, std::wstring_view(m_name.c_str())) != std::end(currentOnes);
        return rcCoreMsg(takesCurrent ? Message::DotForCurrent : Message::DotForNone);
    }

    int read(SysvarValue& value)
    {
        const bool keepsHeight = m.type() == VariableType::Point3d;
        // AllowNull lets Enter through, which keeps the old value. Points with three coordinates
        // and LASTPOINT each add a bit of their own.
        m_input.packet().controlBits = InputControl::AllowNull | InputControl::NoLimitsCheck |
                                       (m_name == L"LASTPOINT" ? InputControl::KeepLastPoint : 0) |
                                       (keepsHeight ? InputControl::ThreeDimensionalPoint : 0);
        switch (m.type()) {
        case VariableType::Short:
        case VariableType::Long: return readNumber(value.number);
        case VariableType::Text: return readText(value.text);
        case VariableType::Point2d:
        case VariableType::Point3d: return m_input.GetPoint(value.point.data());
        // Real, Angle and Orientation; readReal() tells them apart.
        default: return readReal(value.real);
        }
    }

    // False: Enter or Escape.
    bool readItem(int mode)
    {
        // The outcome is left in cancel() and nultrm(), so both must be asked before the next
        // input.
        m_input.getdat(mode, nullptr);
        return !cancel() && !nultrm();
    }

    int readText(ZrString& text)
    {
        if (!readItem(StringMode::Line))
            return cancel() ? UDStatus::Cancelled : UDStatus::Null;
        // Whatever was typed counts as a value; judging it is left to setValue().
        text = m_input.inputBuf();
        return UDStatus::Value;
    }

    int readReal(double& real)
    {
        if (!readItem(StringMode::Field))
            return cancel() ? UDStatus::Cancelled : UDStatus::Null;
        const wchar_t* typed = m_input.inputBuf();
        // The type picks the reader: the two kinds of angle go to getang() with different modes,
        // all else to scanrval().
        const bool isRead = m.type() == VariableType::Angle         ? getang(typed, AngleMode::Units, &real)
                            : m.type() == VariableType::Orientation ? getang(typed, AngleMode::Drawing, &real)
                                                                    : scanrval(typed, &real, true);
        if (isRead)
            return UDStatus::Value;
        m_input.badinput(nullptr, false);
        return UDStatus::Invalid;
    }

    int readNumber(int& number)
    {
        if (!readItem(StringMode::Field))
            return cancel() ? UDStatus::Cancelled : UDStatus::Null;
        // Words are tried before digits. Without a list of words, or without a match, `keyword` is
        // 0, which valueOfKeyword() turns down, and the input is then read as a number.
        const ZrString keywords = keywordsOfValues(m);
        short count = 0;
        ZrString candidates;
        const int keyword =
            keywords.empty()
                ? 0
                : m_input.CheckStringAgainstKeywords(m_input.inputBuf(), keywords, false, count, candidates);
        if (valueOfKeyword(m, keyword, number))
            return UDStatus::Value;
        // The tighter limit wins. A Short from the dictionary without a range reports INT_MIN to
        // INT_MAX and is held to -32768 to 32767 here.
        const int least = std::max(m.least(), m.type() == VariableType::Short ? SHRT_MIN : INT_MIN);
        const int greatest = std::min(m.greatest(), m.type() == VariableType::Short ? SHRT_MAX : INT_MAX);
        double typed = 0;
        // Scanned as a double, so that the tests come before the conversion to int: 3.0 passes as
        // 3, while 2.5 or a number beyond the limits is turned away.
        if (scanrval(m_input.inputBuf(), &typed, false) && typed == std::floor(typed) && typed >= least &&
            typed <= greatest) {
            number = static_cast<int>(typed);
            return UDStatus::Value;
        }
        m_input.badinput(ZrString::format(rcCoreMsg(Message::WholeNumberFromTo), least, greatest), false);
        return UDStatus::Invalid;
    }

    Next set(const SysvarValue& value, const SysvarValue& before)
    {
        bool told = false;
        if (m.setValue(value, told)) {
            // Regenerates only if the number really differs; typing the current value again costs
            // nothing.
            if (m_name == L"ATTMODE" && value.number != before.number)
                regenall();
            return Next::Ends;
        }
        // The user has read the reason, so asking again makes sense. Otherwise a general message
        // is shown below and the dialogue ends.
        if (told)
            return Next::Again;
        const bool notNow = ol_errno == VariableError::NotNow;
        m_input.badinput(
            ZrString::format(rcCoreMsg(notNow ? Message::NotNow : Message::ValueRefused), m_name), false);
        return Next::Ends;
    }
};

// Lists

bool list()
{
    CZrGetUserInput input;
    input.prompt(rcCoreMsg(Message::WhichVariables));
    input.getdat(StringMode::Field, nullptr);
    if (cancel())
        return false;
    const ZrString pattern = nultrm() ? ZrString(L"*") : ZrString(input.inputBuf()).makeUpper();
    // Same rule as in zrediGetSysvarList(): an escaped star at the start or after a comma asks for
    // hidden names.
    const bool hiddenToo = pattern.starts_with(L"`*") || pattern.find(L",`*") != ZrString::npos;
    bool found = false;
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        const ZrString name = variable.name();
        // Leaves out each variable flagged as deprecated, even one that find() accepts because it
        // is back in use.
        if ((variable.isHidden() && !hiddenToo) || variable.has(VariableFlag::Deprecated) ||
            variable.has(VariableFlag::Secret) || !wcmatch(name, pattern, false))
            return true;
        SysvarValue value;
        variable.getValue(value);
        const ZrString text = quotedInShort(variable, value);
        // Decides whether a note is added at all; `form` only picks its wording, locked or
        // read-only.
        const bool isFixed = variable.isReadOnly();
        const unsigned form = variable.isLocked() ? Message::ListedLocked : Message::ListedReadOnly;
        aprint(
            ZrString::format(L"\n%-17s %s", name, isFixed ? ZrString::format(rcCoreMsg(form), text) : text));
        found = true;
        // A break by the user ends the whole walk, the dictionary's part included.
        return !usrbrk();
    });
    aprint(found ? ZrString(L"\n") : rcCoreMsg(Message::NoneHasSuchAName));
    return found;
}

bool askName(ZrString& name)
{
    CZrGetUserInput input;
    const ZrString& last = lastVariable().name;
    promptdf(rcCoreMsg(Message::VariableName), last);
    input.getdat(StringMode::Field, nullptr);
    if (cancel())
        return false;
    // Enter takes the document's last variable. If there is none yet the name stays empty, and the
    // answer is false as after Escape.
    name = nultrm() ? last : input.inputBuf();
    return !name.empty();
}

std::unique_ptr<AbstractSysVar> find(const ZrString& name)
{
    // Secret variables aren't asked for, so here they are as unknown as names that are too long or
    // deprecated.
    auto variable = name.size() > longestName ? nullptr : AbstractSysVar::findSysVar(name);
    return variable && isSysvarDeprecated(*variable) ? nullptr : std::move(variable);
}
} // namespace

// With a name and without `ask` this only tests whether the variable exists. Otherwise 1 means
// that a variable was found and its dialogue ran, whether or not its value changed.
int setvarc(const wchar_t* name, bool ask)
{
    const bool isGiven = name && *name;
    if (isGiven && !ask)
        return find(name) != nullptr;
    ZrString wanted = name;
    if (!isGiven && !askName(wanted))
        return 0;
    // Only a typed question mark asks for the list, whose result is returned; a given one is
    // looked up as a name. The last variable stays as it was.
    if (!isGiven && (wanted == L"?" || wanted == L"_?"))
        return list();

    wanted.makeUpper();
    const auto variable = find(wanted);
    if (!variable) {
        // For a given name only the result 0 tells that it is unknown.
        if (!isGiven)
            aprint(rcCoreMsg(Message::UnknownVariable));
        return 0;
    }
    // Remembered before the dialogue, so the name is offered again even after Escape or for a
    // read-only variable.
    lastVariable().name = wanted;
    ValueDialogue(*variable).run();
    return 1;
}
