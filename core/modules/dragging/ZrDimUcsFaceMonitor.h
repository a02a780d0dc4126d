// For modules that place dimensions and the like: the plane of the solid's face under the pointer, also
// within blocks and references, so that what is dragged lies on it. Watches the current document for as long
// as it lives.
#pragma once

#include <cmath>

#include "application/document_region.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbUcsPlane.h"
#include "requests/ZrEdImpInputPointManager.h"

class ZrDimUcsFaceMonitor : public ZrEdInputPointMonitor
{
public:
    ZrDimUcsFaceMonitor();
    ~ZrDimUcsFaceMonitor() override;

    void setEnableMonitor(bool enable) { m_isEnabled = enable; } // at first it looks at nothing
    // From the plane to the world. False: there is no face, and the matrix stays.
    bool getUcsPlaneCoordinate(ZrGeMatrix3d& matrix) const;
    const ZrDbFullSubentPath& face() const { return m_face; } // empty: none

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                        ZrEdInputPointMonitorResult& output) override;

private:
    void look(const ZrGePoint3d& pointer);

    DestroyedDocWatcher m_document;
    ZrEdImpInputPointManager* const m_manager;
    ZrDbUcsPlane m_plane;
    ZrDbFullSubentPath m_face;
    static constexpr ZrGePoint3d nowhere{HUGE_VAL, HUGE_VAL, HUGE_VAL};
    ZrGePoint3d m_last = nowhere; // at which it has looked
    bool m_isEnabled = false;
    bool m_hasPlane = false;
};
