// Values of watched variables: equality, and the texts that users and settings have for them.
#include <algorithm>
#include <climits>
#include <cmath>

#include "database/classic_lists.h"
#include "geometry/classic_vectors.h"
#include "geometry/tolerance.h"
#include "variables/conversions.h"
#include "variables/monitored_variables.h"
#include "variables/private/set_value.h"
#include "winemu/strings.h"

namespace
{
bool isNear(double a, double b, double tolerance)
{
    return std::abs(a - b) <= tolerance;
}

// Measures the distance between the points, not each coordinate by itself.
bool isNear(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    return (a - b).length() <= ZrGeContext::gTol.equalPoint();
}

int dimensions(VariableType type)
{
    return type == VariableType::Point2d ? 2 : 3;
}

// The count leaves out z for flat points: 1, 2, 0 with count 2 becomes "1,2" in whatever form
// write gives the numbers.
template <class Write> ZrString joined(const ZrGePoint3d& point, int count, Write write)
{
    ZrString text = write(point[0]);
    for (int i = 1; i < count; ++i)
        text += L"," + write(point[i]);
    return text;
}

// Doesn't depend on units or precision, unlike toString, so settings read the same under any
// drawing.
ZrString stored(double value)
{
    return ZrString::format(L"%.18f", value);
}

// The whole text must be a sign, if any, and digits: "-5" is read, "12a" and "+" are not.
std::optional<int> readInteger(const ZrString& text, int least, int greatest)
{
    const std::size_t sign = text[0] == L'+' || text[0] == L'-';
    constexpr std::size_t mostDigits = 18; // fit long
    // The first test catches empty text and a lone sign. The length is checked before wcstol, so
    // the conversion can't overflow and the limits below see the true number.
    if (text.size() == sign || text.size() > sign + mostDigits ||
        text.find_first_not_of(L"0123456789", sign) != ZrString::npos)
        return {};
    const long number = std::wcstol(text, nullptr, 10);
    return number >= least && number <= greatest ? std::optional(static_cast<int>(number)) : std::nullopt;
}

bool readPoint(const ZrString& text, int count, ZrGePoint3d& point)
{
    // Filled as a copy, so a text that fails at its last coordinate leaves the point unchanged.
    ZrGePoint3d given = point;
    ZrString rest = text;
    for (int i = 0; i < count; ++i) {
        const std::size_t comma = rest.find(L',');
        // A comma must follow each coordinate except the last. With count 3, "1,2" fails at the
        // second for want of a comma; with count 2, "1,2,3" fails there for having one.
        if ((comma == ZrString::npos) != (i == count - 1) ||
            zrdbDisToF(rest.substr(0, comma), -1, &given[i]) != ListStatus::Normal)
            return false;
        rest = comma == ZrString::npos ? ZrString() : rest.substr(comma + 1);
    }
    point = given;
    return true;
}
} // namespace

// Values of different types are never equal, not even a Short and a Long of the same number, and
// one without a type equals nothing, itself included.
bool ZrMonitoredSysvarValue::isEqualTo(const ZrMonitoredSysvarValue& other) const
{
    if (!m_type || m_type != other.m_type)
        return false;
    const SysvarValue &a = m_value, &b = other.m_value;
    switch (*m_type) {
    case VariableType::Short:
    case VariableType::Long: return a.number == b.number;
    case VariableType::Text: return a.text.equalsNoCase(b.text);
    // Whatever z holds is left out, as it has no meaning for flat points.
    case VariableType::Point2d: return isNear({a.point.x, a.point.y, 0}, {b.point.x, b.point.y, 0});
    case VariableType::Point3d: return isNear(a.point, b.point);
    case VariableType::Real: return isNear(a.real, b.real, ZrGeContext::gTol.equalPoint());
    // Angles and orientations are compared as plain numbers, with the tolerance for vectors.
    default: return isNear(a.real, b.real, ZrGeContext::gTol.equalVector());
    }
}

