/*
 * Lets curves be snapped to anywhere and silences typed sizes for as long as the object lives,
 * then puts both settings back in the destructor.
 */
#include "snapping/alignment_snaps.h"

#include "requests/dynamic_input_mode.h"
#include "snapping/snap_modes.h"
#include "variables/system_variables.h"

OsmodeSaveModifyRestoreForAlignment::OsmodeSaveModifyRestoreForAlignment(bool skip) : m_isActive(!skip)
{
    if (skip)
        return;
    m_snaps = getSysVarInt(L"OSMODE");
    m_sizes = dynamicInputMode();
    // Modes that were switched off stay off: Nearest then stands alone.
    setSysVarInt(L"OSMODE",
                 m_snaps & SnapMode::SwitchedOff ? SnapMode::Nearest : m_snaps | SnapMode::Nearest);
    setSysVarInt(L"DYNMODE", 0);
}

OsmodeSaveModifyRestoreForAlignment::~OsmodeSaveModifyRestoreForAlignment()
{
    if (!m_isActive)
        return;
    setSysVarInt(L"OSMODE", m_snaps);
    setSysVarInt(L"DYNMODE", m_sizes);
}
