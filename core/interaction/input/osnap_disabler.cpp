/*
 * Switches object snaps off while an object of this class lives, and puts the former OSMODE back
 * at its end unless that already stands.
 */
#include "input/ZrEdOsnapDisabler.h"
#include "variables/system_variables.h"

ZrEdOsnapDisabler::ZrEdOsnapDisabler(bool also3d) : m_before(getSysVarInt(L"OSMODE"))
{
    constexpr int firstSnap = 2; // below: none
    if (m_before)
        setSysVarInt(L"OSMODE", 0);
    if (also3d && getSysVarInt(L"3DOSMODE") >= firstSnap)
        m_3d.emplace(L"3DOSMODE", 0);
}

ZrEdOsnapDisabler::~ZrEdOsnapDisabler()
{
    if (m_before && getSysVarInt(L"OSMODE") != m_before)
        setSysVarInt(L"OSMODE", m_before);
}
