/*
 * Gives the core's own table and the runtime's dictionary one face, so that code which lists, asks
 * for or sets variables need not know where one lives. Two adapters hold a reference to a table
 * row or a dictionary variable and pass calls on to it; values of dictionary variables travel
 * through a resbuf on the way. A lookup hands out an adapter that the caller owns, while a walk
 * builds a temporary one for each visit. The functions after them filter names by pattern and turn
 * values into text, and work through the base class alone.
 */
#include "variables/AbstractSysVar.h"

#include <climits>

#include "base/codes.h"
#include "commands/command_registry.h"
#include "commands/ZrEdCommand.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "runtime/ZrStringArray.h"
#include "variables/private/keyword_values.h"
#include "variables/private/set_value.h"
#include "variables/system_variables.h"

// The answer for table rows. The flag comes without an explanation, so `reason` stays as
// isReadOnly() cleared it; dictionary variables override this and may fill it.
bool AbstractSysVar::isAlwaysReadOnly(ZrString*) const
{
    return has(VariableFlag::ReadOnly);
}

namespace
{
class OldSysVar : public AbstractSysVar
{
public:
    // Keeps a reference only, so the row must outlive the adapter.
    explicit OldSysVar(const asymb& row) : m_row(row) {}

    ZrString name() const override
    {
        // isHidden() looks for this star, so the flag has to show in the name itself.
        return (m_row.has(VariableFlag::Hidden) ? ZrString(L"*") : ZrString()) + m_row.name;
    }
    VariableType type() const override { return m_row.type; }
    unsigned flags() const override { return m_row.flags; }
    int least() const override { return m_row.least; }
    int greatest() const override { return m_row.greatest; }
    bool getValue(SysvarValue& value) const override { return getSysvarValue(&m_row, value); }
    bool setValue(const SysvarValue& value, bool&) const override
    {
        // Refused and NotNow both become false here, and `told` isn't touched, so the caller must
        // set it to false beforehand.
        return setSysvar(&m_row, value, VariableSetter::User) == SetResult::Done;
    }

private:
    const asymb& m_row;
};

class NewSysVar : public AbstractSysVar
{
public:
    explicit NewSysVar(ZrRxVariable& variable) : m_variable(variable) {}

    ZrString name() const override { return m_variable.name(); }
    VariableType type() const override
    {
        switch (m_variable.primaryType()) {
        case RTSHORT: return VariableType::Short;
        case RTLONG: return VariableType::Long;
        case RTSTR: return VariableType::Text;
        case RTPOINT: return VariableType::Point2d;
        case RT3DPOINT: return VariableType::Point3d;
        default:
            // Angles and plain reals share the default branch, so the secondary type has to tell
            // them apart.
            return m_variable.secondaryType() == ZrRxVariable::AngleValue ? VariableType::Angle
                                                                          : VariableType::Real;
        }
    }
    unsigned flags() const override
    {
        // Two flags are carried over and no others. Whether a dictionary variable is read-only is
        // therefore answered by isAlwaysReadOnly(), not by has().
        const int own = m_variable.typeFlags();
        return (own & ZrRxVariable::Deprecated ? VariableFlag::Deprecated : 0) |
               (own & ZrRxVariable::DotMeansEmpty ? VariableFlag::DotIsEmpty : 0);
    }
    bool isSwitch() const override { return m_variable.secondaryType() == ZrRxVariable::Switch; }
    bool isLocked() const override { return m_variable.isLocked(); }
    int least() const override { return m_variable.range() ? m_variable.range()->minimum : INT_MIN; }
    int greatest() const override { return m_variable.range() ? m_variable.range()->maximum : INT_MAX; }

    bool getValue(SysvarValue& value) const override
    {
        resbuf buffer;
        if (m_variable.getValue(buffer) != Zorv::eOk)
            return false;
        fromResbuf(type(), buffer, value);
        // The buffer's string is freed here, which has to wait until fromResbuf() has read it.
        if (buffer.restype == RTSTR)
            zrutDelString(buffer.value.stringValue);
        return true;
    }
    bool setValue(const SysvarValue& value, bool& told) const override
    {
        resbuf buffer;
        toResbuf(type(), value, buffer);
        ZrString why;
        const bool done = m_variable.setValue(buffer, nullptr, &why) == Zorv::eOk;
        if (buffer.restype == RTSTR)
            zrutDelString(buffer.value.stringValue);
        // True just when the change failed and a reason was printed. A refusal without a reason
        // leaves it false, and the caller has to say something itself.
        told = !done && !why.empty();
        if (told)
            aprint(why);
        return done;
    }

protected:
    bool isAlwaysReadOnly(ZrString* reason) const override { return m_variable.isReadOnly(reason); }

private:
    ZrRxVariable& m_variable;
};
} // namespace

