/*
 * Turns typed coordinates into a local point, together with an expression that tells how the point
 * came about. read strips the prefixes one after the other, lets readPolar or readCartesian fill
 * m_typed and m_expression, and has toLocal convert the numbers. The prefixes decide which
 * conversion that is, so they must be known before it runs.
 */
#include <cmath>

#include "database/classic_numbers.h"
#include "database/coordinates.h"
#include "input/private/PointText.h"
#include "requests/typed_places.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"

PointText::PointText(const wchar_t* text, bool takesZ, const ZrGePoint3d& last, PacqExpression lastExpression)
    : m_text(text), m_takesZ(takesZ), m_last(last), m_lastExpression(std::move(lastExpression))
{
}

std::optional<ZrGePoint3d> PointText::read()
{
    // The text must have at least one character here, since front() needs one.
    m_isRelative = m_text.front() == L'@';
    if (m_isRelative)
        m_text.erase(0, 1);
    // A lone "@" is the last point itself, with its expression.
    if (m_isRelative && m_text.empty()) {
        m_expression = m_lastExpression;
        return m_last;
    }
    // A lone "#" stays, so that the next front() still finds a character.
    if (!m_isRelative && m_text.length() > 1 &&
        m_text.front() == L'#') // as at the pointer: not from the last point
        m_text.erase(0, 1);
    m_isWorld = m_takesZ && m_text.front() == L'*';
    if (m_isWorld)
        m_text.erase(0, 1);
    m_isPolar = m_text.find(L'<') != ZrString::npos;
    if (!(m_isPolar ? readPolar() : readCartesian()))
        return {};
    // The sum refers to the last point's expression, so the result still knows what that point was
    // made from.
    if (m_isRelative && m_lastExpression)
        m_expression = pacqOpVadd(m_lastExpression, m_expression);
    return toLocal();
}

// Distance < angle, then either an angle up from the plane, or a height behind a comma.
bool PointText::readPolar()
{
    constexpr int withBaseAngle = 1;
    const std::size_t first = m_text.find(L'<');
    std::size_t second = ZrString::npos;
    ZrString third;
    bool isHeight = false;
    if (m_takesZ) {
        // In "5<30<45" the first sign is at 1 and the second at 4: distance 5, angle 30, and 45 up
        // from the plane. In "5<30,2" the comma makes the 2 a height.
        second = m_text.find_first_of(L"<,", first + 1);
        if (second != ZrString::npos) {
            isHeight = m_text[second] == L',';
            third = m_text.substr(second + 1);
            m_hasZ = true;
        }
    }
    // Without a third part the count is npos, which takes the rest of the text.
    const ZrString angle = m_text.substr(first + 1, second == ZrString::npos ? second : second - first - 1);
    double up = 0;
    if (!scanDistance(m_text.substr(0, first), &m_distance) || !getang(angle, withBaseAngle, &m_angle))
        return false;
    if (m_hasZ && !(isHeight ? scanDistance(third, &up) : getang(third, AngleMode::Units, &up)))
        return false;

    m_expression = pacqOpPolar(m_distance, m_angle, isHeight ? 0 : up);
    m_typed = m_expression->value;
    // With a height the polar part lies flat; the filters then take x and y from it and z from the
    // typed number.
    if (isHeight) {
        constexpr int xAndY = 3, z = 4;
        m_typed.z = up;
        m_expression = pacqOpFilter(pacqOpFilter(nullptr, xAndY, m_expression), z, pacqOpDouble(up));
    }
    return true;
}

bool PointText::readCartesian()
{
    const std::size_t first = m_text.find(L',');
    // Where no z is taken a second comma isn't looked for, and stays in the text that scanDistance
    // gets for y.
    const std::size_t second =
        first == ZrString::npos || !m_takesZ ? ZrString::npos : m_text.find(L',', first + 1);
    m_hasZ = second != ZrString::npos;
    if (first == ZrString::npos || !scanDistance(m_text.substr(0, first), &m_typed.x) ||
        !scanDistance(m_text.substr(first + 1, m_hasZ ? second - first - 1 : second), &m_typed.y) ||
        (m_hasZ && !scanDistance(m_text.substr(second + 1), &m_typed.z)))
        return false;
    // Only a plain user coordinate gets the elevation. In a relative one it would be added on top
    // of the last point's height.
    if (!m_hasZ && !m_isRelative && !m_isWorld)
        m_typed.z = typedElevation();
    m_expression = pacqOpVec(m_typed.data());
    return true;
}

// A distance and an angle count where the pointer shows them, and coordinates in the user's own system.
ZrGePoint3d PointText::toLocal() const
{
    if (!m_isWorld && !m_isPolar)
        return m_isRelative ? m_last + localFromTyped(m_typed)
                            : localFromTyped(ZrGePoint3d(m_typed.x, m_typed.y, m_typed.z));
    if (!m_isRelative) {
        ZrGePoint3d point(m_typed.x, m_typed.y, m_typed.z);
        (m_isWorld ? cvwtl : cvutl)(point.data(), point.data());
        return point;
    }
    // An offset is converted as a vector, so that the origin of the system it was typed in doesn't
    // shift it.
    ZrGeVector3d offset = m_typed;
    (m_isWorld ? cvwtlv : cvutlv)(offset.data(), offset.data());
    return m_last + offset;
}
