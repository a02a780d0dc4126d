/*
 * Checks header variables of a drawing against a table of rules and puts the usual value in place
 * of a bad one when the audit wants it mended. The rules are made once from the rows of an
 * included file; auditVariables passes them to examine, which reads the variable as a double,
 * judges it with isValid and describes the valid values for the message with validTextOf. Since
 * both take the choices of OneOf from valuesOf, the check and its message agree.
 */
#include "files/private/audit_header.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "application/messages.h"
#include "database/header_methods.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "files/message_names.h"
#include "throat/machine.h"

namespace
{

constexpr double twoPi = 2 * std::numbers::pi;

enum class Check { Range, Above, AtLeast, Finite, NotZero, OneOf };

// Range reads low and high, Above and AtLeast just low; the other checks ignore both. usual is
// what replaces a bad value.
struct Rule {
    const wchar_t* name;
    Check check;
    double low, high;
    double usual;
};

std::span<const Rule> rules()
{
    static const std::vector<Rule> all = [] {
        std::vector<Rule> list;
        const auto add = [&](Check check, double low, double high, double usual,
                             std::initializer_list<const wchar_t*> names) {
            for (const wchar_t* const name : names)
                list.push_back({name, check, low, high, usual});
        };
#define ZR_AUDITED(check, low, high, usual, ...) add(Check::check, low, high, usual, {__VA_ARGS__});
#include "files/audit_header_rows.inc"
#undef ZR_AUDITED
        return list;
    }();
    return all;
}

// PDMODE takes 0 to 4, alone or with 32, 64 or 96 added; a OneOf rule with another name gets 5, 6
// and 8.
std::span<const int> valuesOf(const Rule& rule)
{
    static constexpr int pointLooks[] = {0,  1,  2,  3,  4,  32, 33, 34, 35, 36,
                                         64, 65, 66, 67, 68, 96, 97, 98, 99, 100};
    static constexpr int surfaces[] = {5, 6, 8};
    return ZrString(rule.name) == L"PDMODE" ? std::span<const int>(pointLooks) : surfaces;
}

bool isValid(const Rule& rule, double value)
{
    constexpr double nothing = 1e-6;
    // Infinity would otherwise pass Above, AtLeast and NotZero. This test is also the whole of the
    // Finite check.
    if (!std::isfinite(value))
        return false;
    switch (rule.check) {
    case Check::Range: return value >= rule.low && value <= rule.high;
    case Check::Above: return value > rule.low;
    case Check::AtLeast: return value >= rule.low;
    case Check::NotZero: return std::fabs(value) > nothing;
    // The values are compared as doubles, so 3.5 matches none; both calls give the same static
    // array, which the iterators need.
    case Check::OneOf: return std::ranges::find(valuesOf(rule), value) != valuesOf(rule).end();
    case Check::Finite: break;
    }
    return true;
}

ZrString textOf(double value)
{
    return std::isfinite(value) ? ZrString::format(L"%g", value) : rcCoreMsg(Message::NotANumber);
}

ZrString validTextOf(const Rule& rule)
{
    switch (rule.check) {
    case Check::Range: return textOf(rule.low) + rcCoreMsg(Message::RangeTo) + textOf(rule.high);
    case Check::Above: return rcCoreMsg(Message::MoreThan) + textOf(rule.low);
    case Check::AtLeast: return rcCoreMsg(Message::AtLeast) + textOf(rule.low);
    case Check::NotZero: return rcCoreMsg(Message::OtherThanZero);
    case Check::Finite: return rcCoreMsg(Message::AnyNumber);
    case Check::OneOf: break;
    }
    ZrString list;
    for (const int value : valuesOf(rule))
        list += ZrString::format(list.empty() ? L"%d" : L",%d", value);
    return list;
}

// A value that is neither a number nor a colour reads as 0 here, and setNumber leaves it as it is.
double numberOf(const ZrDbHeaderValue& value)
{
    return std::visit(
        []<class T>(const T& plain) -> double {
            if constexpr (std::is_arithmetic_v<T>)
                return static_cast<double>(plain);
            else if constexpr (std::is_same_v<T, ZrCmColor>)
                return plain.colorIndex();
            else
                return 0;
        },
        value);
}

void setNumber(ZrDbHeaderValue& value, double number)
{
    std::visit(
        [&]<class T>(T& plain) {
            if constexpr (std::is_arithmetic_v<T>)
                plain = static_cast<T>(number);
            else if constexpr (std::is_same_v<T, ZrCmColor>)
                plain = ZrCmColor::fromIndex(static_cast<short>(number));
        },
        value);
}

void examine(const Rule& rule, ZrDbDatabase& drawing, ZrDbAuditInfo& audit)
{
    const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(rule.name);
    if (!variable)
        return;
    ZrDbHeader& header = drawing.imp()->header();
    ZrDbHeaderValue value = variable->get(header);
    const double number = numberOf(value);
    // A good value returns before reportError is called; a bad one is changed only if that returns
    // true. With a Range of 0 to 1 and a usual value of 0, a 5 is reported and becomes 0.
    if (isValid(rule, number) || !audit.reportError(nullptr, ZrString(rule.name) + L" " + textOf(number),
                                                    validTextOf(rule), textOf(rule.usual)))
        return;
    setNumber(value, rule.usual);
    // value is a copy, so the header changes here and not in setNumber.
    variable->set(header, value);
}

} // namespace

bool auditVariables(ZrDbDatabase& drawing, ZrDbAuditInfo& audit)
{
    constexpr std::size_t rowsBetweenLooks = 10;
    for (std::size_t row = 0; row < rules().size(); ++row) {
        examine(rules()[row], drawing, audit);
        // Rows 0, 10, 20 and so on look for a break; what was mended up to then stays.
        if (row % rowsBetweenLooks == 0 && usrbrk())
            return true;
    }
    return false;
}
