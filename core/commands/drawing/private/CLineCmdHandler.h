// LINE: segment after segment, each from the end of the one before.
#pragma once

#include <vector>

#include "database/local_points.h"
#include "drawing/OpenEnd.h"
#include "reporting/command_telemetry.h"

class CLineCmdHandler
{
public:
    void DoLineCmd();

private:
    enum class Next { Goes, Ends };

    Next askNext();
    Next askFirstPoint();
    Next askLength();
    Next askFromCurve();
    Next askNextPoint();
    Next goOnFromLastCurve();
    Next draw(const LocalPoint& to);
    Next close();
    Next undo();
    bool canClose() const { return m_points.size() > 2; }
    void showLastSegment() const;
    void rememberLastSegment() const;
    void tellSegment();

    std::vector<LocalPoint> m_points; // the chain so far
    bool m_leavesArc = false;         // the arc that was drawn last
    OpenEnd m_start;                  // of the first segment
    ZrTelemetryCmdHelper m_telemetry{ZrTelemetryCommandEvent::Draw, L"LINE"};
};
