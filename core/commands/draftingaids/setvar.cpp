// SETVAR, and the names of variables typed as commands.
#include <climits>
#include <cmath>
#include <map>
#include <utility>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandline/text_window.h"
#include "commandloop/command_flags.h"
#include "commandloop/command_registry.h"
#include "commandloop/machine.h"
#include "coordinates/status_line.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_names.h"
#include "drawing/new_curves.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_text.h"
#include "input/prompts.h"
#include "input/request_bits.h"
#include "regeneration/regenerate.h"
#include "runtime/QnCharFormatter.h"
#include "variables/keyword_values.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"
#include "variables/value_text.h"

namespace
{
constexpr std::size_t longestName = 30;
constexpr int pauseAfterPage = 22;

struct LastVariable { // of the document: Enter takes it again
    ZrString name;
};
LastVariable& lastVariable()
{
    return GetDocGlobals()->part<LastVariable>();
}

// The new value of one variable

// What may be typed differs from what the variable takes: some values only the program sets, and others are
// refused after the prompt, so that scripts go on with their next command.
struct PromptRange {
    std::wstring_view variable;
    int least, greatest;
};
constexpr PromptRange promptRanges[] = {{L"DIMTAD", SHRT_MIN, SHRT_MAX}, {L"FRAME", 0, 2}, {L"UOSNAP", 0, 1}};

class ValueDialogue
{
public:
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
        SysvarValue value;
        if (!m.getValue(value)) {
            refuse(Message::NotNow);
            return;
        }
        while (ask() == Next::Again) {
        }
        modelupd(0);
    }

private:
    enum class Next { Again, Ends };

    const AbstractSysVar& m;
    const ZrString m_name;
    CZrGetUserInput m_input;

    bool isOneOf(std::initializer_list<std::wstring_view> names) const
    {
        return std::ranges::find(names, std::wstring_view(m_name.c_str())) != names.end();
    }

    void showOnly(const ZrString& reason)
    {
        SysvarValue value;
        m.getValue(value);
        aprint(ZrString::format(L"\n%s = %s%s", m_name, quoted(m, value),
                                rcCoreMsg(m.isLocked() ? Message::IsLocked : Message::IsReadOnly)));
        if (!reason.empty())
            aprint(reason + L"\n");
    }

    Next ask()
    {
        SysvarValue value;
        m.getValue(value);
        const unsigned question = numberWords(m).prompt;
        m_input.prompt(rcCoreMsg(question ? question : Message::NewValue), m_name, explanationOfDot(m),
                       quotedInShort(m, value));
        const SysvarValue before = value;
        switch (read(value)) {
        case UDStatus::Value: return set(value, before);
        case UDStatus::Invalid: return Next::Again;
        case UDStatus::Null:
            return isOneOf({L"DIMASO", L"DIMASSOC", L"WSCURRENT"}) ? set(before, before) : Next::Ends;
        default: return Next::Ends;
        }
    }

    int read(SysvarValue& value)
    {
        const bool isWidth = m_name == L"HPPATHWIDTH";
        m_input.packet() = {};
        m_input.packet().controlBits =
            InputControl::AllowNull |
            (isWidth ? InputControl::NotZero | InputControl::NotNegative : InputControl::NoLimitsCheck) |
            (m_name == L"LASTPOINT" ? InputControl::KeepLastPoint : 0) |
            (m.type() == VariableType::Point3d ? InputControl::ThreeDimensionalPoint : 0);
        switch (m.type()) {
        case VariableType::Short: return readNumber(value.number);
        case VariableType::Long: return readLong(value.number);
        case VariableType::Text: return readText(value.text);
        case VariableType::Point2d:
        case VariableType::Point3d: return readPoint(value.point);
        case VariableType::Angle: return m_input.GetAngle(&value.real);
        case VariableType::Orientation: return readOrientation(value.real);
        case VariableType::Real: break;
        }
        return m.secondaryType() == ZrRxVariable::Number ? m_input.GetReal(&value.real)
                                                         : readLength(value.real);
    }

    // Or a factor, which may be a fraction: 1/2.
    int readLength(double& length)
    {
        m_input.packet().controlBits |= InputControl::ArbitraryText;
        const int status = m_input.GetDistance(&length);
        if (status != UDStatus::Text)
            return status;
        if (scanrval(m_input.inputBuf(), &length, true))
            return UDStatus::Value;
        m_input.badinput(nullptr, false);
        return UDStatus::Invalid;
    }

    int readNumber(int& number)
    {
        const NumberWords words = numberWords(m);
        upacket& packet = m_input.packet();
        if (words.keywords) {
            packet.controlBits |= InputControl::MatchKeywords;
            packet.keywordList = rcCoreMsg(words.keywords);
        }
        const ZrString expected = words.expected ? rcCoreMsg(words.expected) : ZrString();
        if (words.expected) {
            packet.controlBits |= InputControl::CustomError;
            packet.errorMessage = expected.c_str();
        }
        const auto* range = std::ranges::find(promptRanges, std::wstring_view(m_name.c_str()),
                                              [](const PromptRange& row) { return row.variable; });
        const bool isOwn = range != std::end(promptRanges);
        const int status =
            m_input.GetInt(number, isOwn ? range->least : m.least(), isOwn ? range->greatest : m.greatest());
        return status > 0 && valueOfKeyword(m, status, number) ? UDStatus::Value : status;
    }

