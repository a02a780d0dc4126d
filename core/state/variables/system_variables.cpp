// The variables for all who read or set them: those of the core's own table, and those of the dictionary.
#include "variables/system_variables.h"

#include <climits>
#include <cmath>
#include <numbers>

#include "application/coordinate_notices.h"
#include "application/say.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "pal/Process.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/message_names.h"
#include "variables/private/set_value.h"

namespace
{
// Sizes of numbers differ between who gives and what a variable holds. NaN and fractions don't become whole.
short toNumber(const resbuf& value, double least, double greatest, int& number)
{
    double given;
    switch (value.restype) {
    case RTSHORT: given = value.value.shortValue; break;
    case RTLONG: given = value.value.longValue; break;
    case RTREAL: given = value.value.realValue; break;
    default: return VariableError::WrongType;
    }
    if (value.restype == RTREAL && given != std::trunc(given))
        return VariableError::WrongType;
    if (!(given >= least && given <= greatest))
        return value.restype == RTREAL ? VariableError::WrongType : VariableError::OutOfRange;
    number = static_cast<int>(given);
    return 0;
}

short toReal(const resbuf& value, double& real)
{
    switch (value.restype) {
    case RTSHORT: real = value.value.shortValue; return 0;
    case RTLONG: real = value.value.longValue; return 0;
    case RTREAL:
    case RTANG:
    case RTORINT: real = value.value.realValue; return 0;
    default: return VariableError::WrongType;
    }
}

short toPoint(const resbuf& value, ZrGePoint3d& point)
{
    if (value.restype != RTPOINT && value.restype != RT3DPOINT)
        return VariableError::WrongType;
    const double* given = value.value.pointValue;
    point = {given[0], given[1], value.restype == RT3DPOINT ? given[2] : getSysVarReal(L"ELEVATION", 0)};
    return 0;
}

} // namespace

short fromResbuf(VariableType type, const resbuf& from, SysvarValue& to)
{
    switch (type) {
    case VariableType::Short: return toNumber(from, SHRT_MIN, SHRT_MAX, to.number);
    case VariableType::Long: return toNumber(from, INT_MIN, INT_MAX, to.number);
    case VariableType::Text:
        if (from.restype != RTSTR)
            return VariableError::WrongType;
        to.text = from.value.stringValue;
        return 0;
    case VariableType::Point2d:
    case VariableType::Point3d: return toPoint(from, to.point);
    default: return toReal(from, to.real);
    }
}

void toResbuf(VariableType type, const SysvarValue& from, resbuf& to)
{
    switch (type) {
    case VariableType::Short:
        to.restype = RTSHORT;
        to.value.shortValue = static_cast<short>(from.number);
        break;
    case VariableType::Long:
        to.restype = RTLONG;
        to.value.longValue = from.number;
        break;
    case VariableType::Text:
        to.restype = RTSTR;
        to.value.stringValue = strsave(from.text);
        break;
    case VariableType::Point2d:
    case VariableType::Point3d:
        to.restype = type == VariableType::Point2d ? RTPOINT : RT3DPOINT;
        to.value.pointValue[0] = from.point.x;
        to.value.pointValue[1] = from.point.y;
        to.value.pointValue[2] = from.point.z;
        break;
    default:
        to.restype = type == VariableType::Angle         ? RTANG
                     : type == VariableType::Orientation ? RTORINT
                                                         : RTREAL;
        to.value.realValue = from.real;
    }
}

namespace
{
int setNamed(const asymb& variable, const resbuf& given, VariableSetter setter)
{
    SysvarValue value;
    if (const short error = fromResbuf(variable.type, given, value)) {
        ol_errno = error;
        return ListStatus::Error;
    }
    return setSysvar(&variable, std::move(value), setter) == SetResult::Done ? ListStatus::Normal
                                                                             : ListStatus::Error;
}

// A dictionary variable takes a whole number for a real.
int setInDictionary(ZrRxVariable& variable, const resbuf& given)
{
    resbuf value = given;
    if (variable.primaryType() == RTREAL && toReal(given, value.value.realValue) == 0)
        value.restype = RTREAL;
    // Programs give this angle the way round in which the drawing counts, as users do.
    if (ZrString(variable.name()) == L"POLARANG" && getSysVarInt(L"ANGDIR"))
        value.value.realValue = 2 * std::numbers::pi - value.value.realValue;
    const void* setter =
        variable.isReadOnly() ? Quenlark::Zorvexa::PAL::PluginLoader::mainModuleId() : nullptr;
    return variable.setValue(value, setter) == Zorv::eOk ? ListStatus::Normal : ListStatus::Error;
}
} // namespace

