#include "snapping/DizuDive.h"

#include "variables/system_variables.h"

void DizuDive::ResetAsnap()
{
    DizuDive fresh;
    fresh.m_hasSegment = m_hasSegment;
    fresh.m_segmentStart = m_segmentStart;
    *this = fresh;
}

bool DizuDive::smartsnapOK(double*)
{
    constexpr int anyAid = 0x1F; // marker, tip, magnet, polar and snap tracking
    return (getSysVarInt(L"DIZUDIVE", 0) & anyAid) && !(m_control & DizuDiveControl::Suppressed);
}