std::unique_ptr<AbstractSysVar> AbstractSysVar::findSysVar(const wchar_t* name, bool secretToo)
{
    // The table is asked first, so a row found there wins over a dictionary variable of the same
    // name. `secretToo` matters to the table's lookup only.
    if (const asymb* row = findSysvar(name, secretToo))
        return std::make_unique<OldSysVar>(*row);
    if (ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(name))
        return std::make_unique<NewSysVar>(*variable);
    return nullptr;
}

void AbstractSysVar::forEach(const std::function<bool(const AbstractSysVar&)>& visit)
{
    // Nothing is filtered here, secret rows included; that is left to the visitor. The adapter is
    // a temporary, so the visitor must not keep its address.
    for (const asymb* row = bagvar(); row < bagvar() + bagvarn; ++row)
        if (!visit(OldSysVar(*row)))
            return;
    const ZrRxVariablesDictionary& dictionary = *ZrRxVariablesDictionary::get();
    // A name that the dictionary can't resolve is passed over and the walk goes on.
    for (const ZrString& name : *dictionary.getAllNames())
        if (ZrRxVariable* variable = dictionary.getVariable(name))
            if (!visit(NewSysVar(*variable)))
                return;
}

bool isSysvarDeprecated(const AbstractSysVar& variable)
{
    // A flagged variable counts as in use again once a command of its name stands in the SETVAR
    // group and isn't undefined. Without a registry the answer is false, whatever the flag says.
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!variable.has(VariableFlag::Deprecated) || !registry)
        return false;
    const ZrEdCommand* command =
        registry->findCommandInGroup(variable.name(), registry->setvarGroup(), true, false, 0, 0);
    return !command || command->commandFlags() & CommandFlag::Undefined;
}

int zrediGetSysvarList(const wchar_t* pattern, std::vector<ZrString>& names,
                       std::vector<ZrString>& deprecated)
{
    names.clear();
    deprecated.clear();
    const ZrString wanted = ZrString(pattern ? pattern : L"*").makeUpper();
    // Hidden names start with a star, so a pattern asks for them with an escaped one, at its start
    // or after a comma: "A*,`*B*" does, "A*" doesn't.
    const bool hiddenToo = wanted.starts_with(L"`*") || wanted.find(L",`*") != ZrString::npos;
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        const ZrString name = variable.name();
        if ((variable.isHidden() && !hiddenToo) || variable.has(VariableFlag::Secret))
            return true;
        // Goes by the flag alone and comes before the match: `deprecated` ignores the pattern, and
        // a deprecated name that matches lands in both lists.
        if (variable.has(VariableFlag::Deprecated))
            deprecated.push_back(name);
        if (wcmatch(name, wanted, false))
            names.push_back(name);
        return true;
    });
    // Counts the matching names; `deprecated` isn't part of it.
    return static_cast<int>(names.size());
}

// Texts of values

ZrString shortened(const ZrString& text)
{
    // Text of 60 characters is returned whole; 61 become 60 and three dots, 63 in all.
    constexpr std::size_t longest = 60;
    return text.size() > longest ? text.substr(0, longest) + L"..." : text;
}

ZrString edval(const AbstractSysVar& variable, const SysvarValue& value)
{
    const ZrGePoint3d& point = value.point;
    switch (variable.type()) {
    case VariableType::Real: return ZrString::format(L"%.18q0", value.real);
    case VariableType::Angle: return ZrString::format(L"%.20q3", value.real);
    case VariableType::Orientation: return ZrString::format(L"%.20q2", value.real);
    case VariableType::Point2d: return ZrString::format(L"%.16q0,%.16q0", point.x, point.y);
    case VariableType::Point3d: return ZrString::format(L"%.16q0,%.16q0,%.16q0", point.x, point.y, point.z);
    case VariableType::Text: return value.text;
    case VariableType::Long: return ZrString::format(L"%d", value.number);
    case VariableType::Short: break;
    }
    // Just Short values get here. They are shown by their word if there is one, else as digits;
    // Long values are always digits.
    const ZrString word = wordOfValue(variable, value.number);
    return word.empty() ? ZrString::format(L"%d", value.number) : word;
}