    int readLong(int& number)
    {
        auto value = static_cast<unsigned>(number);
        const int status = m_input.GetUnsignedLongInteger(&value);
        number = static_cast<int>(value);
        return status;
    }

    int readPoint(ZrGePoint3d& point)
    {
        const int status = m_input.GetPoint(point.data());
        if (status == UDStatus::Value)
            cvltu(point.data(), point.data());
        return status;
    }

    // Kept from the user's X axis, read from the plane's.
    int readOrientation(double& angle)
    {
        double turned = angle;
        const int status = m_input.GetOrientationAngle(&turned);
        if (status != UDStatus::Value)
            return status;
        angle = angleFromPlane(turned);
        return status;
    }

    int readText(ZrString& text)
    {
        ZrString typed;
        if (m.isSymbolName()) {
            m_input.GetSymbolString(typed, true);
        } else {
            m_input.getdat(StringMode::Line, nullptr);
            typed = m_input.inputBuf();
        }
        if (cancel() || nultrm())
            return cancel() ? UDStatus::Cancelled : UDStatus::Null;
        typed = QnCharFormatter::fromCIFMIF(typed);
        short count = 0;
        ZrString candidates;
        const unsigned keywords = textKeywords(m);
        const int keyword = keywords ? m_input.CheckStringAgainstKeywords(typed, rcCoreMsg(keywords), false,
                                                                          count, candidates)
                                     : 0;
        text = keyword > 0 ? textOfKeyword(m, keyword) : typed;
        if (!isOneOf({L"DIMLAYER", L"MLEADERLAYER", L"XREFLAYER"}) || zrdbIsValidSymbolName(text))
            return UDStatus::Value;
        refuse(Message::ValueRefused);
        return UDStatus::Invalid;
    }

    void refuse(unsigned message) { m_input.badinput(ZrString::format(rcCoreMsg(message), m_name), false); }

    Next set(const SysvarValue& value, const SysvarValue& before)
    {
        bool told = false;
        const short errorBefore = std::exchange(ol_errno, 0);
        if (m.setValue(value, told)) {
            ol_errno = errorBefore;
            if (m_name == L"ATTMODE" && value.number != before.number)
                regenall();
            return Next::Ends;
        }
        if (told)
            return Next::Again;
        refuse(ol_errno == VariableError::NotNow ? Message::NotNow : Message::ValueRefused);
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
    gotext();
    more(pauseAfterPage);
    std::map<ZrString, ZrString> lines; // by name
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        SysvarValue value;
        if (variable.has(VariableFlag::Deprecated) || !variable.isListedFor(pattern) ||
            !variable.getValue(value))
            return true;
        const ZrString text = quotedInShort(variable, value);
        const bool isFixed = variable.isReadOnly();
        const unsigned form = variable.isLocked() ? Message::ListedLocked : Message::ListedReadOnly;
        lines.try_emplace(ZrString(variable.name()).makeUpper(),
                          ZrString::format(L"\n%-17s %s", variable.name(),
                                           isFixed ? ZrString::format(rcCoreMsg(form), text) : text));
        return true;
    });
    for (const auto& [name, line] : lines) {
        if (usrbrk())
            break;
        aprint(line);
    }
    more(0);
    aprint(lines.empty() ? rcCoreMsg(Message::NoneHasSuchAName) : ZrString(L"\n"));
    return !lines.empty();
}

bool askName(ZrString& name)
{
    CZrGetUserInput input;
    const ZrString& last = lastVariable().name;
    promptdf(rcCoreMsg(Message::VariableName), last);
    input.getdat(StringMode::Field, nullptr);
    if (cancel())
        return false;
    name = nultrm() ? last : input.inputBuf();
    return !name.empty();
}

// Nobody has taken it back into use.
bool isDeprecated(const AbstractSysVar& variable)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!variable.has(VariableFlag::Deprecated) || !registry)
        return false;
    const ZrEdCommand* command =
        registry->findCommandInGroup(variable.name(), registry->setvarGroup(), true, false, 0, 0);
    return !command || command->commandFlags() & CommandFlag::Undefined;
}

std::unique_ptr<AbstractSysVar> find(const ZrString& name)
{
    auto variable = name.size() > longestName ? nullptr : AbstractSysVar::findSysVar(name);
    return variable && isDeprecated(*variable) ? nullptr : std::move(variable);
}
} // namespace

int setvarc(const wchar_t* name, bool ask)
{
    const bool isGiven = name && *name;
    if (isGiven && !ask)
        return find(name) != nullptr;
    ZrString wanted = name;
    if (!isGiven && !askName(wanted))
        return 0;
    if (!isGiven && asksForList(wanted))
        return list();

    wanted.makeUpper();
    const auto variable = find(wanted);
    if (!variable) {
        if (!isGiven)
            aprint(rcCoreMsg(Message::UnknownVariable));
        return 0;
    }
    lastVariable().name = wanted;
    ValueDialogue(*variable).run();
    return 1;
}