int zredGetVar(const wchar_t* name, resbuf* result)
{
    if (!name || !result)
        return ListStatus::Error;
    *result = resbuf{nullptr, ItemType::None, {}};
    if (const asymb* variable = findSysvar(name)) {
        SysvarValue value;
        if (!getSysvarValue(variable, value))
            return ListStatus::Error;
        toResbuf(variable->type, value, *result);
        return ListStatus::Normal;
    }
    const ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(name);
    return variable && variable->getValue(*result) == Zorv::eOk ? ListStatus::Normal : ListStatus::Error;
}

int zredSetVar(const wchar_t* name, const resbuf* value)
{
    constexpr std::size_t longestName = 30;
    constexpr const wchar_t* usersLine = L"MODEMACRO";
    if (!name || !value)
        return ListStatus::Error;
    if (std::wcslen(name) > longestName) {
        say(Message::NameTooLong);
        return ListStatus::Error;
    }
    ZrRxVariable* const other = ZrRxVariablesDictionary::get()->getVariable(name);
    int status = ListStatus::Error;
    if (const asymb* variable = findSysvar(name))
        status = setNamed(*variable, *value, VariableSetter::User);
    else if (other)
        status = setInDictionary(*other, *value);
    const ZrString macro = ZrRxVariablesDictionary::getString(usersLine);
    if (status == ListStatus::Normal && (!macro.empty() || ZrString(name).equalsNoCase(usersLine)))
        statusLineChanges(StatusLinePart::UsersLine); // it may show the variable
    return status;
}

int zredSetVarFromBag(const wchar_t* name, const resbuf* value)
{
    const asymb* variable = findSysvar(name);
    return variable && value ? setNamed(*variable, *value, VariableSetter::Program) : zredSetVar(name, value);
}

// One value of a known type

namespace
{
// Frees the text that a read may bring.
class ReadValue
{
public:
    explicit ReadValue(const wchar_t* name) : m_isThere(zredGetVar(name, &m_value) == ListStatus::Normal) {}
    ~ReadValue()
    {
        if (m_isThere && m_value.restype == RTSTR)
            zrutDelString(m_value.value.stringValue);
    }
    ReadValue(const ReadValue&) = delete;
    ReadValue& operator=(const ReadValue&) = delete;

    bool isNumber(double& value) const { return m_isThere && toReal(m_value, value) == 0; }
    const wchar_t* text() const
    {
        return m_isThere && m_value.restype == RTSTR ? m_value.value.stringValue : nullptr;
    }

private:
    resbuf m_value;
    bool m_isThere;
};
} // namespace

static bool isNumber(VariableType type)
{
    return type != VariableType::Text && type != VariableType::Point2d && type != VariableType::Point3d;
}

double getSysVarReal(const wchar_t* name, double unknown)
{
    if (const asymb* const variable = findSysvar(name); variable && isNumber(variable->type)) {
        SysvarValue value;
        const bool isWhole = variable->type == VariableType::Short || variable->type == VariableType::Long;
        if (getSysvarValue(variable, value))
            return isWhole ? value.number : value.real;
    }
    const ZrRxVariable* const other = ZrRxVariablesDictionary::get()->getVariable(name);
    if (other && (other->primaryType() == RTSHORT || other->primaryType() == RTREAL))
        return ZrRxVariablesDictionary::getDouble(other, unknown);
    double value = 0;
    if (ReadValue(name).isNumber(value))
        return value;
    const VariableRow* const variable = findVariableRow(name);
    return variable ? variable->first.number : unknown;
}
int getSysVarInt(const wchar_t* name, int unknown)
{
    return static_cast<int>(getSysVarReal(name, unknown));
}
ZrString getSysVarString(const wchar_t* name)
{
    return ReadValue(name).text();
}

bool setSysVarInt(const wchar_t* name, int value)
{
    resbuf buffer{nullptr, RTLONG, {}};
    buffer.value.longValue = value;
    const ZrRxVariable* variable =
        findSysvar(name) ? nullptr : ZrRxVariablesDictionary::get()->getVariable(name);
    if (variable && variable->primaryType() == RTSHORT) {
        buffer.restype = RTSHORT;
        buffer.value.shortValue = static_cast<short>(value);
    }
    return zredSetVar(name, &buffer) == ListStatus::Normal;
}

bool setSysVarReal(const wchar_t* name, double value)
{
    resbuf buffer{nullptr, RTREAL, {}};
    buffer.value.realValue = value;
    return zredSetVar(name, &buffer) == ListStatus::Normal;
}

bool setSysVarString(const wchar_t* name, const wchar_t* text)
{
    resbuf buffer{nullptr, RTSTR, {}};
    ZrString copy = text; // the buffer's text is not changed, but it isn't constant
    buffer.value.stringValue = const_cast<wchar_t*>(copy.c_str());
    return zredSetVar(name, &buffer) == ListStatus::Normal;
}
