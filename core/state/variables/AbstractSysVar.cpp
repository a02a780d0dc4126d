/*
 * Gives two sources of system variables, the rows of the core's table and the entries of the
 * runtime's dictionary, one face, so that callers can find, count, walk, read and set them without
 * knowing which is which. Two small adapters do the work, each holding a reference to its row or
 * entry and no value of its own, so what is read is current. Positions run through the table first
 * and then through the dictionary. Values of the dictionary pass through a result buffer on the
 * way in and out, those of the table go straight to its own functions.
 */
#include "variables/AbstractSysVar.h"

#include <climits>

#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"
#include "variables/private/set_value.h"

// The answer for rows of the table, whose flag can change while the program runs. No reason is
// given, so the caller's string stays as it is.
bool AbstractSysVar::isAlwaysReadOnly(ZrString*) const
{
    return has(VariableFlag::ReadOnly);
}

namespace
{
class OldSysVar : public AbstractSysVar
{
public:
    explicit OldSysVar(const asymb& row) : m_row(row) {}

    ZrString name() const override
    {
        // The star is what isHidden() looks for. A hidden row gets it here, so "ABC" with the flag
        // becomes "*ABC".
        return (m_row.has(VariableFlag::Hidden) ? ZrString(L"*") : ZrString()) + m_row.name;
    }
    VariableType type() const override { return m_row.type; }
    unsigned flags() const override { return m_row.flags; }
    int secondaryType() const override
    {
        // The order decides: a row with both flags counts as a switch.
        return m_row.has(VariableFlag::OnOff)        ? ZrRxVariable::Switch
               : m_row.has(VariableFlag::SymbolName) ? ZrRxVariable::SymbolName
                                                     : ZrRxVariable::Plain;
    }
    int typeFlags() const override
    {
        return (m_row.type == VariableType::Text ? ZrRxVariable::SpacesAllowed : 0) |
               (m_row.has(VariableFlag::DotIsEmpty) ? ZrRxVariable::DotMeansEmpty : 0) |
               (m_row.has(VariableFlag::Deprecated) ? ZrRxVariable::Deprecated : 0);
    }
    int storageType() const override
    {
        switch (m_row.home) {
        case VariableHome::Drawing: return ZrRxVariable::Drawing;
        case VariableHome::Profile: return ZrRxVariable::Profile;
        default: return ZrRxVariable::ThisRun;
        }
    }
    int least() const override { return m_row.least; }
    int greatest() const override { return m_row.greatest; }
    bool getValue(SysvarValue& value) const override { return getSysvarValue(&m_row, value); }
    bool setValue(const SysvarValue& value, bool&) const override
    {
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
            // The dictionary has no type for angles: they are real numbers, and only the secondary
            // type tells them apart.
            return m_variable.secondaryType() == ZrRxVariable::AngleValue ? VariableType::Angle
                                                                          : VariableType::Real;
        }
    }
    unsigned flags() const override
    {
        // Only these two flags are carried over. Has() is therefore false for Hidden, Secret and
        // ReadOnly here: hiding goes by the star in the name, and isAlwaysReadOnly() asks the
        // variable itself.
        return (typeFlags() & ZrRxVariable::Deprecated ? VariableFlag::Deprecated : 0) |
               (typeFlags() & ZrRxVariable::DotMeansEmpty ? VariableFlag::DotIsEmpty : 0);
    }
    int secondaryType() const override { return m_variable.secondaryType(); }
    int typeFlags() const override { return m_variable.typeFlags(); }
    int storageType() const override { return m_variable.storageType(); }
    bool isLocked() const override { return m_variable.isLocked(); }
    // Without a range of its own a variable gets all that an int holds, so callers needn't test
    // for null.
    int least() const override { return m_variable.range() ? m_variable.range()->minimum : INT_MIN; }
    int greatest() const override { return m_variable.range() ? m_variable.range()->maximum : INT_MAX; }

    bool getValue(SysvarValue& value) const override
    {
        resbuf buffer;
        if (m_variable.getValue(buffer) != Zorv::eOk)
            return false;
        // The buffer's string belongs to us. It may be freed only after fromResbuf() has taken the
        // text from it.
        fromResbuf(type(), buffer, value);
        if (buffer.restype == RTSTR)
            zrutDelString(buffer.value.stringValue);
        return true;
    }
    bool setValue(const SysvarValue& value, bool& told) const override
    {
        resbuf buffer;
        // Type() answers Angle for some real numbers, so the buffer can come back as RTANG.
        toResbuf(type(), value, buffer);
        if (buffer.restype == RTANG)
            buffer.restype = RTREAL; // the dictionary knows no angles
        ZrString why;
        const bool done = m_variable.setValue(buffer, nullptr, &why) == Zorv::eOk;
        if (buffer.restype == RTSTR)
            zrutDelString(buffer.value.stringValue);
        // Only a refusal with a text counts as told. Otherwise whyRefused() keeps what it has.
        told = !done && !why.empty();
        if (told)
            whyRefused() = why;
        return done;
    }

protected:
    bool isAlwaysReadOnly(ZrString* reason) const override { return m_variable.isReadOnly(reason); }

private:
    ZrRxVariable& m_variable;
};
} // namespace

// The table goes first, so its row wins when the dictionary has the same name. `secretToo` matters
// to the table only.
std::unique_ptr<AbstractSysVar> AbstractSysVar::findSysVar(const wchar_t* name, bool secretToo)
{
    if (const asymb* row = findSysvar(name, secretToo))
        return std::make_unique<OldSysVar>(*row);
    if (ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(name))
        return std::make_unique<NewSysVar>(*variable);
    return nullptr;
}

// Counted anew on each call, since the dictionary can grow.
int AbstractSysVar::count()
{
    return bagvarn + ZrRxVariablesDictionary::get()->getAllNames()->length();
}

// Needs 0 <= position < count(). With 800 rows in the table, position 803 is the dictionary's name
// number 3.
std::unique_ptr<AbstractSysVar> AbstractSysVar::at(int position)
{
    if (position < bagvarn)
        return std::make_unique<OldSysVar>(bagvar()[position]);
    const ZrRxVariablesDictionary& dictionary = *ZrRxVariablesDictionary::get();
    return std::make_unique<NewSysVar>(
        *dictionary.getVariable((*dictionary.getAllNames())[position - bagvarn]));
}

void AbstractSysVar::forEach(const std::function<bool(const AbstractSysVar&)>& visit)
{
    for (int i = 0; i < count(); ++i)
        if (!visit(*at(i)))
            return;
}

// The backquote makes the star an ordinary character, so hidden names must be asked for by their
// mark, at the start or after a comma: "DIM*,`*A*" admits them, while a plain "*" would match them
// but doesn't. Secret ones stay out whatever the pattern says.
bool AbstractSysVar::isListedFor(const ZrString& pattern) const
{
    const bool hiddenToo = pattern.starts_with(L"`*") || pattern.find(L",`*") != ZrString::npos;
    return (hiddenToo || !isHidden()) && !has(VariableFlag::Secret) && wcmatch(name(), pattern, false);
}