// For users: lengths and angles follow the given units and precision, so the text may be rounded.
// Use toStoredString to keep a value.
ZrString ZrMonitoredSysvarValue::toString(int units, int precision) const
{
    const auto length = [=](double value) {
        ZrString text;
        zrdbRToS(value, text, units, precision);
        return text;
    };
    if (!m_type)
        return {};
    ZrString text;
    switch (*m_type) {
    case VariableType::Short:
    case VariableType::Long: return ZrString::format(L"%d", m_value.number);
    case VariableType::Text: return m_value.text;
    case VariableType::Point2d:
    case VariableType::Point3d: return joined(m_value.point, dimensions(*m_type), length);
    case VariableType::Angle: zrdbRawAngToS(m_value.real, text, units, precision); return text;
    case VariableType::Orientation: zrdbAngToS(m_value.real, text, units, precision); return text;
    default: return length(m_value.real);
    }
}

bool ZrMonitoredSysvarValue::setFromString(const ZrString& text)
{
    if (!m_type)
        return false;
    const bool isShort = m_type == VariableType::Short;
    double real = 0;
    int status = ListStatus::Error;
    switch (*m_type) {
    case VariableType::Short:
    case VariableType::Long: {
        const auto number =
            isShort ? readInteger(text, SHRT_MIN, SHRT_MAX) : readInteger(text, INT_MIN, INT_MAX);
        // A refused text leaves the old number in place.
        m_value.number = number.value_or(m_value.number);
        return number.has_value();
    }
    case VariableType::Text: m_value.text = text; return true;
    case VariableType::Point2d:
    case VariableType::Point3d: return readPoint(text, dimensions(*m_type), m_value.point);
    case VariableType::Angle: status = zrdbRawAngToF(text, -1, &real); break;
    case VariableType::Orientation: status = zrdbAngToF(text, -1, &real); break;
    default: status = zrdbDisToF(text, -1, &real);
    }
    if (status != ListStatus::Normal)
        return false;
    // Reached only after a successful reading, so a bad text keeps the old value. Real numbers
    // keep their size; the others are brought into range by fixangle.
    m_value.real = m_type == VariableType::Real ? real : fixangle(real);
    return true;
}

// Without a type it returns the text that setFromStoredString kept, so settings of an unknown
// variable survive loading and saving.
ZrString ZrMonitoredSysvarValue::toStoredString() const
{
    if (!m_type)
        return m_value.text;
    switch (*m_type) {
    case VariableType::Short:
    case VariableType::Long: return ZrString::format(L"%d", m_value.number);
    case VariableType::Text: return m_value.text;
    case VariableType::Point2d:
    case VariableType::Point3d: return joined(m_value.point, dimensions(*m_type), stored);
    default: return stored(m_value.real);
    }
}

// Fills every field, as the type may be missing and the text can't then be interpreted. Nothing is
// refused.
void ZrMonitoredSysvarValue::setFromStoredString(const ZrString& text)
{
    m_value.text = text; // kept as it is for a variable that may come back, with its module
    m_value.real = ms_wtof(text);
    m_value.number = ms_wtoi(text);
    // The conversions stop at a comma. "1,2,3" gives 1 from the start, 2 after the first comma
    // and, for Point3d, 3 after the last.
    m_value.point = {m_value.real, ms_wtof(text.substr(text.find(L',') + 1)),
                     m_type == VariableType::Point3d ? ms_wtof(text.substr(text.rfind(L',') + 1)) : 0};
}

// Null without a type; callers test for that before they use the list.
ValueList ZrMonitoredSysvarValue::toResbuf() const
{
    if (!m_type)
        return nullptr;
    ValueList list(zrutNewRb(ItemType::None));
    ::toResbuf(*m_type, m_value, *list);
    return list;
}

bool ZrMonitoredSysvarValue::setFromResbuf(const resbuf& value)
{
    // The type is tested first because it is dereferenced in the call, where 0 means success.
    return m_type && fromResbuf(*m_type, value, m_value) == 0;
}
