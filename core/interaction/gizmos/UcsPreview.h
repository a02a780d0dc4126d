// While a question about a new coordinate system waits, its icon shows the one that the pointer would give.
#pragma once

#include <functional>

#include "application/document_region.h"
#include "database/ZrDbUcsPlane.h"
#include "gizmos/UcsIconPicture.h"
#include "requests/ZrEdImpInputPointManager.h"

class UcsPreview final : public ZrEdInputPointMonitor
{
public:
    using Made = std::function<void(ZrDbUcsPlane& plane, const ZrGePoint3d& pointer)>; // both of the world

    UcsPreview(const ZrDbUcsPlane& present, Made made);
    ~UcsPreview() override;

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;

private:
    const ZrDbUcsPlane m_present;
    const Made m_made;
    DestroyedDocWatcher m_document;
    ZrEdImpInputPointManager* const m_manager;
    UcsIconPicture m_picture;
};
