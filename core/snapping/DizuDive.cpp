/*
 * Keeps what object snapping remembers between samples, namely control bits, centre points and
 * points offered by callers, and tells whether a sample may be snapped.
 */
#include "snapping/DizuDive.h"

#include <algorithm>

#include "variables/system_variables.h"

void DizuDive::ResetAsnap()
{
    m_control = 0;
    m_centres.clear();
    m_custom = nullptr;
    m_orthoHot = m_angleOverride = false;
}

bool DizuDive::smartsnapOK(double*)
{
    constexpr int anyAid = 0x1F; // marker, tip, magnet, polar and snap tracking
    // Needs at least one of the five low bits, and Suppressed must be clear.
    return (getSysVarInt(L"DIZUDIVE", 0) & anyAid) && !(m_control & DizuDiveControl::Suppressed);
}

bool DizuDive::AddToCenterPtList(const Centre& centre)
{
    constexpr std::size_t most = 6;
    const auto isKnown = [&](const Centre& known) {
        return known.entity == centre.entity && known.marker == centre.marker && known.point == centre.point;
    };
    if (std::ranges::any_of(m_centres, isKnown))
        return false;
    // The list is in order of arrival, so the oldest centre makes room for a seventh.
    if (m_centres.size() == most)
        m_centres.erase(m_centres.begin());
    m_centres.push_back(centre);
    return true;
}

void DizuDive::AddArbitraryOsnapPoint(const double* point, int modes)
{
    m_offered.push_back({{point[0], point[1], point[2]}, modes});
}

void DizuDive::RemoveArbitraryOsnapPoint(const double* point, int modes)
{
    const auto place =
        std::ranges::find(m_offered, ArbitraryOsnapPoint{{point[0], point[1], point[2]}, modes});
    // Takes out one entry only, so a point that was offered twice has to be removed twice.
    if (place != m_offered.end())
        m_offered.erase(place);
}
