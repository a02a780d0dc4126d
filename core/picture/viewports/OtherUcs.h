// The user draws in another coordinate system while a question needs that, and then in his own again.
#pragma once

#include <optional>

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbUcsPlane.h"
#include "viewports/view_setup.h"

class OtherUcs
{
public:
    OtherUcs() = default;
    ~OtherUcs()
    {
        if (m_before && GetDocGlobals()) // the drawing may have been closed
            turnUcs(*m_before, true);
    }
    OtherUcs(const OtherUcs&) = delete;
    OtherUcs& operator=(const OtherUcs&) = delete;

    void use(const ZrDbUcsPlane& plane)
    {
        if (!m_before)
            m_before = *csps;
        turnUcs(plane, true);
    }

private:
    std::optional<ZrDbUcsPlane> m_before;
};
